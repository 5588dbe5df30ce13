// Recognises the speech of a WAV file with Debian's pocketsphinx and its English model.
// The file may be a named pipe that is still being written: recognition then keeps pace with the speaker.
import { type ChildProcess, spawn, spawnSync } from 'node:child_process'
import { z } from 'zod'
import { readCommands, sendEvent } from '../lib/json-lines'

type SpeechEvent =
  { type: 'status'; state: 'ready' } | { type: 'transcription'; text: string } | { type: 'error'; message: string }

const commandSchema = z.object({ type: z.literal('transcribe'), path: z.string() })
const RECOGNISER = 'pocketsphinx_continuous'
const running = new Set<ChildProcess>()

function report(event: SpeechEvent): void {
  sendEvent(event)
}

function fail(message: string): void {
  report({ type: 'error', message })
  process.exitCode = 1
}

function transcribe(path: string): void {
  const recogniser = spawn(RECOGNISER, ['-infile', path, '-logfn', '/dev/null'], {
    stdio: ['ignore', 'pipe', 'ignore'],
  })
  running.add(recogniser)
  let heard = ''
  recogniser.stdout.setEncoding('utf8').on('data', (text: string) => {
    heard += text
  })
  // "close" follows and reports the failure.
  recogniser.on('error', () => {})
  recogniser.on('close', (code) => {
    running.delete(recogniser)
    // Each pause in the speech begins a new line.
    if (code === 0) report({ type: 'transcription', text: heard.trim().replace(/\s+/g, ' ') })
    else fail(`${RECOGNISER} ended with ${code}`)
  })
}

process.on('SIGTERM', () => {
  for (const recogniser of running) recogniser.kill()
  process.exit(143)
})

if (spawnSync('sh', ['-c', `command -v ${RECOGNISER}`], { stdio: 'ignore' }).status === 0) {
  readCommands(
    commandSchema,
    ({ path }) => transcribe(path),
    () => {},
  )
  report({ type: 'status', state: 'ready' })
} else {
  fail(`${RECOGNISER} is not installed`)
}
