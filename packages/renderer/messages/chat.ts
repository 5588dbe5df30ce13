/*
 * Holds the translated text shown inside an open chat: the progress and failure of an answer,
 * actions on questions and answers, time stamps, sources, files and tool results. Entries are
 * independent tables built at module load, with the same eight locale keys throughout. Where a
 * value is needed, the caller passes it in ready to display, and the locale function only places
 * it in the sentence. Several entries describe neighbouring states of one answer, so their
 * differences in wording carry meaning. Shared words are re-exported from common-words under chat
 * names.
 */
import { message } from './message'

export {
  commonChat as chatSourceChat,
  commonCopy as chatCopy,
  commonEdit as chatEdit,
  commonNoteCreated as chatNoteCreated,
  commonOpen as chatOpen,
  commonResume as chatResume,
  commonTodoFailed as chatTodoFailed,
  commonTodos as chatTodos,
} from './common-words'

export const chatGreeting = message({
  en: 'What’s on your mind?',
  'zh-CN': '在想些什么？',
  'zh-TW': '在想些什麼？',
  ja: '何か気になることはありますか？',
  fr: 'À quoi pensez-vous ?',
  es: '¿Qué tienes en mente?',
  pt: 'O que você tem em mente?',
  de: 'Was beschäftigt dich?',
})

export const chatNoteEmpty = message({
  en: 'Questions about this note and their answers appear here.',
  'zh-CN': '关于这条笔记的问答会显示在这里。',
  'zh-TW': '關於這則筆記的問答會顯示在這裡。',
  ja: 'このノートについての質問と回答がここに表示されます。',
  fr: 'Les questions sur cette note et leurs réponses apparaissent ici.',
  es: 'Aquí aparecen las preguntas sobre esta nota y sus respuestas.',
  pt: 'As perguntas sobre esta nota e as respostas aparecem aqui.',
  de: 'Fragen zu dieser Notiz und ihre Antworten erscheinen hier.',
})

export const chatMessages = message({
  en: 'Messages',
  'zh-CN': '消息',
  'zh-TW': '訊息',
  ja: 'メッセージ',
  fr: 'Messages',
  es: 'Mensajes',
  pt: 'Mensagens',
  de: 'Nachrichten',
})

export const chatThinking = message({
  en: 'Thinking…',
  'zh-CN': '正在思考…',
  'zh-TW': '正在思考…',
  ja: '考え中…',
  fr: 'Réflexion…',
  es: 'Pensando…',
  pt: 'Pensando…',
  de: 'Denkt nach…',
})

/**
 * Explains a wait that comes from condensing the earlier conversation, not from working on the
 * reply. chatThinking is the text for the latter, so swapping them would misreport what is going
 * on.
 */
export const chatCompacting = message({
  en: 'Summarizing earlier messages…',
  'zh-CN': '正在整理之前的消息…',
  'zh-TW': '正在整理先前的訊息…',
  ja: 'これまでのメッセージを要約中…',
  fr: 'Résumé des messages précédents…',
  es: 'Resumiendo los mensajes anteriores…',
  pt: 'Resumindo as mensagens anteriores…',
  de: 'Frühere Nachrichten werden zusammengefasst…',
})

/**
 * Names the user's side of the conversation, as chatAssistant names the other. German and French
 * use different levels of address, "Du" and "Vous", and the other sentences here follow the same
 * choice.
 */
export const chatUser = message({
  en: 'You',
  'zh-CN': '你',
  'zh-TW': '你',
  ja: '自分',
  fr: 'Vous',
  es: 'Tú',
  pt: 'Você',
  de: 'Du',
})

export const chatAssistant = message({
  en: 'AI',
  'zh-CN': 'AI',
  'zh-TW': 'AI',
  ja: 'AI',
  fr: 'IA',
  es: 'IA',
  pt: 'IA',
  de: 'KI',
})

export const chatAnswerFinished = message({
  en: 'Answer finished',
  'zh-CN': '回答完毕',
  'zh-TW': '回答完畢',
  ja: '回答が完了しました',
  fr: 'Réponse terminée',
  es: 'Respuesta terminada',
  pt: 'Resposta concluída',
  de: 'Antwort fertig',
})

