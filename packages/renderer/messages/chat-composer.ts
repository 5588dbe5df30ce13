/*
 * Holds the translated interface text for writing a chat message, from the field's hints and send
 * button to attachment refusals, model choices and the questions the AI asks back. Each table
 * passed to message carries the same eight locale keys, so a new locale means touching every
 * entry. Most entries are fixed strings; two take a value and use a function per locale, because
 * word order and quotation marks differ. The calls run once when the module loads, and no entry
 * depends on another. A few words come from common-words under local names, so changing them there
 * also changes them here.
 */
import { message } from './message'

export {
  commonContinue as questionnaireContinue,
  commonNotUploaded as composerNotUploaded,
  commonSkip as questionnaireSkip,
} from './common-words'

export const composerLabel = message({
  en: 'Message',
  'zh-CN': '消息',
  'zh-TW': '訊息',
  ja: 'メッセージ',
  fr: 'Message',
  es: 'Mensaje',
  pt: 'Mensagem',
  de: 'Nachricht',
})

export const composerHintAsk = message({
  en: 'Ask anything',
  'zh-CN': '随便问点什么',
  'zh-TW': '想問什麼都可以',
  ja: '何でも質問できます',
  fr: 'Posez une question',
  es: 'Pregunta lo que quieras',
  pt: 'Pergunte qualquer coisa',
  de: 'Frag, was du möchtest',
})

/**
 * Speaks of notes in the plural, for asking across a collection. composerHintNote is the singular
 * counterpart for one particular note, so the two are not interchangeable despite differing by one
 * letter.
 */
export const composerHintNotes = message({
  en: 'Ask about your notes',
  'zh-CN': '问问你的笔记',
  'zh-TW': '問問你的筆記',
  ja: 'ノートについて質問',
  fr: 'Interrogez vos notes',
  es: 'Pregunta sobre tus notas',
  pt: 'Pergunte sobre suas notas',
  de: 'Stell Fragen zu deinen Notizen',
})

/**
 * The French text uses the typographic apostrophe ’ rather than the straight one. That matches the
 * other French strings here and also keeps the single-quoted literal from ending early.
 */
export const composerHintFile = message({
  en: 'Drop a file to ask about it',
  'zh-CN': '拖入文件即可提问',
  'zh-TW': '拖入檔案即可提問',
  ja: 'ファイルをドロップして質問',
  fr: 'Déposez un fichier pour l’interroger',
  es: 'Suelta un archivo para preguntar sobre él',
  pt: 'Solte um arquivo para perguntar sobre ele',
  de: 'Leg eine Datei ab und stell Fragen dazu',
})

/**
 * Worded for a conversation that already has a question in it; composerHintAsk is the counterpart
 * that assumes nothing was asked before.
 */
export const composerHintReply = message({
  en: 'Ask a follow-up',
  'zh-CN': '继续提问',
  'zh-TW': '繼續提問',
  ja: '続けて質問',
  fr: 'Posez une autre question',
  es: 'Haz otra pregunta',
  pt: 'Faça outra pergunta',
  de: 'Stell die nächste Frage',
})

export const composerHintNote = message({
  en: 'Ask about this note',
  'zh-CN': '就这条笔记提问',
  'zh-TW': '針對這則筆記提問',
  ja: 'このノートについて質問',
  fr: 'Posez une question sur cette note',
  es: 'Pregunta sobre esta nota',
  pt: 'Pergunte sobre esta nota',
  de: 'Stell Fragen zu dieser Notiz',
})

/**
 * Asks for two things at once, the task and its timing. A shortened translation has to keep both,
 * or the reader is no longer told to give a time.
 */
export const composerHintSchedule = message({
  en: 'Describe a task and when it should run',
  'zh-CN': '描述任务及其执行时间',
  'zh-TW': '描述任務及其執行時間',
  ja: 'タスクの内容と実行する時間を入力',
  fr: 'Décrivez une tâche et son horaire',
  es: 'Describe una tarea y cuándo debe ejecutarse',
  pt: 'Descreva uma tarefa e quando executá-la',
  de: 'Beschreibe eine Aufgabe und wann sie laufen soll',
})

