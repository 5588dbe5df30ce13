/*
 * Supplies the short status lines shown while a voice input runs, from listening through
 * transcribing to the AI's work, in eight languages. Apart from voiceHudHandsFree, which fills in
 * the shortcut, the entries are fixed strings. Lines for work in progress end in a single ellipsis
 * character, and the voiceHudStage tables say which source is being consulted.
 */
import { message } from './message'

export const voiceHudListening = message({
  en: 'Listening',
  'zh-CN': '正在聆听',
  'zh-TW': '正在聆聽',
  ja: '聞いています',
  fr: 'À l’écoute',
  es: 'Escuchando',
  pt: 'Ouvindo',
  de: 'Hört zu',
})

/**
 * Tells the user which keys end a recording that goes on without being held. The keys arrive as
 * one ready display string, and most entries put them in mid-sentence, so they should carry no
 * punctuation of their own.
 */
export const voiceHudHandsFree = message<{ keys: string }>({
  // For example, keys "fn" gives "Hands-free: press fn to finish".
  en: ({ keys }) => `Hands-free: press ${keys} to finish`,
  'zh-CN': ({ keys }) => `不用一直按住，按 ${keys} 结束`,
  'zh-TW': ({ keys }) => `不必一直按住，按 ${keys} 結束`,
  ja: ({ keys }) => `ハンズフリー：${keys}で終了`,
  fr: ({ keys }) => `Mains libres : ${keys} pour terminer`,
  es: ({ keys }) => `Manos libres: pulsa ${keys} para finalizar`,
  pt: ({ keys }) => `Mãos livres: pressione ${keys} para concluir`,
  de: ({ keys }) => `Freihändig: mit ${keys} beenden`,
})

export const voiceHudTranscribing = message({
  en: 'Transcribing…',
  'zh-CN': '正在转写…',
  'zh-TW': '正在轉錄…',
  ja: '文字起こし中…',
  fr: 'Transcription…',
  es: 'Transcribiendo…',
  pt: 'Transcrevendo…',
  de: 'Wird transkribiert…',
})

/**
 * Says that the AI is busy without naming a task; the voiceHudStage lines below are the specific
 * counterparts.
 */
export const voiceHudThinking = message({
  en: 'AI is working…',
  'zh-CN': 'AI 正在处理…',
  'zh-TW': 'AI 正在處理…',
  ja: 'AIが考えています…',
  fr: 'L’IA travaille…',
  es: 'La IA está trabajando…',
  pt: 'A IA está trabalhando…',
  de: 'KI arbeitet…',
})

/**
 * Explains why recording ended without the user's doing. In all eight languages the second half
 * repeats voiceHudTranscribing exactly, so a change to that text belongs here as well.
 */
export const voiceHudLimitTranscribing = message({
  en: 'Time limit reached. Transcribing…',
  'zh-CN': '已到时长上限，正在转写…',
  'zh-TW': '已達時間上限，正在轉錄…',
  ja: '時間の上限に達しました。文字起こし中…',
  fr: 'Durée maximale atteinte. Transcription…',
  es: 'Límite de tiempo alcanzado. Transcribiendo…',
  pt: 'Limite de tempo atingido. Transcrevendo…',
  de: 'Zeitlimit erreicht. Wird transkribiert…',
})

export const voiceHudStageNotes = message({
  en: 'Reading your notes…',
  'zh-CN': '正在查看你的笔记…',
  'zh-TW': '正在查看你的筆記…',
  ja: 'ノートを確認中…',
  fr: 'Lecture de vos notes…',
  es: 'Leyendo tus notas…',
  pt: 'Lendo suas notas…',
  de: 'Liest deine Notizen…',
})

export const voiceHudStageTodos = message({
  en: 'Checking your todos…',
  'zh-CN': '正在查看你的待办…',
  'zh-TW': '正在查看你的待辦事項…',
  ja: 'ToDoを確認中…',
  fr: 'Lecture de vos tâches…',
  es: 'Revisando tus tareas…',
  pt: 'Conferindo suas tarefas…',
  de: 'Prüft deine To-dos…',
})

export const voiceHudStageChats = message({
  en: 'Reading your chats…',
  'zh-CN': '正在查看你的对话…',
  'zh-TW': '正在查看你的對話…',
  ja: 'チャットを確認中…',
  fr: 'Lecture de vos discussions…',
  es: 'Leyendo tus chats…',
  pt: 'Lendo suas conversas…',
  de: 'Liest deine Chats…',
})

export const voiceHudStageWeb = message({
  en: 'Searching the web…',
  'zh-CN': '正在搜索网页…',
  'zh-TW': '正在搜尋網頁…',
  ja: 'ウェブを検索中…',
  fr: 'Recherche sur le web…',
  es: 'Buscando en la web…',
  pt: 'Pesquisando na web…',
  de: 'Sucht im Web…',
})

export const voiceHudStageGeneric = message({
  en: 'Gathering information…',
  'zh-CN': '正在收集资料…',
  'zh-TW': '正在收集資料…',
  ja: '情報を集めています…',
  fr: 'Collecte des informations…',
  es: 'Reuniendo información…',
  pt: 'Reunindo informações…',
  de: 'Sammelt Informationen…',
})
