/*
 * Holds the wording of a problem report form in eight languages: its heading and data notice, the
 * topic choices, the free-text question, and the outcomes of previewing, exporting and sending.
 * Each text is built by message() from one object keyed by language code. The topic labels are
 * grouped in a record keyed by issue tag, so a tag value leads straight to its label. The texts
 * hold no state and take no parameters. Several of them make promises about what is sent or kept,
 * and the form's behaviour has to stay in line with those.
 */
import type { FeedbackIssueTag } from '#shared/diagnostic-feedback/feedback-terms'
import { message } from './message'

/**
 * Names the problem rather than the act of sending, which feedbackSend covers. Keep the two apart
 * in translation: German has "Problem melden" here and "Bericht senden" there.
 */
export const feedbackReport = message({
  en: 'Report issue',
  'zh-CN': '反馈问题',
  'zh-TW': '回報問題',
  ja: '問題を報告',
  fr: 'Signaler un problème',
  es: 'Informar de un problema',
  pt: 'Relatar um problema',
  de: 'Problem melden',
})

/**
 * This is a statement about data, not decoration. It lists the log, recent errors and user ID as
 * sent, and says notes and recordings are not. If the contents of the report change, change this
 * text in all eight languages at the same time, or users agree to something untrue.
 */
export const feedbackDescription = message({
  en: 'The log, recent errors and your user ID are sent with it. Your notes and recordings are not.',
  'zh-CN': '日志、最近的错误和你的用户 ID 会一并发送，笔记和录音不会。',
  'zh-TW': '記錄檔、最近的錯誤和你的使用者 ID 會一併傳送，筆記和錄音不會。',
  ja: 'ログ、最近のエラー、ユーザーIDも送信されます。ノートと録音は送信されません。',
  fr: 'Le journal, les erreurs récentes et votre identifiant sont joints. Vos notes et vos enregistrements ne le sont pas.',
  es: 'Se adjuntan el registro, los errores recientes y tu ID de usuario. Tus notas y grabaciones, no.',
  pt: 'O registro de atividade, os erros recentes e seu ID de usuário vão junto. Suas notas e gravações, não.',
  de: 'Das Protokoll, die letzten Fehler und deine Benutzer-ID werden mitgesendet, deine Notizen und Aufnahmen nicht.',
})

/**
 * Asks the question that the labels in FEEDBACK_TAG_LABELS answer, so those labels should read as
 * replies to it: "What is it about?" then "Note sync".
 */
export const feedbackTopic = message({
  en: 'What is it about?',
  'zh-CN': '和什么有关？',
  'zh-TW': '和什麼有關？',
  ja: '何についての問題ですか？',
  fr: 'De quoi s’agit-il ?',
  es: '¿De qué se trata?',
  pt: 'Do que se trata?',
  de: 'Worum geht es?',
})

/**
 * Maps an issue tag to a function that returns its label. The Record type demands an entry for
 * each member of FeedbackIssueTag, so adding a tag there without a label here fails type checking,
 * and so does a key that is not a tag. The values are functions, so call them when the text is
 * needed: FEEDBACK_TAG_LABELS.no_audio() gives "No sound" in English. Readonly guards against
 * reassignment at compile time only; the object is not frozen. The keys are the tag values
 * themselves and must not be translated or reworded.
 */
