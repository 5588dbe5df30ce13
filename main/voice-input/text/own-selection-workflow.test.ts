import { expect, test } from 'vitest'
import { createFakeNeighbours } from '../session/fake-neighbours.fixture'
import { createOwnSelectionWorkflow } from './own-selection-workflow'
import type { OwnSelection } from './own-texts'

const { signal } = new AbortController()

test('where the page does not answer, no other way is tried that would lose the form of the text', async () => {
  const { calls, options } = createFakeNeighbours()
  let answers = true
  const reply = <Answer>(answer: Answer) => (answers ? Promise.resolve(answer) : Promise.reject(new Error('No answer')))
  const selection: OwnSelection = {
    text: '**old**',
    replace: () => reply('written'),
    release: () => void calls.push('released'),
  }
  const workflow = createOwnSelectionWorkflow(options.textWorkflow, () => reply(selection))
  const capture = () => workflow.capture('auto', undefined, signal)

  const captured = await capture()
  expect(captured).toMatchObject({ kind: 'rewriteable', text: '**old**' })
  const target = 'target' in captured ? captured.target : ''
  answers = false
  expect(await workflow.deliverRewrite('new', target, undefined, signal)).toMatchObject({ kind: 'unknown' })
  expect(await capture()).toMatchObject({ kind: 'uncertain' })
  workflow.releaseTarget(target)
  expect(calls).toEqual(['released'])
})
