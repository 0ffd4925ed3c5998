import { useMayOpen } from '@/session/mayOpen'

/** A property goes to a lead as a message in the inbox: whether both are open to the person. */
export function useMayWriteToLeads(): boolean {
  const mayOpen = useMayOpen()
  return mayOpen('/leads') && mayOpen('/inbox')
}