export const composerSend = message({
  en: 'Send',
  'zh-CN': '发送',
  'zh-TW': '傳送',
  ja: '送信',
  fr: 'Envoyer',
  es: 'Enviar',
  pt: 'Enviar',
  de: 'Senden',
})

/**
 * One of three explanations of why a message cannot go out yet. They share one sentence pattern
 * and differ in what is being waited for: a running answer, file uploads or the loading of the
 * chat. Keep the pattern aligned when rewording one of them.
 */
export const composerAfterAnswer = message({
  en: 'You can send this once the answer is finished.',
  'zh-CN': '回答完成后即可发送。',
  'zh-TW': '回答完成後即可傳送。',
  ja: '回答が終わると送信できます。',
  fr: 'Votre message pourra partir une fois la réponse terminée.',
  es: 'Podrás enviarlo cuando termine la respuesta.',
  pt: 'Você poderá enviar quando a resposta terminar.',
  de: 'Du kannst das senden, sobald die Antwort fertig ist.',
})

/**
 * French uses different verbs for the message (partir) and the files (envoyés), so the sentence
 * does not say "send" for both. The plural "files" is fixed text, so it reads the same when a
 * single upload is pending.
 */
export const composerAfterUpload = message({
  en: 'You can send this once the files are uploaded.',
  'zh-CN': '文件上传完成后即可发送。',
  'zh-TW': '檔案上傳完成後即可傳送。',
  ja: 'ファイルのアップロードが終わると送信できます。',
  fr: 'Votre message pourra partir une fois les fichiers envoyés.',
  es: 'Podrás enviarlo cuando termine la carga de los archivos.',
  pt: 'Você poderá enviar quando o envio dos arquivos terminar.',
  de: 'Du kannst das senden, sobald die Dateien hochgeladen sind.',
})

export const composerAfterLoading = message({
  en: 'You can send this once the chat has loaded.',
  'zh-CN': '对话加载完成后即可发送。',
  'zh-TW': '對話載入完成後即可傳送。',
  ja: 'チャットの読み込みが終わると送信できます。',
  fr: 'Votre message pourra partir une fois la discussion chargée.',
  es: 'Podrás enviarlo cuando se cargue el chat.',
  pt: 'Você poderá enviar quando a conversa carregar.',
  de: 'Du kannst das senden, sobald der Chat geladen ist.',
})

export const composerStop = message({
  en: 'Stop',
  'zh-CN': '停止',
  'zh-TW': '停止',
  ja: '停止',
  fr: 'Arrêter',
  es: 'Detener',
  pt: 'Parar',
  de: 'Stoppen',
})

export const composerAdd = message({
  en: 'Add to message',
  'zh-CN': '添加到消息',
  'zh-TW': '新增到訊息',
  ja: 'メッセージに追加',
  fr: 'Ajouter au message',
  es: 'Añadir al mensaje',
  pt: 'Adicionar à mensagem',
  de: 'Zur Nachricht hinzufügen',
})

export const composerAttachFile = message({
  en: 'Attach a file',
  'zh-CN': '添加文件',
  'zh-TW': '附加檔案',
  ja: 'ファイルを添付',
  fr: 'Joindre un fichier',
  es: 'Adjuntar un archivo',
  pt: 'Anexar um arquivo',
  de: 'Datei anhängen',
})

export const composerFolder = message({
  en: 'Folder',
  'zh-CN': '文件夹',
  'zh-TW': '資料夾',
  ja: 'フォルダ',
  fr: 'Dossier',
  es: 'Carpeta',
  pt: 'Pasta',
  de: 'Ordner',
})

export const composerSearchNotes = message({
  en: 'Search notes',
  'zh-CN': '搜索笔记',
  'zh-TW': '搜尋筆記',
  ja: 'ノートを検索',
  fr: 'Rechercher des notes',
  es: 'Buscar notas',
  pt: 'Buscar notas',
  de: 'Notizen suchen',
})

export const composerSearchFolders = message({
  en: 'Search folders',
  'zh-CN': '搜索文件夹',
  'zh-TW': '搜尋資料夾',
  ja: 'フォルダを検索',
  fr: 'Rechercher des dossiers',
  es: 'Buscar carpetas',
  pt: 'Buscar pastas',
  de: 'Ordner suchen',
})

