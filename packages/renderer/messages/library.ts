/*
 * Supplies the words for a library of notes, folders, smart topics, tags, favorites and chats,
 * with the texts defined here written in eight languages. Fixed texts are one string per language.
 * Texts that mention an item are functions that take its name and return the finished sentence, so
 * each language decides where the name and its quotation marks go. General words are passed on
 * from common-words under library names, so their wording is changed there. Deleting and sorting
 * each use a set of texts that must agree with one another, from the label to the question or the
 * closing report.
 */
import { message } from './message'

export {
  commonAddFavorite as libraryAddFavorite,
  commonChangeFailed as libraryChangeFailed,
  commonEdit as libraryEdit,
  commonFolders as libraryFolders,
  commonRecent as libraryRecentChats,
  commonRemoveFavorite as libraryRemoveFavorite,
  commonToday as libraryToday,
  commonYesterday as libraryYesterday,
} from './common-words'

/**
 * The refused and sort texts below repeat this noun in each language, so a new translation here
 * has to be carried over to them.
 */
export const libraryFavorites = message({
  en: 'Favorites',
  'zh-CN': '收藏',
  'zh-TW': '收藏',
  ja: 'お気に入り',
  fr: 'Favoris',
  es: 'Favoritos',
  pt: 'Favoritos',
  de: 'Favoriten',
})

/**
 * Names a state, not an action. The French, Spanish and Portuguese forms are masculine plurals, so
 * they agree with a noun such as "favoris" but not with a feminine one such as "notes" or "notas".
 */
export const libraryPinned = message({
  en: 'Pinned',
  'zh-CN': '置顶',
  'zh-TW': '已釘選',
  ja: 'ピン留め',
  fr: 'Épinglés',
  es: 'Fijados',
  pt: 'Fixados',
  de: 'Angeheftet',
})

export const libraryTopics = message({
  en: 'Smart topics',
  'zh-CN': '智能主题',
  'zh-TW': '智慧主題',
  ja: 'スマートトピック',
  fr: 'Sujets intelligents',
  es: 'Temas inteligentes',
  pt: 'Tópicos inteligentes',
  de: 'Smarte Themen',
})

/**
 * French and Portuguese keep the word "Tags" while Spanish and German translate it. The remaining
 * tag texts follow the same choice, so change them together.
 */
export const libraryTags = message({
  en: 'Tags',
  'zh-CN': '标签',
  'zh-TW': '標籤',
  ja: 'タグ',
  fr: 'Tags',
  es: 'Etiquetas',
  pt: 'Tags',
  de: 'Schlagwörter',
})

/**
 * The whole phrase is written out because "new" changes with the noun: German has "Neuer Ordner"
 * here but "Neues smartes Thema" for a topic. Joining a shared "New" to a noun would break that.
 */
export const libraryNewFolder = message({
  en: 'New folder',
  'zh-CN': '新建文件夹',
  'zh-TW': '新增資料夾',
  ja: '新規フォルダ',
  fr: 'Nouveau dossier',
  es: 'Nueva carpeta',
  pt: 'Nova pasta',
  de: 'Neuer Ordner',
})

export const libraryNewTopic = message({
  en: 'New smart topic',
  'zh-CN': '新建智能主题',
  'zh-TW': '新增智慧主題',
  ja: '新規スマートトピック',
  fr: 'Nouveau sujet intelligent',
  es: 'Nuevo tema inteligente',
  pt: 'Novo tópico inteligente',
  de: 'Neues smartes Thema',
})

/**
 * Says that there are no folders, whereas libraryFoldersFailed says that they could not be loaded.
 * Showing this one after a failed load would tell users that their folders are gone.
 */
export const libraryNoFolders = message({
  en: 'No folders yet',
  'zh-CN': '还没有文件夹',
  'zh-TW': '還沒有資料夾',
  ja: 'フォルダはまだありません',
  fr: 'Pas encore de dossier',
  es: 'Aún no hay carpetas',
  pt: 'Ainda não há pastas',
  de: 'Noch keine Ordner',
})

/**
 * The German adjective becomes "smarten" after "keine", so this text cannot be built from the
 * heading "Smarte Themen".
 */