export const FEEDBACK_TAG_LABELS: Readonly<Record<FeedbackIssueTag, () => string>> = {
  no_audio: message({
    en: 'No sound',
    'zh-CN': '没有声音',
    'zh-TW': '沒有聲音',
    ja: '音が出ない・入らない',
    fr: 'Pas de son',
    es: 'Sin sonido',
    pt: 'Sem som',
    de: 'Kein Ton',
  }),
  stuck_or_frozen: message({
    en: 'Stuck or frozen',
    'zh-CN': '卡住或没反应',
    'zh-TW': '卡住或沒反應',
    ja: '固まる・反応しない',
    fr: 'Bloqué ou figé',
    es: 'Se queda bloqueado',
    pt: 'Travou',
    de: 'Hängt oder reagiert nicht',
  }),
  save_or_transcribe: message({
    en: 'Saving or transcribing',
    'zh-CN': '保存或转写',
    'zh-TW': '儲存或轉錄',
    ja: '保存・文字起こし',
    fr: 'Sauvegarde ou transcription',
    es: 'Guardar o transcribir',
    pt: 'Salvar ou transcrever',
    de: 'Speichern oder Transkribieren',
  }),
  voice_input: message({
    en: 'Voice input',
    'zh-CN': '语音输入',
    'zh-TW': '語音輸入',
    ja: '音声入力',
    fr: 'Saisie vocale',
    es: 'Entrada de voz',
    pt: 'Entrada de voz',
    de: 'Spracheingabe',
  }),
  ai_chat: message({
    en: 'AI chat',
    'zh-CN': 'AI 对话',
    'zh-TW': 'AI 對話',
    ja: 'AIチャット',
    fr: 'Discussion avec l’IA',
    es: 'Chat con la IA',
    pt: 'Conversa com a IA',
    de: 'KI-Chat',
  }),
  note_sync: message({
    en: 'Note sync',
    'zh-CN': '笔记同步',
    'zh-TW': '筆記同步',
    ja: 'ノートの同期',
    fr: 'Synchronisation des notes',
    es: 'Sincronización de notas',
    pt: 'Sincronização de notas',
    de: 'Synchronisierung der Notizen',
  }),
  crash_or_blank: message({
    en: 'Crash or blank screen',
    'zh-CN': '崩溃或白屏',
    'zh-TW': '當機或空白畫面',
    ja: 'クラッシュ・真っ白な画面',
    fr: 'Plantage ou écran vide',
    es: 'Cierre inesperado o pantalla vacía',
    pt: 'Falha ou tela vazia',
    de: 'Absturz oder leeres Fenster',
  }),
  other: message({
    en: 'Something else',
    'zh-CN': '其他',
    'zh-TW': '其他',
    ja: 'その他',
    fr: 'Autre chose',
    es: 'Otra cosa',
    pt: 'Outra coisa',
    de: 'Etwas anderes',
  }),
}

/**
 * Open question for the free text. It stays neutral about the topic because it has to fit any
 * chosen tag, including "Something else".
 */
export const feedbackNote = message({
  en: 'What happened?',
  'zh-CN': '发生了什么？',
  'zh-TW': '發生了什麼事？',
  ja: '何が起きましたか？',
  fr: 'Que s’est-il passé ?',
  es: '¿Qué pasó?',
  pt: 'O que aconteceu?',
  de: 'Was ist passiert?',
})

/**
 * Completes feedbackNote by asking for two things, the actions taken and the result expected. It
 * is a phrase without a full stop, unlike the sentence-style texts here.
 */
export const feedbackNoteHint = message({
  en: 'What you did, and what you expected',
  'zh-CN': '你做了哪些操作，希望得到什么结果',
  'zh-TW': '你做了哪些操作，希望得到什麼結果',
  ja: '行った操作と、期待していた結果',
  fr: 'Ce que vous avez fait et ce que vous attendiez',
  es: 'Qué hiciste y qué esperabas',
  pt: 'O que você fez e o que esperava',
  de: 'Was du getan und was du erwartet hast',
})

export const feedbackPreview = message({
  en: 'Show the details',
  'zh-CN': '查看详细信息',
  'zh-TW': '查看詳細資料',
  ja: '詳細を見る',
  fr: 'Voir les détails',
  es: 'Ver los detalles',
  pt: 'Ver os detalhes',
  de: 'Details ansehen',
})

/**
 * Covers a failure to read the details for display. It says nothing about sending, so it should
 * not be used when the report itself fails; feedbackSubmitFailed is for that.
 */
