/*
 * Supplies the wording of the voice input history in eight languages: headings, usage hints, entry
 * labels, status notes, buttons and confirmations. Each table goes through one message call as the
 * module loads and carries the same eight locale keys. voiceHistoryEmptyDescription alone passes
 * functions, because the shortcut keys have to be filled in. Four general words are re-exported
 * from common-words under aliases, so rewording them there changes them here too. No constant
 * reads another; what has to stay in step is the wording, above all the seven days and the terms
 * shared with the HUD and settings texts.
 */
import { message } from './message'

export {
  commonDelete as voiceHistoryDelete,
  commonToday as voiceHistoryToday,
  commonVoiceKeyboard as voiceHistoryTitle,
  commonYesterday as voiceHistoryYesterday,
} from './common-words'

/**
 * The Chinese heading says "how to use" rather than "how to speak", so the tables match by purpose
 * and not word for word.
 */
export const voiceHistoryHintsTitle = message({
  en: 'How to speak',
  'zh-CN': '使用方法',
  'zh-TW': '使用方法',
  ja: '話し方',
  fr: 'Comment parler',
  es: 'Cómo hablar',
  pt: 'Como falar',
  de: 'So sprichst du',
})

/** Precedes the keys to hold. */
export const voiceHistoryHold = message({
  en: 'Hold',
  'zh-CN': '按住',
  'zh-TW': '按住',
  ja: '長押し',
  fr: 'Maintenir',
  es: 'Mantén',
  pt: 'Segure',
  de: 'Halten',
})

/**
 * A verb phrase for what the user can do, while voiceHistoryDictation is the noun for the same
 * feature. French shows why they are two tables: "Dicter" here, "Dictée" there.
 */
export const voiceHistoryHintDictation = message({
  en: 'Dictate into any app',
  'zh-CN': '在任何应用里听写',
  'zh-TW': '在任何 App 裡聽寫',
  ja: 'どのアプリでもディクテーション',
  fr: 'Dicter dans n’importe quelle app',
  es: 'Dictar en cualquier app',
  pt: 'Ditar em qualquer app',
  de: 'In jeder App diktieren',
})

/**
 * Reads the same as voiceHistoryAskAi in English, Chinese and Japanese, but the other four
 * languages use a verb here and a noun there, as in "Demander à l’IA" against "Question à l’IA".
 * Merging the two would give one place the wrong form.
 */
export const voiceHistoryHintAssistant = message({
  en: 'Ask AI',
  'zh-CN': '问 AI',
  'zh-TW': '問 AI',
  ja: 'AIに質問',
  fr: 'Demander à l’IA',
  es: 'Preguntar a la IA',
  pt: 'Perguntar à IA',
  de: 'KI fragen',
})

/**
 * Names the action; voiceHistoryKindRewrite is the matching noun, "Réécrire" here against
 * "Réécriture" there.
 */
export const voiceHistoryHintRewrite = message({
  en: 'Rewrite a selection',
  'zh-CN': '改写所选文字',
  'zh-TW': '改寫所選文字',
  ja: '選択したテキストを書き直す',
  fr: 'Réécrire une sélection',
  es: 'Reescribir una selección',
  pt: 'Reescrever uma seleção',
  de: 'Auswahl umformulieren',
})

/**
 * The order in the sentence is the instruction: the text has to be selected before the keys go
 * down. Keep that order when rewording.
 */
export const voiceHistoryHintRewriteDetail = message({
  en: 'Select text first, then hold the keys and say what should change.',
  'zh-CN': '先选中文字，再按住按键，说出要怎么改。',
  'zh-TW': '先選取文字，再按住按鍵，說出要怎麼改。',
  ja: '先にテキストを選択し、キーを押しながら変えたいことを話します。',
  fr: 'Sélectionnez du texte, puis maintenez les touches et dites ce qui doit changer.',
  es: 'Selecciona texto, luego mantén las teclas y di qué debe cambiar.',
  pt: 'Selecione um texto, segure as teclas e diga o que deve mudar.',
  de: 'Markiere Text, halte dann die Tasten und sag, was sich ändern soll.',
})

/**
 * German plays on the same two words that voiceHistoryRawTranscript and voiceHistoryFinalText use,
 * "Gesprochen" and "Geschrieben".
 */
