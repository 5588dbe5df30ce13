/**
 * Decides which transactions are sampled and what may leave with a dictation's measurement. The
 * scrubber recognises a dictation by its transaction name and builds a new object from lists of
 * permitted names, so a field that nobody listed is dropped by default. Transactions with other
 * names pass through untouched. The attribute list also yields the type of the names that a trace
 * may set, which keeps recording and sending in step.
 */
export const VOICE_INPUT_SPAN_NAME = 'voice-input.workflow'

const SAFE_TRANSACTION_TAGS = ['platform', 'channel', 'flavor']
/**
 * Contexts, tags and processing metadata are not listed, because the scrubber rebuilds them from
 * narrower lists. Listing one here would copy it whole.
 */
const SAFE_TRANSACTION_FIELDS = [
  'event_id',
  'timestamp',
  'start_timestamp',
  'platform',
  'release',
  'dist',
  'environment',
  'sdk',
  'transaction',
  'type',
  'transaction_info',
]
/**
 * The trace's data is missing here for the same reason: it is filtered by the attribute list.
 */
const SAFE_TRACE_FIELDS = ['trace_id', 'span_id', 'parent_span_id', 'op', 'status', 'origin']
const SAFE_DYNAMIC_SAMPLING_FIELDS = [
  'trace_id',
  'public_key',
  'sample_rate',
  'release',
  'environment',
  'transaction',
  'replay_id',
  'sampled',
  'sample_rand',
  'org_id',
]

/** The only dictation attributes that may be sent with a measurement. */
const SAFE_VOICE_INPUT_ATTRIBUTES = [
  'voice_input.correlation_id',
  'voice_input.source',
  'voice_input.provider',
  'voice_input.post_process_level',
  'voice_input.finish_signal_ms',
  'voice_input.source_stop_ms',
  'voice_input.dictation_session_id',
  'voice_input.dictation_end_sent_ms',
  'voice_input.submitted_ms',
  'voice_input.sentence_polish_signal_ms',
  'voice_input.signal_trigger',
  'voice_input.status_request_count',
  'voice_input.status_request_ms',
  'voice_input.status_response_ms',
  'voice_input.status_response',
  'voice_input.terminal_status_request_ms',
  'voice_input.terminal_status_response_ms',
  'voice_input.terminal_status_response',
  'voice_input.terminal_status_trigger',
  'voice_input.transcribe_done_ms',
  'voice_input.clipboard_written_ms',
  'voice_input.paste_complete_ms',
  'voice_input.workflow_duration_ms',
  'voice_input.outcome',
  'voice_input.error_code',
] as const

/**
 * Derived from the list, so a new attribute has to be permitted there before the trace's code
 * compiles with it.
 */
export type VoiceInputAttribute = (typeof SAFE_VOICE_INPUT_ATTRIBUTES)[number]

type Fields = Record<string, unknown>

/**
 * Refuses null, arrays and objects, which could carry unlisted content under a listed name.
 */
const isScalar = (value: unknown) => ['string', 'number', 'boolean'].includes(typeof value)

/**
 * Lets null and objects through; only undefined is left out.
 */
const isPresent = (value: unknown): boolean => value !== undefined

/**
 * Copies the named fields that pass the test into a new object. Missing fields do not appear as
 * undefined, and a missing source gives an empty object.
 */
function pick(fields: unknown, names: readonly string[], accept = isPresent): Fields {
  const source = (fields ?? {}) as Fields
  return Object.fromEntries(names.filter((name) => accept(source[name])).map((name) => [name, source[name]]))
}

/** The sample rate: dictations are always sampled on pre-release channels. */
export function resolveDesktopTraceSampleRate(channel: string, isPackaged: boolean, spanName: string): number {
  if (spanName === VOICE_INPUT_SPAN_NAME && channel === 'canary') return 1
  // Packaged builds send about three in ten; development builds send all.
  return isPackaged ? 0.3 : 1
}

/** Reduces the measurement of a dictation to what is known to be harmless; null drops it. Others pass unchanged. */
export function scrubVoiceInputPerformanceTransaction<Transaction extends { transaction?: string; contexts?: object }>(
  transaction: Transaction,
): Transaction | null {
  if (transaction.transaction !== VOICE_INPUT_SPAN_NAME) return transaction
  // The type parameter names just two fields, so the others are read through a cast.
  const { contexts, tags, sdkProcessingMetadata } = transaction as Fields
  const trace = ((contexts ?? {}) as Fields).trace as Fields | undefined
  const data = trace?.data as Fields | undefined
  // A skipped dictation is not worth a measurement and is dropped whole.
  if (data?.['voice_input.outcome'] === 'skipped') return null

  const dynamicSamplingContext = (sdkProcessingMetadata as Fields | undefined)?.dynamicSamplingContext
  // The trace context is present even if it was missing before, then empty. Tags and the sampling
  // context appear only if the transaction had them.
  return {
    ...pick(transaction, SAFE_TRANSACTION_FIELDS),
    contexts: {
      trace: {
        ...pick(trace, SAFE_TRACE_FIELDS),
        ...(data && { data: pick(data, SAFE_VOICE_INPUT_ATTRIBUTES, isScalar) }),
      },
    },
    ...(tags !== undefined && { tags: pick(tags, SAFE_TRANSACTION_TAGS, isScalar) }),
    ...(dynamicSamplingContext !== undefined && {
      sdkProcessingMetadata: {
        dynamicSamplingContext: pick(dynamicSamplingContext, SAFE_DYNAMIC_SAMPLING_FIELDS, isScalar),
      },
    }),
  } as unknown as Transaction
}
