import { execFile } from 'node:child_process'
import { readFile, writeFile } from 'node:fs/promises'
import path from 'node:path'
import { promisify } from 'node:util'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type Desktop, openDesktop } from '../lib/desktop'
import { retry } from '../lib/retry'
import { type HelperLine, startHelper, startTextHelper } from './helper'

/** What laptops send for their Fn key. */
const FN = '151'
const run = promisify(execFile)
const isReady = ({ state }: HelperLine) => state === 'ready'

let desktop: Desktop

beforeEach(async () => {
  desktop = await openDesktop()
})
afterEach(() => desktop?.close())

async function startListener(dictation = ['fn']) {
  const listener = startHelper(desktop, 'macos-fn-listener', ['--host-pid', String(process.pid)])
  const slots = { dictation, assistant: ['fn', 'space'] }
  listener.write({ type: 'apply_policy', revision: 1, slots, overlay: { kind: 'none' } })
  await listener.heard(isReady)
  // Its reply confirms that it has received its chords.
  listener.write({ type: 'query_status' })
  await listener.heard(({ reason }) => reason === 'query')
  return listener
}

const gesturesOf = (lines: readonly HelperLine[]) =>
  lines.flatMap(({ family, type }) => (family === 'gesture' ? [type] : []))

/** An editor with all of its text selected. */
async function openEditor(text: string) {
  const file = path.join(desktop.folder, 'note.txt')
  await writeFile(file, text)
  desktop.start('mousepad', [file])
  await desktop.focus('mousepad')
  // It may still be loading the file.
  await retry(async () => {
    await desktop.xdotool('key', 'ctrl+a')
    const selected = await run('xclip', ['-o', '-selection', 'primary'], { env: desktop.env })
    if (selected.stdout !== text) throw new Error('The text is not selected')
  })
  return async () => {
    await desktop.xdotool('key', 'ctrl+s')
    return (await readFile(file, 'utf8')).trimEnd()
  }
}

test('each chord is reported once, with its times', async () => {
  const { heard, lines } = await startListener()
  const startedAt = Date.now()
  await desktop.xdotool('keydown', FN)
  const down = await heard(({ type }) => type === 'shortcut_down')
  await desktop.xdotool('keyup', FN)
  const up = await heard(({ type }) => type === 'shortcut_up')
  await desktop.xdotool('keydown', FN, 'key', 'x', 'keyup', FN)
  const cancelled = await heard(({ type }) => type === 'shortcut_cancelled')

  expect(gesturesOf(lines)).toEqual(['shortcut_down', 'shortcut_up', 'shortcut_down', 'shortcut_cancelled'])
  const times = [startedAt, down.ts, up.ts, cancelled.ts, Date.now()]
  expect(times).toEqual(times.toSorted((left, right) => Number(left) - Number(right)))
})

test('a selection survives Fn with Space, and is read while they are held', async () => {
  const listener = await startListener()
  const save = await openEditor('precious')
  const helper = await startTextHelper(desktop)
  await desktop.xdotool('keydown', FN, 'keydown', 'space')
  await listener.heard(({ type }) => type === 'mode_toggle')
  expect(await helper.capture('explicit_assistant')).toMatchObject({ kind: 'rewriteable', text: 'precious' })
  // Held for so long, the key repeats itself, also after Fn was released.
  await desktop.xdotool(
    'keyup',
    'space',
    'keydown',
    'space',
    'sleep',
    '0.8',
    'keyup',
    FN,
    'sleep',
    '0.1',
    'keyup',
    'space',
  )
  await listener.heard(({ type }) => type === 'shortcut_up')
  expect(gesturesOf(listener.lines)).toEqual(['shortcut_down', 'mode_toggle', 'mode_toggle', 'shortcut_up'])
  await desktop.xdotool('key', 'End', 'exclam')
  await expect.poll(save).toBe('precious!')
})

test('a chord of ordinary modifiers goes on while the selection is read under it', async () => {
  const listener = await startListener(['control', 'option'])
  await openEditor('precious')
  const helper = await startTextHelper(desktop)
  await desktop.xdotool('keydown', 'Control_L', 'keydown', 'Alt_L')
  await listener.heard(({ type }) => type === 'shortcut_down')
  expect(await helper.capture()).toMatchObject({ kind: 'rewriteable', text: 'precious' })
  expect(gesturesOf(listener.lines)).toEqual(['shortcut_down'])
  await desktop.xdotool('keyup', 'Alt_L', 'keyup', 'Control_L')
  await listener.heard(({ type }) => type === 'shortcut_up')
})

test('without its permission the listener says so and ends', async () => {
  const file = path.join(desktop.folder, 'privacy.json')
  await writeFile(file, '{}')
  const start = () => startHelper(desktop, 'macos-fn-listener', [], { HOST_PRIVACY_FILE: file })
  const listener = start()
  await listener.heard(isReady)
  await writeFile(file, '{ "accessibility": "denied" }')
  expect(await listener.exited).toBe(2)
  expect(listener.lines.at(-1)).toMatchObject({ type: 'permission_error', kind: 'accessibility' })
  expect(await start().exited).toBe(2)
})

test.each([
  ['macos-fn-listener', []],
  ['macos-keystroke', ['transaction']],
  ['macos-keystroke', ['return']],
])('%s %j exits when there is no display', async (name, args) => {
  expect(await startHelper(desktop, name, args, { DISPLAY: '' }).exited).toBe(1)
})