export const voiceHistoryEmptyTitle = message({
  en: 'Speak, and it is written',
  'zh-CN': '开口说，字就来',
  'zh-TW': '開口說，字就來',
  ja: '話せば、文字になる',
  fr: 'Parlez, c’est écrit',
  es: 'Habla y queda escrito',
  pt: 'Fale e fica escrito',
  de: 'Gesprochen, geschrieben',
})

/**
 * The caller passes the shortcut as one display string, which is inserted as it is. The seven days
 * are fixed text in all eight entries and are repeated by voiceHistoryKeptFor in the settings
 * messages, so a different retention period means editing both tables.
 */
export const voiceHistoryEmptyDescription = message<{ keys: string }>({
  // With keys set to "fn" this gives "Hold fn in any app and speak. Your words also appear here
  // for seven days."
  en: ({ keys }) => `Hold ${keys} in any app and speak. Your words also appear here for seven days.`,
  'zh-CN': ({ keys }) => `在任意应用中按住 ${keys} 说话。内容也会在这里保留七天。`,
  'zh-TW': ({ keys }) => `在任何 App 中按住 ${keys} 說話。內容也會在這裡保留七天。`,
  // Japanese puts the particle を straight after the keys without a space, and writes the period as
  // the digit 7.
  ja: ({ keys }) => `どのアプリでも、${keys}を押したまま話してください。内容はここにも7日間残ります。`,
  fr: ({ keys }) =>
    `Dans n’importe quelle app, maintenez ${keys} et parlez. Vos paroles restent aussi ici pendant sept jours.`,
  es: ({ keys }) =>
    `En cualquier app, mantén pulsada ${keys} y habla. Tus palabras también aparecen aquí durante siete días.`,
  pt: ({ keys }) => `Em qualquer app, segure ${keys} e fale. Suas palavras também ficam aqui por sete dias.`,
  de: ({ keys }) =>
    `Halte in einer beliebigen App ${keys} gedrückt und sprich. Deine Worte stehen sieben Tage lang auch hier.`,
})

export const voiceHistoryStartGuide = message({
  en: 'Show me how',
  'zh-CN': '教我怎么用',
  'zh-TW': '教我怎麼用',
  ja: '使い方を見る',
  fr: 'Voir comment faire',
  es: 'Ver cómo funciona',
  pt: 'Ver como funciona',
  de: 'Anleitung zeigen',
})

/**
 * Concerns the whole history. voiceHistoryClearTitle and voiceHistoryClearDescription word the
 * matching question and its consequence, so the three should keep the same scope.
 */
export const voiceHistoryClear = message({
  en: 'Delete all',
  'zh-CN': '全部删除',
  'zh-TW': '全部刪除',
  ja: 'すべて削除',
  fr: 'Tout supprimer',
  es: 'Eliminar todo',
  pt: 'Excluir tudo',
  de: 'Alles löschen',
})

/**
 * Asks about a single entry, in contrast to voiceHistoryClearTitle, which asks about everything.
 */
export const voiceHistoryDeleteTitle = message({
  en: 'Delete this entry?',
  'zh-CN': '删除这条记录？',
  'zh-TW': '刪除這筆記錄？',
  ja: 'この履歴を削除しますか？',
  fr: 'Supprimer cette entrée ?',
  es: '¿Eliminar esta entrada?',
  pt: 'Excluir esta entrada?',
  de: 'Diesen Eintrag löschen?',
})

/** Of a recording whose text is still missing. */
export const voiceHistoryDeleteUnwritten = message({
  en: 'What you said will be deleted for good.',
  'zh-CN': '说过的话将永久删除。',
  'zh-TW': '說過的話將永久刪除。',
  ja: '話した内容は完全に削除されます。',
  fr: 'Ce que vous avez dit sera supprimé définitivement.',
  es: 'Lo que dijiste se eliminará para siempre.',
  pt: 'O que você disse será excluído para sempre.',
  de: 'Was du gesagt hast, wird endgültig gelöscht.',
})

export const voiceHistoryClearTitle = message({
  en: 'Delete the whole history?',
  'zh-CN': '删除全部历史记录？',
  'zh-TW': '刪除全部歷史記錄？',
  ja: '履歴をすべて削除しますか？',
  fr: 'Supprimer tout l’historique ?',
  es: '¿Eliminar todo el historial?',
  pt: 'Excluir todo o histórico?',
  de: 'Den ganzen Verlauf löschen?',
})

