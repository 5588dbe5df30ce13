const SENTENCES = 900

const SYLLABLES = 'an be con der ein fall ge hor in ko land mit no or per qui re sten tu un ver wo za'.split(' ')
/** Spread like words in a language: some are in every sentence, and most are rare. */
export const WORDS = Array.from({ length: 30_000 }, (_, index) =>
  (index + 1)
    .toString(SYLLABLES.length)
    .replace(/./g, (digit) => SYLLABLES[Number.parseInt(digit, SYLLABLES.length)] ?? ''),
)

/** A note with the recording of an hour, whose transcript has 200 kB. */
export function createMeeting(number: number, createTime = number): object {
  let seed = number + 1
  const nextWord = () => {
    seed = (seed * 48_271) % 2_147_483_647
    return WORDS[Math.floor(WORDS.length ** (seed / 2_147_483_647)) - 1]
  }
  const sentences = Array.from({ length: SENTENCES }, (_, index) => ({
    id: `s${index}`,
    start: index * 4000,
    end: index * 4000 + 3900,
    text: Array.from({ length: 14 }, nextWord).join(' '),
    speaker: index % 3,
  }))
  const text = `${sentences.map((sentence) => sentence.text).join(' ')}${number === 7 ? ' Sightings, Mietvertrag, 賃貸契約書' : ''}`
  const lists = { tags: [], attachments: [], links: [], locations: [] }
  const audio = { state: 2, isLong: true, duration: 3600, text, sentences }
  const times = { createTime, updateTime: createTime, editTime: createTime }
  const state = { isPinned: false, isArchived: false, isTrashed: false, parentId: null, version: 1, color: null }
  const note = { ...lists, ...times, ...state, source: 'desktop', title: `Meeting ${number}`, summary: '', content: '' }
  return {
    ...note,
    id: `meeting${number}`,
    memos: [{ ...times, ...state, id: `audio${number}`, content: '', tags: [], audio }],
  }
}
