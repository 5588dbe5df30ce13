import { execFile } from 'node:child_process'
import { once } from 'node:events'
import { createReadStream, readdirSync, readFileSync } from 'node:fs'
import path from 'node:path'
import { promisify } from 'node:util'
import type { BenchRow } from '#shared/bench/bench-row'
import { openUserDisplay } from '../lib/user-display'
import { FN, openVoiceDesktop, type VoiceDesktop } from '../lib/voice-desktop'

const run = promisify(execFile)

const TAKES = 15
const PAUSE_MS = 700
const OBSERVED_MS = 5000
/** A point that is inside the capsule from its first frame, over an empty part of the desktop. */
const CAPSULE = { x: 640, y: 850 }
const TICKS_PER_SECOND = 100

const medianOf = (values: readonly number[]) => values.toSorted((left, right) => left - right)[values.length >> 1] ?? 0
const wait = (delayMs: number) => new Promise((resolve) => setTimeout(resolve, delayMs))

/** The processor time that the application's core and helper programs have used, in seconds. */
function readProcessorSeconds(configFolder: string): number {
  let ticks = 0
  for (const id of readdirSync('/proc').filter((name) => /^\d+$/.test(name))) {
    try {
      const isOurs = readFileSync(`/proc/${id}/environ`, 'utf8').includes(`XDG_CONFIG_HOME=${configFolder}\0`)
      const isBrowser = readFileSync(`/proc/${id}/cmdline`, 'utf8').includes('chromium')
      if (!isOurs || isBrowser) continue
      const stat = readFileSync(`/proc/${id}/stat`, 'utf8')
      const fields = stat.slice(stat.lastIndexOf(')') + 2).split(' ')
      ticks += Number(fields[11]) + Number(fields[12])
    } catch {
      // The process ended between the reads.
    }
  }
  return ticks / TICKS_PER_SECOND
}

async function measureProcessorShare({ application }: VoiceDesktop): Promise<number> {
  const before = readProcessorSeconds(application.configFolder)
  await wait(OBSERVED_MS)
  return (readProcessorSeconds(application.configFolder) - before) / (OBSERVED_MS / 1000)
}

/** Resolves when the application has logged the phase. */
function whenLogged({ application }: VoiceDesktop, phase: string): Promise<void> {
  const { stdout, stderr } = application.process
  return new Promise((resolve) => {
    function look(text: Buffer): void {
      if (!text.includes(phase)) return
      stdout?.off('data', look)
      stderr?.off('data', look)
      resolve()
    }
    stdout?.on('data', look)
    stderr?.on('data', look)
  })
}

/** A terminal that echoes its input to us. */
export async function openTerminal({ desktop }: VoiceDesktop): Promise<() => Promise<unknown>> {
  const typed = path.join(desktop.folder, 'typed')
  await run('mkfifo', [typed])
  desktop.start('xterm', ['-geometry', '40x10+0+0', '-e', `stty raw -echo; cat > ${typed}`])
  const stream = createReadStream(typed)
  await once(stream, 'open')
  await desktop.focus('xterm')
  return () => once(stream, 'data')
}

interface VoiceInputMeasurement {
  readonly firstSampleMs: number
  readonly visibleCapsuleMs: number
  /** With a backend that answers at once. */
  readonly textMs: number
  /** Shares of one core, for the core process and the helper programs. */
  readonly idleShare: number
  readonly listeningShare: number
}

/** Measures a dictation end to end: from the key press to what is visible on screen. */
async function measureVoiceInput(): Promise<VoiceInputMeasurement> {
  const voice = await openVoiceDesktop()
  const { desktop, backend } = voice
  try {
    const mainWindow = await desktop.xdotool('search', '--onlyvisible', '--name', `^${await voice.main.title()}`)
    await desktop.xdotool('windowminimize', '--sync', mainWindow)
    const arrival = await openTerminal(voice)
    const user = await openUserDisplay(desktop.env.DISPLAY ?? '')
    const lookAtCapsule = () => user.look(CAPSULE.x, CAPSULE.y)
    const empty = await lookAtCapsule()
    const firstSamples: number[] = []
    const capsules: number[] = []
    const texts: number[] = []

    async function whenVisible(): Promise<void> {
      while ((await lookAtCapsule()) === empty);
    }
    async function whenGone(): Promise<void> {
      while ((await lookAtCapsule()) !== empty) await wait(PAUSE_MS)
    }
    /** Times several events, starting now. */
    function time(...events: Promise<unknown>[]): Promise<number[]> {
      const startedAt = performance.now()
      return Promise.all(events.map((event) => event.then(() => performance.now() - startedAt)))
    }

    for (let take = 0; take < TAKES; take += 1) {
      await backend.control({ do: 'speech', text: 'Go.' })
      const speaking = voice.speak()
      const begun = time(whenLogged(voice, 'accepted_to_first_pcm'), whenVisible())
      user.press(Number(FN))
      const [firstSampleMs = 0, capsuleMs = 0] = await begun
      await wait(PAUSE_MS)
      const ended = time(arrival())
      user.release(Number(FN))
      const [textMs = 0] = await ended
      firstSamples.push(firstSampleMs)
      capsules.push(capsuleMs)
      texts.push(textMs)
      await speaking
      await whenGone()
    }

    const idleShare = await measureProcessorShare(voice)
    user.press(Number(FN))
    const listeningShare = await measureProcessorShare(voice)
    user.release(Number(FN))
    user.close()
    return {
      firstSampleMs: medianOf(firstSamples),
      visibleCapsuleMs: medianOf(capsules),
      textMs: medianOf(texts),
      idleShare,
      listeningShare,
    }
  } finally {
    await voice.close()
  }
}

export async function measure(): Promise<BenchRow[]> {
  const result = await measureVoiceInput()
  return [
    {
      what: 'key down to the first recorded sample',
      value: `${result.firstSampleMs.toFixed(0)} ms`,
      aim: 'under 50 ms',
    },
    { what: 'key down to the visible capsule', value: `${result.visibleCapsuleMs.toFixed(0)} ms`, aim: 'under 100 ms' },
    { what: 'key up to text in the other program', value: `${result.textMs.toFixed(0)} ms`, aim: 'under 150 ms' },
    {
      what: 'processor share while idle',
      value: `${(result.idleShare * 100).toFixed(1)} %`,
      aim: 'under 1 % of a core',
    },
    {
      what: 'processor share while listening',
      value: `${(result.listeningShare * 100).toFixed(1)} %`,
      aim: 'as little as may be',
    },
  ]
}
