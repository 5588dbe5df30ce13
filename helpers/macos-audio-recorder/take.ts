import { type ChildProcess, spawn } from 'node:child_process'

const FORMAT = ['--raw', '--format=s16le', '--rate=16000', '--channels=1']
const BYTES_PER_SAMPLE = 2

export interface TakeListener {
  onAudio(pcm: Buffer): void
  /** The recording ended unexpectedly. */
  onFailure(message: string): void
}

export interface Take {
  /** Resolves when the last samples have been reported. */
  stop(): Promise<void>
}

/** Records one take from the sound server. A longer latency wakes every process on the way less often. */
export function startTake(device: string | undefined, listener: TakeListener, { latencyMs = 30 } = {}): Take {
  const args = [...FORMAT, `--latency-msec=${latencyMs}`, ...(device ? [`--device=${device}`] : [])]
  const recorder: ChildProcess = spawn('parec', args, { stdio: ['ignore', 'pipe', 'ignore'] })
  let isStopping = false
  let rest: Buffer = Buffer.alloc(0)

  const ended = new Promise<void>((resolve) => {
    const end = (message: string) => {
      if (!isStopping) listener.onFailure(message)
      resolve()
    }
    recorder.on('error', (error) => end(error.message))
    recorder.on('close', (code) => end(`parec exited with code ${code}`))
  })

  recorder.stdout?.on('data', (data: Buffer) => {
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
