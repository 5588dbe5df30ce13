import { isVaultError } from '#shared/recording-domain/storage/vault-result'
import type { ExportInbound, ExportOutbound } from './export/export-messages'
import { transcodePcm } from './export/transcode-pcm'
import { createTranscodePortClient, type TranscodePortOptions } from './export/transcode-port-client'

const post = (message: ExportOutbound) => self.postMessage(message)

let cancelJob = async () => {}

async function runTranscodeJob(request: TranscodePortOptions): Promise<void> {
  const client = createTranscodePortClient(request)
  // The job fails at its next read or write.
  cancelJob = client.abort
  try {
    const onProgress = (fraction: number) => post({ type: 'progress', fraction })
    post({ type: 'done', ...(await transcodePcm({ pcm: client, sink: client, onProgress })) })
  } catch (error) {
    const message = error instanceof Error ? error.message : String(error)
    post({ type: 'failed', message, code: isVaultError(error) ? error.code : undefined })
  }
}

self.addEventListener('message', ({ data }: MessageEvent<ExportInbound>) => {
  void (data.type === 'cancel' ? cancelJob() : runTranscodeJob(data))
})
