import type { DocumentDetail, LinkDetail } from '#shared/backend-api/note-detail'
import { createDocx, createPdf, createPptx, createXlsx } from './sample-documents'
import type { PictureName } from './sample-media'

export const SAMPLE_FOLDERS = {
  exhibition: 'Tide mill exhibition',
  garden: 'Roof garden',
  reading: 'Reading group',
  house: 'House and repairs',
} as const

export interface SampleNote {
  /** `seedId` makes the note's id of it. */
  readonly key: string
  readonly title: string
  readonly hoursAgo: number
  readonly summary?: string
  readonly folder?: keyof typeof SAMPLE_FOLDERS
  readonly tags?: string[]
  readonly status?: 'pinned' | 'archived' | 'trashed'
  readonly memos?: readonly string[]
  readonly pictures?: readonly PictureName[]
  /** File name to content. */
  readonly documents?: () => Record<string, Uint8Array | string>
  /** What two speakers say in turn. Without `isTranscribed` only the audio is stored. */
  readonly recording?: { readonly turns: readonly string[]; readonly isTranscribed: boolean }
  readonly link?: LinkDetail & { readonly cover: PictureName }
  readonly location?: Pick<DocumentDetail, 'title' | 'metadata'>
}

export const SAMPLE_NOTES: readonly SampleNote[] = [
  {
    key: 'interview',
    title: 'Interview with the lock keeper',
    hoursAgo: 3,
    summary: 'The mill ran on the ebb only. At spring tide they ground through the night and slept at noon.',
    folder: 'exhibition',
    tags: ['interviews'],
    status: 'pinned',
    memos: ['Use the line about the **moon as foreman** on the first wall. Ask whether the ledger may be copied.'],
    pictures: ['mill-at-dawn', 'mill-at-dusk', 'mill-in-autumn'],
    recording: {
      isTranscribed: true,
      turns: [
        'When did the mill actually run?',
        'On the ebb only. You let the pond fill, you shut the gate, and you waited.',
        'So the working day moved with the tide?',
        'Fifty minutes later every day. My grandfather said the moon was his foreman.',
        'And at spring tide?',
        'Then they ground through the night and slept at noon.',
      ],
    },
  },
  {
    key: 'visitor',
    title: 'What a visitor should understand after ninety seconds',
    hoursAgo: 1,
    folder: 'exhibition',
    memos: [
      'Water comes in by itself. Somebody decides when it leaves. Everything else in the room hangs on this.',
      '## Three things, in this order\n\n1. The pond fills\n2. The gate holds\n3. The wheel turns\n\n> No dates on the first wall.',
      'Energy in the pond, for the children’s table: $E = \\tfrac{1}{2} \\rho g A h^2$',
    ],
  },
  {
    key: 'opening',
    title: 'Opening night, running order',
    hoursAgo: 26,
    tags: ['opening'],
    memos: [
      'Doors at six. Short welcome, then straight to the wheel: no speeches before the water moves.',
      '| Time | What | Who |\n| --- | --- | --- |\n| 18:00 | Doors | Mara |\n| 18:20 | Welcome | Ida |\n| 18:30 | Sluice opens | Tomas |',
      '- [x] Book the small hall\n- [ ] Print the tide table\n- [ ] Find twelve more chairs',
    ],
  },
  {
    key: 'garden-winter',
    title: 'Roof garden: what survived the winter',
    hoursAgo: 50,
    folder: 'garden',
    memos: ['Thrift, yes. Lavender, half. The fig is a stick with opinions. Replace the north trough.'],
    pictures: ['meadow'],
  },
  {
    key: 'stairwell',
    title: 'Paint for the stairwell',
    hoursAgo: 53,
    tags: ['house'],
    memos: ['Not white again. Ask for the chalky green from the boat shed, two tins, and a better brush.'],
  },
  {
    key: 'herbs',
    title: 'Salt-tolerant herbs for exposed roofs',
    hoursAgo: 75,
    summary: 'Sea beet, thrift and rock samphire survive wind above forty metres if the soil drains within an hour.',
    folder: 'garden',
    pictures: ['dunes'],
    link: {
      link: 'https://example.org/gardening/salt-tolerant-herbs',
      title: 'Salt-tolerant herbs for exposed roofs',
      summary: 'Eleven plants, tried for three winters on a roof by the harbour.',
      reader: JSON.stringify({ siteName: 'The Windward Gardener' }),
      cover: 'meadow',
    },
  },
  {
    key: 'papers',
    title: 'Papers for the council meeting',
    hoursAgo: 98,
    folder: 'exhibition',
    tags: ['to-check'],
    memos: ['Permit, budget and slides in one place. The budget still lacks the cost of the barrier.'],
    documents: () => ({
      'Harbour permit.pdf': createPdf('Harbour permit', ['Valid until 30 September.', 'One named person on site.']),
      'Wall texts.docx': createDocx(['Wall texts', 'Twice a day the sea fills the pond. The miller only had to wait.']),
      'Budget.xlsx': createXlsx([
        ['Item', 'Cost'],
        ['Model mill', 1850],
        ['Printing', 420],
      ]),
      'Council slides.pptx': createPptx(['The tide mill', 'An exhibition in three rooms']),
      'Tide table.csv': 'Day,High water,Low water\nFriday,04:12,10:25\nSaturday,05:02,11:15\n',
      'Invitation.html': '<!doctype html><title>Invitation</title><h1>The wheel turns again</h1><p>Friday, at six.</p>',
      'Agenda.md': '# Agenda\n\n- Permit\n- Budget\n- Opening hours\n',
      'Volunteers.txt': 'Mara: doors\nTomas: sluice\nJun: tea\n',
    }),
  },
  {
    key: 'chapter-six',
    title: 'Chapter 6',
    hoursAgo: 120,
    folder: 'reading',
    memos: ['The narrator says “we” for the first time when the house is already empty. Who is left to say it?'],
  },
  {
    key: 'tea-house',
    title: '茶室の見学メモ',
    hoursAgo: 145,
    tags: ['travel'],
    memos: ['入口が低いので、誰でも自然に頭を下げる。展示の入口にも使えるかもしれない。'],
  },
  {
    key: 'sluice-walk',
    title: 'Walk along the old sluice',
    hoursAgo: 170,
    folder: 'exhibition',
    memos: ['Three gates, one still moves by hand. The sound of the hinge is worth recording properly.'],
    pictures: ['mill-at-dusk', 'mill-at-dawn', 'meadow', 'dunes'],
    location: {
      title: 'Old sluice',
      metadata: { address: 'Mill Quay 4', latitude: 51.4416, longitude: 3.5712, coordinate_system: 'wgs84' },
    },
  },
  {
    key: 'untranscribed',
    title: '',
    hoursAgo: 193,
    folder: 'reading',
    recording: { isTranscribed: false, turns: ['Shall we start with the ending?', 'Only if everybody has read it.'] },
  },
  {
    key: 'tide-clock',
    title: '潮汐钟的说明文字',
    hoursAgo: 218,
    tags: ['to-check'],
    memos: ['涨潮时间是 04:12 和 16:38。写上“大约”，观众反而更愿意相信。'],
  },
  {
    key: 'soup',
    title: 'Soupe pour huit',
    hoursAgo: 265,
    tags: ['house'],
    memos: ['Fenouil, haricots blancs, la fin du fromage. Le pain du coin, avant dix heures.'],
  },
  {
    key: 'projector',
    title: '',
    hoursAgo: 290,
    tags: ['to-check'],
    memos: ['Return the projector before Friday. The cable is in the blue drawer, not with the projector.'],
  },
  {
    key: 'lamp',
    title: 'Lampe über dem langen Tisch',
    hoursAgo: 340,
    folder: 'house',
    memos: ['Eine Handbreit tiefer hängen. Warmes Licht. Den Dimmer mag niemand.'],
  },
  {
    key: 'packing',
    title: 'Packing list, Sunday crossing',
    hoursAgo: 410,
    tags: ['travel', 'to-check'],
    memos: ['Model mill in two crates, spare belt, tape, the long ladder. Twelve people, eleven seats.'],
  },
  {
    key: 'old-budget',
    title: 'Last year’s open day',
    hoursAgo: 6000,
    status: 'archived',
    memos: ['Two hundred visitors, one kettle. Next time borrow a second.'],
  },
  {
    key: 'first-name',
    title: 'Names that did not make it',
    hoursAgo: 500,
    status: 'trashed',
    memos: ['Ebb and Flour. The Daily Grind. Both were voted down within a minute.'],
  },
]
