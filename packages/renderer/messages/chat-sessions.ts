/*
 * Holds the translated text for managing chats as a list: finding, opening, renaming, pinning and
 * deleting them, plus notices about answers that arrive. Entries are independent tables built when
 * the module loads, with the same eight locale keys throughout. The three that name a chat take
 * its title and quote it in the style of the locale. Short action words are re-exported from
 * common-words under chat names, so their wording is shared and is edited there.
 */
import { message } from './message'

export {
  commonAddFavorite as chatFavorite,
  commonPin as chatPin,
  commonRecent as chatRecent,
  commonRemoveFavorite as chatUnfavorite,
  commonRename as chatRename,
  commonUnpin as chatUnpin,
} from './common-words'

/**
 * Names the chat in the label, so several rename controls can be told apart. With title "Trip",
 * English gives Rename “Trip” and German „Trip“ umbenennen. An empty title would leave an empty
 * pair of quotation marks, as there is no fallback here.
 */
export const chatRenameLabel = message<{ title: string }>({
  en: ({ title }) => `Rename “${title}”`,
  'zh-CN': ({ title }) => `重命名「${title}」`,
  'zh-TW': ({ title }) => `重新命名「${title}」`,
  ja: ({ title }) => `「${title}」の名前を変更`,
  fr: ({ title }) => `Renommer « ${title} »`,
  es: ({ title }) => `Cambiar el nombre de “${title}”`,
  pt: ({ title }) => `Renomear “${title}”`,
  de: ({ title }) => `„${title}“ umbenennen`,
})

export const chatDelete = message({
  en: 'Delete chat',
  'zh-CN': '删除对话',
  'zh-TW': '刪除對話',
  ja: 'チャットを削除',
  fr: 'Supprimer la discussion',
  es: 'Eliminar chat',
  pt: 'Excluir conversa',
  de: 'Chat löschen',
})

/**
 * The question of the delete confirmation, kept free of the title. chatDeleteDescription supplies
 * the title and the consequences, so the two are meant to be read together.
 */
export const chatDeleteTitle = message({
  en: 'Delete this chat?',
  'zh-CN': '删除这个对话？',
  'zh-TW': '要刪除這個對話嗎？',
  ja: 'このチャットを削除しますか？',
  fr: 'Supprimer cette discussion ?',
  es: '¿Eliminar este chat?',
  pt: 'Excluir esta conversa?',
  de: 'Diesen Chat löschen?',
})

/**
 * Promises two things in each locale: the messages go with the chat, and the removal is permanent.
 * If deletion ever became reversible, all eight texts would have to change. The title opens the
 * sentence in seven of them.
 */
export const chatDeleteDescription = message<{ title: string }>({
  en: ({ title }) => `“${title}” and all its messages will be deleted for good.`,
  'zh-CN': ({ title }) => `「${title}」及其所有消息将永久删除。`,
  'zh-TW': ({ title }) => `「${title}」及其所有訊息將永久刪除。`,
  ja: ({ title }) => `「${title}」とすべてのメッセージが完全に削除されます。`,
  fr: ({ title }) => `« ${title} » et tous ses messages seront définitivement supprimés.`,
  es: ({ title }) => `“${title}” y todos sus mensajes se eliminarán para siempre.`,
  pt: ({ title }) => `“${title}” e todas as mensagens serão excluídas para sempre.`,
  // German starts with "Der Chat" instead of the title, giving the verb a clear subject: Der Chat
  // „Trip“ wird mit allen Nachrichten endgültig gelöscht.
  de: ({ title }) => `Der Chat „${title}“ wird mit allen Nachrichten endgültig gelöscht.`,
})

export const chatMenu = message({
  en: 'Chat menu',
  'zh-CN': '对话菜单',
  'zh-TW': '對話選單',
  ja: 'チャットメニュー',
  fr: 'Menu de la discussion',
  es: 'Menú del chat',
  pt: 'Menu da conversa',
  de: 'Chatmenü',
})

/**
 * Describes a group of chats, so French and Portuguese use the feminine plural and Spanish the
 * masculine plural, each agreeing with its own word for chats. Reusing it for pinned notes or a
 * single chat would break that agreement.
 */
export const chatPinned = message({
  en: 'Pinned',
  'zh-CN': '已置顶',
  'zh-TW': '已釘選',
  ja: 'ピン留め',
  fr: 'Épinglées',
  es: 'Fijados',
  pt: 'Fixadas',
  de: 'Angeheftet',
})

export const chatChats = message({
  en: 'Chats',
  'zh-CN': '对话',
  'zh-TW': '對話',
  ja: 'チャット',
  fr: 'Discussions',
  es: 'Chats',
  pt: 'Conversas',
  de: 'Chats',
})

export const chatRecentChats = message({
  en: 'Recent chats',
  'zh-CN': '最近的对话',
  'zh-TW': '最近的對話',
  ja: '最近のチャット',
  fr: 'Discussions récentes',
  es: 'Chats recientes',
  pt: 'Conversas recentes',
  de: 'Letzte Chats',
})

