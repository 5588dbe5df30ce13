import { type ChildProcess, execFileSync, spawn } from 'node:child_process'
import { once } from 'node:events'
import { openVirtualMicrophone } from '../lib/virtual-microphone'

const RATE = 16_000
const TONE_SECONDS = 120
const WINDOW_SAMPLES = 3200
const AUDIBLE_AMPLITUDE = 300
const WAV_HEADER_BYTES = 44

const TONES = { voice: 440, aside: 1000, call: 2000 } as const
type Tone = keyof typeof TONES

export type SoundRoom = Awaited<ReturnType<typeof openSoundRoom>>

/** A microphone, and apart from it an output whose sound the application records as the computer's own. */
export async function openSoundRoom() {
  const microphone = await openVirtualMicrophone()
  const { env } = microphone
  const players: ChildProcess[] = []
  const pactl = (...args: string[]) => execFileSync('pactl', args, { env })
  const addSink = (name: string) =>
    pactl('load-module', 'module-null-sink', `sink_name=${name}`, `rate=${RATE}`, 'channels=1', 'norewinds=1')

  function addOutput(): void {
    addSink('output')
    pactl('set-default-sink', 'output')
  }
  addOutput()

  function play(sink: string, tone: Tone, seconds = TONE_SECONDS): ChildProcess {
    const format = ['--raw', '--format=s16le', `--rate=${RATE}`, '--channels=1', '--latency-msec=30']
    const player = spawn('paplay', [...format, '-d', sink], { env, stdio: ['pipe', 'ignore', 'ignore'] })
    const wave = (_: unknown, index: number) => 10_000 * Math.sin((2 * Math.PI * TONES[tone] * index) / RATE)
    // The pipe breaks when the player is stopped.
    player.stdin.on('error', () => {}).end(Buffer.from(Int16Array.from({ length: RATE * seconds }, wave).buffer))
    players.push(player)
    return player
  }

  return {
    env: { PULSE_SERVER: env.PULSE_SERVER },
    /** The output goes for a moment too, or the sound server would move the microphone's stream to it. */
    unplugMicrophone(): void {
      pactl('unload-module', 'module-null-sink')
      addOutput()
    },
    plugInMicrophone(): void {
      addSink('loudspeaker')
      pactl('load-module', 'module-remap-source', 'master=loudspeaker.monitor', 'source_name=microphone')
      pactl('set-default-source', 'microphone')
    },
    say: (tone: Tone) => play('loudspeaker', tone),
    playOnComputer: (tone: Tone) => play('output', tone),
    /** Plays the tone into both sources, with a second of other sound before and after it. */
    async interject(tone: Tone): Promise<void> {
      for (const [spoken, played] of [
        ['voice', 'call'],
        [tone, tone],
        ['voice', 'call'],
      ] as const) {
        await Promise.all([once(play('loudspeaker', spoken, 1), 'exit'), once(play('output', played, 1), 'exit')])
      }
    },
    async close(): Promise<void> {
      for (const player of players) player.kill()
      await microphone.close()
    },
  }
}

/** The tones that each channel of a WAV file holds anywhere. */
export function tonesOf(wav: Buffer): string[][] {
  const channels = wav.readUInt16LE(22)
  const windows = Math.floor((wav.length - WAV_HEADER_BYTES) / (2 * channels * WINDOW_SAMPLES))

  function amplitude(channel: number, window: number, hertz: number): number {
    let [real, imaginary] = [0, 0]
    for (let index = window * WINDOW_SAMPLES; index < (window + 1) * WINDOW_SAMPLES; index += 1) {
      const sample = wav.readInt16LE(WAV_HEADER_BYTES + 2 * (index * channels + channel))
      real += sample * Math.cos((2 * Math.PI * hertz * index) / RATE)
      imaginary += sample * Math.sin((2 * Math.PI * hertz * index) / RATE)
    }
    return (2 * Math.hypot(real, imaginary)) / WINDOW_SAMPLES
  }

  // When a device goes, the sound server plays some milliseconds of another one into the stream.
  const isHeard = (channel: number, hertz: number) =>
    Array.from({ length: windows }, (_, window) => amplitude(channel, window, hertz)).filter(
      (loudness) => loudness > AUDIBLE_AMPLITUDE,
    ).length > 1
  return Array.from({ length: channels }, (_, channel) =>
    Object.entries(TONES).flatMap(([name, hertz]) => (isHeard(channel, hertz) ? name : [])),
  )
}
