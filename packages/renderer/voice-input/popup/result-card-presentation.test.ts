import { expect, test } from 'vitest'
import { IDLE_VOICE_INPUT_SNAPSHOT } from '../snapshot/voice-input-snapshots'
import { presentResultCard, type ResultCardPresentation } from './result-card-presentation'

const gone = IDLE_VOICE_INPUT_SNAPSHOT.popup
const card = (body: string, revealed: boolean) =>
  ({ ...gone, visible: true, revealed, result: { kind: 'rewrite', body, instruction: 'Shorter' } }) as const

test('a card is kept while it leaves, and the next one starts again', () => {
  let last: ResultCardPresentation | null = null
  const seen = [card('One', false), card('One', true), card('One', false), gone, card('Two', false), gone].map(
    (popup) => {
      last = presentResultCard(last, popup)
      return last
    },
  )

  expect(seen.map((one) => one && [one.appearanceKey, one.result.body, one.isVisible, one.wasRevealed])).toEqual([
    [1, 'One', true, false],
    [1, 'One', true, true],
    // Moved to another place: its window is hidden and shown again, but for the user it is the same card.
    [1, 'One', true, true],
    [1, 'One', false, true],
    [2, 'Two', true, false],
    // Never shown, so it has no exit animation.
    [2, 'Two', false, false],
  ])
  expect(seen[0]?.titleKind).toBe('assistant')
  expect(presentResultCard(null, gone)).toBeNull()
})
