import {
  type AudioHelperCommand,
  audioHelperMessageSchema,
  type ProbedAudio,
} from '#shared/audio-import/helper-protocol'
import type { AudioImportCode } from '#shared/ipc/audio-import'
import { parseJsonAs } from '#shared/recording-domain/storage/parse-json'
import { runHelper } from '../run-helper'
import { AudioImportError } from './audio-import-error'

const MAX_OUTPUT_CHARACTERS = 16_384

export interface AudioHelperJob {
  readonly executable: string | null
  readonly signal: AbortSignal
  onProgress(fraction: number): void
}

export async function probeAudio(input: string, job: AudioHelperJob): Promise<ProbedAudio> {
  const { source } = await run({ operation: 'probe', input }, job)
  if (source === undefined) throw new AudioImportError('extract-failed')
  return source
}

export async function convertAudio(command: AudioHelperCommand, job: AudioHelperJob): Promise<void> {
  if (!(await run(command, job)).isComplete) throw new AudioImportError('extract-failed')
}

async function run(command: AudioHelperCommand, { executable, signal, onProgress }: AudioHelperJob) {
  if (executable === null) throw new AudioImportError('native-unavailable')
  const report: { source?: ProbedAudio; isComplete?: boolean; failure?: AudioImportCode } = {}
  const outcome = await runHelper(executable, `${JSON.stringify(command)}\n`, signal, {
    maxOutput: MAX_OUTPUT_CHARACTERS,
    parseLine(line) {
      const message = parseJsonAs(audioHelperMessageSchema, line)
      if (message?.kind === 'probe') report.source = message.source
      if (message?.kind === 'complete') report.isComplete = true
      if (message?.kind === 'failure') report.failure = message.code
      if (message?.kind === 'progress') onProgress(message.value)
      return message === null ? 'stop' : undefined
    },
  })
  if (outcome.kind === 'cancelled') throw new AudioImportError('cancelled')
  if (outcome.kind === 'spawn-failed') {
    throw new AudioImportError(outcome.error.code === 'ENOENT' ? 'native-unavailable' : 'extract-failed')
  }
  const hasEndedWell = outcome.kind === 'exited' && outcome.code === 0 && outcome.rest.trim() === ''
  if (report.failure !== undefined || !hasEndedWell) throw new AudioImportError(report.failure ?? 'extract-failed')
  return report
}