export const composerSearchSkills = message({
  en: 'Search skills',
  'zh-CN': '搜索技能',
  'zh-TW': '搜尋技能',
  ja: 'スキルを検索',
  fr: 'Rechercher des compétences',
  es: 'Buscar habilidades',
  pt: 'Buscar habilidades',
  de: 'Skills suchen',
})

/**
 * Generic empty result that names no kind of item, so it fits a search over notes as well as one
 * over folders. Skills have their own wording in composerNoSkills.
 */
export const composerNothingFound = message({
  en: 'Nothing found',
  'zh-CN': '没有找到',
  'zh-TW': '找不到項目',
  ja: '見つかりません',
  fr: 'Aucun résultat',
  es: 'Sin resultados',
  pt: 'Nada encontrado',
  de: 'Nichts gefunden',
})

/**
 * Means that the lookup gave no skills. A lookup that broke is a different case with its own text,
 * composerSkillsFailed; showing this one instead would tell the user that no skills exist.
 */
export const composerNoSkills = message({
  en: 'No skills found',
  'zh-CN': '没有找到技能',
  'zh-TW': '找不到技能',
  ja: 'スキルが見つかりません',
  fr: 'Aucune compétence trouvée',
  es: 'No se encontraron habilidades',
  pt: 'Nenhuma habilidade encontrada',
  de: 'Keine Skills gefunden',
})

export const composerSkillsFailed = message({
  en: 'The skills did not load.',
  'zh-CN': '无法加载技能。',
  'zh-TW': '無法載入技能。',
  ja: 'スキルを読み込めませんでした。',
  fr: 'Les compétences ne se sont pas chargées.',
  es: 'No se pudieron cargar las habilidades.',
  pt: 'As habilidades não carregaram.',
  de: 'Die Skills wurden nicht geladen.',
})

export const composerLoadMore = message({
  en: 'Load more',
  'zh-CN': '加载更多',
  'zh-TW': '載入更多',
  ja: 'さらに読み込む',
  fr: 'Charger plus',
  es: 'Cargar más',
  pt: 'Carregar mais',
  de: 'Mehr laden',
})

/**
 * The type argument makes name required, and each locale function places it where its grammar
 * needs it. With name "plan.pdf", English gives "Remove plan.pdf" and German "plan.pdf entfernen".
 * The name is inserted as it is, without quotation marks or shortening, so a long name gives an
 * equally long label.
 */
export const composerRemove = message<{ name: string }>({
  en: ({ name }) => `Remove ${name}`,
  'zh-CN': ({ name }) => `移除 ${name}`,
  'zh-TW': ({ name }) => `移除 ${name}`,
  // The name comes first here and the particle を follows it directly. A fixed prefix joined to the
  // name could not produce this order, which is why the entries are functions.
  ja: ({ name }) => `${name}を外す`,
  fr: ({ name }) => `Retirer ${name}`,
  es: ({ name }) => `Quitar ${name}`,
  pt: ({ name }) => `Remover ${name}`,
  de: ({ name }) => `${name} entfernen`,
})

/**
 * States a restriction on chats, not a failed upload, so it offers no retry. The video text
 * follows the same pattern; the text for empty files leaves out the chat, since it speaks of the
 * file alone.
 */
export const composerAudioRefused = message({
  en: 'Audio files cannot be attached to a chat.',
  'zh-CN': '对话中不能添加音频文件。',
  'zh-TW': '對話中無法附加音訊檔案。',
  ja: '音声ファイルはチャットに添付できません。',
  fr: 'Les fichiers audio ne peuvent pas être joints à une discussion.',
  es: 'No se pueden adjuntar archivos de audio a un chat.',
  pt: 'Não é possível anexar áudio a uma conversa.',
  de: 'Audiodateien lassen sich nicht an einen Chat anhängen.',
})

export const composerVideoRefused = message({
  en: 'Videos cannot be attached to a chat.',
  'zh-CN': '对话中不能添加视频。',
  'zh-TW': '對話中無法附加影片。',
  ja: '動画はチャットに添付できません。',
  fr: 'Les vidéos ne peuvent pas être jointes à une discussion.',
  es: 'No se pueden adjuntar videos a un chat.',
  pt: 'Não é possível anexar vídeos a uma conversa.',
  de: 'Videos lassen sich nicht an einen Chat anhängen.',
})

