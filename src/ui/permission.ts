import { toast } from './toast'

const PERMISSION_TEXT = 'Ask your Broker Admin for permission to use this action.'

/** A control without access stays pressable and says why nothing happens. */
export const explainPermission = () => toast.info(PERMISSION_TEXT)