export const libraryNoTopics = message({
  en: 'No smart topics yet',
  'zh-CN': '还没有智能主题',
  'zh-TW': '還沒有智慧主題',
  ja: 'スマートトピックはまだありません',
  fr: 'Pas encore de sujet intelligent',
  es: 'Aún no hay temas inteligentes',
  pt: 'Ainda não há tópicos inteligentes',
  de: 'Noch keine smarten Themen',
})

export const libraryNoTags = message({
  en: 'No tags yet',
  'zh-CN': '还没有标签',
  'zh-TW': '還沒有標籤',
  ja: 'タグはまだありません',
  fr: 'Pas encore de tag',
  es: 'Aún no hay etiquetas',
  pt: 'Ainda não há tags',
  de: 'Noch keine Schlagwörter',
})

/**
 * A full sentence with a full stop, unlike the labels above. It gives no cause, so it fits
 * whatever made the load fail.
 */
export const libraryFoldersFailed = message({
  en: 'Folders could not be loaded.',
  'zh-CN': '无法加载文件夹。',
  'zh-TW': '無法載入資料夾。',
  ja: 'フォルダを読み込めませんでした。',
  fr: 'Impossible de charger les dossiers.',
  es: 'No se pudieron cargar las carpetas.',
  pt: 'Não foi possível carregar as pastas.',
  de: 'Die Ordner konnten nicht geladen werden.',
})

export const libraryTagsFailed = message({
  en: 'Tags could not be loaded.',
  'zh-CN': '无法加载标签。',
  'zh-TW': '無法載入標籤。',
  ja: 'タグを読み込めませんでした。',
  fr: 'Impossible de charger les tags.',
  es: 'No se pudieron cargar las etiquetas.',
  pt: 'Não foi possível carregar as tags.',
  de: 'Die Schlagwörter konnten nicht geladen werden.',
})

/**
 * The name is inserted as it is, inside the quotation marks of each language: "Work" becomes
 * “Work” in English, 「Work」 in Chinese and Japanese, and « Work » with inner spaces in French. An
 * empty name leaves an empty pair of marks.
 */
export const libraryRowOptions = message<{ name: string }>({
  en: ({ name }) => `Options for “${name}”`,
  'zh-CN': ({ name }) => `「${name}」的选项`,
  'zh-TW': ({ name }) => `「${name}」的選項`,
  ja: ({ name }) => `「${name}」のオプション`,
  fr: ({ name }) => `Options de « ${name} »`,
  es: ({ name }) => `Opciones de “${name}”`,
  pt: ({ name }) => `Opções de “${name}”`,
  // German opens with a low mark and closes with a high one. The closing character is the one
  // English opens with, so it is right as it stands.
  de: ({ name }) => `Optionen für „${name}“`,
})

/**
 * Speaks of "a change" without naming the item or the action, so the same text fits a favorite
 * that was added, removed or moved.
 */
export const libraryFavoriteRefused = message({
  en: 'A change to your favorites could not be saved.',
  'zh-CN': '收藏的更改没能保存。',
  'zh-TW': '收藏的變更未能儲存。',
  ja: 'お気に入りの変更を保存できませんでした。',
  fr: 'Une modification de vos favoris n’a pas pu être sauvegardée.',
  es: 'No se pudo guardar un cambio en tus favoritos.',
  pt: 'Não foi possível salvar uma alteração nos seus favoritos.',
  de: 'Eine Änderung an deinen Favoriten konnte nicht gespeichert werden.',
})

/**
 * Chinese says "adjust the order", which makes clear that the user arranges the items by hand.
 */
export const librarySortFavorites = message({
  en: 'Sort favorites',
  'zh-CN': '调整收藏顺序',
  'zh-TW': '調整收藏順序',
  ja: 'お気に入りを並べ替える',
  fr: 'Trier les favoris',
  es: 'Ordenar favoritos',
  pt: 'Ordenar favoritos',
  de: 'Favoriten sortieren',
})

export const libraryDeleteFolder = message({
  en: 'Delete folder',
  'zh-CN': '删除文件夹',
  'zh-TW': '刪除資料夾',
  ja: 'フォルダを削除',
  fr: 'Supprimer le dossier',
  es: 'Eliminar carpeta',
  pt: 'Excluir pasta',
  de: 'Ordner löschen',
})

/**
 * Asks the question that libraryDeleteFolderDescription then answers with the consequences. For
 * the name "Work" the English reads: Delete the folder “Work”?
 */
