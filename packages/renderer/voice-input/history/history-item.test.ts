import { expect, test } from 'vitest'
import { projectVoiceHistoryItem } from './history-item'
import type { HistoryEntry } from './history-rows'

const ENTRY: HistoryEntry = { id: 'a', timestamp: 0, persisted: true, type: 'askAi', transcribedText: 'said' }
const aiResult = { body: 'answer' }

test.each<[Partial<HistoryEntry>, object | null]>([
  [
    { type: 'transcription', finalText: 'Said.' },
    { kind: 'dictation', text: 'Said.' },
  ],
  [{ type: 'transcription', transcribedText: ' ' }, null],
  [{ aiResult }, null],
  [{ entryKind: 'ring_ask', aiResult }, null],
  [
    { entryKind: 'desktop_assistant', selectedText: ' ', aiResult },
    { kind: 'assistant', instruction: 'said' },
  ],
  [
    { entryKind: 'selection_rewrite', selectedText: ' ', aiResult },
    { kind: 'rewrite', text: 'answer', original: ' ' },
  ],
  [{ outcome: 'generation_failed' }, { kind: 'assistant', text: 'said' }],
])('%o', (fields, item) => {
  expect({ item: projectVoiceHistoryItem({ ...ENTRY, ...fields }) }).toMatchObject({ item })
})
