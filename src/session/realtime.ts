import { useEffect, useEffectEvent } from 'react'
import { io, type Socket } from 'socket.io-client'
import { isForeground, onAppState } from '@/device/appState'
import { SOCKET_URL } from './client'
import { queryClient } from './queryClient'
import { authStore, useSession } from './store'

const RETRY_MS = 10_000

/** `isBack`: there was a connection before, with an older token perhaps. */
let shared: { token: string; socket: Socket; isBack: boolean } | null = null

function closeShared() {
  const socket = shared?.socket
  shared = null
  socket?.disconnect()
}

/** The app's one connection, opened anew for every access token. */
function connectionFor(token: string): Socket {
  if (shared?.token === token) return shared.socket
  const isBack = !!shared?.isBack
  closeShared()
  const socket = io(SOCKET_URL, {
    path: '/socket.io',
    transports: ['websocket'],
    auth: { token },
    forceNew: true,
    autoConnect: isForeground(),
  })
  const own = { token, socket, isBack }
  shared = own

  socket.on('session.revoked', () => {
    if (authStore.get()?.accessToken === token) authStore.end().catch(() => {})
  })

  // What happened while there was no connection is told by nobody, however new the data was when it broke.
  socket.on('connect', () => {
    if (own.isBack) void queryClient.invalidateQueries({}, { cancelRefetch: false })
    else void queryClient.refetchQueries({ type: 'active', stale: true }, { cancelRefetch: false })
    own.isBack = true
  })

  // The library reconnects after a lost network, but gives up when the server itself turned it away.
  const isWanted = () => shared?.socket === socket && isForeground()
  const retryLater = () => {
    if (socket.active || !isWanted()) return
    setTimeout(() => {
      if (isWanted()) socket.connect()
    }, RETRY_MS)
  }
  socket.on('connect_error', retryLater)
  socket.on('disconnect', retryLater)
  return socket
}

/**
 * During a shift the app lives on in the background, where nobody looks: what passes over the connection every half
 * minute would keep the phone awake all day.
 */
export function restRealtime(): void {
  if (!isForeground()) shared?.socket.disconnect()
}

onAppState((foreground) => {
  if (foreground) shared?.socket.connect()
})

/** Calls the handler at every arrival of the event while the screen is shown. */
// biome-ignore lint/suspicious/noExplicitAny: each event has a payload of its own
export function useRealtime<T = any>(event: string, handler: (payload: T) => void): void {
  const token = useSession((state) => state.session?.accessToken)
  const onEvent = useEffectEvent(handler)

  useEffect(() => {
    if (!token) {
      closeShared()
      return
    }
    const socket = connectionFor(token)
    const forward = (payload: T) => onEvent(payload)
    socket.on(event, forward)
    return () => {
      socket.off(event, forward)
    }
  }, [event, token])
}
