import { expect, test } from 'vitest'
import { describeUpload } from './describe-upload'

test.each([
  ['talk.wav', 0.25, 'Converting the audio, 50%'],
  ['talk.wav', 0.75, 'Uploading, 50%'],
  ['plan.txt', 0.25, 'Uploading, 25%'],
])('%s at %d of its way: %s', (name, progress, text) => {
  const item = { id: '', file: new File([], name), step: { kind: 'upload' }, status: 'uploading', progress } as const
  expect(describeUpload(item)).toBe(text)
})
