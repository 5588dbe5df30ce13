import type { DesktopBreadcrumb, DesktopReporter, DesktopReportOptions } from '#main/lib/reporter'
import type { PayloadAttachment } from '#shared/diagnostic-feedback/json-attachment'
import { scrubString } from '#shared/diagnostic-feedback/scrub-string'
import { isRingErrorCode, isRingSdkErrorCode } from '#shared/ring-domain/ring-errors'
import { SAFE_ATTACHMENT_FILENAME_PATTERN } from './drift-attachment'
import { classifyRingTelemetryNoise, noiseReasonForErrorCode, type RingTelemetryNoiseReason } from './noise'
import { buildSanitizedExtra, type RingTelemetryContext } from './telemetry-extra'

export type RingFaultKind =
  | 'm4a_encoder_failure'
  | 'dfu_failure'
  | 'dfu_watchdog_timeout'
  | 'gateway_unexpected_error'
  | 'store_corruption'
  | 'worker_unexpected_exit'
  | 'protocol_handshake_failure'

export interface RingFaultInput {
  readonly kind: RingFaultKind
  /** What went wrong, in lower snake case or as an error code. */
  readonly key: string
  /** Only its codes are sent, never its message or stack. */
  readonly cause?: unknown
  readonly context?: RingTelemetryContext
  readonly attachment?: PayloadAttachment | null
  /** Faults of one kind and key are sent once per run, or once per value of this. */
  readonly dedupKey?: string
  readonly level?: 'error' | 'warning'
}

export type RingFaultOutcome =
  | { readonly reported: false; readonly suppressedReason: RingTelemetryNoiseReason }
  | { readonly reported: true; readonly fingerprint: readonly string[] }

export interface RingBreadcrumbInput {
  readonly event: string
  readonly level?: DesktopBreadcrumb['level']
  readonly context?: RingTelemetryContext
  readonly noiseReason?: RingTelemetryNoiseReason
}

/** The only way for ring code to report. It drops expected conditions and never names a ring. */
export interface RingReporter {
  reportFault(fault: RingFaultInput): RingFaultOutcome
  recordBreadcrumb(breadcrumb: RingBreadcrumbInput): void
  recordNoise(
    reason: RingTelemetryNoiseReason,
    options?: { readonly emitBreadcrumb?: boolean; readonly context?: RingTelemetryContext },
  ): void
}

export type RingTelemetrySink = Omit<DesktopReporter, 'getRecentMainFaults'>

const SAFE_KEY_SLUG_PATTERN = /^[a-z][a-z0-9_]{0,47}$/
/** The forms of a MAC address, UUID or hash that a slug could hold. A UUID begins with a long hex run. */
const IDENTIFIER_IN_SLUG = /(?:^|_)(?:[0-9a-f]{2}(?:_[0-9a-f]{2}){5}|[0-9a-f]{8,})(?:_|$)/

function trySanitizeKeySlug(key: string): string | null {
  const text = scrubString(key).trim()
  const asCode = text.toUpperCase()
  if (isRingErrorCode(asCode) || isRingSdkErrorCode(asCode)) return text.toLowerCase()
  return SAFE_KEY_SLUG_PATTERN.test(text) && !IDENTIFIER_IN_SLUG.test(text) ? text : null
}

function buildReportOptions(fault: RingFaultInput, slug: string): DesktopReportOptions {
  const { kind, attachment } = fault
  const extra = buildSanitizedExtra(fault.context, fault.cause)
  const dedupSlug = trySanitizeKeySlug(fault.dedupKey ?? '')
  return {
    kind: 'ring',
    key: [kind, slug],
    tags: { ring_fault_kind: kind, ...(extra.ringIdHash !== null && { ring_id_hash: extra.ringIdHash }) },
    extra,
    ...(attachment && SAFE_ATTACHMENT_FILENAME_PATTERN.test(attachment.filename) && { attachment }),
    ...(dedupSlug !== null && { dedupKey: ['ring', kind, slug, dedupSlug].join(':') }),
  }
}

/** The sink is the core's crash reporter, `core.reporter`. */
export function createRingReporter(sink: RingTelemetrySink): RingReporter {
  function reportFault(fault: RingFaultInput): RingFaultOutcome {
    const noise = noiseReasonForErrorCode(fault.context?.errorCode) ?? classifyRingTelemetryNoise(fault.cause)
    if (noise !== null) return { reported: false, suppressedReason: noise }

    const slug = trySanitizeKeySlug(fault.key) ?? 'unexpected'
    const message = scrubString(`Ring fault [${fault.kind}]: ${slug}`)
    const options = buildReportOptions(fault, slug)
    if (fault.level === 'warning') sink.reportDesktopWarning(message, options)
    else sink.reportDesktopError(new Error(message), options)
    return { reported: true, fingerprint: ['desktop', 'ring', fault.kind, slug] }
  }

  function recordBreadcrumb({ event, level = 'info', context, noiseReason }: RingBreadcrumbInput): void {
    const data = { ...buildSanitizedExtra(context), noiseReason: noiseReason ?? null }
    sink.addDesktopBreadcrumb({ category: 'desktop.ring', message: scrubString(event), level, data })
  }

  return {
    reportFault,
    recordBreadcrumb,
    recordNoise(noiseReason, { emitBreadcrumb, context } = {}) {
      if (emitBreadcrumb) recordBreadcrumb({ event: 'noise_suppressed', context, noiseReason })
    },
  }
}