/**
 * Worded neutrally, without saying who stopped the answer, and without asking for a retry. An
 * answer that broke off through an error is covered by chatAnswerFailed.
 */
export const chatStopped = message({
  en: 'The answer was stopped.',
  'zh-CN': '回答已停止。',
  'zh-TW': '回答已停止。',
  ja: '回答を停止しました。',
  fr: 'La réponse a été arrêtée.',
  es: 'Se detuvo la respuesta.',
  pt: 'A resposta foi interrompida.',
  de: 'Die Antwort wurde gestoppt.',
})

/**
 * Leaves open whether the answer goes on, because a dropped connection says nothing about the work
 * at the other end. Calling the answer failed here could prompt the user to ask again while it is
 * still being written.
 */
export const chatConnectionLost = message({
  en: 'The connection was lost. The answer may still be on its way.',
  'zh-CN': '连接已中断，回答可能仍在继续。',
  'zh-TW': '連線已中斷，回答可能仍在繼續。',
  ja: '接続が切れました。回答は続いている可能性があります。',
  fr: 'La connexion a été perdue. La réponse est peut-être toujours en cours.',
  es: 'Se perdió la conexión. Puede que la respuesta siga en curso.',
  pt: 'A conexão caiu. A resposta pode ainda estar a caminho.',
  de: 'Die Verbindung wurde getrennt. Die Antwort läuft vielleicht noch.',
})

/**
 * The next stage after a lost connection: restoring it did not work, so the user is asked to check
 * the network and resume by hand. The German text quotes the action as „Fortsetzen“, so it has to
 * follow if the German label of the resume control changes.
 */
export const chatRecoveryExhausted = message({
  en: 'The connection to the answer could not be restored. Check the network, then resume.',
  'zh-CN': '无法获取回答。请检查网络后继续。',
  'zh-TW': '無法取得回答。請檢查網路後繼續。',
  ja: '回答を取得できません。ネットワークを確認してから再開してください。',
  fr: 'La réponse est inaccessible. Vérifiez le réseau, puis reprenez.',
  es: 'No se pudo obtener la respuesta. Revisa la red y reanuda.',
  pt: 'Não foi possível obter a resposta. Verifique a rede e retome.',
  de: 'Die Antwort ist nicht erreichbar. Prüfe das Netzwerk und wähle dann „Fortsetzen“.',
})

/**
 * Final for this attempt, unlike the two connection texts before it: the answer itself did not
 * complete, so the advice is to try again and not to resume.
 */
export const chatAnswerFailed = message({
  en: 'The answer could not be finished. Try again.',
  'zh-CN': '回答未能完成，请重试。',
  'zh-TW': '回答未能完成，請再試一次。',
  ja: '回答を完了できませんでした。もう一度お試しください。',
  fr: 'La réponse n’a pas pu être terminée. Réessayez.',
  es: 'No se pudo terminar la respuesta. Inténtalo de nuevo.',
  pt: 'Não foi possível concluir a resposta. Tente de novo.',
  de: 'Die Antwort wurde nicht fertig. Versuche es erneut.',
})

/**
 * Concerns the user's question, while chatAnswerAgain asks for another reply to it. The two look
 * alike in English but have different subjects in every locale.
 */
export const chatSendAgain = message({
  en: 'Send again',
  'zh-CN': '重新发送',
  'zh-TW': '重新傳送',
  ja: '再送信',
  fr: 'Renvoyer',
  es: 'Enviar de nuevo',
  pt: 'Enviar de novo',
  de: 'Erneut senden',
})

export const chatAnswerAgain = message({
  en: 'Answer again',
  'zh-CN': '重新回答',
  'zh-TW': '重新回答',
  ja: 'もう一度回答',
  fr: 'Répondre à nouveau',
  es: 'Responder de nuevo',
  pt: 'Responder de novo',
  de: 'Neu antworten',
})

export const chatEditQuestion = message({
  en: 'Edit question',
  'zh-CN': '编辑问题',
  'zh-TW': '編輯問題',
  ja: '質問を編集',
  fr: 'Modifier la question',
  es: 'Editar la pregunta',
  pt: 'Editar a pergunta',
  de: 'Frage bearbeiten',
})

