/*
 * Runs an extraction off the page's main thread: a start message leads to progress messages and
 * then one result.
 */
import { openAudioImportDirectory } from '../audio-import-storage'
import type { ExtractMessage, ExtractOutcome, ExtractStart } from '../extract-messages'
import { extractAudioForImport } from './extract-audio'
import { openImportOutputTarget } from './output-target'

const post = (message: ExtractMessage) => self.postMessage(message)

async function extract({ file, tmpFileName }: ExtractStart): Promise<ExtractOutcome> {
  const directory = await openAudioImportDirectory()
  return extractAudioForImport(file, {
    onProgress: (value) => post({ kind: 'progress', value }),
    makeTarget: () => openImportOutputTarget(directory, tmpFileName),
  })
}

self.onmessage = ({ data }: MessageEvent<ExtractStart>) => {
  if (data.kind !== 'start') return
  // The `catch` comes before the `then`, so a storage directory that fails to open still produces
  // a result and the page is not left waiting.
  void extract(data)
    .catch((): ExtractOutcome => ({ ok: false, code: 'extract-failed' }))
    .then((outcome) => post({ kind: 'result', outcome }))
}