export const composerEmptyRefused = message({
  en: 'Empty files cannot be attached.',
  'zh-CN': '不能添加空文件。',
  'zh-TW': '無法附加空檔案。',
  ja: '空のファイルは添付できません。',
  fr: 'Les fichiers vides ne peuvent pas être joints.',
  es: 'No se pueden adjuntar archivos vacíos.',
  pt: 'Não é possível anexar arquivos vazios.',
  de: 'Leere Dateien lassen sich nicht anhängen.',
})

/**
 * Describes the failed file itself and gives the way out: remove it, then add it again.
 * composerWithoutFile covers the same failure from the side of the message, where removing the
 * file is enough to send.
 */
export const composerUploadFailed = message({
  en: 'The file was not uploaded. Remove it and add it again.',
  'zh-CN': '没能上传文件，请移除后重新添加。',
  'zh-TW': '無法上傳檔案，請移除後再新增一次。',
  ja: 'ファイルをアップロードできませんでした。外してから追加し直してください。',
  fr: 'Le fichier n’a pas été envoyé. Retirez-le et ajoutez-le de nouveau.',
  es: 'No se cargó el archivo. Quítalo y añádelo de nuevo.',
  pt: 'O arquivo não foi enviado. Remova e adicione de novo.',
  de: 'Die Datei wurde nicht hochgeladen. Entferne sie und füge sie erneut hinzu.',
})

/**
 * Tells the user that the message is held back by a failed file and that removing it clears the
 * way. The wording assumes that sending stays blocked while the failed file is attached, so it has
 * to change if that rule does.
 */
export const composerWithoutFile = message({
  en: 'A file was not uploaded. Remove it to send this without it.',
  'zh-CN': '有文件未上传，将其移除后即可发送。',
  'zh-TW': '有檔案未上傳，將其移除後即可傳送。',
  ja: 'アップロードできなかったファイルがあります。外すと送信できます。',
  fr: 'Un fichier n’a pas été envoyé. Retirez-le pour envoyer le message sans lui.',
  es: 'Un archivo no se cargó. Quítalo para enviar el mensaje sin él.',
  pt: 'Um arquivo não foi enviado. Remova-o para enviar a mensagem sem ele.',
  de: 'Eine Datei wurde nicht hochgeladen. Entferne sie, um ohne sie zu senden.',
})

/**
 * The visible word is "Model", while the export says tier. The three descriptions after it explain
 * the options by speed and depth of thought and contain no option names, so a name has to come
 * from elsewhere.
 */
export const composerTier = message({
  en: 'Model',
  'zh-CN': '模型',
  'zh-TW': '模型',
  ja: 'モデル',
  fr: 'Modèle',
  es: 'Modelo',
  pt: 'Modelo',
  de: 'Modell',
})

export const composerTierLite = message({
  en: 'Quick answers to simple questions',
  'zh-CN': '快速回答简单问题',
  'zh-TW': '快速回答簡單問題',
  ja: '簡単な質問にすばやく回答',
  fr: 'Réponses rapides aux questions simples',
  es: 'Respuestas rápidas a preguntas sencillas',
  pt: 'Respostas rápidas a perguntas simples',
  de: 'Schnelle Antworten auf einfache Fragen',
})

export const composerTierPro = message({
  en: 'Balanced, for most work',
  'zh-CN': '均衡，适合多数任务',
  'zh-TW': '均衡，適合多數工作',
  ja: 'ほとんどの作業に適したバランス型',
  fr: 'Équilibré, pour la plupart des tâches',
  es: 'Equilibrado, para casi todo',
  pt: 'Equilibrado, para quase tudo',
  de: 'Ausgewogen, für das meiste',
})

export const composerTierMax = message({
  en: 'Thinks longest, for hard problems',
  'zh-CN': '思考最久，适合难题',
  'zh-TW': '思考最久，適合難題',
  ja: 'じっくり考える難問向け',
  fr: 'Réflexion poussée, pour les cas difficiles',
  es: 'Piensa más, para problemas difíciles',
  pt: 'Pensa mais, para problemas difíceis',
  de: 'Denkt am längsten, für schwere Fragen',
})

