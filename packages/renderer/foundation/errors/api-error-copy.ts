import * as titles from '#renderer/messages/error-pages'
import * as m from '#renderer/messages/request-errors'
import { API_CODE } from '#shared/backend-api/codes'
import { readApiEnvelope } from '#shared/backend-api/envelope'
import { formatBytes } from '../browser/format'
import { ApiBusinessError, getBusinessCode, HttpError, MaybeSavedError } from '../http/request-errors'
import { classifyRequestError, isAbortError } from './classify-request-error'

export interface ApiErrorCopy {
  readonly message: string
  /** The business code that the message was chosen by. */
  readonly code?: number
}

type Message = () => string

const BY_CODE = new Map<number, Message>([
  [API_CODE.notFound, m.requestNotFound],
  [API_CODE.noteNotFound, m.requestNotFound],
  [API_CODE.textChanged, m.requestTextChanged],
  [API_CODE.tooManyRequests, m.requestTooMany],
  [API_CODE.accountMissing, m.requestAccountMissing],
  [API_CODE.accountSuspended, m.requestAccountSuspended],
  [API_CODE.accountBanned, m.requestAccountSuspended],
  [API_CODE.noCredits, m.requestNoCredits],
  [API_CODE.notOffered, m.requestNotOffered],
  [API_CODE.sessionLocked, m.requestChatLocked],
  [API_CODE.timePassed, m.requestTimePassed],
  [API_CODE.modelMissing, m.requestModelMissing],
  [API_CODE.modelFailed, m.requestModelFailed],
  [API_CODE.modelUnreachable, m.requestModelUnreachable],
  [API_CODE.modelUnknown, m.requestModelUnknown],
  [API_CODE.modelKeyRefused, m.requestModelKeyRefused],
  [API_CODE.modelLimitReached, m.requestModelLimitReached],
  [API_CODE.modelBrokeOff, m.requestModelBrokeOff],
  [API_CODE.modelAddressWrong, m.requestModelAddressWrong],
  [API_CODE.modelTooLong, m.requestModelTooLong],
  [API_CODE.recogniserMissing, m.requestRecogniserMissing],
  [API_CODE.diskFull, m.requestDiskFull],
])

const BY_STATUS = new Map<number, Message>([
  [401, m.requestSignedOut],
  [405, m.requestNotOffered],
  [413, m.requestTooLarge],
  [429, m.requestTooMany],
])

const BY_TYPE = {
  network: { title: titles.errorNetworkTitle, message: m.requestNetworkFailed },
  'not-found': { title: titles.errorMissingTitle, message: m.requestNotFound },
  forbidden: { title: titles.errorForbiddenTitle, message: m.requestForbidden },
  server: { title: titles.errorServerTitle, message: m.requestServerFailed },
  unknown: { title: titles.errorUnknownTitle, message: m.requestFailed },
}

export function errorCopyForType(type: keyof typeof BY_TYPE): { title: Message; message: Message } {
  return BY_TYPE[type]
}

/** The message for a failed backend call; null when nothing should be shown. */
export function toApiErrorCopy(error: unknown, fallback: Message = m.requestFailed): ApiErrorCopy | null {
  if (isAbortError(error)) return null
  if (error instanceof MaybeSavedError) return { message: m.requestMaybeSaved() }
  if (error instanceof HttpError) {
    if (error.status === 401) return { message: m.requestSignedOut() }
    if (isPlatformRefusal(error)) return { message: m.requestPlatformInvalid() }
  }

  const code = error instanceof HttpError ? businessCodeOfHttpError(error) : getBusinessCode(error)
  if (code === undefined) return { message: messageForFailure(error, fallback) }
  if (code === API_CODE.silent && !(error instanceof HttpError)) return null
  if (code === API_CODE.storageFull)
    return { message: storageQuotaMessage(bodyOf(error)) ?? m.requestStorageFull(), code }
  return { message: (businessCodeMessage(code) ?? fallback)(), code }
}

export function businessCodeMessage(code: number): Message | undefined {
  return BY_CODE.get(code)
}

/** A body may repeat its HTTP status as code, which says nothing about the business. */
export function businessCodeOfHttpError({ body }: HttpError): number | undefined {
  const code = readApiEnvelope(body)?.code
  return code === undefined || code === 0 || (code >= 400 && code <= 599) ? undefined : code
}

/** How much room is left, where the refusal says so. */
export function storageQuotaMessage(body: unknown): string | undefined {
  const { usedSize, limitSize, reservedBytes = 0 } = (readApiEnvelope(body)?.data ?? {}) as Record<string, unknown>
  if (!isSize(usedSize) || !isSize(limitSize) || limitSize === 0 || !isSize(reservedBytes)) return undefined
  const remaining = formatBytes(Math.max(0, limitSize - usedSize - reservedBytes))
  return reservedBytes > 0 ? m.requestStorageHeld({ remaining }) : m.requestStorageLeft({ remaining })
}

function messageForFailure(error: unknown, fallback: Message): string {
  const { type, statusCode } = classifyRequestError(error)
  const byStatus = statusCode === undefined ? undefined : BY_STATUS.get(statusCode)
  return (byStatus ?? (type === 'unknown' ? fallback : BY_TYPE[type].message))()
}

function isPlatformRefusal({ status, body }: HttpError): boolean {
  return status === 400 && (body as { reason?: unknown } | null)?.reason === 'platform_invalid'
}

function bodyOf(error: unknown): unknown {
  if (error instanceof HttpError) return error.body
  return error instanceof ApiBusinessError ? error.responseBody : undefined
}

function isSize(value: unknown): value is number {
  return typeof value === 'number' && Number.isFinite(value) && value >= 0
}
