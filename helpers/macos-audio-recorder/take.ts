import { type ChildProcess, spawn } from 'node:child_process'

const FORMAT = ['--raw', '--format=s16le', '--rate=16000', '--channels=1']
const BYTES_PER_SAMPLE = 2
const BYTES_PER_MS = 16 * BYTES_PER_SAMPLE

export interface TakeListener {
  onAudio(pcm: Buffer): void
  /** The recording ended unexpectedly. */
  onFailure(message: string): void
}

export interface Take {
  /** Resolves when the last samples have been reported. */
  stop(): Promise<void>
}

/** Whatever its latency, `parec` writes over a hundred times a second. That would wake every process on the way. */
function joinIntoBlocks(recorder: ChildProcess, blockMs: number): ChildProcess {
  const args = [`bs=${blockMs * BYTES_PER_MS}`, 'iflag=fullblock', 'status=none']
  return spawn('dd', args, { stdio: [recorder.stdout, 'pipe', 'ignore'] })
}

/** Records one take from the sound server. With `blockMs` the audio comes in blocks of that length, else at once. */
export function startTake(
  device: string | undefined,
  listener: TakeListener,
  { blockMs }: { blockMs?: number } = {},
): Take {
  const args = [...FORMAT, `--latency-msec=${blockMs ?? 30}`, ...(device ? [`--device=${device}`] : [])]
  const recorder: ChildProcess = spawn('parec', args, { stdio: ['ignore', 'pipe', 'ignore'] })
  const writer = blockMs === undefined ? recorder : joinIntoBlocks(recorder, blockMs)
  let isStopping = false
  let rest: Buffer = Buffer.alloc(0)

  const ended = new Promise<void>((resolve) => {
    const end = (message: string) => {
      if (!isStopping) listener.onFailure(message)
      resolve()
    }
    recorder.on('error', (error) => end(error.message))
    writer.on('close', () => end(`parec exited with code ${recorder.exitCode}`))
  })

  writer.stdout?.on('data', (data: Buffer) => {
    const audio = Buffer.concat([rest, data])
    const wholeBytes = audio.length - (audio.length % BYTES_PER_SAMPLE)
    rest = audio.subarray(wholeBytes)
    if (wholeBytes > 0) listener.onAudio(audio.subarray(0, wholeBytes))
  })

  return {
    stop() {
      isStopping = true
      recorder.kill('SIGTERM')
      return ended
    },
  }
}
