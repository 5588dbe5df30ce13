import type { GuidePhase, GuideStep, VoiceGuideEvent, VoiceGuideState } from './guide-state'

/** A press that ends sooner, without a result, was a tap. */
const SHORT_PRESS_MS = 800

type State = VoiceGuideState

const toPhase = (state: State, phase: GuidePhase): State => (state.phase === phase ? state : { ...state, phase })

/** Ends the press, so that whatever else its session reports is ignored. */
const settle = (state: State, phase: GuidePhase): State => ({
  ...state,
  phase,
  pressStartedAtMs: null,
  failure: null,
})

function complete(state: State, phase: GuidePhase = 'done'): State {
  const { completed, step } = state
  return { ...state, phase, completed: completed.includes(step) ? completed : [...completed, step] }
}

const usedAssistant = (state: State) => state.pressedSlot === 'assistant' || state.pressedInAssistantMode

/** The chord was released and its text has not arrived yet. */
const awaitsResult = (state: State) => state.pressStartedAtMs !== null && state.phase !== 'hold'

/** A step that was completed before opens as done, except the rewrite, which starts over with its draft. */
function enter(state: State, step: GuideStep): State {
  const phase = step !== 'rewrite' && state.completed.includes(step) ? 'done' : 'idle'
  // A polish that was cut short leaves the plain text in the box.
  const polishOn = state.polishOn && state.phase !== 'polishing'
  return { ...settle(state, phase), step, polishOn, rewriteValue: state.rewriteDraft, rewriteSelectionText: '' }
}

function move(state: State, direction: 'next' | 'back'): State {
  if (state.unlocked) return direction === 'back' ? { ...enter(state, state.step), unlocked: false } : state
  const step = state.flow[state.flow.indexOf(state.step) + (direction === 'next' ? 1 : -1)]
  if (step !== undefined) return enter(state, step)
  return direction === 'next' ? { ...enter(state, state.step), unlocked: true } : state
}

function reduceKeyStep(state: State, { type }: VoiceGuideEvent): State {
  switch (type) {
    case 'probe-down':
      return toPhase(state, 'hold')
    case 'probe-up':
      return state.phase === 'hold' ? complete(state) : state
    case 'probe-conflict':
      return toPhase(state, 'conflict')
    case 'probe-reset':
      return state.phase === 'hold' ? toPhase(state, 'idle') : state
    case 'probe-silent':
      return state.phase === 'idle' ? toPhase(state, 'no_response') : state
    case 'shortcut-changed':
      return toPhase(state, 'idle')
    default:
      return state
  }
}

/** Follows a press of the chord; the same for the three steps that use real sessions. */
function reducePress(state: State, event: VoiceGuideEvent): State {
  const { step, phase, pressStartedAtMs } = state
  if (event.type === 'session-started') {
    if (step === 'rewrite' && !event.hasSelection) return settle(state, 'nosel')
    return {
      ...state,
      phase: 'hold',
      pressStartedAtMs: event.atMs,
      pressedWithSelection: event.hasSelection,
      pressedSlot: event.slot,
      pressedInAssistantMode: event.mode === 'askAi',
      sawThinking: false,
      failure: null,
    }
  }
  if (pressStartedAtMs === null) return state

  const noResult = step === 'dict' ? 'empty' : 'short'
  switch (event.type) {
    case 'session-mode-changed':
      return { ...state, pressedInAssistantMode: event.mode === 'askAi' }
    case 'session-ended': {
      const isWrongSlot = step !== 'rewrite' && usedAssistant(state) !== (step === 'ask')
      return isWrongSlot ? settle(state, 'wrong-slot') : toPhase(state, 'think')
    }
    case 'session-aborted':
      return settle(state, event.atMs - pressStartedAtMs < SHORT_PRESS_MS ? 'short' : noResult)
    case 'session-thinking':
      return { ...state, sawThinking: true }
    case 'thinking-exited':
      // The press stays open: a card, if there is one, is reported right after this.
      return toPhase(state, noResult)
    case 'rewrite-card':
    case 'assistant-card':
      if (step === 'ask') return complete(state, 'card')
      return settle(state, step === 'rewrite' ? 'card' : 'wrong-slot')
    case 'session-failed':
      return { ...settle(state, noResult), failure: event.toast }
    case 'nothing-delivered':
      return settle(state, phase === 'card' ? 'done' : noResult)
    default:
      return state
  }
}

function reduceDictStep(state: State, event: VoiceGuideEvent): State {
  const isPolishing = state.phase === 'polishing'
  switch (event.type) {
    case 'text-changed': {
      const edited = { ...state, dictValue: event.value, dictTyped: event.value, dictPolished: null }
      // On a busy machine the text can arrive after the guide has given up. Typing adds one character at a time.
      const isLate = state.phase === 'empty' && event.value.length > state.dictValue.length + 1
      if (!(awaitsResult(state) || isLate) || event.value.trim() === '') return edited
      return complete(settle(edited, 'done'), state.polishOn ? 'polishing' : 'done')
    }
    case 'toggle-polish': {
      if (isPolishing || !state.completed.includes('dict')) return state
      const polishOn = !state.polishOn
      const text = polishOn ? state.dictPolished : state.dictTyped
      return {
        ...settle(state, text === null ? 'polishing' : 'done'),
        polishOn,
        toggled: true,
        dictValue: text ?? state.dictValue,
      }
    }
    case 'polish-ready':
      return isPolishing
        ? { ...state, phase: 'done', sawPolish: true, dictPolished: event.text, dictValue: event.text }
        : state
    case 'polish-failed':
      return isPolishing ? { ...state, phase: 'polish-failed', polishOn: false } : state
    default:
      return reducePress(state, event)
  }
}

function reduceRewriteStep(state: State, event: VoiceGuideEvent): State {
  switch (event.type) {
    case 'text-changed': {
      const edited = { ...state, rewriteValue: event.value }
      return awaitsResult(state) ? complete(settle(edited, 'done')) : edited
    }
    case 'selection-changed': {
      // During a press the quote keeps showing what is being rewritten.
      if (state.pressStartedAtMs !== null) return state
      const selected = { ...state, rewriteSelectionText: event.selectedText }
      if (event.hasSelection)
        return state.phase === 'pick' || state.phase === 'nosel' ? toPhase(selected, 'idle') : selected
      return state.phase === 'nosel' || state.phase === 'done' ? selected : toPhase(selected, 'pick')
    }
    default:
      return reducePress(state, event)
  }
}

export function reduceVoiceGuide(state: State, event: VoiceGuideEvent): State {
  if (event.type === 'next' || event.type === 'back') return move(state, event.type)
  if (state.unlocked) return state
  switch (state.step) {
    case 'perm':
      if (event.type !== 'permissions-changed') return state
      return event.granted ? complete(state) : toPhase(state, 'idle')
    case 'key':
      return reduceKeyStep(state, event)
    case 'dict':
      return reduceDictStep(state, event)
    case 'rewrite':
      return reduceRewriteStep(state, event)
    case 'ask':
      return reducePress(state, event)
  }
}
