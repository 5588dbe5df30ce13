import { once } from 'node:events'
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { pcmToWav } from '#shared/audio/wav'
import type { ControlCommand, ControlLogEntry } from '#shared/backend-api/control'
import { PROJECT_ROOT } from '../lib/application'
import { type Backend, startBackend } from '../lib/backend'
import { spawnTied } from '../lib/spawn-tied'
import { openVirtualMicrophone, type VirtualMicrophone } from '../lib/virtual-microphone'
import { SPOKEN } from '../lib/voice-desktop'

const TEXT = 'go forward ten meters'

let folder: string
let spokenFile: string
let spokenBytes: number
let backend: Backend
let microphone: VirtualMicrophone

beforeAll(async () => {
  folder = await mkdtemp(path.join(tmpdir(), 'dictation-'))
  spokenFile = path.join(folder, 'spoken.wav')
  const pcm = await readFile(SPOKEN)
  spokenBytes = pcm.length
  await writeFile(spokenFile, pcmToWav(pcm))
  microphone = await openVirtualMicrophone()
  backend = await startBackend({ listens: true })
})

afterAll(async () => {
  await backend?.dispose()
  await microphone?.close()
  await rm(folder, { recursive: true, force: true })
})

const control = (command: ControlCommand) => backend.control({ ...command, account: 'dictate' })

beforeEach(() => control({ do: 'reset' }))

const readLog = async () => (await control({ do: 'log' })) as ControlLogEntry[]

async function countHeardBytes(): Promise<number> {
  const frames = (await readLog()).filter((entry) => entry.path === '#281')
  return frames.reduce((sum, { body }) => sum + (body as { audioData: number }).audioData, 0)
}

/** The developer command; without a file it listens to the microphone until Enter. */
function dictate(...args: string[]) {
  const env = { ...microphone.env, TMPDIR: folder, TESSALOOM_API_URL: backend.apiUrl }
  const command = spawnTied(process.execPath, ['out/tools/dictate.js', ...args], { env, cwd: PROJECT_ROOT })
  let output = ''
  for (const stream of [command.stdout, command.stderr]) {
    stream.setEncoding('utf8').on('data', (text) => {
      output += text
    })
  }
  return {
    pressEnter: () => command.stdin.write('\n'),
    printed: once(command, 'close').then(() => output.trim()),
  }
}

test('a recording becomes text, streamed in real time and by upload', async () => {
  expect(await Promise.all([dictate(spokenFile).printed, dictate(spokenFile, '--batch').printed])).toEqual([TEXT, TEXT])
  expect(await countHeardBytes()).toBe(spokenBytes)
})

test('microphone speech becomes text, even when the connection breaks halfway', async () => {
  const take = dictate()
  const spoken = microphone.speak(spokenFile)
  await vi.waitUntil(async () => (await countHeardBytes()) > spokenBytes / 4, { timeout: 10_000 })
  await control({ do: 'sockets', kind: 'dictation', terminate: true })
  await spoken
  take.pressEnter()
  expect(await take.printed).toBe(TEXT)
  expect((await readLog()).filter(({ path }) => path === '/ai/sentence/polish')).toHaveLength(1)
})

test('a take that cannot reach the backend is kept and can be sent later', async () => {
  await control({ do: 'sockets', refuse: true })
  await control({ do: 'rule', path: '/ai/sentence/polish', status: 500 })
  const take = dictate()
  await microphone.speak(spokenFile)
  take.pressEnter()
  const [failure, kept] = (await take.printed).split('\nThe take is kept in ')
  expect(failure).toBe('TRANSCRIPTION_FAILED: Backend polish upload failed (500)')
  expect(await dictate(kept ?? '', '--batch').printed).toBe(TEXT)
})

test('a silent tap makes no request', async () => {
  const take = dictate()
  take.pressEnter()
  expect(await take.printed).toBe('')
  expect(await readLog()).toEqual([])
})
