/** The phone draws its own dialogs; see DialogHost.web.tsx for the browser. */
export const DialogHost = () => null
