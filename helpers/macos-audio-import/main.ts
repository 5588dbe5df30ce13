// Stands in for the audio importer of macOS: one command on standard input, messages on standard output.
import { spawn, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { createInterface } from 'node:readline'
import { json, text } from 'node:stream/consumers'
import { z } from 'zod'
import {
  type AudioHelperCommand,
  type AudioHelperMessage,
  audioHelperCommandSchema,
} from '#shared/audio-import/helper-protocol'

/** A file must not make the tools fetch anything, as a playlist would. */
const openInput = (input: string) => ['-v', 'error', '-protocol_whitelist', 'file', '-i', `file:${input}`]

const reportSchema = z.object({
  format: z.object({ duration: z.coerce.number().catch(0) }),
  streams: z.array(
    z.object({
      codec_type: z.string().optional(),
      codec_name: z.string().optional(),
      profile: z.string().optional(),
      channels: z.number().optional(),
      sample_rate: z.coerce.number().optional(),
      duration: z.coerce.number().optional(),
      disposition: z.object({ attached_pic: z.number() }).optional(),
    }),
  ),
})

function send(message: AudioHelperMessage): void {
  process.stdout.write(`${JSON.stringify(message)}\n`)
}

function probe(input: string): AudioHelperMessage {
  const { status, stdout } = spawnSync('ffprobe', [...openInput(input), '-of', 'json', '-show_format', '-show_streams'])
  if (status !== 0) return { kind: 'failure', code: 'native-unsupported' }
  const { format, streams } = reportSchema.parse(JSON.parse(String(stdout)))
  const audio = streams.find((stream) => stream.codec_type === 'audio')
  if (audio === undefined) return { kind: 'failure', code: 'no-audio-track' }
  const { codec_name: codec, channels: numberOfChannels, sample_rate: sampleRate, duration } = audio
  if (!codec || !numberOfChannels || !sampleRate) return { kind: 'failure', code: 'native-unsupported' }
  // Cover art is not a track.
  const trackCount = streams.filter(({ disposition }) => !disposition?.attached_pic).length
  const aacLc = codec === 'aac' && audio.profile === 'LC'
  return {
    kind: 'probe',
    source: { codec, aacLc, trackCount, numberOfChannels, sampleRate, durationSeconds: duration ?? format.duration },
  }
}

async function convert(command: Exclude<AudioHelperCommand, { operation: 'probe' }>): Promise<AudioHelperMessage> {
  const probed = probe(command.input)
  if (probed.kind !== 'probe') return probed
  const codec =
    command.operation === 'copy'
      ? ['-c:a', 'copy']
      : ['-c:a', 'aac', '-ar', command.sampleRate, '-ac', command.numberOfChannels, '-b:a', command.bitrate].map(String)
  const output = ['-map', '0:a:0', '-map_chapters', '-1', ...codec, '-f', 'mp4', `file:${command.output}`]
  const ffmpeg = spawn('ffmpeg', ['-nostdin', '-progress', 'pipe:1', ...openInput(command.input), ...output])
  const stop = () => ffmpeg.kill('SIGKILL')
  process.on('SIGTERM', stop)
  process.on('exit', stop)
  // An application that crashes sends no signal.
  const application = process.ppid
  setInterval(() => application !== process.ppid && process.exit(), 500).unref()

  let lastPercent = 0
  createInterface({ input: ffmpeg.stdout }).on('line', (line) => {
    const seconds = Number(/^out_time_us=(\d+)/.exec(line)?.[1] ?? 0) / 1e6
    const percent = Math.min(99, Math.floor((seconds * 100) / Math.max(1, probed.source.durationSeconds)))
    if (percent > lastPercent) send({ kind: 'progress', value: percent / 100 })
    lastPercent = Math.max(lastPercent, percent)
  })
  const [errors, [code]] = await Promise.all([text(ffmpeg.stderr), once(ffmpeg, 'close')])
  if (code === 0) return { kind: 'complete' }
  return { kind: 'failure', code: errors.includes('No space left') ? 'storage-unavailable' : 'extract-failed' }
}

async function main(): Promise<AudioHelperMessage> {
  const command = audioHelperCommandSchema.parse(await json(process.stdin))
  return command.operation === 'probe' ? probe(command.input) : convert(command)
}

main().then(send, () => send({ kind: 'failure', code: 'extract-failed' }))