export const chatLike = message({
  en: 'Good answer',
  'zh-CN': '回答有用',
  'zh-TW': '回答有幫助',
  ja: '良い回答',
  fr: 'Bonne réponse',
  es: 'Buena respuesta',
  pt: 'Boa resposta',
  de: 'Gute Antwort',
})

export const chatDislike = message({
  en: 'Poor answer',
  'zh-CN': '回答不好',
  'zh-TW': '回答不佳',
  ja: '良くない回答',
  fr: 'Mauvaise réponse',
  es: 'Mala respuesta',
  pt: 'Resposta ruim',
  de: 'Schlechte Antwort',
})

/**
 * Moves between alternative answers, so the noun is part of the label. chatPrevious and chatNext
 * leave the noun out and fit other kinds of stepping.
 */
export const chatPreviousAnswer = message({
  en: 'Previous answer',
  'zh-CN': '上一个回答',
  'zh-TW': '上一個回答',
  ja: '前の回答',
  fr: 'Réponse précédente',
  es: 'Respuesta anterior',
  pt: 'Resposta anterior',
  de: 'Vorherige Antwort',
})

export const chatNextAnswer = message({
  en: 'Next answer',
  'zh-CN': '下一个回答',
  'zh-TW': '下一個回答',
  ja: '次の回答',
  fr: 'Réponse suivante',
  es: 'Respuesta siguiente',
  pt: 'Próxima resposta',
  de: 'Nächste Antwort',
})

/**
 * English says "User message", while the other locales say "question". Both mean what the user
 * wrote, as opposed to chatAnswerActions, so the difference is not a mistranslation.
 */
export const chatUserActions = message({
  en: 'User message actions',
  'zh-CN': '问题操作',
  'zh-TW': '問題操作',
  ja: '質問の操作',
  fr: 'Actions sur la question',
  es: 'Acciones de la pregunta',
  pt: 'Ações da pergunta',
  de: 'Aktionen für die Frage',
})

export const chatAnswerActions = message({
  en: 'Answer actions',
  'zh-CN': '回答操作',
  'zh-TW': '回答操作',
  ja: '回答の操作',
  fr: 'Actions sur la réponse',
  es: 'Acciones de la respuesta',
  pt: 'Ações da resposta',
  de: 'Aktionen für die Antwort',
})

export const chatScrollToStart = message({
  en: 'Scroll to start',
  'zh-CN': '滚动到顶部',
  'zh-TW': '捲動到頂端',
  ja: '先頭までスクロール',
  fr: 'Aller au début',
  es: 'Ir al principio',
  pt: 'Ir para o início',
  de: 'Zum Anfang scrollen',
})

export const chatScrollToEnd = message({
  en: 'Scroll to end',
  'zh-CN': '滚动到底部',
  'zh-TW': '捲動到底部',
  ja: '最後までスクロール',
  fr: 'Aller à la fin',
  es: 'Ir al final',
  pt: 'Ir para o fim',
  de: 'Zum Ende scrollen',
})

export const chatOutline = message({
  en: 'Questions in this chat',
  'zh-CN': '本对话中的问题',
  'zh-TW': '此對話中的問題',
  ja: 'このチャットの質問',
  fr: 'Questions de cette discussion',
  es: 'Preguntas de este chat',
  pt: 'Perguntas desta conversa',
  de: 'Fragen in diesem Chat',
})

/**
 * Expects time as finished text, since nothing here formats or localizes it. With time "14:05",
 * English gives "Today, 14:05" and Japanese "今日 14:05"; passing "2:05 PM" would show that form in
 * every locale.
 */
export const chatTodayAt = message<{ time: string }>({
  en: ({ time }) => `Today, ${time}`,
  'zh-CN': ({ time }) => `今天 ${time}`,
  'zh-TW': ({ time }) => `今天 ${time}`,
  ja: ({ time }) => `今日 ${time}`,
  fr: ({ time }) => `Aujourd’hui, ${time}`,
  es: ({ time }) => `Hoy, ${time}`,
  pt: ({ time }) => `Hoje, ${time}`,
  de: ({ time }) => `Heute, ${time}`,
})

/**
 * Same contract as chatTodayAt. Neither function looks at a date, so the caller has to decide
 * which day applies; choosing wrongly still yields a sentence that looks valid.
 */
