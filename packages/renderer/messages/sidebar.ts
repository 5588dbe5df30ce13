/*
 * Holds the wording of the sidebar: its destinations, the view and sort choices, and the steps of
 * emptying the trash. Words that other screens also use are re-exported from the common list under
 * sidebar names, so they stay the same everywhere. Apart from the label of a row's menu button,
 * which takes the name of the row, the texts are fixed strings. The trash texts follow one
 * sequence, from the command through the confirmation to success or failure.
 */
import { message } from './message'

export {
  commonAccount as sidebarAccount,
  commonNewChat as sidebarNewChat,
  commonNewNote as sidebarNewNote,
  commonStartRecording as sidebarStartRecording,
  commonVoiceKeyboard as sidebarVoiceKeyboard,
} from './common-words'

export const sidebarLabel = message({
  en: 'Sidebar',
  'zh-CN': '侧边栏',
  'zh-TW': '側邊欄',
  ja: 'サイドバー',
  fr: 'Barre latérale',
  es: 'Barra lateral',
  pt: 'Barra lateral',
  de: 'Seitenleiste',
})

export const sidebarLibrary = message({
  en: 'Library',
  'zh-CN': '资料库',
  'zh-TW': '資料庫',
  ja: 'ライブラリ',
  fr: 'Bibliothèque',
  es: 'Biblioteca',
  pt: 'Biblioteca',
  de: 'Bibliothek',
})

/**
 * French uses the noun "Questions" where the other European entries have a verb form, so the entry
 * works as the name of a place and not only as a command.
 */
export const sidebarAsk = message({
  en: 'Ask',
  'zh-CN': '提问',
  'zh-TW': '提問',
  ja: '質問',
  fr: 'Questions',
  es: 'Preguntar',
  pt: 'Perguntar',
  de: 'Fragen',
})

/**
 * French, Spanish and Portuguese use the masculine singular, which does not agree with a feminine
 * noun such as the word for note. The entry is meant to stand alone.
 */
export const sidebarCreate = message({
  en: 'New',
  'zh-CN': '新建',
  'zh-TW': '新增',
  ja: '新規',
  fr: 'Nouveau',
  es: 'Nuevo',
  pt: 'Novo',
  de: 'Neu',
})

export const sidebarNotes = message({
  en: 'Notes',
  'zh-CN': '笔记',
  'zh-TW': '筆記',
  ja: 'ノート',
  fr: 'Notes',
  es: 'Notas',
  pt: 'Notas',
  de: 'Notizen',
})

export const sidebarCalendar = message({
  en: 'Calendar',
  'zh-CN': '日历',
  'zh-TW': '行事曆',
  ja: 'カレンダー',
  fr: 'Calendrier',
  es: 'Calendario',
  pt: 'Calendário',
  de: 'Kalender',
})

export const sidebarPublished = message({
  en: 'Published',
  'zh-CN': '已发布',
  'zh-TW': '已發佈',
  ja: '公開中',
  fr: 'Publications',
  es: 'Publicado',
  pt: 'Publicado',
  de: 'Veröffentlicht',
})

/**
 * Uses the same term for scheduled tasks as scheduleNone in the schedules texts, so that the row
 * and the screen it names agree in every language.
 */
export const sidebarScheduled = message({
  en: 'Scheduled tasks',
  'zh-CN': '定时任务',
  'zh-TW': '排程任務',
  ja: '予約タスク',
  fr: 'Tâches planifiées',
  es: 'Tareas programadas',
  pt: 'Tarefas agendadas',
  de: 'Geplante Aufgaben',
})

export const sidebarSkills = message({
  en: 'Skills',
  'zh-CN': '技能',
  'zh-TW': '技能',
  ja: 'スキル',
  fr: 'Compétences',
  es: 'Habilidades',
  pt: 'Habilidades',
  de: 'Skills',
})

export const sidebarConnectors = message({
  en: 'Connectors',
  'zh-CN': '连接器',
  'zh-TW': '連接器',
  ja: 'コネクタ',
  fr: 'Connecteurs',
  es: 'Conectores',
  pt: 'Conectores',
  de: 'Konnektoren',
})

