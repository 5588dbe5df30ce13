import { isRingSdkErrorCode, type RingSdkErrorCode } from '#shared/ring-domain/ring-errors'

const MAX_CAUSE_TRAVERSAL_DEPTH = 6

/** The failure and its nested causes, outermost first. A cycle ends the list. */
export function listCauses(failure: unknown): unknown[] {
  const causes: unknown[] = []
  let cause = failure
  while (cause != null && causes.length <= MAX_CAUSE_TRAVERSAL_DEPTH && !causes.includes(cause)) {
    causes.push(cause)
    cause = readField(cause, 'cause')
  }
  return causes
}

/** Reads a field of a thrown value, which can be anything. */
export function readField(failure: unknown, field: 'cause' | 'code' | 'name'): unknown {
  return typeof failure === 'object' && failure !== null ? Reflect.get(failure, field) : undefined
}

export function listErrorCodes(failure: unknown): string[] {
  return listCauses(failure)
    .map((cause) => readField(cause, 'code'))
    .filter((code) => typeof code === 'string')
}

export function extractRingSdkErrorCode(failure: unknown): RingSdkErrorCode | null {
  return listErrorCodes(failure).find(isRingSdkErrorCode) ?? null
}
