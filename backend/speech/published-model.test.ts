import { createHash } from 'node:crypto'
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, symlinkSync } from 'node:fs'
import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { provideModel } from './published-model'

const MODEL = Buffer.from('words and voices '.repeat(50_000))
const NAME = 'model.onnx'

let folder: string
let ranges: (string | undefined)[]
/** What the server does with each request in turn; then it sends what was asked for. */
let faults: ((response: ServerResponse) => void)[]

const server = createServer(({ headers }, response) => {
  ranges.push(headers.range)
  const fault = faults.shift()
  if (fault !== undefined) return fault(response)
  const start = Number(/\d+/.exec(headers.range ?? '')?.[0] ?? 0)
  response.writeHead(start > 0 ? 206 : 200).end(MODEL.subarray(start))
})

beforeEach(async () => {
  folder = mkdtempSync(path.join(tmpdir(), 'tessaloom-test-'))
  ranges = []
  faults = []
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
})
afterEach(async () => {
  server.closeAllConnections()
  await new Promise((resolve) => server.close(resolve))
  rmSync(folder, { recursive: true })
})

/** One start of the server: the folder that the recogniser got, and the last line of the terminal. */
async function provide() {
  const lines: string[] = []
  const loaded: string[] = []
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/${NAME}`
  await provideModel({
    speech: { loadModel: (from) => void loaded.push(from) },
    signal: new AbortController().signal,
    files: [{ name: NAME, url, bytes: MODEL.length, sha256: createHash('sha256').update(MODEL).digest('hex') }],
    folder,
    retryDelayMs: 1,
    terminal: { write: (text) => lines.push(text) },
  })
  return { loaded: loaded[0] ?? null, said: lines.at(-1) }
}

const breakOff = (bytes: number) => (response: ServerResponse) =>
  response.writeHead(200).write(MODEL.subarray(0, bytes), () => setTimeout(() => response.destroy(), 100))

test('goes on where the connection broke, also at the next start, and fetches nothing twice', async () => {
  const refuse = (response: ServerResponse) => response.writeHead(503).end()
  faults = [breakOff(300_000), ...Array.from({ length: 5 }, () => refuse)]
  expect(await provide()).toEqual({ loaded: null, said: expect.stringContaining('answered 503') })
  expect(existsSync(path.join(folder, NAME))).toBe(false)

  ranges = []
  expect(await provide()).toEqual({ loaded: folder, said: expect.stringContaining('is here') })
  expect(ranges).toEqual([expect.stringMatching(/^bytes=[1-9]\d*-$/)])
  expect(readFileSync(path.join(folder, NAME)).equals(MODEL)).toBe(true)

  expect(await provide()).toEqual({ loaded: folder, said: undefined })
  expect(ranges).toHaveLength(1)
})

test('a damaged file is never used, and is fetched anew', async () => {
  faults = [(response) => response.writeHead(200).end(Buffer.alloc(MODEL.length))]
  expect(await provide()).toEqual({ loaded: null, said: expect.stringContaining('arrived damaged') })
  expect(readdirSync(folder).filter((name) => name.startsWith(NAME))).toEqual([])
  expect(await provide()).toMatchObject({ loaded: folder })
})

test('the page of a network that wants a sign-in is not taken for the model', async () => {
  faults = Array.from({ length: 5 }, () => (response) => response.writeHead(200).end('Sign in to this network'))
  expect(await provide()).toEqual({ loaded: null, said: expect.stringContaining('sent too little') })
  expect(ranges).toHaveLength(5)
  expect(await provide()).toMatchObject({ loaded: folder })
})

test.runIf(existsSync('/dev/full'))('a full disk ends it with one line', async () => {
  symlinkSync('/dev/full', path.join(folder, `${NAME}.part`))
  expect(await provide()).toEqual({ loaded: null, said: expect.stringContaining('no space left on device') })
  expect(ranges).toHaveLength(1)
})
