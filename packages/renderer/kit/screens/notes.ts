/*
 * Prepares the scenes for the note list, the trash, a single note, an attached file, a transcript
 * and the published shares. Builders fill in common fields, and wrappers turn records or details
 * into backend answers. Most note scenes grow out of one empty note, to which titles, documents or
 * a recording are added. The loading and failed states appear only where a screen needs data of
 * its own for them.
 */
import { AUDIO_TASK_STATUS, getAudioProcessStatus } from '#shared/backend-api/ai'
import { listContacts } from '#shared/backend-api/contacts'
import { getNoteDetail, type MemoDetail, type NoteDetail } from '#shared/backend-api/note-detail'
import { listNotes, type NoteRecord, TRANSCRIPTION_STATE } from '#shared/backend-api/notes'
import { listShares, type Share } from '#shared/backend-api/shares'
import { FILES_URL } from './frame'
import { answer, type KitScreen, type Scene } from './scene'

const DATE = '2026-05-19T14:00:00Z'

/**
 * Without overrides this is a finished, untagged desktop note. `fields` is spread last, so the
 * caller's values win.
 */
function noteRecord(fields: Partial<NoteRecord> & Pick<NoteRecord, 'id' | 'title'>): NoteRecord {
  return {
    summary: '',
    content: '',
    type: 'note',
    state: TRANSCRIPTION_STATE.done,
    source: 'desktop',
    isPinned: false,
    isArchived: false,
    isTrashed: false,
    tags: [],
    parentId: null,
    coverUrls: [],
    isLongVoice: false,
    displayTime: DATE,
    ...fields,
  }
}

/**
 * Kept by name because its title and summary are reused for the transcript, and the record itself
 * for a share.
 */
const INTERVIEW = noteRecord({
  id: 'interview',
  title: 'Interview with the lock keeper',
  summary: 'The mill ran on the ebb only. At spring tide they ground through the night and slept at noon.',
  tags: ['interviews'],
  audioDuration: 1840,
  isLongVoice: true,
})

const RECORDS = [
  // The list opens its first note, which `FULL_NOTE` is.
  noteRecord({
    id: 'visitor',
    title: 'What a visitor should understand after ninety seconds',
    summary: 'Water comes in by itself. Somebody decides when it leaves.',
    isPinned: true,
  }),
  INTERVIEW,
  noteRecord({ id: 'untitled', title: '', summary: 'Chalk, and two tins of green paint', tags: ['to-check'] }),
  noteRecord({ id: 'pending', title: '', state: TRANSCRIPTION_STATE.transcribing, audioDuration: 65 }),
]

/**
 * FULL_NOTE is declared further down. That works because this function is first called in
 * NOTE_SCREENS, after the constant has its value; a call above that declaration would throw.
 */
const listOf = (records: NoteRecord[]) => ({
  backend: [answer(listNotes, { records, current: 1, pages: 1 }), answer(getNoteDetail, FULL_NOTE)],
})

/**
 * The encoding is needed because a bare `#` in the fill colours would start the URL's fragment and
 * cut the picture short.
 */
const PICTURE = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 4 3"><path fill="#c9d8d3" d="M0 0h4v3H0z"/><path fill="#3f6f66" d="M0 2h4v1H0z"/></svg>',
)}`

const noteOf = (detail: NoteDetail) => ({ backend: [answer(getNoteDetail, detail)] })

/**
 * The id matches the route `/boards/visitor`, and the other note details spread this object, so
 * they inherit it.
 */
const EMPTY_NOTE: NoteDetail = {
  noteId: 'visitor',
  title: '',
  type: 'note',
  state: TRANSCRIPTION_STATE.done,
  createTime: DATE,
  updateTime: DATE,
}

/**
 * Serves both as the memo of the full note and as the text of the opened file.
 */
const TEXT = `Water comes in by itself. Somebody decides **when it leaves**. Everything else in the room hangs on this.

- [x] Ask for the ledger
- [ ] Measure the second wall