/**
 * Names both things that are lost, texts and kept recordings, and says the loss is final.
 * Narrowing either part would understate what the user confirms.
 */
export const voiceHistoryClearDescription = message({
  en: 'Texts and kept recordings will be deleted for good.',
  'zh-CN': '文字和保留的录音都会永久删除。',
  'zh-TW': '文字和保留的錄音都會永久刪除。',
  ja: 'テキストと残っている録音は完全に削除されます。',
  fr: 'Les textes et les enregistrements conservés seront supprimés définitivement.',
  es: 'Los textos y las grabaciones conservadas se eliminarán para siempre.',
  pt: 'Os textos e as gravações mantidas serão excluídos para sempre.',
  de: 'Texte und aufbewahrte Aufnahmen werden endgültig gelöscht.',
})

/**
 * This and the next three tables are short labels for what an entry was, hence nouns where the
 * hints above use verbs.
 */
export const voiceHistoryDictation = message({
  en: 'Dictation',
  'zh-CN': '听写',
  'zh-TW': '聽寫',
  ja: 'ディクテーション',
  fr: 'Dictée',
  es: 'Dictado',
  pt: 'Ditado',
  de: 'Diktat',
})

export const voiceHistoryAskAi = message({
  en: 'Ask AI',
  'zh-CN': '问 AI',
  'zh-TW': '問 AI',
  ja: 'AIに質問',
  fr: 'Question à l’IA',
  es: 'Pregunta a la IA',
  pt: 'Pergunta à IA',
  de: 'KI-Frage',
})

export const voiceHistoryKindRewrite = message({
  en: 'Rewrite',
  'zh-CN': '改写',
  'zh-TW': '改寫',
  ja: '書き直し',
  fr: 'Réécriture',
  es: 'Reescritura',
  pt: 'Reescrita',
  de: 'Umformulierung',
})

/**
 * Not a literal match everywhere: Japanese says just "chat", while the others say "in the chat".
 */
export const voiceHistoryKindHandoff = message({
  en: 'In chat',
  'zh-CN': '在对话中',
  'zh-TW': '在對話中',
  ja: 'チャット',
  fr: 'Dans la discussion',
  es: 'En el chat',
  pt: 'Na conversa',
  de: 'Im Chat',
})

/**
 * The ring worn on a finger, as 戒指, "Bague" and "Anillo" show. The English word alone could be
 * taken for a sound or a circle.
 */
export const voiceHistoryByRing = message({
  en: 'Ring',
  'zh-CN': '戒指',
  'zh-TW': '戒指',
  ja: 'リング',
  fr: 'Bague',
  es: 'Anillo',
  pt: 'Anel',
  de: 'Ring',
})

/**
 * Polish in the sense of refining a text, not the language; 润色 and "Verfeinerung" make that plain.
 */
export const voiceHistoryDeepPolish = message({
  en: 'Deep polish',
  'zh-CN': '深度润色',
  'zh-TW': '深度潤飾',
  ja: 'しっかり推敲',
  fr: 'Peaufinage poussé',
  es: 'Pulido a fondo',
  pt: 'Aprimoramento profundo',
  de: 'Gründliche Verfeinerung',
})

/**
 * States a definite failure. Where the outcome could not be established,
 * voiceHistoryInsertionUnknown is the accurate wording.
 */
export const voiceHistoryNotInserted = message({
  en: 'Not inserted',
  'zh-CN': '未能输入',
  'zh-TW': '未能輸入',
  ja: '入力できませんでした',
  fr: 'Non inséré',
  es: 'No insertado',
  pt: 'Não inserido',
  de: 'Nicht eingefügt',
})

/**
 * Claims neither success nor failure. Shortening it to "not inserted" could lead a user to insert
 * text that is already there.
 */
export const voiceHistoryInsertionUnknown = message({
  en: 'Insertion not confirmed',
  'zh-CN': '未确认是否输入',
  'zh-TW': '未確認是否輸入',
  ja: '入力を確認できません',
  fr: 'Insertion non confirmée',
  es: 'Inserción sin confirmar',
  pt: 'Inserção não confirmada',
  de: 'Einfügen nicht bestätigt',
})