/**
 * A heading that leads into example questions, so the translations are free renderings: Japanese
 * says "example questions" and French "ideas for questions". Literal back-translation is no guide
 * to whether they are right.
 */
export const suggestionsFeatured = message({
  en: 'Try asking',
  'zh-CN': '试着问问',
  'zh-TW': '試著問問',
  ja: '質問の例',
  fr: 'Idées de questions',
  es: 'Ideas para preguntar',
  pt: 'Experimente perguntar',
  de: 'Frag zum Beispiel',
})

/**
 * Puts the suggested question inside each locale's own quotation marks. With query "What is due?",
 * English gives Use “What is due?” and Japanese 「What is due?」を使う. The query itself is not
 * translated or escaped, so quotation marks inside it appear unchanged within the outer pair.
 */
export const suggestionUse = message<{ query: string }>({
  en: ({ query }) => `Use “${query}”`,
  'zh-CN': ({ query }) => `使用「${query}」`,
  'zh-TW': ({ query }) => `使用「${query}」`,
  ja: ({ query }) => `「${query}」を使う`,
  fr: ({ query }) => `Utiliser « ${query} »`,
  es: ({ query }) => `Usar “${query}”`,
  pt: ({ query }) => `Usar “${query}”`,
  // German opens with the low mark „ and closes with “, the very character that opens a quotation
  // in English. It looks like a mistake beside the English line but is correct.
  de: ({ query }) => `„${query}“ verwenden`,
})

export const questionnaireLabel = message({
  en: 'Questions from the AI',
  'zh-CN': 'AI 的提问',
  'zh-TW': 'AI 的提問',
  ja: 'AIからの質問',
  fr: 'Questions de l’IA',
  es: 'Preguntas de la IA',
  pt: 'Perguntas da IA',
  de: 'Fragen der KI',
})

export const questionnaireOther = message({
  en: 'Something else',
  'zh-CN': '其他',
  'zh-TW': '其他',
  ja: 'その他',
  fr: 'Autre chose',
  es: 'Otra cosa',
  pt: 'Outra coisa',
  de: 'Etwas anderes',
})

/**
 * Applies to the whole set of questions, whereas questionnaireSkip, re-exported from the common
 * words, carries no "all". Keep the two distinguishable in every locale.
 */
export const questionnaireSkipAll = message({
  en: 'Skip all',
  'zh-CN': '全部跳过',
  'zh-TW': '全部略過',
  ja: 'すべてスキップ',
  fr: 'Tout passer',
  es: 'Omitir todo',
  pt: 'Pular tudo',
  de: 'Alle überspringen',
})

/**
 * The parentheses belong to the text, full-width in Chinese and Japanese, so a caller that adds
 * its own would double them. Spanish and Portuguese use the feminine form to agree with their word
 * for "question"; French says "without answer" instead.
 */
export const questionnaireSkipped = message({
  en: '(skipped)',
  'zh-CN': '（已跳过）',
  'zh-TW': '（已略過）',
  ja: '（スキップ）',
  fr: '(sans réponse)',
  es: '(omitida)',
  pt: '(pulada)',
  de: '(übersprungen)',
})

/**
 * Reports two facts together: the question did not go out, and its text was put back in the input
 * field. It is only true if the text has been restored, so it must not be shown for a failure that
 * loses the question. English speaks of "its chat", which still reads correctly while another chat
 * is open.
 */
export const chatQuestionReturned = message({
  en: 'Your question was not sent. It is back in the message field of its chat.',
  'zh-CN': '问题没有发出，已放回对话的输入框。',
  'zh-TW': '問題沒有送出，已放回對話的輸入框。',
  ja: '質問を送信できませんでした。チャットの入力欄に戻してあります。',
  fr: 'Votre question n’est pas partie. Elle vous attend dans le champ de message de sa discussion.',
  es: 'Tu pregunta no se envió. Está de nuevo en el campo de mensaje de su chat.',
  pt: 'Sua pergunta não foi enviada. Ela voltou para o campo de mensagem da conversa.',
  de: 'Deine Frage wurde nicht gesendet. Sie steht wieder im Eingabefeld ihres Chats.',
})
