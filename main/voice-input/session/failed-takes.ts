import type { VoiceInputDictationPostProcessLevel } from '#shared/voice-input-domain/dictation-polish-level'
import { fromServerTranscriptionPolishLevel } from '#shared/voice-input-domain/dictation-polish-level'
import {
  isSelectionBasedAssistantTrigger,
  type NewVoiceInputHistoryEntry,
  type VoiceInputHistoryTranscriptionFailure,
} from '#shared/voice-input-domain/history-entry'
import { isRingServerAskAi } from '#shared/voice-input-domain/session-selectors'
import type { VoiceInputCaptureInput, VoiceInputState } from '#shared/voice-input-domain/session-state'
import type { FailedAudioStore, VoiceHistoryStore } from '../ports/history-services'
import type { CapturedTakeAudio, SttConfig, TranscribeSavedAudio } from '../ports/recording-services'
import {
  classifyHistoryTranscriptionFailure,
  extractVoiceBusinessCode,
  isRetryableTranscriptionFailure,
  toWorkflowFailureEvent,
} from '../speech/transcription-failure'
import type { FrontmostApp } from './history-recorder'
import type { SelectionCapture } from './selection-capture'
import type { SessionContext } from './session-context'
import type { TranscriptionConfigs } from './transcription-config'

export interface TakeFailure {
  readonly code: string
  readonly message: string
  readonly businessCode?: number | null
  readonly cause?: unknown
}

/** Keeps the words of a take that could not be recognised, and recognises them when the user asks again. */
export interface FailedTakes {
  /** Saves the audio first; the failure is shown once it can offer the retry. */
  saveAndFail(sessionId: string, audio: CapturedTakeAudio, failure: TakeFailure): void
  retry(entryId: string, input: VoiceInputCaptureInput, polishLevel: VoiceInputDictationPostProcessLevel): void
  /** A save in progress is discarded, a retry ended. */
  cancel(): void
}

export interface FailedTakesOptions {
  readonly history: VoiceHistoryStore
  readonly failedAudioStore: FailedAudioStore
  readonly transcribeSavedAudio: TranscribeSavedAudio
  readonly configs: TranscriptionConfigs
  readonly selection: SelectionCapture
  getFrontmostApp(): FrontmostApp
}

function describeRequest(
  state: VoiceInputState,
  audio: CapturedTakeAudio,
  settledSelectedText: string | undefined,
): Pick<
  NewVoiceInputHistoryEntry,
  'type' | 'entryKind' | 'dictationPostProcessLevel' | 'trigger' | 'selectedText' | 'selectedTextMethod'
> {
  const { session, contextCapture, assistantTrigger, purpose } = state
  const isAskedOnRing = purpose === 'ring_ask' || ('input' in session && isRingServerAskAi(session.input))
  if (audio.source === 'ring' && isAskedOnRing) return { type: 'askAi', entryKind: 'ring_ask' }
  if (!state.assistantEnabled || state.mode !== 'askAi') {
    const { dictationPostProcessLevel } = state
    const level = session.kind === 'transcribing' ? session.plan.dictationLevel : dictationPostProcessLevel
    return { type: 'transcription', entryKind: 'dictation', dictationPostProcessLevel: level }
  }
  const isReadable = contextCapture.status === 'readable'
  const selectedText = isReadable ? contextCapture.selectedText : settledSelectedText
  const hasSelection =
    purpose === 'selection_rewrite' || selectedText !== undefined || isSelectionBasedAssistantTrigger(assistantTrigger)
  return {
    type: 'askAi',
    entryKind: hasSelection ? 'selection_rewrite' : 'desktop_assistant',
    ...(assistantTrigger && { trigger: assistantTrigger }),
    ...(selectedText !== undefined && { selectedText }),
    ...(isReadable && { selectedTextMethod: contextCapture.method }),
  }
}