/**
 * The short label for the situation that voiceResultSelectionUnreadable explains in a full
 * sentence.
 */
export const voiceHistorySelectionNotRead = message({
  en: 'Selection not read',
  'zh-CN': '未读到所选文字',
  'zh-TW': '未讀到所選文字',
  ja: '選択を読み取れません',
  fr: 'Sélection non lue',
  es: 'Selección no leída',
  pt: 'Seleção não lida',
  de: 'Auswahl nicht gelesen',
})

export const voiceHistoryNotFinished = message({
  en: 'Not finished',
  'zh-CN': '未完成',
  'zh-TW': '未完成',
  ja: '未完了',
  fr: 'Inachevé',
  es: 'Sin terminar',
  pt: 'Não concluído',
  de: 'Nicht fertig',
})

/**
 * The limit belongs to the AI step, so the label names it. That sets it apart from
 * vocabularyTooLong, which is about words in the vocabulary.
 */
export const voiceHistoryTooLong = message({
  en: 'Too long for AI',
  'zh-CN': '超出 AI 长度上限',
  'zh-TW': '超出 AI 長度上限',
  ja: 'AIには長すぎます',
  fr: 'Trop long pour l’IA',
  es: 'Demasiado largo para la IA',
  pt: 'Longo demais para a IA',
  de: 'Zu lang für die KI',
})

export const voiceHistoryNotSent = message({
  en: 'Not sent',
  'zh-CN': '未发送',
  'zh-TW': '未傳送',
  ja: '未送信',
  fr: 'Non envoyé',
  es: 'No enviado',
  pt: 'Não enviado',
  de: 'Nicht gesendet',
})

/**
 * Uses the same verb as voiceHistoryRetry in each language, for example 转写 in Simplified and 轉錄 in
 * Traditional Chinese, so that the state and its remedy read as a pair.
 */
export const voiceHistoryNotTranscribed = message({
  en: 'Not transcribed',
  'zh-CN': '未转写',
  'zh-TW': '未轉錄',
  ja: '文字起こし未完了',
  fr: 'Non transcrit',
  es: 'Sin transcribir',
  pt: 'Não transcrito',
  de: 'Nicht transkribiert',
})

/**
 * French has "Demande", a request, where the other languages refer to what was said.
 */
export const voiceHistoryRequest = message({
  en: 'You said',
  'zh-CN': '你说的',
  'zh-TW': '你說的',
  ja: '話した内容',
  fr: 'Demande',
  es: 'Dijiste',
  pt: 'Você disse',
  de: 'Gesagt',
})

export const voiceHistorySelection = message({
  en: 'Selection',
  'zh-CN': '所选文字',
  'zh-TW': '所選文字',
  ja: '選択したテキスト',
  fr: 'Sélection',
  es: 'Selección',
  pt: 'Seleção',
  de: 'Auswahl',
})

/**
 * Forms a pair with voiceHistoryFinalText: the words before and after they were written up.
 * Spanish "Dicho" and "Escrito" only make sense side by side, so reword both together.
 */
export const voiceHistoryRawTranscript = message({
  en: 'As spoken',
  'zh-CN': '原话',
  'zh-TW': '原話',
  ja: '話したまま',
  fr: 'Mot à mot',
  es: 'Dicho',
  pt: 'Falado',
  de: 'Gesprochen',
})

export const voiceHistoryFinalText = message({
  en: 'As written',
  'zh-CN': '成文',
  'zh-TW': '成文',
  ja: '書いた文',
  fr: 'Mis au net',
  es: 'Escrito',
  pt: 'Escrito',
  de: 'Geschrieben',
})

/**
 * Opposite of voiceHistoryCollapse; the two are phrased as a pair in each language.
 */
export const voiceHistoryExpand = message({
  en: 'Show more',
  'zh-CN': '展开',
  'zh-TW': '展開',
  ja: 'もっと見る',
  fr: 'Afficher plus',
  es: 'Mostrar más',
  pt: 'Mostrar mais',
  de: 'Mehr anzeigen',
})

export const voiceHistoryCollapse = message({
  en: 'Show less',
  'zh-CN': '收起',
  'zh-TW': '收起',
  ja: '折りたたむ',
  fr: 'Afficher moins',
  es: 'Mostrar menos',
  pt: 'Mostrar menos',
  de: 'Weniger anzeigen',
})

