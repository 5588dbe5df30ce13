import { expect, test } from 'vitest'
import { createEffectLoop } from './effect-loop'

test('a nested event runs to its end, and the outer effects go on with the newer state', () => {
  const seen: string[] = []
  const loop = createEffectLoop<string, string, string>({
    initial: '',
    reduce: (state, event) => ({ state: state + event, effects: event === 'a' ? ['nest', 'last'] : ['inner'] }),
    onTransition: ({ event, previous }) => seen.push(`transition ${event} from "${previous}"`),
    run(effect) {
      seen.push(`${effect} sees ${loop.getState()}`)
      if (effect === 'nest') loop.dispatch('b')
    },
  })
  const off = loop.subscribe(({ event }) => seen.push(`told of ${event}`))

  loop.dispatch('a')
  off()
  loop.dispatch('c')

  expect(seen).toEqual([
    'transition a from ""',
    'nest sees a',
    'transition b from "a"',
    'inner sees ab',
    'told of b',
    'last sees ab',
    'told of a',
    'transition c from "ab"',
    'inner sees abc',
  ])
})
