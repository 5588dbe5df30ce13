/*
 * Writes the audio to a temporary WAV file and has a native helper process transcribe it. The
 * helper first reports that it is ready, is then sent the path once, and answers with one JSON
 * event per line. The events are only noted; the result is decided when the process exits, unless
 * an abort or a process error settles it earlier.
 */
import { writeFile } from 'node:fs/promises'
import { z } from 'zod'
import type { StartHelperProcess } from '#main/native-helpers/helper-process'
import { pcmToWav } from '#shared/audio/wav'
import { parseJsonAs } from '#shared/recording-domain/storage/parse-json'
import { withTemporaryAudio } from './temporary-audio'

export interface AppleSpeechOptions {
  resolveDarwinHelperBinaryPath(binaryName: string): string | null
  readonly startHelperProcess: StartHelperProcess
  readonly temporaryDirectory: string
}

const eventSchema = z.discriminatedUnion('type', [
  z.object({ type: z.literal('status'), state: z.string() }),
  z.object({ type: z.literal('transcription'), text: z.string() }),
  z.object({ type: z.literal('error') }),
])

/** Recognises speech on this machine. */
export async function transcribeWithAppleSpeech(
  pcm: Uint8Array,
  options: AppleSpeechOptions,
  signal?: AbortSignal,
): Promise<string> {
  const helperPath = options.resolveDarwinHelperBinaryPath('macos-speech-transcriber')
  if (helperPath === null) throw new Error('Apple Speech binary not found. Requires macOS 26+ SDK to build.')
  return withTemporaryAudio(options.temporaryDirectory, async (pathOf) => {
    const wavPath = pathOf('wav')
    await writeFile(wavPath, pcmToWav(pcm))
    // A listener added to a signal that is already aborted is not called, so an abort during the
    // write has to be caught here. From this check to the listener nothing waits, so none slips
    // between.
    if (signal?.aborted) throw new Error('Transcription aborted')
    return transcribeFile(helperPath, wavPath, options.startHelperProcess, signal)
  })
}

function transcribeFile(
  helperPath: string,
  wavPath: string,
  startHelperProcess: StartHelperProcess,
  signal: AbortSignal | undefined,
): Promise<string> {
  return new Promise((resolve, reject) => {
    // Null means that no result has come, which keeps an empty transcription apart from none. A
    // later result replaces an earlier one.
    let text: string | null = null
    let hasFailed = false
    let isAsked = false

    // Uses helper, which is assigned further down, so lines may arrive only after
    // startHelperProcess has returned.
    function handleLine(line: string): void {
      const event = parseJsonAs(eventSchema, line)
      if (event?.type === 'error') hasFailed = true
      if (event?.type === 'transcription') text = event.text
      // The path is sent once even if the helper reports ready again, since its input is closed
      // right after.
      if (event?.type !== 'status' || event.state !== 'ready' || isAsked) return
      isAsked = true
      helper.write({ type: 'transcribe', path: wavPath })
      helper.endInput()
    }

    function abort(): void {
      helper.kill('SIGTERM')
      // Rejects without waiting for the exit; when the exit comes, settling the promise again has
      // no effect.
      reject(new Error('Transcription aborted'))
    }

    function end(): void {
      // The signal may outlive this call, and a listener left on it would keep the finished helper
      // in memory.
      signal?.removeEventListener('abort', abort)
    }

    const helper = startHelperProcess({
      path: helperPath,
      onLine: handleLine,
      // Nothing is rejected here: the kill ends the process, and onExit then reports the failure.
      onOverflow: () => helper.kill('SIGTERM'),
      // The helper has exited or closed its input; its exit is handled separately.
      onInputError: () => helper.kill('SIGTERM'),
      onError(error) {
        end()
        reject(error)
      },
      onExit({ code }) {
        end()
        // An error event counts even with exit code 0, and a text that came before a failed exit
        // is dropped.
        if (hasFailed || code !== 0) reject(new Error(`Speech transcriber failed (exit ${code})`))
        else if (text === null) reject(new Error(`Speech transcriber exited with code ${code} without result`))
        else resolve(text)
      },
    })
    signal?.addEventListener('abort', abort, { once: true })
  })
}
