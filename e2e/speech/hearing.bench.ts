import { execFile } from 'node:child_process'
import path from 'node:path'
import { promisify } from 'node:util'
import type { BenchRow } from '#shared/bench/bench-row'
import { SPEECH_MODEL } from '../lib/backend'
import { openVoiceDesktop, type VoiceDesktop } from '../lib/voice-desktop'
import { openTerminal } from '../voice-input/voice.bench'

const run = promisify(execFile)

const SENTENCES = '/usr/share/pocketsphinx/test/data/librivox'
/** A key that is held longer than this need not be held any more; pressing it again ends the take. */
const LATCH_SECONDS = 10
const LENGTHS = [
  { seconds: 3, takes: 5, aim: 'under 1000 ms' },
  { seconds: 60, takes: 3, aim: 'under 1500 ms' },
]

const medianOf = (values: readonly number[]) => values.toSorted((left, right) => left - right)[values.length >> 1] ?? 0

/** Sentences that are read aloud, again and again. */
async function makeSpeech({ desktop }: VoiceDesktop, seconds: number): Promise<string> {
  const file = path.join(desktop.folder, `${seconds}.wav`)
  const names = ['0880', '0870', '0890', '0920', '0930']
  const inputs = names.flatMap((name) => [
    '-i',
    path.join(SENTENCES, `sense_and_sensibility_01_austen_64kb-${name}.wav`),
  ])
  const joined = ['-filter_complex', `concat=n=${names.length}:v=0:a=1,aloop=-1:1000000`, '-t', String(seconds)]
  await run('ffmpeg', ['-v', 'error', '-y', ...inputs, ...joined, '-ar', '16000', '-ac', '1', file])
  return file
}

/** The time from letting go of the key to the text in another program. */
async function measureTake(voice: VoiceDesktop, seconds: number, nextText: () => Promise<unknown>): Promise<number> {
  const speech = await makeSpeech(voice, seconds)
  await voice.pressFn()
  await voice.speak(speech)
  if (seconds > LATCH_SECONDS) {
    await voice.releaseFn()
    await voice.pressFn()
  }
  const text = nextText()
  const startedAt = performance.now()
  await voice.releaseFn()
  await text
  const textMs = performance.now() - startedAt
  await voice.capsuleSays('')
  return textMs
}

export async function measure(): Promise<BenchRow[]> {
  if (SPEECH_MODEL === undefined) {
    return [{ what: 'key up to the text of real speech', value: 'no speech model', aim: 'set TESSALOOM_SPEECH_MODEL' }]
  }
  const voice = await openVoiceDesktop({ listens: 'with model' })
  try {
    const nextText = await openTerminal(voice)
    const rows: BenchRow[] = []
    for (const { seconds, takes, aim } of LENGTHS) {
      const times: number[] = []
      for (let take = 0; take < takes; take += 1) times.push(await measureTake(voice, seconds, nextText))
      rows.push({
        what: `key up to the text of ${seconds} s of speech`,
        value: `${medianOf(times).toFixed(0)} ms`,
        aim,
      })
    }
    return rows
  } finally {
    await voice.close()
  }
}
