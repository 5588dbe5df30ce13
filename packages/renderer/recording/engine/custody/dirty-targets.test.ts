import { expect, test } from 'vitest'
import { createEmptyContent, type RecordingManifestV1 } from '#shared/recording-domain/recording-manifest'
import { createManifest } from '../store/new-manifest'
import { IDA } from '../testing/test-engine'
import { applyContentChange } from './content-changes'
import { computeDirtyTargetPulse, NOTHING_DIRTY } from './dirty-targets'

const running = createManifest({ recordingId: `local-${crypto.randomUUID()}`, owner: IDA, channels: 1, createdAtMs: 1 })
const sealed = { ...running, sealedAt: 2, sealedContent: createEmptyContent() }

function edit(manifest: RecordingManifestV1, memoId: string, text: string): RecordingManifestV1 {
  const memo = { memoId, title: '', content: text, createTime: 1, updateTime: 1 }
  return { ...manifest, content: applyContentChange(manifest.content, { type: 'memo', memo }) }
}

test('pulses each memo once, from the stop until its edit is on disk', () => {
  const first = edit(sealed, 'A-1', 'one')
  const second = edit(first, 'A-1', 'two')
  const steps = [
    [running, edit(running, 'A-1', 'one')],
    [sealed, first],
    [sealed, second],
    [second, second],
    [second, edit(second, 'B-2', 'three')],
  ] as const
  let previousPulsed = NOTHING_DIRTY
  const pulses = steps.map(([record, accepted]) => {
    const { nextPulsed, pulse } = computeDirtyTargetPulse({ record, accepted, previousPulsed, pendingMemoIds: [] })
    previousPulsed = nextPulsed
    return pulse
  })
  expect(pulses).toMatchObject([
    null,
    { memoIds: ['a1'], baseRevision: 0 },
    null,
    null,
    { memoIds: ['b2'], baseRevision: 2 },
  ])
})
