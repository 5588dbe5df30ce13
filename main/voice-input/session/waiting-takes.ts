import type { VoiceInputEventOf } from '#shared/voice-input-domain/session-events'
import {
  canStartVoiceInput,
  isCardSurfaceSession,
  isVoiceInputBusy,
} from '#shared/voice-input-domain/session-selectors'
import type { RecoverableResultSession, RetryableErrorSession } from '#shared/voice-input-domain/session-state'
import { isTap } from '#shared/voice-input-domain/session-timings'
import type { JournalledTake, SpeechJournal, VoiceHistoryStore } from '../ports/history-services'
import type { HotkeyGestureEvent } from '../ports/key-services'
import type { AudioSourceKind, VoiceInputAudioSource } from '../ports/recording-services'
import type { FrontmostApp } from './history-recorder'
import type { SessionContext } from './session-context'
import type { SessionInputs } from './session-inputs'

/**
 * The takes of somebody who speaks on while their last words are still being written. Each is recorded at once, and
 * goes to the session in its turn.
 */
export interface WaitingTakes extends Pick<SessionInputs, 'requestRingRecordingStart'> {
  /** Returns whether the gesture is for a waiting take. */
  receive(event: HotkeyGestureEvent): boolean
  markRingLongPress(): void
  /** Returns whether the ring was recording a waiting take. */
  stopRing(atMs: number): boolean
  /** Keeps what a source reports, and its sound, while the take waits. Returns whether it does. */
  keep(sessionId: string | undefined, report: () => void, sound?: string): boolean
  /** Call it after every event of the session. */
  goOn(): void
  /** The session ends. What waits goes into the history. */
  end(): void
  /** Resolves when it is there. */
  whenKept(): Promise<void>
}

export interface WaitingTakesOptions {
  readonly inputs: SessionInputs
  readonly speechJournal: SpeechJournal
  readonly history: Pick<VoiceHistoryStore, 'getOwner'>
  readonly collectFinalRecording: boolean
  /** Null when nothing may be recorded with it now. */
  findSource(kind: AudioSourceKind): VoiceInputAudioSource | null
  /** Makes this source the one that the next take starts. */
  claim(source: VoiceInputAudioSource): void
  getFrontmostApp(): FrontmostApp
  setFrontmostApp(app: FrontmostApp): void
  /** Remembers where the user speaks now. The result gives that place to the session's take. */
  markPlace(): () => void
}

interface WaitingTake {
  readonly sessionId: string
  readonly opening: VoiceInputEventOf<'FN_DOWN' | 'RING_RECORDING_REQUESTED'>
  readonly app: FrontmostApp
  readonly source: VoiceInputAudioSource
  readonly started: Promise<void>
  /** Null while the take is being spoken. */
  stopped: ReturnType<VoiceInputAudioSource['stopRecording']> | null
  readonly journal: JournalledTake
  /** What the source has reported; null once the session has it, or nobody wants it. */
  reports: (() => void)[] | null
  /** What the user has done with the keys or the ring since the take was begun. */
  readonly inputs: (() => void)[]
  hasBegun: boolean
}