export const voiceHistoryRetry = message({
  en: 'Transcribe again',
  'zh-CN': '重新转写',
  'zh-TW': '重新轉錄',
  ja: 'もう一度文字起こし',
  fr: 'Transcrire à nouveau',
  es: 'Transcribir de nuevo',
  pt: 'Transcrever de novo',
  de: 'Erneut transkribieren',
})

/**
 * Says openly that the recording goes too, so it fits an entry that still has one.
 */
export const voiceHistoryDeleteWithAudio = message({
  en: 'Delete with its recording',
  'zh-CN': '连同录音一起删除',
  'zh-TW': '連同錄音一起刪除',
  ja: '録音ごと削除',
  fr: 'Supprimer avec l’enregistrement',
  es: 'Eliminar con su grabación',
  pt: 'Excluir com a gravação',
  de: 'Mit der Aufnahme löschen',
})

/**
 * Names neither an entry nor the whole history, which lets the sentence fit a failure of either
 * deletion.
 */
export const voiceHistoryDeleteFailed = message({
  en: 'Could not delete. Try again.',
  'zh-CN': '没能删除，请重试。',
  'zh-TW': '無法刪除，請再試一次。',
  ja: '削除できませんでした。もう一度お試しください。',
  fr: 'Suppression impossible. Réessayez.',
  es: 'No se pudo eliminar. Inténtalo de nuevo.',
  pt: 'Não foi possível excluir. Tente de novo.',
  de: 'Das Löschen hat nicht geklappt. Versuche es erneut.',
})

export const voiceHistoryPlay = message({
  en: 'Play recording',
  'zh-CN': '播放录音',
  'zh-TW': '播放錄音',
  ja: '録音を再生',
  fr: 'Écouter l’enregistrement',
  es: 'Reproducir grabación',
  pt: 'Ouvir gravação',
  de: 'Aufnahme abspielen',
})

/**
 * The recording exists but yielded no words. voiceHistoryAudioGone covers the different case where
 * there is nothing left to transcribe or play.
 */
export const voiceHistoryRetryEmpty = message({
  en: 'No speech was heard in the recording.',
  'zh-CN': '录音里没听到说话声。',
  'zh-TW': '錄音裡沒聽到說話聲。',
  ja: '録音から声を聞き取れませんでした。',
  fr: 'Aucune parole entendue dans l’enregistrement.',
  es: 'No se oyó ninguna voz en la grabación.',
  pt: 'Nenhuma fala ouvida na gravação.',
  de: 'In der Aufnahme war keine Stimme zu hören.',
})

export const voiceHistoryAudioGone = message({
  en: 'The recording is no longer there.',
  'zh-CN': '录音已不存在。',
  'zh-TW': '錄音已不存在。',
  ja: '録音はもうありません。',
  fr: 'L’enregistrement n’existe plus.',
  es: 'La grabación ya no existe.',
  pt: 'A gravação não existe mais.',
  de: 'Die Aufnahme ist nicht mehr da.',
})

/**
 * Describes a temporary state that ends by itself, so it asks for no action. Chinese adds that the
 * recovery is automatic, and Spanish and Portuguese speak directly of a password field in another
 * app.
 */
export const voiceHistorySecureInput = message({
  en: 'Another app is protecting what you type, such as a password. The voice keyboard works again afterwards.',
  'zh-CN': '另一个应用正处于密码输入状态。结束后语音键盘会自动恢复。',
  'zh-TW': '另一個 App 正處於密碼輸入狀態。結束後語音鍵盤會自動恢復。',
  ja: '別のアプリでパスワードを入力中です。終わるまで音声キーボードは待機します。',
  fr: 'Une autre app protège votre saisie, par exemple un mot de passe. Le clavier vocal refonctionnera ensuite.',
  es: 'Hay un campo de contraseña activo en otra app. El teclado de voz volverá a funcionar cuando se cierre.',
  pt: 'Há um campo de senha ativo em outro app. O teclado de voz volta quando ele for fechado.',
  de: 'Eine andere App schützt gerade deine Eingaben, etwa ein Passwort. Danach funktioniert die Sprachtastatur wieder.',
})
