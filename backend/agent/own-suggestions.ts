import type { AppLocale } from '#shared/identity/app-locale'
import type { Account } from '../account/account-store'

interface Questions {
  readonly speaking: string
  readonly week: string
  readonly recording: string
  readonly open: string
}

const QUESTIONS: Readonly<Record<AppLocale, Questions>> = {
  en: {
    speaking: 'How do I speak instead of typing?',
    week: 'What have I written about lately?',
    recording: 'Summarize my latest recording',
    open: 'What did I still want to do?',
  },
  'zh-CN': {
    speaking: '怎样用说话代替打字？',
    week: '我最近写了些什么？',
    recording: '总结我最近的一次录音',
    open: '我还有什么事想做？',
  },
  'zh-TW': {
    speaking: '怎樣用說話代替打字？',
    week: '我最近寫了些什麼？',
    recording: '總結我最近的一次錄音',
    open: '我還有什麼事想做？',
  },
  ja: {
    speaking: '打つ代わりに話すには？',
    week: '最近どんなことを書いた？',
    recording: '最新の録音を要約して',
    open: 'まだやりたかったことは？',
  },
  fr: {
    speaking: 'Comment parler au lieu de taper ?',
    week: 'Sur quoi ai-je écrit récemment ?',
    recording: 'Résume mon dernier enregistrement',
    open: 'Qu’est-ce que je voulais encore faire ?',
  },
  es: {
    speaking: '¿Cómo hablo en lugar de escribir?',
    week: '¿Sobre qué he escrito últimamente?',
    recording: 'Resume mi última grabación',
    open: '¿Qué me quedaba por hacer?',
  },
  pt: {
    speaking: 'Como falo em vez de digitar?',
    week: 'Sobre o que escrevi ultimamente?',
    recording: 'Resuma minha última gravação',
    open: 'O que eu ainda queria fazer?',
  },
  de: {
    speaking: 'Wie spreche ich, statt zu tippen?',
    week: 'Worüber habe ich zuletzt geschrieben?',
    recording: 'Fasse meine letzte Aufnahme zusammen',
    open: 'Was wollte ich noch erledigen?',
  },
}

/** So many notes come with a new account. */
const FIRST_NOTES = 3

/** Questions that the account's own notes can answer. */
export function suggestOwnQuestions({ data }: Account, locale: AppLocale): string[] {
  const { speaking, week, recording, open } = QUESTIONS[locale]
  const notes = Object.values(data.notes).filter(({ isTrashed }) => !isTrashed)
  const memos = notes.flatMap((note) => note.memos)
  return [
    ...(notes.length > FIRST_NOTES ? [week] : notes.length > 0 ? [speaking] : []),
    ...(memos.some(({ audio }) => audio !== undefined) ? [recording] : []),
    ...(notes.length > FIRST_NOTES && memos.some(({ content }) => /^\s*- \[ \]/m.test(content)) ? [open] : []),
  ]
}
