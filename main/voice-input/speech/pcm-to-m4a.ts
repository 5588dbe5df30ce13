import { execFile } from 'node:child_process'
import { readFile, writeFile } from 'node:fs/promises'
import { promisify } from 'node:util'
import type { MainLogger } from '#main/lib/logger'
import { pcmToWav } from '#shared/audio/wav'
import { withTemporaryAudio } from './temporary-audio'

const runTool = promisify(execFile)

export interface M4aEncoderOptions {
  /** The tool that converts: a path, or a name to be found on the search path. */
  readonly afconvert: string
  readonly temporaryDirectory: string
  readonly log: MainLogger
}

/** Converts a whole take to the file format that the backend accepts. */
export function pcmToM4a(
  pcm: Uint8Array,
  { afconvert, temporaryDirectory, log }: M4aEncoderOptions,
  signal?: AbortSignal,
): Promise<Uint8Array> {
  return withTemporaryAudio(temporaryDirectory, async (pathOf) => {
    const wav = pcmToWav(pcm)
    log.info('voice-input', 'pcmToM4a', { pcmBytes: pcm.length, wavBytes: wav.length })
    await writeFile(pathOf('wav'), wav)
    try {
      await runTool(afconvert, ['-f', 'm4af', '-d', 'aac', pathOf('wav'), pathOf('m4a')], { signal })
    } catch (error) {
      throw signal?.aborted ? new Error('M4A conversion aborted') : toConversionError(error)
    }
    return readFile(pathOf('m4a'))
  })
}

function toConversionError(error: unknown): unknown {
  const { code, stderr = '' } = error as { code?: number | string | null; stderr?: string }
  // A string code means that the tool could not run at all.
  if (typeof code === 'string') return error
  const details = stderr.trim()
  return new Error(`afconvert exited with code ${code ?? null}${details === '' ? '' : `: ${details}`}`)
}
