import type { Scope, User } from '@sentry/browser'
import { generateProvisionalHexEventId } from '#shared/diagnostic-feedback/event-id'
import type { PayloadAttachment } from '#shared/diagnostic-feedback/json-attachment'
import {
  createRecentFaultRing,
  type FaultLevel,
  type RecentFaultEntry,
  type RecordedFault,
} from '#shared/diagnostic-feedback/recent-fault-ring'
import { pageCrashClient } from './page-crash-client'

export interface RendererReportOptions {
  readonly level?: FaultLevel
  readonly scope?: string
  /** Chosen by a caller that shows the id or continues an earlier report. */
  readonly eventId?: string
  readonly contexts?: Readonly<Record<string, Record<string, unknown>>>
  readonly fingerprint?: readonly string[]
  /** Null sends the report without any user. */
  readonly user?: User | null
  readonly tags?: Readonly<Record<string, string>>
  readonly extra?: Readonly<Record<string, unknown>>
  readonly attachment?: PayloadAttachment
}

const faultRing = createRecentFaultRing()
const reportedErrors = new WeakSet<object>()

const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null

/** The client sends each error object once, so a further report of it goes out as a copy. */
function copyError(error: Error): Error {
  const copy = new Error(error.message, { cause: error.cause })
  copy.name = error.name
  copy.stack = error.stack
  return copy
}

function findTraceId(contexts: RendererReportOptions['contexts'] = {}): string | undefined {
  return Object.values(contexts)
    .map((context) => context.traceId)
    .find((traceId): traceId is string => typeof traceId === 'string')
}

function toError(value: unknown): Error {
  if (value instanceof Error) return value
  try {
    return new Error(String(value))
  } catch {
    return new Error('A value without a text was thrown')
  }
}

function describeReport(scope: Scope, category: string, options: RendererReportOptions): void {
  const { level = 'error', contexts = {}, fingerprint, user, tags, extra = {}, attachment } = options
  scope.setLevel(level)
  scope.setTags({ error_category: category, ...(options.scope && { error_scope: options.scope }), ...tags })
  scope.setExtras({ ...extra })
  if (user !== undefined) scope.setUser(user)
  if (fingerprint !== undefined) scope.setFingerprint([...fingerprint])
  for (const [name, context] of Object.entries(contexts)) scope.setContext(name, context)
  if (attachment !== undefined) scope.addAttachment({ ...attachment, contentType: 'application/json' })
}

/** Reports a page error and returns its event id. It never throws. */
export function reportRendererError(error: unknown, category: string, options: RendererReportOptions = {}): string {
  const { level, scope, eventId, contexts } = options
  const isRepeated = eventId === undefined && isReportedError(error)
  if (eventId === undefined && error instanceof Error) reportedErrors.add(error)

  const original = toError(error)
  const fault = { process: 'renderer', category, scope, level, eventId, cause: original } as const
  const recorded = isRepeated ? null : faultRing.record({ ...fault, traceId: findTraceId(contexts) })
  const sentId = recorded?.entry.eventId ?? generateProvisionalHexEventId()
  const target = isRepeated || eventId !== undefined ? copyError(original) : original

  pageCrashClient.use(({ withScope }) =>
    withScope((report) => {
      describeReport(report, category, options)
      const eventIdOfClient = report.captureException(target, { event_id: sentId })
      recorded?.updateEventId(eventIdOfClient)
    }),
  )
  return sentId
}

/** Reports what broke while a screen was drawn, for the boundary that caught it. */
export function reportRenderError(error: unknown, info: { readonly componentStack?: string | null }): string {
  return reportRendererError(error, 'render', { contexts: { react: { componentStack: info.componentStack ?? '' } } })
}

/** Whether this error object was reported, so that whoever catches it next can leave it alone. */
export function isReportedError(error: unknown): boolean {
  return isObject(error) && reportedErrors.has(error)
}

/** Adds a breadcrumb to this page's next report. */
export function addRendererBreadcrumb(
  category: string,
  message: string,
  data?: Record<string, unknown>,
  level: 'info' | 'warning' | 'error' = 'info',
): void {
  const timestamp = Date.now() / 1000
  pageCrashClient.use(({ addBreadcrumb }) => addBreadcrumb({ category, message, data, level, timestamp }))
}

export function getRecentRendererFaults(): RecentFaultEntry[] {
  return faultRing.getEntries()
}

// The crash-reporting client sends errors that nobody caught by itself, before or after they are recorded here.
const uncaughtFaults = new WeakMap<object, RecordedFault>()
const clientEventIds = new WeakMap<object, string>()

/** Takes over the id under which the client sent an error, so that a problem report can refer to it. */
export function adoptEventId(error: unknown, eventId: string | undefined): void {
  if (!isObject(error) || eventId === undefined) return
  clientEventIds.set(error, eventId)
  uncaughtFaults.get(error)?.updateEventId(eventId)
}

/** Remembers errors that nobody caught. */
export function recordUncaughtFaults(page: Window): () => void {
  function record(cause: unknown): void {
    if (isReportedError(cause)) return
    const eventId = isObject(cause) ? clientEventIds.get(cause) : undefined
    const fault = faultRing.record({ process: 'renderer', category: 'uncaught', cause, eventId })
    if (isObject(cause)) uncaughtFaults.set(cause, fault)
  }
  const onError = ({ error }: ErrorEvent) => record(error)
  const onRejection = ({ reason }: PromiseRejectionEvent) => record(reason)
  page.addEventListener('error', onError)
  page.addEventListener('unhandledrejection', onRejection)
  return () => {
    page.removeEventListener('error', onError)
    page.removeEventListener('unhandledrejection', onRejection)
  }
}
