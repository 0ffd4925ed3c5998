const EVENTS = ['online', 'offline']

/** Tells the listener when the browser believes that the network has come or gone. */
export function onNetworkChange(listener: () => void): () => void {
  for (const event of EVENTS) window.addEventListener(event, listener)
  return () => {
    for (const event of EVENTS) window.removeEventListener(event, listener)
  }
}