export const sidebarPermissionsNeeded = message({
  en: 'Permissions needed',
  'zh-CN': '需要权限',
  'zh-TW': '需要權限',
  ja: 'アクセス許可が必要です',
  fr: 'Autorisations requises',
  es: 'Faltan permisos',
  pt: 'Faltam permissões',
  de: 'Berechtigungen nötig',
})

/**
 * The European translations say "without folder", which gives the exact sense: notes that have not
 * been put in any folder.
 */
export const sidebarUnfiled = message({
  en: 'Unfiled',
  'zh-CN': '未分类',
  'zh-TW': '未分類',
  ja: '未分類',
  fr: 'Sans dossier',
  es: 'Sin carpeta',
  pt: 'Sem pasta',
  de: 'Ohne Ordner',
})

/**
 * Feminine plural in French, Spanish and Portuguese, agreeing with the word for notes.
 */
export const sidebarArchived = message({
  en: 'Archived',
  'zh-CN': '已归档',
  'zh-TW': '已封存',
  ja: 'アーカイブ',
  fr: 'Archivées',
  es: 'Archivadas',
  pt: 'Arquivadas',
  de: 'Archiviert',
})

export const sidebarTrash = message({
  en: 'Trash',
  'zh-CN': '回收站',
  'zh-TW': '垃圾桶',
  ja: 'ゴミ箱',
  fr: 'Corbeille',
  es: 'Papelera',
  pt: 'Lixeira',
  de: 'Papierkorb',
})

export const sidebarMoreOptions = message({
  en: 'More options',
  'zh-CN': '更多选项',
  'zh-TW': '更多選項',
  ja: 'その他のオプション',
  fr: 'Plus d’options',
  es: 'Más opciones',
  pt: 'Mais opções',
  de: 'Weitere Optionen',
})

/** The menu button beside a row of the sidebar. */
export const sidebarMoreOptionsOf = message<{ name: string }>({
  en: ({ name }) => `More options for ${name}`,
  'zh-CN': ({ name }) => `${name}的更多选项`,
  'zh-TW': ({ name }) => `${name}的更多選項`,
  ja: ({ name }) => `${name}のその他のオプション`,
  // French puts the name after a colon, because "de" would have to change with the name that
  // follows, for example to "d’" before a vowel.
  fr: ({ name }) => `Plus d’options : ${name}`,
  es: ({ name }) => `Más opciones de ${name}`,
  pt: ({ name }) => `Mais opções de ${name}`,
  de: ({ name }) => `Weitere Optionen für ${name}`,
})

export const sidebarView = message({
  en: 'View',
  'zh-CN': '视图',
  'zh-TW': '顯示方式',
  ja: '表示',
  fr: 'Affichage',
  es: 'Vista',
  pt: 'Exibição',
  de: 'Ansicht',
})

export const sidebarViewList = message({
  en: 'List',
  'zh-CN': '列表',
  'zh-TW': '清單',
  ja: 'リスト',
  fr: 'Liste',
  es: 'Lista',
  pt: 'Lista',
  de: 'Liste',
})

/**
 * The constant says masonry, but the reader sees "Cards" in each language. Keep the plain word
 * when adding a language.
 */
export const sidebarViewMasonry = message({
  en: 'Cards',
  'zh-CN': '卡片',
  'zh-TW': '卡片',
  ja: 'カード',
  fr: 'Cartes',
  es: 'Tarjetas',
  pt: 'Cartões',
  de: 'Karten',
})

export const sidebarViewSplit = message({
  en: 'Split',
  'zh-CN': '分栏',
  'zh-TW': '分欄',
  ja: '分割',
  fr: 'Colonnes',
  es: 'Columnas',
  pt: 'Colunas',
  de: 'Geteilt',
})

/**
 * The sort choices below complete this phrase, as in "Sort by" and "Date created", so they are
 * nouns or short descriptions and not commands.
 */
export const sidebarSort = message({
  en: 'Sort by',
  'zh-CN': '排序方式',
  'zh-TW': '排序方式',
  ja: '並べ替え',
  fr: 'Trier par',
  es: 'Ordenar por',
  pt: 'Ordenar por',
  de: 'Sortieren nach',
})

