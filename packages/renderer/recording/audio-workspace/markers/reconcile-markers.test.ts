import { expect, test } from 'vitest'
import type { NoteMarker } from '#renderer/data/notes/model/note'
import { createMarkersState, reduceMarkersState } from './markers-state'
import { type MarkerImage, reconcileMarkers } from './reconcile-markers'

const file = (id: string, fileId = 'f'): MarkerImage => ({ id, fileId, url: `https://files/${fileId}` })
const legacy = (name: string): MarkerImage => ({ id: 'legacy:0', url: `https://files/${name}` })
const marker = (id: string, text: string, ...images: MarkerImage[]): NoteMarker => ({
  id,
  text,
  images,
  timestampSec: 5,
  imageIds: [],
  file_urls: [],
})

test.each([
  {
    change: 'a new text',
    local: [marker('l', 'a', file('i'))],
    incoming: [marker('s', 'b', file('j'))],
    ids: ['l i'],
    ambiguous: [],
  },
  {
    change: 'twins',
    local: [marker('l', 'a', file('i')), marker('m', 'a', file('i'))],
    incoming: [marker('s', 'a', file('j'))],
    ids: ['s j'],
    ambiguous: ['l/i', 'm/i'],
  },
  {
    change: 'a file held twice',
    local: [marker('l', 'a', file('i'), file('k'))],
    incoming: [marker('s', 'a', file('j'))],
    ids: ['l j'],
    ambiguous: ['l/i', 'l/k'],
  },
  {
    change: 'a new signature',
    local: [marker('l', 'a', legacy('x?1'))],
    incoming: [marker('s', 'a', legacy('x?2'))],
    ids: ['l legacy:0'],
    ambiguous: [],
  },
  {
    change: 'another legacy image',
    local: [marker('l', 'a', legacy('x'), file('i'))],
    incoming: [marker('s', 'a', legacy('y'))],
    ids: ['l legacy:0'],
    ambiguous: ['l/legacy:0', 'l/i'],
  },
  {
    change: 'a deletion',
    local: [marker('l', 'a', legacy('x'), file('i'))],
    incoming: [],
    ids: [],
    ambiguous: ['l/legacy:0'],
  },
  {
    change: 'an id that a later marker has',
    local: [marker('l', 'a')],
    incoming: [marker('s', 'a'), marker('l', 'b')],
    ids: ['s', 'l'],
    ambiguous: [],
  },
])('matches markers and images after $change', ({ local, incoming, ids, ambiguous }) => {
  const { markers, ambiguousIds } = reconcileMarkers(local, incoming)
  expect(markers.map(({ id, images }) => [id, ...images.map((image) => image.id)].join(' '))).toEqual(ids)
  expect(ambiguousIds).toEqual(ambiguous)
})

test('a busy queue ignores lists from the backend, but not another source', () => {
  const busy = reduceMarkersState(createMarkersState('one', [marker('l', 'a')]), { type: 'queue', busy: true })
  expect(reduceMarkersState(busy, { type: 'reconcile', sourceKey: 'one', incoming: [] })).toBe(busy)
  expect(reduceMarkersState(busy, { type: 'reconcile', sourceKey: 'two', incoming: [] }).markers).toEqual([])
})
