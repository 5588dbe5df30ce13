import { API_CODE } from '#shared/backend-api/codes'
import { ApiRefusal } from '../http/refusals'

const CODES = {
  missing: API_CODE.modelMissing,
  unreachable: API_CODE.modelUnreachable,
  unknown: API_CODE.modelUnknown,
  'key refused': API_CODE.modelKeyRefused,
  'limit reached': API_CODE.modelLimitReached,
  'wrong address': API_CODE.modelAddressWrong,
  'too long': API_CODE.modelTooLong,
  /** Without a word, as some servers do with a request that is too long. */
  closed: API_CODE.modelFailed,
  'broken off': API_CODE.modelBrokeOff,
  'too slow': API_CODE.modelFailed,
  unusable: API_CODE.modelFailed,
  'tool called': API_CODE.modelFailed,
  failed: API_CODE.modelFailed,
} as const

export type ModelProblem = keyof typeof CODES

/**
 * The language model gave no whole answer. A call that lets it pass refuses with its code. Its text holds nothing that
 * the model's server has said, since that may repeat the key or the user's words.
 */
export class ModelFailure extends ApiRefusal {
  constructor(
    readonly problem: ModelProblem,
    status?: number,
  ) {
    super(CODES[problem], `The language model: ${problem}${status === undefined ? '' : ` (HTTP ${status})`}`)
  }
}

export function toModelFailure(error: unknown): ModelFailure {
  if (error instanceof ModelFailure) return error
  console.error(error)
  return new ModelFailure('failed')
}