export const libraryDeleteFolderTitle = message<{ name: string }>({
  en: ({ name }) => `Delete the folder “${name}”?`,
  'zh-CN': ({ name }) => `删除文件夹「${name}」？`,
  'zh-TW': ({ name }) => `要刪除資料夾「${name}」嗎？`,
  ja: ({ name }) => `フォルダ「${name}」を削除しますか？`,
  // French sets a space before the question mark as well as inside the quotation marks.
  fr: ({ name }) => `Supprimer le dossier « ${name} » ?`,
  es: ({ name }) => `¿Eliminar la carpeta “${name}”?`,
  pt: ({ name }) => `Excluir a pasta “${name}”?`,
  de: ({ name }) => `Den Ordner „${name}“ löschen?`,
})

/**
 * A promise about what the deletion does: the folder goes, its notes stay and belong to no folder.
 * If deleting ever touched the notes, this text would have to change in each language.
 */
export const libraryDeleteFolderDescription = message({
  en: 'Its notes are kept and become unfiled.',
  'zh-CN': '其中的笔记会保留，并归入未分类。',
  'zh-TW': '其中的筆記會保留，並歸入未分類。',
  ja: '中のノートは残り、未分類になります。',
  fr: 'Ses notes sont conservées, sans dossier.',
  es: 'Sus notas se conservan y quedan sin carpeta.',
  pt: 'As notas são mantidas e ficam sem pasta.',
  de: 'Seine Notizen bleiben erhalten und sind dann ohne Ordner.',
})

/**
 * French, Spanish and Portuguese leave out "smart" in this short label; the question in
 * libraryDeleteTopicTitle uses the full term.
 */
export const libraryDeleteTopic = message({
  en: 'Delete smart topic',
  'zh-CN': '删除智能主题',
  'zh-TW': '刪除智慧主題',
  ja: 'スマートトピックを削除',
  fr: 'Supprimer le sujet',
  es: 'Eliminar tema',
  pt: 'Excluir tópico',
  de: 'Smartes Thema löschen',
})

export const libraryDeleteTopicTitle = message<{ name: string }>({
  en: ({ name }) => `Delete the smart topic “${name}”?`,
  'zh-CN': ({ name }) => `删除智能主题「${name}」？`,
  'zh-TW': ({ name }) => `要刪除智慧主題「${name}」嗎？`,
  ja: ({ name }) => `スマートトピック「${name}」を削除しますか？`,
  fr: ({ name }) => `Supprimer le sujet intelligent « ${name} » ?`,
  es: ({ name }) => `¿Eliminar el tema inteligente “${name}”?`,
  pt: ({ name }) => `Excluir o tópico inteligente “${name}”?`,
  de: ({ name }) => `Das smarte Thema „${name}“ löschen?`,
})

/**
 * Promises that both notes and tags stay as they are. Removing a tag is different, because it also
 * edits the text of the notes.
 */
export const libraryDeleteTopicDescription = message({
  en: 'Its notes and their tags are kept.',
  'zh-CN': '其中的笔记和标签会保留。',
  'zh-TW': '其中的筆記和標籤會保留。',
  ja: 'ノートとタグは残ります。',
  fr: 'Ses notes et leurs tags sont conservés.',
  es: 'Sus notas y etiquetas se conservan.',
  pt: 'As notas e suas tags são mantidas.',
  de: 'Seine Notizen und ihre Schlagwörter bleiben erhalten.',
})

/**
 * Each language uses another verb here than for folders and topics, such as "Retirer" instead of
 * "Supprimer" in French, because the tag is taken off notes that remain.
 */
export const libraryRemoveTag = message({
  en: 'Remove tag',
  'zh-CN': '移除标签',
  'zh-TW': '移除標籤',
  ja: 'タグを外す',
  fr: 'Retirer le tag',
  es: 'Quitar etiqueta',
  pt: 'Remover tag',
  de: 'Schlagwort entfernen',
})

/**
 * "From all notes" states the reach: the tag goes everywhere, not just from one note.
 */