> The moon was his foreman.`

const FULL_NOTE: NoteDetail = {
  ...EMPTY_NOTE,
  title: 'What a visitor should understand after ninety seconds',
  tags: ['interviews'],
  imageDetails: [{ id: 'mill', fileUrl: PICTURE }],
  linkDetails: [{ link: 'https://example.org/tides', title: 'Tides at the old harbour', author: 'example.org' }],
  memoDetails: [{ memoId: 'memo', content: TEXT, version: 1, editTime: DATE }],
}

const PAPERS = noteOf({
  ...EMPTY_NOTE,
  title: 'Papers for the town council',
  documentDetails: [
    { documentId: 'order', type: 'file', name: 'Running order.md', url: `${FILES_URL}/order.md` },
    {
      documentId: 'quotes',
      type: 'file',
      name: 'Three roof quotes, line by line.xlsx',
      url: `${FILES_URL}/quotes.xlsx`,
    },
  ],
})

/**
 * Questions and answers take turns. The speaker is worked out from the position, so an inserted
 * line would swap the voices after it.
 */
const TURNS = [
  'When did the mill actually run?',
  'On the ebb only. You let the pond fill, you shut the gate, and you waited.',
  'So the working day moved with the tide?',
  'Fifty minutes later every day. My grandfather said the moon was his foreman.',
]

/**
 * The processing status and the memo's own state are answered by separate calls, so the caller
 * must pass a pair that agrees, such as transcribing with transcribing.
 */
function recordedNote(status: number, speech: Partial<MemoDetail>): Scene {
  const recording = { memoId: 'recording', isLong: true, duration: 24, url: 'data:audio/wav;base64,', editTime: DATE }
  // `speech` is spread after the recording, so it adds to or overrides the 24 second base.
  return {
    backend: [
      answer(getNoteDetail, { ...EMPTY_NOTE, title: INTERVIEW.title, memoDetails: [{ ...recording, ...speech }] }),
      answer(getAudioProcessStatus, { status }),
      answer(listContacts, []),
    ],
  }
}

const TRANSCRIPT: Partial<MemoDetail> = {
  state: TRANSCRIPTION_STATE.done,
  summary: INTERVIEW.summary,
  text: TURNS.join(' '),
  sentences: TURNS.map((text, index) => {
    // Sentences start every 6000 ms and last 5500, leaving half a second between them. The third
    // runs from 12000 to 17500, so the marker at 12 seconds falls on its start, and the last ends
    // at 23500, within the 24 second recording.
    const start = index * 6000
    return { id: `s${index}`, start, end: start + 5500, text, speaker: index % 2 }
  }),
  speakers: { 0: '0' },
  markers: [{ id: 'marker', timestampSec: 12, text: 'Quote for the first wall' }],
}

/**
 * The share id also supplies the source id and the end of the URL, unless `fields` names others.
 */
const share = (fields: Partial<Share> & Pick<Share, 'shareId' | 'sourceType' | 'title'>): Share => ({
  sourceId: fields.shareId,
  description: '',
  url: `https://example.org/shared/${fields.shareId}`,
  createTime: '2026-05-18T10:00:00Z',
  available: true,
  ...fields,
})

const sharesOf = (records: Share[]) => ({
  backend: [answer(listShares, { records, hasMore: false, current: 1, pages: 1 })],
})

/**
 * In the file screen `fileText` alone tells the states apart: null while loading, an empty string
 * for an empty file, left out for a failure, and TEXT when full. The trash copies each record
 * before marking it, so the shared RECORDS stay unmarked for the notes screen.
 */
export const NOTE_SCREENS = {
  notes: { route: '/boards', empty: listOf([]), full: listOf(RECORDS) },
  trash: {
    route: '/boards?deleted=1',
    empty: listOf([]),
    full: listOf(RECORDS.map((record) => ({ ...record, isTrashed: true }))),
  },
  note: { route: '/boards/visitor', empty: noteOf(EMPTY_NOTE), full: noteOf(FULL_NOTE) },
  file: {
    route: '/boards/visitor',
    press: '[data-slot="attachment-type-badge"]',
    loading: { ...PAPERS, fileText: null },
    empty: { ...PAPERS, fileText: '' },
    failed: PAPERS,
    full: { ...PAPERS, fileText: TEXT },
  },
  transcript: {
    route: '/boards/visitor',
    press: '[data-slot="recording-transcript-entry"]',
    loading: recordedNote(AUDIO_TASK_STATUS.transcribing, { state: TRANSCRIPTION_STATE.transcribing }),
    empty: recordedNote(AUDIO_TASK_STATUS.complete, { state: TRANSCRIPTION_STATE.done, sentences: [] }),
    failed: recordedNote(AUDIO_TASK_STATUS.failedOrAbsent, { state: TRANSCRIPTION_STATE.failed }),
    full: recordedNote(AUDIO_TASK_STATUS.complete, TRANSCRIPT),
  },
  published: {
    route: '/published',
    empty: sharesOf([]),
    full: sharesOf([
      share({ shareId: 'opening', sourceType: 'note', title: '', note: INTERVIEW }),
      share({ shareId: 'names', sourceType: 'chat', title: 'Names for the small hall', description: 'Twelve ideas.' }),
      share({ shareId: 'tides', sourceType: 'file', title: 'Tide table for May', available: false }),
    ]),
  },
} satisfies Record<string, KitScreen>
