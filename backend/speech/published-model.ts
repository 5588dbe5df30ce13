import { mkdirSync } from 'node:fs'
import { homedir } from 'node:os'
import path from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { lockFile } from '../lock-file'
import { fetchModel, hasModel, type ModelFile, removeDamaged } from './fetch-model'
import type { Speech } from './speech'

const RECOGNISER =
  'https://huggingface.co/csukuangfj/sherpa-onnx-whisper-base/resolve/bb53ee204431c90d314c1cc08d28d23e5b7927cc/'
const DETECTOR =
  'https://github.com/snakers4/silero-vad/raw/60b7ffa243625ebdc1070275a29f18c87843786a/src/silero_vad/data/'

const PUBLISHED_FILES: readonly ModelFile[] = [
  {
    name: 'base-encoder.int8.onnx',
    url: `${RECOGNISER}base-encoder.int8.onnx`,
    bytes: 29_120_534,
    sha256: '0b8fb1304b6109976038efff5ace81720e00386f3ff6b54ee8c75291ca0a1e11',
  },
  {
    name: 'base-decoder.int8.onnx',
    url: `${RECOGNISER}base-decoder.int8.onnx`,
    bytes: 130_672_026,
    sha256: '9759d217388a01b3a4c7c15533201067b48ae819c4daafc8624e64b9409dc02d',
  },
  {
    name: 'base-tokens.txt',
    url: `${RECOGNISER}base-tokens.txt`,
    bytes: 816_730,
    sha256: 'b34b360dbb493e781e479794586d661700670d65564001f23024971d1f2fa126',
  },
  {
    name: 'silero_vad.onnx',
    url: `${DETECTOR}silero_vad.onnx`,
    bytes: 2_327_524,
    sha256: '1a153a22f4509e292a94e67d6f9b85e8deb25b4988682b7e174c65279d8788e3',
  },
]

const LOCK_RETRY_MS = 10_000

function findCacheFolder({ XDG_CACHE_HOME, LOCALAPPDATA }: NodeJS.ProcessEnv): string {
  if (process.platform === 'win32' && LOCALAPPDATA) return path.join(LOCALAPPDATA, 'tessaLoom', 'Cache')
  if (process.platform === 'darwin') return path.join(homedir(), 'Library', 'Caches', 'tessaLoom')
  return path.join(XDG_CACHE_HOME || path.join(homedir(), '.cache'), 'tessaloom')
}

interface Terminal {
  readonly isTTY?: boolean
  write(text: string): unknown
}

/** Rewrites one line of the terminal. Elsewhere only the first and the last text appear. */
function createStatusLine(terminal: Terminal) {
  const { isTTY } = terminal
  let shown = ''
  return (text: string, isLast = false) => {
    if (text === shown || (!isTTY && shown !== '' && !isLast)) return
    terminal.write(isTTY ? `\r\x1b[K${text}${isLast ? '\n' : ''}` : `${text}\n`)
    shown = text
  }
}

interface ProvideOptions {
  readonly speech: Pick<Speech, 'loadModel'>
  readonly signal: AbortSignal
  readonly files?: readonly ModelFile[]
  readonly folder?: string
  readonly retryDelayMs?: number
  readonly terminal?: Terminal
}

/** Gives the recogniser its model, which is fetched once for all of a user's servers. Never rejects. */
export async function provideModel(options: ProvideOptions): Promise<void> {
  const { speech, signal, files = PUBLISHED_FILES, retryDelayMs, terminal = process.stderr } = options
  const folder = options.folder ?? path.join(findCacheFolder(process.env), 'speech-model')
  const megabytes = Math.round(files.reduce((sum, { bytes }) => sum + bytes, 0) / 1e6)
  const say = createStatusLine(terminal)
  let unlock: (() => void) | null = null
  try {
    if (!(await hasModel(files, folder))) {
      mkdirSync(folder, { recursive: true })
      const lock = path.join(folder, 'lock')
      for (unlock = lockFile(lock); unlock === null; unlock = lockFile(lock)) {
        await sleep(LOCK_RETRY_MS, undefined, { signal, ref: false })
      }
      const onProgress = (share: number) =>
        say(`Fetching a speech model for better dictation (${megabytes} MB): ${Math.floor(share * 100)} %`)
      if (!(await hasModel(files, folder))) {
        onProgress(0)
        await fetchModel({ files, folder, signal, retryDelayMs, onProgress })
        say('The speech model is here. Dictation uses it from now on.', true)
      }
    }
    speech.loadModel(folder, () => removeDamaged(files, folder))
  } catch (error) {
    if (signal.aborted) return
    const { message, cause } = error as Error
    const reason = cause instanceof Error && cause.message !== '' ? cause.message : message
    say(
      `The speech model could not be fetched: ${reason}. The next start tries again. Until then the system's recogniser is used, if there is one.`,
      true,
    )
  } finally {
    unlock?.()
  }
}