export const libraryRemoveTagTitle = message<{ name: string }>({
  en: ({ name }) => `Remove the tag “${name}” from all notes?`,
  'zh-CN': ({ name }) => `从所有笔记中移除标签「${name}」？`,
  'zh-TW': ({ name }) => `要從所有筆記移除標籤「${name}」嗎？`,
  ja: ({ name }) => `すべてのノートからタグ「${name}」を外しますか？`,
  fr: ({ name }) => `Retirer le tag « ${name} » de toutes les notes ?`,
  es: ({ name }) => `¿Quitar la etiqueta “${name}” de todas las notas?`,
  pt: ({ name }) => `Remover a tag “${name}” de todas as notas?`,
  de: ({ name }) => `Das Schlagwort „${name}“ von allen Notizen entfernen?`,
})

/**
 * Pass the name without its "#", because the text adds the sign itself. For "travel" it says that
 * “#travel” becomes “travel”; a name passed as "#travel" would show the sign twice.
 */
export const libraryRemoveTagDescription = message<{ name: string }>({
  en: ({ name }) => `The notes are kept. In their text, “#${name}” becomes “${name}”.`,
  'zh-CN': ({ name }) => `笔记会保留。正文中的「#${name}」会变成「${name}」。`,
  'zh-TW': ({ name }) => `筆記會保留。內文中的「#${name}」會變成「${name}」。`,
  ja: ({ name }) => `ノートは残ります。本文の「#${name}」は「${name}」になります。`,
  fr: ({ name }) => `Les notes sont conservées. Dans leur texte, « #${name} » devient « ${name} ».`,
  es: ({ name }) => `Las notas se conservan. En su texto, “#${name}” pasa a ser “${name}”.`,
  pt: ({ name }) => `As notas são mantidas. No texto delas, “#${name}” passa a ser “${name}”.`,
  // The two quoted words stand side by side on purpose: after "wird aus" comes the old form, then
  // the new one.
  de: ({ name }) => `Die Notizen bleiben erhalten. In ihrem Text wird aus „#${name}“ „${name}“.`,
})

/**
 * The other action on a tag, and the harsher one: here the notes themselves are moved, while
 * libraryRemoveTag keeps them in place.
 */
export const libraryTrashTagNotes = message({
  en: 'Move notes to trash',
  'zh-CN': '将笔记移到回收站',
  'zh-TW': '將筆記移到垃圾桶',
  ja: 'ノートをゴミ箱に入れる',
  fr: 'Mettre les notes à la corbeille',
  es: 'Mover notas a la papelera',
  pt: 'Mover notas para a lixeira',
  de: 'Notizen in den Papierkorb legen',
})

/**
 * The question carries the full reach of the action, all notes with this tag, so the word "all"
 * must survive any rewording.
 */
export const libraryTrashTagNotesTitle = message<{ name: string }>({
  en: ({ name }) => `Move all notes tagged “${name}” to the trash?`,
  'zh-CN': ({ name }) => `将带有标签「${name}」的所有笔记移到回收站？`,
  'zh-TW': ({ name }) => `要將帶有標籤「${name}」的所有筆記移到垃圾桶嗎？`,
  ja: ({ name }) => `タグ「${name}」のノートをすべてゴミ箱に入れますか？`,
  fr: ({ name }) => `Mettre à la corbeille toutes les notes portant le tag « ${name} » ?`,
  es: ({ name }) => `¿Mover a la papelera todas las notas con la etiqueta “${name}”?`,
  pt: ({ name }) => `Mover todas as notas com a tag “${name}” para a lixeira?`,
  de: ({ name }) => `Alle Notizen mit dem Schlagwort „${name}“ in den Papierkorb legen?`,
})

/**
 * Describes the keys step by step: Space picks an item up, the arrow keys move it, Space drops it,
 * Escape cancels. The wording has to match the keys that the sorting control really handles. The
 * four texts below report the stages of the same move.
 */
export const librarySortHint = message({
  en: 'To reorder, press Space, move with the arrow keys, then press Space again. Escape cancels.',
  'zh-CN': '按空格键开始排序，用方向键移动，再按空格键放下。按 Esc 取消。',
  'zh-TW': '按空白鍵開始排序，用方向鍵移動，再按空白鍵放下。按 Esc 取消。',
  ja: '並べ替えるには、スペースキーを押して矢印キーで移動し、もう一度スペースキーを押します。Escキーでキャンセルします。',
  fr: 'Pour réordonner, appuyez sur Espace, déplacez avec les flèches, puis appuyez de nouveau sur Espace. Échap annule.',
  es: 'Para reordenar, pulsa Espacio, mueve con las flechas y vuelve a pulsar Espacio. Esc cancela.',
  pt: 'Para reordenar, pressione Espaço, mova com as setas e pressione Espaço de novo. Esc cancela.',
  de: 'Drücke zum Sortieren die Leertaste, verschiebe mit den Pfeiltasten und drücke erneut die Leertaste. Esc bricht ab.',
})

