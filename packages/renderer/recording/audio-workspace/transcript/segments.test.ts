import { expect, test } from 'vitest'
import { createAudio } from '../audio.fixture'
import { writeTranscriptText } from '../export/transcript-text'
import { buildAudioSegments, buildTranscriptRows, countWords, findActivePartId, mergeSpeakerRuns } from './segments'

const raw = [
  { id: 'a', start: 1000, end: 4000, text: 'It’s low tide.', speaker: 0 },
  { id: 'b', start: 11_000, end: 12_000, text: '', speaker: 0 },
  { id: 'c', start: 12_000, end: 15_000, text: '涨潮 at 4', speaker: 0 },
  { id: 'd', start: 15_000, end: 16_000, text: 'Wrong.', speaker: 1 },
]
const segments = buildAudioSegments(raw, 'audio', [], [{ start: 15_000, end: 16_000, text: 'Right.' }])
const groups = mergeSpeakerRuns(segments, 10)

test('a row joins the sentences of one speaker that start within the window of its first', () => {
  const idsOf = (windowSeconds: number) =>
    mergeSpeakerRuns(segments, windowSeconds).map(({ parts }) => parts.map(({ id }) => id).join(''))
  expect([idsOf(0), idsOf(10), idsOf(60)]).toEqual([
    ['a', 'b', 'c', 'd'],
    ['ab', 'c', 'd'],
    ['abc', 'd'],
  ])
  expect(groups[0]).toMatchObject({ id: 'a', endSeconds: 12, durationSeconds: 11 })
})

test('a sentence is active from its start until the next one starts', () => {
  const times = [0.9, 0.999_99, 10.9, 11, 12, 99]
  expect(times.map((seconds) => findActivePartId(groups, seconds))).toEqual([null, 'a', 'a', 'b', 'c', 'd'])
})

test('rows carry their markers, and are exported with names and corrections', () => {
  const { markers } = createAudio({ markers: [{ timestampSec: 0 }, { timestampSec: 11.5 }, { timestampSec: 99 }] })
  const rows = buildTranscriptRows(groups, markers, new Map([['0', 'Marit']]))
  expect(rows.map((row) => row.markers.length)).toEqual([2, 0, 1])
  expect(countWords(rows)).toBe(8)
  expect(writeTranscriptText(rows, { plainText: 'unused', translating: false })).toBe(
    'Marit 00:01\nIt’s low tide.\n\nMarit 00:12\n涨潮 at 4\n\nSpeaker 2 00:15\nRight.',
  )
})
