import { once } from 'node:events'
import http from 'node:http'
import net, { type AddressInfo } from 'node:net'
import { afterEach, expect, test } from 'vitest'
import { WebSocket, WebSocketServer } from 'ws'
import { followSystemProxy, systemAgent, systemFetch } from './system-network'

const servers: http.Server[] = []
afterEach(() => {
  for (const server of servers.splice(0)) server.close().closeAllConnections()
})

async function listen(server: http.Server): Promise<number> {
  servers.push(server)
  await once(server.listen(0, '127.0.0.1'), 'listening')
  return (server.address() as AddressInfo).port
}

/** Knows the way to every host: it leads to this machine. */
async function startProxy(): Promise<{ port: number; tunnels: string[] }> {
  const tunnels: string[] = []
  const proxy = http.createServer().on('connect', ({ url = '' }, client) => {
    tunnels.push(url)
    const target = net.connect(Number(url.split(':')[1]), '127.0.0.1', () => {
      client.write('HTTP/1.1 200 Connection established\r\n\r\n')
      target.pipe(client).pipe(target)
    })
    for (const socket of [client, target]) socket.on('error', () => target.destroy())
  })
  return { port: await listen(proxy), tunnels }
}

test('requests, uploads and sockets go through the proxy that the system names', async () => {
  const backend = http.createServer((request, response) => void request.pipe(response))
  new WebSocketServer({ server: backend }).on('connection', (socket) => socket.send('hello'))
  const port = await listen(backend)
  const proxy = await startProxy()
  followSystemProxy(async (url) => (url.includes('office.test') ? `PROXY 127.0.0.1:${proxy.port}; DIRECT` : 'DIRECT'))

  async function exchange(host: string): Promise<unknown[]> {
    const reply = await systemFetch(`http://${host}:${port}/`, { method: 'POST', body: 'words' })
    const upload = http.request(`http://${host}:${port}/`, { method: 'POST', agent: systemAgent }).end('sound')
    const [response] = await once(upload, 'response')
    const socket = new WebSocket(`ws://${host}:${port}/`, { agent: systemAgent })
    const [greeting] = await once(socket, 'message')
    socket.close()
    return [await reply.text(), String((await response.toArray())[0]), String(greeting)]
  }

  expect(await exchange('127.0.0.1')).toEqual(['words', 'sound', 'hello'])
  expect(proxy.tunnels).toEqual([])
  expect(await exchange('office.test')).toEqual(['words', 'sound', 'hello'])
  expect(proxy.tunnels).toEqual(Array(3).fill(`office.test:${port}`))
})