/**
 * Takes the name of the item being moved.
 */
export const librarySortStarted = message<{ name: string }>({
  en: ({ name }) => `Moving “${name}”`,
  'zh-CN': ({ name }) => `正在移动「${name}」`,
  'zh-TW': ({ name }) => `正在移動「${name}」`,
  ja: ({ name }) => `「${name}」を移動中`,
  fr: ({ name }) => `Déplacement de « ${name} »`,
  es: ({ name }) => `Moviendo “${name}”`,
  pt: ({ name }) => `Movendo “${name}”`,
  de: ({ name }) => `„${name}“ wird verschoben`,
})

/**
 * Takes the name of the item whose place has been reached, not of the one being moved. Moving
 * "Work" onto "Home" reads “Work” in librarySortStarted and then “Home” here; mixing up the two
 * would report the wrong place.
 */
export const librarySortOver = message<{ name: string }>({
  en: ({ name }) => `At “${name}”`,
  'zh-CN': ({ name }) => `位于「${name}」处`,
  'zh-TW': ({ name }) => `位於「${name}」處`,
  ja: ({ name }) => `「${name}」の位置`,
  fr: ({ name }) => `À la place de « ${name} »`,
  es: ({ name }) => `En el lugar de “${name}”`,
  pt: ({ name }) => `No lugar de “${name}”`,
  de: ({ name }) => `Bei „${name}“`,
})

export const librarySortEnded = message({
  en: 'Dropped',
  'zh-CN': '已放下',
  'zh-TW': '已放下',
  ja: '移動しました',
  fr: 'Déplacement terminé',
  es: 'Movimiento terminado',
  pt: 'Movimento concluído',
  de: 'Abgelegt',
})

/**
 * French, Spanish and Portuguese say that the move was cancelled, so this text does not suit other
 * things that can be cancelled.
 */
export const librarySortCancelled = message({
  en: 'Cancelled',
  'zh-CN': '已取消',
  'zh-TW': '已取消',
  ja: 'キャンセルしました',
  fr: 'Déplacement annulé',
  es: 'Movimiento cancelado',
  pt: 'Movimento cancelado',
  de: 'Abgebrochen',
})

/**
 * Covers what comes before libraryToday and libraryYesterday. The French form is feminine plural,
 * in agreement with "discussions".
 */
export const libraryOlder = message({
  en: 'Older',
  'zh-CN': '更早',
  'zh-TW': '更早',
  ja: 'それ以前',
  fr: 'Plus anciennes',
  es: 'Anteriores',
  pt: 'Anteriores',
  de: 'Älter',
})

/**
 * English says just "Grouping", but the other languages name the chats, so the label does not fit
 * the grouping of anything else.
 */
export const libraryGrouping = message({
  en: 'Grouping',
  'zh-CN': '对话分组',
  'zh-TW': '對話分組',
  ja: 'チャットのグループ化',
  fr: 'Regrouper les discussions',
  es: 'Agrupar chats',
  pt: 'Agrupar conversas',
  de: 'Chats gruppieren',
})

/**
 * Stands for the choice to leave the chats in one list, as opposed to libraryGroupingByDate.
 */
export const libraryGroupingNone = message({
  en: 'No groups',
  'zh-CN': '不分组',
  'zh-TW': '不分組',
  ja: 'グループ化しない',
  fr: 'Sans regroupement',
  es: 'Sin agrupar',
  pt: 'Sem agrupar',
  de: 'Ohne Gruppen',
})

export const libraryGroupingByDate = message({
  en: 'By date',
  'zh-CN': '按日期',
  'zh-TW': '依日期',
  ja: '日付ごと',
  fr: 'Par date',
  es: 'Por fecha',
  pt: 'Por data',
  de: 'Nach Datum',
})
