import type { Off } from './disposables'
import { createListeners } from './listeners'

/** A reducer's result: the next state and the ordered effects. */
export interface Transition<State, Effect> {
  readonly state: State
  readonly effects: readonly Effect[]
}

/** One event in the loop. `state` is the reducer's result; effects may have changed the state since. */
export interface EffectLoopStep<State, Event, Effect> extends Transition<State, Effect> {
  readonly event: Event
  readonly previous: State
}

export interface EffectLoopOptions<State, Event, Effect> {
  readonly initial: State
  reduce(state: State, event: Event): Transition<State, Effect>
  /** Carries out one effect. It may dispatch: the nested event then runs to its end before the next effect. */
  run(effect: Effect, step: EffectLoopStep<State, Event, Effect>): void
  /** Called once the state is replaced and before the first effect runs. */
  onTransition?(step: EffectLoopStep<State, Event, Effect>): void
}

export interface EffectLoop<State, Event, Effect> {
  getState(): State
  dispatch(event: Event): void
  /** The listener is called after each event's effects, also when the state stayed the same. */
  subscribe(listener: (step: EffectLoopStep<State, Event, Effect>) => void): Off
}

/** Runs a pure reducer: the only holder of its state, and the only place where effects are carried out. */
export function createEffectLoop<State, Event, Effect>(
  options: EffectLoopOptions<State, Event, Effect>,
): EffectLoop<State, Event, Effect> {
  const listeners = createListeners<[EffectLoopStep<State, Event, Effect>]>()
  let state = options.initial

  function dispatch(event: Event): void {
    const previous = state
    const transition = options.reduce(previous, event)
    state = transition.state
    const step = { event, previous, state: transition.state, effects: transition.effects }
    options.onTransition?.(step)
    for (const effect of transition.effects) options.run(effect, step)
    listeners.emit(step)
  }

  return {
    getState: () => state,
    dispatch,
    subscribe: listeners.add,
  }
}