export function createFailedTakes(context: SessionContext, options: FailedTakesOptions): FailedTakes {
  const { history, failedAudioStore, transcribeSavedAudio, configs, selection, getFrontmostApp } = options
  /** The take whose audio is being saved; cleared when the user moves on. */
  let savingSessionId: string | null = null
  let activeRetry: AbortController | null = null

  async function saveAndFail(sessionId: string, audio: CapturedTakeAudio, takeFailure: TakeFailure): Promise<void> {
    const { code, message, businessCode, cause } = takeFailure
    const isOnline = context.isOnline()
    const failure = classifyHistoryTranscriptionFailure(code, message, businessCode, cause, isOnline)
    // As it was when the take failed, not as it will be when the file is written.
    const request = describeRequest(context.getState(), audio, selection.getSettledSelectedText())
    const app = getFrontmostApp()

    savingSessionId = sessionId
    const audioAsset = await failedAudioStore.saveAudio(audio)
    const { sessionId: currentSessionId, session } = context.getState()
    if (context.isInactive() || currentSessionId !== sessionId || savingSessionId !== sessionId) {
      if (audioAsset) void failedAudioStore.deleteAudio(audioAsset)
      return
    }
    savingSessionId = null
    const event = toWorkflowFailureEvent(code, message, toErrorPayload(takeFailure), {
      atMs: context.now(),
      isOnline: context.isOnline(),
      isTranscribing: session.kind === 'transcribing',
      sessionId,
    })
    if (!audioAsset || event.type !== 'WORKFLOW_FAILED') {
      context.dispatch(event)
      return
    }
    const { id: entryId } = history.historyAdd({
      ...request,
      outcome: 'transcription_failed',
      transcribedText: '',
      audioAsset,
      transcriptionFailure: failure,
      ...app,
    })
    context.dispatch({ ...event, retryableEntry: { entryId, failure } })
  }

  async function readSavedAudio(entryId: string) {
    const asset = (await history.historyGetEntry(entryId))?.audioAsset
    const audio = asset && (await failedAudioStore.readAudio(asset))
    return asset && audio ? { asset, bytes: audio.bytes } : null
  }

  /** The entry records the latest reason, and the capsule offers another attempt. */
  function failAgain(
    entryId: string,
    sessionId: string | undefined,
    { code, message, businessCode, cause }: TakeFailure,
  ): void {
    const isOnline = context.isOnline()
    const failure: VoiceInputHistoryTranscriptionFailure = classifyHistoryTranscriptionFailure(
      code,
      message,
      businessCode,
      cause,
      isOnline,
    )
    history.historyUpdateEntry(entryId, (entry) => ({ ...entry, transcriptionFailure: failure }))
    context.dispatch({
      type: 'TRANSCRIPTION_FAILED',
      atMs: context.now(),
      sessionId,
      code,
      message,
      retryableEntry: { entryId, failure },
      failureKind: failure.reason === 'network' ? 'network' : 'generic',
      ...(businessCode !== undefined && { businessCode }),
    })
  }

  async function retry(
    entryId: string,
    input: VoiceInputCaptureInput,
    polishLevel: VoiceInputDictationPostProcessLevel,
  ): Promise<void> {
    activeRetry?.abort()
    const controller = new AbortController()
    activeRetry = controller
    const sessionId = context.getState().sessionId ?? undefined
    const isCurrent = () => {
      const state = context.getState()
      const isAwaited = state.session.kind === 'transcribing' && (state.sessionId ?? undefined) === sessionId
      return !context.isInactive() && activeRetry === controller && isAwaited
    }

    const saved = await readSavedAudio(entryId)
    if (!isCurrent()) return
    if (!saved) {
      activeRetry = null
      const code = 'FAILED_AUDIO_UNAVAILABLE'
      const message = 'Saved failed audio is unavailable.'
      context.dispatch({ type: 'WORKFLOW_FAILED', atMs: context.now(), sessionId, code, message })
      return
    }
    const { asset, bytes } = saved
    const config = await configs.resolveForRetry(input.source === 'ring', polishLevel)
    if (!isCurrent()) return
    if (!config) {
      activeRetry = null
      failAgain(entryId, sessionId, { code: 'MISSING_API_KEY', message: 'STT credentials unavailable' })
      return
    }
    const { format, source, durationMs } = asset
    context.logInfo('capsule audio retry started', { format, source, provider: config.provider })
    const result = await transcribeSavedAudio(bytes, format, config, controller.signal, durationMs)
    if (!isCurrent()) return
    activeRetry = null
    if (result.kind === 'failed') {
      finishFailedRetry(entryId, sessionId, result.error)
      return
    }
    context.dispatch({
      type: 'TRANSCRIBE_DONE',
      atMs: context.now(),
      sessionId,
      text: result.kind === 'text' ? result.text : '',
      selectedTextLength: selection.getSettledSelectedText()?.length,
      appliedPostProcessLevel: resolveAppliedLevel(config) ?? polishLevel,
    })
  }

  function finishFailedRetry(entryId: string, sessionId: string | undefined, cause: Error): void {
    const code = 'TRANSCRIPTION_FAILED'
    const businessCode = extractVoiceBusinessCode(cause)
    if (isRetryableTranscriptionFailure(code, businessCode, cause)) {
      failAgain(entryId, sessionId, { code, message: cause.message, businessCode, cause })
      return
    }
    const failure = { atMs: context.now(), isOnline: context.isOnline(), isTranscribing: true, sessionId }
    context.dispatch(toWorkflowFailureEvent(code, cause.message, cause, failure))
  }

  return {
    saveAndFail: (sessionId, audio, failure) => void saveAndFail(sessionId, audio, failure),
    retry: (entryId, input, polishLevel) => void retry(entryId, input, polishLevel),
    cancel() {
      savingSessionId = null
      activeRetry?.abort()
      activeRetry = null
    },
  }
}

function resolveAppliedLevel(config: SttConfig): VoiceInputDictationPostProcessLevel | null {
  return config.provider === 'backend' ? fromServerTranscriptionPolishLevel(config.polishLevel) : null
}

/** What a failure event is classified by: the code that the backend gave, or else the error itself. */
export function toErrorPayload({ businessCode, cause }: TakeFailure): unknown {
  return typeof businessCode === 'number' ? { businessCode } : cause
}
