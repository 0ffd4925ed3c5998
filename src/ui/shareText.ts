import { shareText as share } from '@/device/share'
import { toast } from './toast'

/** Hands a text to an app that the person chooses. Where the browser offers none, it is copied. */
export async function shareText(text: string): Promise<void> {
  if (!(await share(text))) toast.success('Copied')
}