export const feedbackPreviewFailed = message({
  en: 'The details could not be read.',
  'zh-CN': '无法读取详细信息。',
  'zh-TW': '無法讀取詳細資料。',
  ja: '詳細を読み込めませんでした。',
  fr: 'Les détails n’ont pas pu être lus.',
  es: 'No se pudieron leer los detalles.',
  pt: 'Não foi possível ler os detalhes.',
  de: 'Die Details konnten nicht gelesen werden.',
})

export const feedbackExport = message({
  en: 'Export details',
  'zh-CN': '导出详细信息',
  'zh-TW': '匯出詳細資料',
  ja: '詳細を書き出す',
  fr: 'Exporter les détails',
  es: 'Exportar detalles',
  pt: 'Exportar detalhes',
  de: 'Details exportieren',
})

/**
 * The act of sending. Its noun matches feedbackSent, so "Send report" is followed by "Report
 * sent"; change both together.
 */
export const feedbackSend = message({
  en: 'Send report',
  'zh-CN': '发送报告',
  'zh-TW': '傳送報告',
  ja: '報告を送信',
  fr: 'Envoyer le rapport',
  es: 'Enviar informe',
  pt: 'Enviar relatório',
  de: 'Bericht senden',
})

export const feedbackSent = message({
  en: 'Report sent',
  'zh-CN': '报告已发送',
  'zh-TW': '報告已傳送',
  ja: '報告を送信しました',
  fr: 'Rapport envoyé',
  es: 'Informe enviado',
  pt: 'Relatório enviado',
  de: 'Bericht gesendet',
})

/**
 * Promises that the typed text is kept, so the form must not clear the note when sending fails. It
 * also offers export as the other way out, which means the export action has to be reachable while
 * this message is showing.
 */
export const feedbackSubmitFailed = message({
  en: 'The report was not sent. Your text is kept. Try again, or export the details.',
  'zh-CN': '报告没有发送，你写的内容还在。请重试，或导出详细信息。',
  'zh-TW': '報告沒有傳送，你寫的內容還在。請再試一次，或匯出詳細資料。',
  ja: '報告を送信できませんでした。入力した内容は残っています。もう一度試すか、詳細を書き出してください。',
  fr: 'Le rapport n’a pas été envoyé. Votre texte est conservé. Réessayez ou exportez les détails.',
  es: 'El informe no se envió. Tu texto se conserva. Inténtalo de nuevo o exporta los detalles.',
  pt: 'O relatório não foi enviado. Seu texto foi mantido. Tente de novo ou exporte os detalhes.',
  de: 'Der Bericht wurde nicht gesendet. Dein Text bleibt erhalten. Versuche es noch einmal oder exportiere die Details.',
})

/**
 * Offers only another try, since export is already the fallback named in feedbackSubmitFailed.
 */
export const feedbackExportFailed = message({
  en: 'The details were not exported. Try again.',
  'zh-CN': '详细信息没有导出。请重试。',
  'zh-TW': '詳細資料沒有匯出。請再試一次。',
  ja: '詳細を書き出せませんでした。もう一度お試しください。',
  fr: 'Les détails n’ont pas été exportés. Réessayez.',
  es: 'Los detalles no se exportaron. Inténtalo de nuevo.',
  pt: 'Os detalhes não foram exportados. Tente de novo.',
  de: 'Die Details wurden nicht exportiert. Versuche es erneut.',
})

/**
 * Confirms the export alone. Nothing has been sent at this point, so it is not interchangeable
 * with feedbackSent.
 */
export const feedbackExported = message({
  en: 'Details exported',
  'zh-CN': '详细信息已导出',
  'zh-TW': '詳細資料已匯出',
  ja: '詳細を書き出しました',
  fr: 'Détails exportés',
  es: 'Detalles exportados',
  pt: 'Detalhes exportados',
  de: 'Details exportiert',
})
