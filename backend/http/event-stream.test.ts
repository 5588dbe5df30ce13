import { once } from 'node:events'
import { createServer, request } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, test, vi } from 'vitest'
import { openEventStream } from './event-stream'

test('a stream for a client that has left already keeps nothing running', async () => {
  const server = createServer().listen(0, '127.0.0.1')
  await once(server, 'listening')
  const client = request({ port: (server.address() as AddressInfo).port })
  client.on('error', () => {}).end()
  const [, response] = await once(server, 'request')
  client.destroy()
  await once(response, 'close')
  const stop = vi.spyOn(globalThis, 'clearInterval')
  expect(openEventStream(response).signal.aborted).toBe(true)
  expect(stop).toHaveBeenCalledOnce()
  stop.mockRestore()
  server.close()
})
