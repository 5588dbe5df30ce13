import { assertNever } from '#shared/state/assert-never'

/** Tells the keys and blurs that belong to an input method from those that end an edit. */
export interface CompositionState {
  readonly phase: 'idle' | 'composing' | 'composing-blurred'
  readonly endedAt: number | null
  readonly cancelled: boolean
}

export type CompositionEvent =
  | { readonly type: 'composition-start' | 'blur' | 'change' | 'cancel' | 'consume-composition-end' }
  | { readonly type: 'composition-end'; readonly at: number }

export const IDLE_COMPOSITION: CompositionState = { phase: 'idle', endedAt: null, cancelled: false }

export function reduceCompositionState(state: CompositionState, event: CompositionEvent): CompositionState {
  switch (event.type) {
    case 'composition-start':
      return { ...state, phase: 'composing' }
    case 'composition-end':
      return { ...state, phase: 'idle', endedAt: event.at }
    case 'blur':
      return state.phase === 'composing' ? { ...state, phase: 'composing-blurred' } : state
    case 'change':
      return state.cancelled ? { ...state, cancelled: false } : state
    case 'cancel':
      return { ...state, cancelled: true }
    case 'consume-composition-end':
      return { ...state, endedAt: null }
    default:
      return assertNever(event)
  }
}
