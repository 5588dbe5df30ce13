import os from 'node:os'
import {
  addBreadcrumb,
  addEventProcessor,
  dedupeIntegration,
  type ErrorEvent,
  type EventHint,
  eventFiltersIntegration,
  functionToStringIntegration,
  getCurrentScope,
  initWithoutDefaultIntegrations,
  linkedErrorsIntegration,
  makeNodeTransport,
  startInactiveSpan,
  startNewTrace,
  withScope,
} from '@sentry/node'
import { createFeedbackScrubProcessor, scrubAttachments } from '#shared/diagnostic-feedback/feedback-scrub-processor'
import { scrubSentryEventWith } from '#shared/diagnostic-feedback/scrub-crash-event'
import type { CoreCrashClient } from './desktop-reporter'
import { redactDesktopLogText } from './redact-log-text'
import { readRuntimeRedactionHints } from './redaction-hints'
import { createUnsentReport } from './unsent-report'
import { configureVoiceInputPerformanceSpanFactory } from './voice-input-performance'
import { resolveDesktopTraceSampleRate, scrubVoiceInputPerformanceTransaction } from './voice-input-transaction'

export interface CoreSentryOptions {
  readonly dsn: string
  readonly release: string
  readonly environment: string
  readonly channel: string
  readonly isPackaged: boolean
  readonly tags: Readonly<Record<string, string>>
  /** Where the report of a fault that ends the process waits for the next run. */
  readonly unsentReportPath: string
  /** Whether an uncaught error should be ignored, such as a lost network connection. */
  isIgnoredFault(error: unknown): boolean
}

// Parts of the client that read request data, source lines, console output or local variables stay out: what a user
// dictates passes through all of them.
const integrations = () => [
  eventFiltersIntegration(),
  functionToStringIntegration(),
  linkedErrorsIntegration(),
  dedupeIntegration(),
  {
    name: 'ClearLeakedScopeAttachments',
    processEvent: <Event>(event: Event): Event => {
      getCurrentScope().clearAttachments()
      return event
    },
  },
]

function scrubReport(event: ErrorEvent, hint: EventHint): ErrorEvent {
  const hints = readRuntimeRedactionHints()
  scrubAttachments(hint.attachments ?? [], hints)
  return scrubSentryEventWith(event, (text) => redactDesktopLogText(text, hints))
}

/** Starts the client that sends the core's reports. Everything that leaves goes through a scrubber here. */
export function startCoreSentry(options: CoreSentryOptions): CoreCrashClient {
  const { channel, isPackaged, isIgnoredFault } = options
  const unsentReport = createUnsentReport(options.unsentReportPath)
  const client = initWithoutDefaultIntegrations({
    dsn: options.dsn,
    release: options.release,
    environment: options.environment,
    dist: channel,
    integrations: integrations(),
    initialScope: {
      tags: options.tags,
      contexts: { os: { name: os.type(), version: os.release() }, device: { arch: os.arch() } },
    },
    transport: unsentReport.wrapTransport(makeNodeTransport),
    includeServerName: false,
    attachStacktrace: false,
    dataCollection: { userInfo: false, stackFrameVariables: false },
    enableRuntimeChannelInjection: false,
    normalizeDepth: 8,
    traceLifecycle: 'static',
    tracesSampler: ({ name }) => resolveDesktopTraceSampleRate(channel, isPackaged, name),
    beforeSend: scrubReport,
    beforeSendTransaction: scrubVoiceInputPerformanceTransaction,
  })
  addEventProcessor(createFeedbackScrubProcessor({ getIdentityHints: readRuntimeRedactionHints }))
  configureVoiceInputPerformanceSpanFactory((span) => startNewTrace(() => startInactiveSpan(span)))

  function reportUncaught(error: unknown, level: 'fatal' | 'error'): void {
    const mechanism = { handled: false, type: 'uncaught' }
    withScope((scope) => {
      scope.setLevel(level)
      scope.captureException(error, { mechanism })
    })
  }
  // This event comes before the handlers that decide whether the process goes on.
  process.on('uncaughtExceptionMonitor', (error) => {
    if (!isIgnoredFault(error)) unsentReport.whileEnding(() => reportUncaught(error, 'fatal'))
  })
  process.on('unhandledRejection', (reason) => {
    if (!isIgnoredFault(reason)) reportUncaught(reason, 'error')
  })

  const unsent = unsentReport.take()
  if (Array.isArray(unsent)) void client?.sendEnvelope(unsent as Parameters<typeof client.sendEnvelope>[0])
  return { addBreadcrumb, withScope }
}
