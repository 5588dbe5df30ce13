const DICTATION_PCM_BYTES_PER_SECOND = 32_000

const STANDARD_SAFETY_MARGIN_MS = 1500
const SHORT_CONFIG_SAFETY_THRESHOLD_SECONDS = 10
const STANDARD_WARNING_LEAD_SECONDS = 60
const SHORT_CONFIG_WARNING_THRESHOLD_SECONDS = 120
const SHORT_CONFIG_WARNING_RATIO = 0.2
const SHORT_CONFIG_MIN_WARNING_LEAD_SECONDS = 10
const HTTP_LIMIT_NORMALIZATION_TOLERANCE_MS = 1500

/** How much 16 kHz 16-bit mono PCM a take may hold. */
export interface DurationBudgetPlan {
  readonly maxDurationSeconds: number
  readonly maxAudioBytes: number
  /** Where the take is stopped: a little before the backend would refuse it. */
  readonly safeStopBytes: number
  /** Where the user is warned; absent when there is no room for it. */
  readonly warning?: { readonly triggerBytes: number; readonly leadSeconds: number }
}

/** Parses whole seconds from a number or string; null when it is not a limit. */
export function parseDictationMaxDurationSeconds(value: unknown): number | null {
  const seconds = typeof value === 'string' && value.trim() !== '' ? Number(value) : value
  return typeof seconds === 'number' && Number.isFinite(seconds) && seconds >= 1 ? Math.floor(seconds) : null
}

/** The limit sent for the running dictation overrides the configuration. */
export function resolveEffectiveDurationLimitSeconds(sessionLimit: unknown, configLimit: unknown): number | null {
  return parseDictationMaxDurationSeconds(sessionLimit) ?? parseDictationMaxDurationSeconds(configLimit)
}

/** Whole samples only. */
function alignEvenPcmBytes(bytes: number): number {
  return Number.isFinite(bytes) && bytes > 0 ? Math.floor(bytes / 2) * 2 : 0
}

function safetyMarginMs(limitSeconds: number): number {
  if (limitSeconds >= SHORT_CONFIG_SAFETY_THRESHOLD_SECONDS) return STANDARD_SAFETY_MARGIN_MS
  return Math.min(1000, Math.max(200, limitSeconds * 150))
}

function warningLeadSeconds(limitSeconds: number): number {
  if (limitSeconds >= SHORT_CONFIG_WARNING_THRESHOLD_SECONDS) return STANDARD_WARNING_LEAD_SECONDS
  return Math.max(SHORT_CONFIG_MIN_WARNING_LEAD_SECONDS, Math.floor(limitSeconds * SHORT_CONFIG_WARNING_RATIO))
}

export function computeDurationBudgetPlan(limit: unknown): DurationBudgetPlan | null {
  const maxDurationSeconds = parseDictationMaxDurationSeconds(limit)
  if (maxDurationSeconds === null) return null
  const maxAudioBytes = maxDurationSeconds * DICTATION_PCM_BYTES_PER_SECOND
  const marginBytes = alignEvenPcmBytes((DICTATION_PCM_BYTES_PER_SECOND * safetyMarginMs(maxDurationSeconds)) / 1000)
  const safeStopBytes = Math.max(2, maxAudioBytes - marginBytes)
  const leadSeconds = warningLeadSeconds(maxDurationSeconds)
  const triggerBytes = safeStopBytes - leadSeconds * DICTATION_PCM_BYTES_PER_SECOND
  const plan = { maxDurationSeconds, maxAudioBytes, safeStopBytes }
  return triggerBytes > 0 ? { ...plan, warning: { triggerBytes, leadSeconds } } : plan
}

/** How much of a chunk still fits into the budget. */
export function clampPcmChunkByteLength(chunkBytes: number, acceptedBytes: number, safeStopBytes: number): number {
  return alignEvenPcmBytes(Math.min(chunkBytes, alignEvenPcmBytes(safeStopBytes - acceptedBytes)))
}

export function isAudioDurationLikelyAtLimit(durationMs: number | undefined, limit: unknown): boolean {
  const limitSeconds = parseDictationMaxDurationSeconds(limit)
  if (limitSeconds === null || durationMs === undefined || !Number.isFinite(durationMs) || durationMs <= 0) return false
  return durationMs >= limitSeconds * 1000 - HTTP_LIMIT_NORMALIZATION_TOLERANCE_MS
}
