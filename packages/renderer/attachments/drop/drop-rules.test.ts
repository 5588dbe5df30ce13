import { expect, test } from 'vitest'
import type { AttachmentSizeLimits } from '#renderer/data/notes/upload-rules'
import { classifyDroppedFile } from './classify-dropped-file'
import { isDropUnsupported } from './drop-support'
import { findDropTarget, type WindowDropTarget } from './drop-targets'

const limits: AttachmentSizeLimits = {
  audioMaxBytes: null,
  rules: [
    { type: 'image', extensions: ['jpeg'], maxBytes: 1 },
    { type: 'document', extensions: ['pdf'], maxBytes: 1 },
  ],
}

test.each([
  ['a.JPEG', '', 'image image image'],
  ['a.pdf', '', 'pdf document document'],
  ['a.m4a', '', 'audio audio audio'],
  ['a.webm', 'audio/webm', 'audio audio audio'],
  ['a.mov', 'video/quicktime', 'video video document'],
  ['a.mts', 'video/mp2t', 'document video document'],
])('%s of type "%s" is %s', (name, type, expected) => {
  const { kind, uploadType, noteFileParamType } = classifyDroppedFile(new File([], name, { type }), limits)
  expect(`${kind} ${uploadType} ${noteFileParamType}`).toBe(expected)
})

test.each([
  [{ types: ['video/mp4', 'application/zip'] }, true],
  [{ types: ['video/mp4', 'image/jpeg'] }, false],
  [{ types: ['audio/unheard-of'] }, false],
  [{ types: [''] }, false],
  [{ names: ['a.mp4', 'b.zip'] }, true],
  [{ names: ['a.mp4', 'too-large.pdf'] }, false],
])(
  'a drag of %j is unsupported: %s',
  ({ types = [], names = [] }: { types?: string[]; names?: string[] }, expected) => {
    const content = {
      files: names.map((name) => new File(['xx'], name)),
      items: types.map((type) => ({ kind: 'file', type })),
    }
    expect(isDropUnsupported(limits, content)).toBe(expected)
  },
)

test('the smallest reachable target wins, then the higher priority', () => {
  function target(id: string, size: number, { priority = 0, enabled = true, isCovered = false } = {}) {
    const rect = { left: 0, top: 0, right: size, bottom: size, width: size, height: size }
    const element = { closest: () => (isCovered ? {} : null), getBoundingClientRect: () => rect }
    return { id, priority, enabled, ref: { current: element } } as unknown as WindowDropTarget
  }
  const targets = [
    target('page', 900, { priority: 999 }),
    target('composer', 300, { priority: 150 }),
    target('panel', 300, { priority: 250 }),
    target('off', 100, { enabled: false }),
    target('covered', 100, { isCovered: true }),
  ]
  expect([50, 500, 950].map((at) => findDropTarget(targets, at, at)?.target.id)).toEqual(['panel', 'page', undefined])
})