export const chatHistory = message({
  en: 'Chat history',
  'zh-CN': '对话记录',
  'zh-TW': '對話記錄',
  ja: 'チャット履歴',
  fr: 'Historique des discussions',
  es: 'Historial de chats',
  pt: 'Histórico de conversas',
  de: 'Chatverlauf',
})

export const chatSearch = message({
  en: 'Search chats',
  'zh-CN': '搜索对话',
  'zh-TW': '搜尋對話',
  ja: 'チャットを検索',
  fr: 'Rechercher des discussions',
  es: 'Buscar chats',
  pt: 'Buscar conversas',
  de: 'Chats suchen',
})

export const chatLoadingMore = message({
  en: 'Loading more chats…',
  'zh-CN': '正在加载更多对话…',
  'zh-TW': '正在載入更多對話…',
  ja: 'チャットを読み込み中…',
  fr: 'Chargement des discussions…',
  es: 'Cargando más chats…',
  pt: 'Carregando mais conversas…',
  de: 'Weitere Chats werden geladen…',
})

/**
 * For a list that could not be fetched. An empty list is covered by chatNoChats and a search
 * without hits by chatNoMatch; mixing them up would tell users that their chats are gone when
 * loading merely failed.
 */
export const chatListFailed = message({
  en: 'The chats did not load.',
  'zh-CN': '无法加载对话。',
  'zh-TW': '無法載入對話。',
  ja: 'チャットを読み込めませんでした。',
  fr: 'Les discussions n’ont pas pu être chargées.',
  es: 'No se pudieron cargar los chats.',
  pt: 'Não foi possível carregar as conversas.',
  de: 'Die Chats konnten nicht geladen werden.',
})

/**
 * Has no full stop because it reads as a heading, with the full sentence in chatNoMatchHint giving
 * the advice below it.
 */
export const chatNoMatch = message({
  en: 'No chat matches',
  'zh-CN': '没有匹配的对话',
  'zh-TW': '沒有符合的對話',
  ja: '一致するチャットはありません',
  fr: 'Aucune discussion trouvée',
  es: 'Ningún chat coincide',
  pt: 'Nenhuma conversa encontrada',
  de: 'Kein Chat gefunden',
})

export const chatNoMatchHint = message({
  en: 'Try another word.',
  'zh-CN': '换个词试试。',
  'zh-TW': '換個字詞試試。',
  ja: '別の言葉で検索してください。',
  fr: 'Essayez un autre mot.',
  es: 'Prueba con otra palabra.',
  pt: 'Tente outra palavra.',
  de: 'Versuche ein anderes Wort.',
})

export const chatNoChats = message({
  en: 'Your chats appear here.',
  'zh-CN': '对话会显示在这里。',
  'zh-TW': '對話會顯示在這裡。',
  ja: 'チャットはここに表示されます。',
  fr: 'Vos discussions apparaissent ici.',
  es: 'Tus chats aparecen aquí.',
  pt: 'Suas conversas aparecem aqui.',
  de: 'Deine Chats erscheinen hier.',
})

/**
 * A short label for a chat holding an answer not yet seen. chatAnswerReady says much the same as a
 * full sentence, which suits a notice standing on its own.
 */
export const chatUnread = message({
  en: 'New answer',
  'zh-CN': '有新回答',
  'zh-TW': '有新回答',
  ja: '新しい回答',
  fr: 'Nouvelle réponse',
  es: 'Nueva respuesta',
  pt: 'Nova resposta',
  de: 'Neue Antwort',
})

export const chatProcessing = message({
  en: 'Answering…',
  'zh-CN': '正在回答…',
  'zh-TW': '正在回答…',
  ja: '回答中…',
  fr: 'Réponse en cours…',
  es: 'Respondiendo…',
  pt: 'Respondendo…',
  de: 'Antwort wird geschrieben…',
})

export const chatAnswerReady = message({
  en: 'The answer is ready.',
  'zh-CN': '回答已完成。',
  'zh-TW': '回答已完成。',
  ja: '回答ができました。',
  fr: 'La réponse est prête.',
  es: 'La respuesta está lista.',
  pt: 'A resposta está pronta.',
  de: 'Die Antwort ist fertig.',
})

/**
 * The title alone would not say what activating the control does, so the verb and the word for
 * chat are included. With title "Trip", Japanese gives チャット「Trip」を開く, with the verb last.
 */
export const chatOpenNamed = message<{ title: string }>({
  en: ({ title }) => `Open chat “${title}”`,
  'zh-CN': ({ title }) => `打开对话「${title}」`,
  'zh-TW': ({ title }) => `開啟對話「${title}」`,
  ja: ({ title }) => `チャット「${title}」を開く`,
  fr: ({ title }) => `Ouvrir la discussion « ${title} »`,
  es: ({ title }) => `Abrir el chat “${title}”`,
  pt: ({ title }) => `Abrir a conversa “${title}”`,
  de: ({ title }) => `Chat „${title}“ öffnen`,
})

export const chatAlerts = message({
  en: 'Chat alerts',
  'zh-CN': '对话提醒',
  'zh-TW': '對話提醒',
  ja: 'チャットのお知らせ',
  fr: 'Alertes de discussion',
  es: 'Avisos de chats',
  pt: 'Avisos de conversas',
  de: 'Chathinweise',
})
