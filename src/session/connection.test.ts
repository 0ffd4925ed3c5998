import { QueryObserver } from '@tanstack/react-query'
import { noteConnection } from './connection'
import { queryClient } from './queryClient'

test('what failed without a connection is fetched again once there is one, and nothing else', async () => {
  const answers = { broken: jest.fn(), fine: jest.fn() }
  answers.broken.mockRejectedValueOnce(new Error('No way to the server')).mockResolvedValue('loaded')
  answers.fine.mockResolvedValue('loaded')
  queryClient.mount()
  const observers = Object.entries(answers).map(
    ([name, queryFn]) =>
      new QueryObserver(queryClient, { queryKey: ['search', name], queryFn, retry: false }),
  )
  const leave = observers.map((observer) => observer.subscribe(() => {}))
  const states = () => observers.map((observer) => observer.getCurrentResult().status)
  const settle = () => new Promise((resolve) => setTimeout(resolve, 20))

  await settle()
  noteConnection(false)
  expect(states()).toEqual(['error', 'success'])
  noteConnection(true)
  await settle()
  expect(states()).toEqual(['success', 'success'])
  expect(answers.fine).toHaveBeenCalledTimes(1)

  for (const stop of leave) stop()
  queryClient.unmount()
  queryClient.clear()
})