export const sidebarSortEdited = message({
  en: 'Last edited',
  'zh-CN': '编辑时间',
  'zh-TW': '編輯時間',
  ja: '更新日時',
  fr: 'Date de modification',
  es: 'Última edición',
  pt: 'Última edição',
  de: 'Zuletzt bearbeitet',
})

export const sidebarSortCreated = message({
  en: 'Date created',
  'zh-CN': '创建时间',
  'zh-TW': '建立時間',
  ja: '作成日時',
  fr: 'Date de création',
  es: 'Fecha de creación',
  pt: 'Data de criação',
  de: 'Erstellungsdatum',
})

/**
 * Simplified Chinese names this order "first letter", while the other languages say "title".
 */
export const sidebarSortInitial = message({
  en: 'Title',
  'zh-CN': '首字母',
  'zh-TW': '標題',
  ja: 'タイトル',
  fr: 'Titre',
  es: 'Título',
  pt: 'Título',
  de: 'Titel',
})

/**
 * "Empty" is a verb here, as the French "Vider" and the German "leeren" show. Read as an
 * adjective, it would describe a trash with nothing in it.
 */
export const sidebarEmptyTrash = message({
  en: 'Empty trash',
  'zh-CN': '清空回收站',
  'zh-TW': '清空垃圾桶',
  ja: 'ゴミ箱を空にする',
  fr: 'Vider la corbeille',
  es: 'Vaciar papelera',
  pt: 'Esvaziar lixeira',
  de: 'Papierkorb leeren',
})

export const sidebarEmptyTrashTitle = message({
  en: 'Empty the trash?',
  'zh-CN': '清空回收站？',
  'zh-TW': '要清空垃圾桶嗎？',
  ja: 'ゴミ箱を空にしますか？',
  fr: 'Vider la corbeille ?',
  es: '¿Vaciar la papelera?',
  pt: 'Esvaziar a lixeira?',
  de: 'Papierkorb leeren?',
})

/**
 * Carries the warning for the question in sidebarEmptyTrashTitle: it covers every note in the
 * trash, not a selection, and the deletion is final. The text speaks only of notes, so it would
 * have to change if the trash ever held anything else.
 */
export const sidebarEmptyTrashDescription = message({
  en: 'Every note in the trash will be deleted for good.',
  'zh-CN': '回收站里的所有笔记将永久删除。',
  'zh-TW': '垃圾桶裡的所有筆記將永久刪除。',
  ja: 'ゴミ箱内のすべてのノートが完全に削除されます。',
  fr: 'Toutes les notes de la corbeille seront supprimées définitivement.',
  es: 'Todas las notas de la papelera se eliminarán para siempre.',
  pt: 'Todas as notas da lixeira serão excluídas para sempre.',
  de: 'Alle Notizen im Papierkorb werden endgültig gelöscht.',
})

/**
 * Confirms the finished action. sidebarEmptyTrashFailed is its counterpart and asks the reader to
 * try again.
 */
export const sidebarTrashEmptied = message({
  en: 'Trash emptied',
  'zh-CN': '回收站已清空',
  'zh-TW': '垃圾桶已清空',
  ja: 'ゴミ箱を空にしました',
  fr: 'Corbeille vidée',
  es: 'Se vació la papelera',
  pt: 'Lixeira esvaziada',
  de: 'Papierkorb geleert',
})

export const sidebarEmptyTrashFailed = message({
  en: 'The trash was not emptied. Try again.',
  'zh-CN': '没能清空回收站，请重试。',
  'zh-TW': '無法清空垃圾桶，請再試一次。',
  ja: 'ゴミ箱を空にできませんでした。もう一度お試しください。',
  fr: 'La corbeille n’a pas été vidée. Réessayez.',
  es: 'No se vació la papelera. Inténtalo de nuevo.',
  pt: 'A lixeira não foi esvaziada. Tente de novo.',
  de: 'Der Papierkorb wurde nicht geleert. Versuche es erneut.',
})
