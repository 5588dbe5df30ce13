import { mkdir, readFile, writeFile } from 'node:fs/promises'
import path from 'node:path'
import { onTestFinished } from 'vitest'
import { pcmToWav } from '#shared/audio/wav'
import { type Backend, startBackend } from '../lib/backend'
import { openDesktop } from '../lib/desktop'
import { test as base, ringsBecome } from '../lib/rings'
import { expect } from '../lib/test'
import { RECOGNITION_TIMEOUT_MS, SPOKEN, SPOKEN_TEXT } from '../lib/voice-desktop'

const PATIENT = { timeout: RECOGNITION_TIMEOUT_MS }

const test = base.extend<{ backend: Backend }>({
  // biome-ignore lint/correctness/noEmptyPattern: the test runner reads a fixture's dependencies from this pattern
  backend: async ({}, use) => {
    const backend = await startBackend({ listens: true })
    await use(backend)
    await backend.dispose()
  },
})

test('a ring dictates into another program, presses Return, asks the AI, and says when it drops', async ({
  backend,
  rings,
  launchWithRings,
}) => {
  const desktop = await openDesktop()
  onTestFinished(desktop.close)
  const inFolder = (name: string) => path.join(desktop.folder, name)
  const [clip, note, temporaryFolder] = [inFolder('clip.wav'), inFolder('note.txt'), inFolder('temporary')]
  await Promise.all([writeFile(clip, pcmToWav(await readFile(SPOKEN))), writeFile(note, ''), mkdir(temporaryFolder)])
  await rings.run('add one')
  const env = { DISPLAY: desktop.env.DISPLAY, TMPDIR: temporaryFolder }
  const app = await launchWithRings({ remembered: ['one'], env })
  await ringsBecome(app, { connectionState: 'online' })
  const capsule = (await app.findPage('/voice-input-hud')).locator('output').last()
  desktop.start('mousepad', [note])
  await desktop.focus('mousepad')

  async function readNote(): Promise<string> {
    await desktop.xdotool('key', 'ctrl+s')
    return readFile(note, 'utf8')
  }

  await rings.run(`speak one ${clip}`)
  await expect.poll(() => capsule.textContent(), PATIENT).toBe('Listening')
  await expect.poll(() => capsule.textContent(), PATIENT).toBe('')
  await expect.poll(readNote, PATIENT).toContain(SPOKEN_TEXT)
  const dictated = await readNote()

  await rings.run('tap one down')
  await expect.poll(readNote, PATIENT).toBe(`${dictated}\n`)

  await rings.run(`ask one ${clip}`)
  await expect
    .poll(() => backend.calls('/agent/chat/stream'), PATIENT)
    .toMatchObject([{ body: { query: expect.stringMatching(/forward ten meters/i), entry: 'ring' } }])
  await expect.poll(() => capsule.textContent(), PATIENT).toBe('')

  await rings.run(`speak one ${clip}`)
  await expect.poll(() => capsule.textContent(), PATIENT).toBe('Listening')
  await rings.run('far one')
  await capsule.page().getByText('Voice input failed. Try again.').waitFor()
  expect(await readNote()).toBe(`${dictated}\n`)
})