export const chatYesterdayAt = message<{ time: string }>({
  en: ({ time }) => `Yesterday, ${time}`,
  'zh-CN': ({ time }) => `昨天 ${time}`,
  'zh-TW': ({ time }) => `昨天 ${time}`,
  ja: ({ time }) => `昨日 ${time}`,
  fr: ({ time }) => `Hier, ${time}`,
  es: ({ time }) => `Ayer, ${time}`,
  pt: ({ time }) => `Ontem, ${time}`,
  de: ({ time }) => `Gestern, ${time}`,
})

/**
 * A heading without a full stop that gives no cause. chatGone is a full sentence for the specific
 * case where the chat no longer exists, when another attempt to open it would be pointless.
 */
export const chatLoadFailed = message({
  en: 'The chat could not be opened',
  'zh-CN': '无法打开对话',
  'zh-TW': '無法開啟對話',
  ja: 'チャットを開けませんでした',
  fr: 'Impossible d’ouvrir la discussion',
  es: 'No se pudo abrir el chat',
  pt: 'Não foi possível abrir a conversa',
  de: 'Der Chat konnte nicht geöffnet werden',
})

export const chatGone = message({
  en: 'This chat no longer exists.',
  'zh-CN': '这个对话已不存在。',
  'zh-TW': '這個對話已不存在。',
  ja: 'このチャットはもう存在しません。',
  fr: 'Cette discussion n’existe plus.',
  es: 'Este chat ya no existe.',
  pt: 'Esta conversa não existe mais.',
  de: 'Diesen Chat gibt es nicht mehr.',
})

export const chatStepsDone = message({
  en: 'Done!',
  'zh-CN': '完成！',
  'zh-TW': '完成！',
  ja: '完了！',
  fr: 'Terminé',
  es: '¡Listo!',
  pt: 'Concluído!',
  de: 'Fertig!',
})

/**
 * Puts the number after a label instead of before a noun in the European locales, which avoids
 * choosing a singular or plural: 1 gives "Steps: 1" and 5 gives "Steps: 5". The number is inserted
 * by plain string conversion, so 1000 appears as "1000" without a grouping mark.
 */
export const chatSteps = message<{ count: number }>({
  en: ({ count }) => `Steps: ${count}`,
  'zh-CN': ({ count }) => `${count} 个步骤`,
  'zh-TW': ({ count }) => `${count} 個步驟`,
  ja: ({ count }) => `${count}ステップ`,
  // French typography sets a space before the colon, so the gap after "Étapes" is intended and
  // should survive tidying.
  fr: ({ count }) => `Étapes : ${count}`,
  es: ({ count }) => `Pasos: ${count}`,
  pt: ({ count }) => `Etapas: ${count}`,
  de: ({ count }) => `Schritte: ${count}`,
})

/**
 * The heading for the places an answer drew on. chatSourceWeb, chatSourceNote and the re-exported
 * chatSourceChat name the kinds in the singular, one per source.
 */
export const chatSources = message({
  en: 'Sources',
  'zh-CN': '来源',
  'zh-TW': '來源',
  ja: '情報源',
  fr: 'Sources',
  es: 'Fuentes',
  pt: 'Fontes',
  de: 'Quellen',
})

export const chatSourceWeb = message({
  en: 'Web',
  'zh-CN': '网页',
  'zh-TW': '網頁',
  ja: 'ウェブ',
  fr: 'Web',
  es: 'Web',
  pt: 'Web',
  de: 'Web',
})

export const chatSourceNote = message({
  en: 'Note',
  'zh-CN': '笔记',
  'zh-TW': '筆記',
  ja: 'ノート',
  fr: 'Note',
  es: 'Nota',
  pt: 'Nota',
  de: 'Notiz',
})

/**
 * German uses "Zurück" and "Weiter", the usual words for paging back and forth, instead of a
 * literal "previous" and "next". They would read oddly as adjectives before a noun, so do not
 * build longer labels from them.
 */
export const chatPrevious = message({
  en: 'Previous',
  'zh-CN': '上一个',
  'zh-TW': '上一個',
  ja: '前へ',
  fr: 'Précédent',
  es: 'Anterior',
  pt: 'Anterior',
  de: 'Zurück',
})

