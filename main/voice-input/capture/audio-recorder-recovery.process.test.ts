import { chmodSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { startHelperProcess } from '#main/native-helpers/helper-process'
import { createPermissionAwareSupervisor } from '#main/native-helpers/permission-aware-supervisor'
import { createNativeAudioRecorderService } from './native-audio-recorder'

// Starting a program can take long on a busy machine.
const PATIENCE = { timeout: 20_000 }

let folder = ''
beforeEach(() => {
  folder = mkdtempSync(path.join(tmpdir(), 'recorder-'))
})
afterEach(() => rmSync(folder, { recursive: true }))

/** A helper that is ready, and misbehaves as soon as it is to record. */
function writeHelper(misbehaviour: string): string {
  const file = path.join(folder, 'recorder')
  const script = `
    console.log('{"type":"status","state":"ready"}')
    process.stdin.on('data', () => { ${misbehaviour} })`
  writeFileSync(file, `#!${process.execPath}\n${script}`)
  chmodSync(file, 0o755)
  return file
}

test.each([
  {
    helper: 'is killed',
    misbehaviour: `process.kill(process.pid, 'SIGKILL')`,
    failure: 'Audio recorder exited before stop acknowledgement.',
  },
  {
    helper: 'dies in the middle of a line',
    misbehaviour: `process.stdout.write('{"type":"audio_ch', () => process.exit(1))`,
    failure: 'Audio recorder exited before stop acknowledgement.',
  },
  {
    helper: 'floods its output',
    misbehaviour: `const more = () => process.stdout.write('x'.repeat(65536), more); more()`,
    failure: 'Audio recorder protocol failed.',
  },
  {
    helper: 'answers nonsense',
    misbehaviour: `console.log('no event at all')`,
    failure: 'Audio recorder protocol failed.',
  },
])(
  'a helper that $helper fails the take with a specific message and is restarted',
  async ({ misbehaviour, failure }) => {
    const helperPath = writeHelper(misbehaviour)
    const failures: string[] = []
    let readyCount = 0
    const recorder = createNativeAudioRecorderService({
      platform: { os: 'mac', nativeOs: 'linux', osVersion: '', isPackaged: false },
      resolveDarwinHelperBinaryPath: () => helperPath,
      startHelperProcess,
      onEvent: (event) => event.type === 'error' && failures.push(event.message),
      onStatusChange(status) {
        supervisor.noteStatus(status)
        if (status.kind === 'ready') readyCount += 1
      },
      onUnexpectedExit: (exit) => supervisor.handleUnexpectedExit(exit),
    })
    const supervisor = createPermissionAwareSupervisor({
      name: 'recorder',
      restart: recorder.start,
      shouldRestart: () => true,
      backoffMs: [0],
      onGaveUp() {},
    })
    recorder.start()
    await vi.waitUntil(() => readyCount === 1, PATIENCE)
    await recorder.startRecording({ sessionId: 'a', collectFinalRecording: false })
    await vi.waitUntil(() => readyCount === 2, PATIENCE)
    expect(failures).toEqual([failure])
    supervisor.dispose()
    recorder.stop()
  },
)