export function createWaitingTakes(context: SessionContext, options: WaitingTakesOptions): WaitingTakes {
  const { inputs } = options
  const { dispatch, getState, now } = context
  let waiting: readonly WaitingTake[] = []
  /** They came while the user spoke on, so that nobody has read them. */
  let coveredCards: readonly RecoverableResultSession[] = []
  /** One notice is enough. Whoever looks into the history finds all that have failed. */
  let coveredFailure: RetryableErrorSession | null = null
  let count = 0
  let kept: Promise<unknown> = Promise.resolve()

  const findSpoken = (kind?: AudioSourceKind) =>
    waiting.find(({ stopped, source }) => stopped === null && (kind ?? source.kind) === source.kind)

  /** A press ends a question, as always. */
  const mustWait = () => isVoiceInputBusy(getState()) || (waiting.length > 0 && getState().session.kind !== 'thinking')

  function add(source: VoiceInputAudioSource, opening: WaitingTake['opening'], app: FrontmostApp): boolean {
    const { atMs } = opening
    if (findSpoken()) {
      dispatch({ type: 'INPUT_REJECTED', atMs })
      return false
    }
    count += 1
    const sessionId = `early-${count}`
    const { collectFinalRecording } = options
    // A ring records only after its request was granted.
    const started = Promise.resolve().then(() => source.startRecording({ sessionId, collectFinalRecording }))
    started.catch(() => {})
    const owner = options.history.getOwner() ?? undefined
    const journal = options.speechJournal.begin({ source: source.kind, owner, ...app })
    const take = { sessionId, opening, app, source, started, stopped: null, journal }
    waiting = [...waiting, { ...take, reports: [], inputs: [], hasBegun: false }]
    dispatch({ type: 'INPUT_ACCEPTED_EARLY', atMs })
    return true
  }

  function stopSource(take: WaitingTake): NonNullable<WaitingTake['stopped']> {
    const stop = () => take.source.stopRecording(take.sessionId)
    take.stopped ??= take.started.then(stop, stop)
    // Whoever waits for it hears of a failure, too.
    take.stopped.catch(() => {})
    return take.stopped
  }

  /** Nobody is heard any more, so the capsule must not say that it listens. */
  function endNotice(): void {
    if (getState().toast?.kind === 'listening_early') dispatch({ type: 'TOAST_DISMISSED', atMs: now() })
  }

  function finish(take: WaitingTake, input: () => void): void {
    take.inputs.push(options.markPlace(), input)
    void stopSource(take)
    endNotice()
  }

  function remove(take: WaitingTake, { isWanted }: { readonly isWanted: boolean }): void {
    waiting = waiting.filter((other) => other !== take)
    if (take.reports === null) return
    take.reports = null
    void stopSource(take)
    kept = Promise.all([kept, isWanted ? take.journal.moveToHistory() : take.journal.end()])
  }

  function handOver(take: WaitingTake): void {
    const { reports } = take
    if (reports === null) return
    take.reports = null
    for (const report of reports) report()
    void take.journal.end()
  }

  /** Gives the session what was heard so far, and then the rest. */
  function toStartedSource(take: WaitingTake): VoiceInputAudioSource {
    const stopRecording = () => stopSource(take)
    return {
      ...take.source,
      isRunning: () => true,
      async startRecording() {
        await take.started
        // The session listens as soon as it knows that the source has started.
        setImmediate(handOver, take)
      },
      stopRecording,
      cancelRecording: stopRecording,
    }
  }

  function press(event: Extract<HotkeyGestureEvent, { type: 'shortcut_down' }>): boolean {
    const source = options.findSource('microphone')
    if (source === null || !mustWait()) return false
    const { ts: atMs, slot, activationTimestamp, appName: app, bundleId } = event
    const frontmost = app === undefined ? options.getFrontmostApp() : { app, bundleId }
    add(source, { type: 'FN_DOWN', atMs, slot, activationTimestamp }, frontmost)
    return true
  }

  function release(take: WaitingTake, event: HotkeyGestureEvent): void {
    const isMereTap = event.type === 'shortcut_up' && isTap(event.ts - take.opening.atMs)
    const isOtherChord = event.type === 'shortcut_cancelled' && event.reason === 'chord_disambiguated'
    if (!isMereTap && !isOtherChord) {
      finish(take, () => inputs.handleHotkeyGesture(event))
      return
    }
    remove(take, { isWanted: false })
    endNotice()
    if (take.hasBegun) {
      inputs.handleHotkeyGesture(event)
      return
    }
    if (isMereTap) dispatch({ type: 'INPUT_REJECTED', atMs: event.ts })
  }

  function returnCovered(): void {
    const { kind } = getState().session
    if (kind === 'retryable_error') coveredFailure = null
    if (kind !== 'idle') return
    const [card, ...others] = coveredCards
    if (card) {
      coveredCards = others
      const { result, reason, notice } = card
      dispatch({ type: 'CARD_RETURNED', atMs: now(), result, reason, notice })
    } else if (coveredFailure) {
      const { entryId, failure } = coveredFailure
      const { code = 'TRANSCRIPTION_FAILED' } = failure
      coveredFailure = null
      dispatch({ type: 'WORKFLOW_FAILED', atMs: now(), code, message: '', retryableEntry: { entryId, failure } })
    }
  }

  function begin(take: WaitingTake): void {
    const { session } = getState()
    if (isCardSurfaceSession(session)) coveredCards = [...coveredCards, session]
    if (session.kind === 'retryable_error') coveredFailure = session
    take.hasBegun = true
    options.setFrontmostApp(take.app)
    options.claim(toStartedSource(take))
    dispatch({ ...take.opening, sessionId: take.sessionId })
    const spoken = findSpoken()
    if (spoken && spoken !== take) dispatch({ type: 'INPUT_ACCEPTED_EARLY', atMs: now() })
  }

  function goOn(): void {
    const [next] = waiting
    if (next === undefined) returnCovered()
    else if (next.hasBegun) {
      // A take can only be ended once it has heard something.
      if (['preparing_hold', 'preparing_latched'].includes(getState().session.kind)) return
      remove(next, { isWanted: true })
      for (const input of next.inputs) input()
      // It may have failed at once.
      goOn()
    } else if (canStartVoiceInput(getState())) begin(next)
  }

  return {
    goOn,
    receive(event) {
      const { type } = event
      if (type === 'latched_finish' || type === 'escape_pressed') return false
      const spoken = findSpoken('microphone')
      if (!spoken) return type === 'shortcut_down' ? press(event) : waiting.length > 0
      if (type === 'shortcut_up' || type === 'shortcut_cancelled') release(spoken, event)
      else spoken.inputs.push(() => inputs.handleHotkeyGesture(event))
      return true
    },
    requestRingRecordingStart(atMs, startedAtMs, purpose) {
      const source = options.findSource('ring')
      if (source === null || !mustWait()) return inputs.requestRingRecordingStart(atMs, startedAtMs, purpose)
      return add(source, { type: 'RING_RECORDING_REQUESTED', atMs, purpose }, options.getFrontmostApp())
    },
    markRingLongPress() {
      const confirm = () => dispatch({ type: 'RING_LONG_PRESS_CONFIRMED', atMs: now() })
      const spoken = findSpoken('ring')
      if (spoken) spoken.inputs.push(confirm)
      else confirm()
    },
    stopRing(atMs) {
      const spoken = findSpoken('ring')
      if (spoken) finish(spoken, () => inputs.requestRingRecordingStop(atMs))
      return spoken !== undefined
    },
    keep(sessionId, report, sound) {
      const take = waiting.find((other) => other.sessionId === sessionId)
      if (!take?.reports) return false
      take.reports.push(report)
      if (sound !== undefined) take.journal.add(Buffer.from(sound, 'base64'))
      return true
    },
    end() {
      coveredCards = []
      coveredFailure = null
      for (const take of waiting) remove(take, { isWanted: true })
    },
    async whenKept() {
      await kept
    },
  }
}
