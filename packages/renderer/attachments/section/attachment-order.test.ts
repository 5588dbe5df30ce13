import { expect, test } from 'vitest'
import type { AttachmentCard, NoteImage, NoteMarker } from '#renderer/data/notes/model/note'
import { computeRetiredImageKeys, imageKey, mergeAttachmentOrder } from './attachment-order'

const image = (id: string, fields: Partial<NoteImage> = {}): NoteImage => ({
  id,
  url: id,
  createdAt: '',
  deleteHandle: null,
  ...fields,
})
const card = (id: string, fields: object = {}) => ({ kind: 'file', id, createdAt: '', ...fields }) as AttachmentCard

test('orders by attachment order, then by time, then cards before images', () => {
  const images = [image('undated'), image('early', { createdAt: '2026-01-01' }), image('tie', { attachmentOrder: 2 })]
  const cards = [
    card('plain'),
    card('second', { attachmentOrder: 2 }),
    card('first', { attachmentOrder: 0 }),
    card('late', { createdAt: '2026-02-01' }),
  ]
  expect(mergeAttachmentOrder(images, cards).map(({ item }) => item.id)).toEqual([
    'first',
    'second',
    'tie',
    'early',
    'late',
    'plain',
    'undated',
  ])
})

test('a picture that cannot be drawn is a file with its name', () => {
  const photo = image('photo', { url: 'https://files.example/photo/IMG%201.HEIC?signature=x' })
  expect(mergeAttachmentOrder([photo], [])).toMatchObject([
    { kind: 'card', id: 'photo', item: { kind: 'file', title: 'IMG 1.HEIC', meta: 'HEIC' } },
  ])
})

const atMarker = (imageId: string, fields: object = {}, fileId?: string) =>
  image(imageId, {
    fileId,
    markerOccurrence: { sourceId: 'audio', anchor: '10', imageId, ambiguous: false, ...fields },
  })
const noteWith = (shown: NoteImage, text = 'Gate') => {
  const marker: NoteMarker = { id: 'm', timestampSec: 10, text, imageIds: [], file_urls: ['u'], images: [] }
  return { images: [shown], audios: [{ id: 'audio', markers: [marker] }] }
}
const legacy = atMarker('legacy', { legacyMarkerIndex: 0 })
const filed = atMarker('file', {}, 'f')

test.each([
  ['an unchanged legacy image', legacy, noteWith(legacy), false],
  ['an uploaded image that is gone', image('upload'), noteWith(legacy), false],
  ['a file whose marker changed', filed, noteWith(filed, 'Wheel'), false],
  ['a legacy image whose marker changed', legacy, noteWith(legacy, 'Wheel'), true],
  ['a file that a legacy image replaced', filed, noteWith(legacy), true],
  ['a file that became ambiguous', filed, noteWith(atMarker('file:0', { ambiguous: true }, 'f')), true],
])('%s', (_, before, next, isRetired) => {
  expect(computeRetiredImageKeys(noteWith(before), next)).toEqual(isRetired ? [imageKey(before)] : [])
})