export const chatNext = message({
  en: 'Next',
  'zh-CN': '下一个',
  'zh-TW': '下一個',
  ja: '次へ',
  fr: 'Suivant',
  es: 'Siguiente',
  pt: 'Próximo',
  de: 'Weiter',
})

/**
 * Includes the file name so that links to several files stay distinguishable, and quotes it in the
 * locale's style. With name "plan.pdf", French gives Ouvrir « plan.pdf » and German „plan.pdf“
 * öffnen.
 */
export const chatOpenFile = message<{ name: string }>({
  en: ({ name }) => `Open “${name}”`,
  'zh-CN': ({ name }) => `打开「${name}」`,
  'zh-TW': ({ name }) => `開啟「${name}」`,
  ja: ({ name }) => `「${name}」を開く`,
  fr: ({ name }) => `Ouvrir « ${name} »`,
  es: ({ name }) => `Abrir “${name}”`,
  pt: ({ name }) => `Abrir “${name}”`,
  de: ({ name }) => `„${name}“ öffnen`,
})

/**
 * Follows the pattern of chatOpenFile with another verb, so a change to quotation style in one
 * belongs in the other too.
 */
export const chatDownloadFile = message<{ name: string }>({
  en: ({ name }) => `Download “${name}”`,
  'zh-CN': ({ name }) => `下载「${name}」`,
  'zh-TW': ({ name }) => `下載「${name}」`,
  ja: ({ name }) => `「${name}」をダウンロード`,
  fr: ({ name }) => `Télécharger « ${name} »`,
  es: ({ name }) => `Descargar “${name}”`,
  pt: ({ name }) => `Baixar “${name}”`,
  de: ({ name }) => `„${name}“ herunterladen`,
})

/**
 * For a task list whose content cannot be interpreted. It suggests no retry, since reading the
 * same content again would give the same outcome.
 */
export const chatTodosInvalid = message({
  en: 'This list could not be read.',
  'zh-CN': '无法读取这个列表。',
  'zh-TW': '無法讀取這份清單。',
  ja: 'このリストを読み取れませんでした。',
  fr: 'Cette liste est illisible.',
  es: 'No se pudo leer esta lista.',
  pt: 'Não foi possível ler esta lista.',
  de: 'Diese Liste ist nicht lesbar.',
})

export const chatGeneratingImage = message({
  en: 'Creating image…',
  'zh-CN': '正在生成图片…',
  'zh-TW': '正在產生圖片…',
  ja: '画像を生成中…',
  fr: 'Création de l’image…',
  es: 'Creando la imagen…',
  pt: 'Criando a imagem…',
  de: 'Bild wird erstellt…',
})

export const chatShowResult = message({
  en: 'Show result',
  'zh-CN': '查看结果',
  'zh-TW': '查看結果',
  ja: '結果を表示',
  fr: 'Voir le résultat',
  es: 'Ver resultado',
  pt: 'Ver resultado',
  de: 'Ergebnis anzeigen',
})

/**
 * Tells the user that opening the result again triggers another attempt. That holds only while
 * opening starts a fresh load; if a failed load were remembered, the advice would lead nowhere.
 */
export const chatResultFailed = message({
  en: 'The result could not be loaded. Open it again to retry.',
  'zh-CN': '无法加载结果，重新打开即可重试。',
  'zh-TW': '無法載入結果，重新開啟即可重試。',
  ja: '結果を読み込めませんでした。もう一度開いてください。',
  fr: 'Le résultat n’a pas pu être chargé. Rouvrez-le pour réessayer.',
  es: 'No se pudo cargar el resultado. Ábrelo de nuevo para reintentar.',
  pt: 'Não foi possível carregar o resultado. Abra-o de novo para tentar outra vez.',
  de: 'Das Ergebnis wurde nicht geladen. Öffne es noch einmal.',
})

/**
 * A successful load that returned nothing, kept apart from chatResultFailed so that an empty
 * result is not taken for an error worth retrying.
 */
export const chatResultEmpty = message({
  en: 'The result is empty.',
  'zh-CN': '结果为空。',
  'zh-TW': '結果是空的。',
  ja: '結果は空です。',
  fr: 'Le résultat est vide.',
  es: 'El resultado está vacío.',
  pt: 'O resultado está vazio.',
  de: 'Das Ergebnis ist leer.',
})
