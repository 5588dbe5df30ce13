import { message, plural } from './message'

export {
  commonDeleteFailed as notesDeleteFailed,
  commonDone as notesEndSelection,
  commonPin as notePin,
  commonRename as noteRename,
  commonSave as noteSave,
  commonSelect as noteSelect,
  commonSummary as noteSummaryField,
  commonUnpin as noteUnpin,
} from './common-words'

export const noteAiUpdate = message({
  en: 'Update with AI',
  'zh-CN': '用 AI 更新',
  'zh-TW': '用 AI 更新',
  ja: 'AIで更新',
  fr: 'Actualiser avec l’IA',
  es: 'Actualizar con IA',
  pt: 'Atualizar com IA',
  de: 'Mit KI aktualisieren',
})

export const noteAiUpdated = message({
  en: 'Title and summary updated',
  'zh-CN': '标题和摘要已更新',
  'zh-TW': '標題和摘要已更新',
  ja: 'タイトルと要約を更新しました',
  fr: 'Titre et résumé actualisés',
  es: 'Se actualizaron el título y el resumen',
  pt: 'Título e resumo atualizados',
  de: 'Titel und Zusammenfassung aktualisiert',
})

export const noteAiUpdateNeedsText = message({
  en: 'This note has no text to summarize yet.',
  'zh-CN': '这条笔记还没有可以总结的内容。',
  'zh-TW': '這則筆記還沒有可以摘要的內容。',
  ja: 'このノートには要約できる本文がまだありません。',
  fr: 'Cette note n’a pas encore de texte à résumer.',
  es: 'Esta nota aún no tiene texto que resumir.',
  pt: 'Esta nota ainda não tem texto para resumir.',
  de: 'Diese Notiz enthält noch keinen Text zum Zusammenfassen.',
})

export const noteMoveToFolder = message({
  en: 'Move to folder',
  'zh-CN': '移到文件夹',
  'zh-TW': '移到資料夾',
  ja: 'フォルダに移動',
  fr: 'Déplacer vers',
  es: 'Mover a carpeta',
  pt: 'Mover para pasta',
  de: 'In Ordner verschieben',
})

export const noteMoved = message<{ name: string; count: number }>({
  en: ({ name }) => `Moved to “${name}”`,
  'zh-CN': ({ name }) => `已移到「${name}」`,
  'zh-TW': ({ name }) => `已移到「${name}」`,
  ja: ({ name }) => `「${name}」に移動しました`,
  fr: ({ name, count }) =>
    plural('fr', count, { one: `Note déplacée dans « ${name} »`, other: `Notes déplacées dans « ${name} »` }),
  es: ({ name, count }) => plural('es', count, { one: `Nota movida a “${name}”`, other: `Notas movidas a “${name}”` }),
  pt: ({ name, count }) =>
    plural('pt', count, { one: `Nota movida para “${name}”`, other: `Notas movidas para “${name}”` }),
  de: ({ name }) => `Nach „${name}“ verschoben`,
})

export const noteRenameTitle = message({
  en: 'Rename note',
  'zh-CN': '重命名笔记',
  'zh-TW': '重新命名筆記',
  ja: 'ノートの名前を変更',
  fr: 'Renommer la note',
  es: 'Cambiar el nombre de la nota',
  pt: 'Renomear nota',
  de: 'Notiz umbenennen',
})

export const noteTitleField = message({
  en: 'Title',
  'zh-CN': '标题',
  'zh-TW': '標題',
  ja: 'タイトル',
  fr: 'Titre',
  es: 'Título',
  pt: 'Título',
  de: 'Titel',
})

export const noteEditSummary = message({
  en: 'Edit summary',
  'zh-CN': '编辑摘要',
  'zh-TW': '編輯摘要',
  ja: '要約を編集',
  fr: 'Modifier le résumé',
  es: 'Editar resumen',
  pt: 'Editar resumo',
  de: 'Zusammenfassung bearbeiten',
})

export const noteEditFailed = message({
  en: 'The note was not changed. Try again.',
  'zh-CN': '笔记没能更改，请重试。',
  'zh-TW': '無法更改筆記，請再試一次。',
  ja: 'ノートを変更できませんでした。もう一度お試しください。',
  fr: 'La note n’a pas été modifiée. Réessayez.',
  es: 'No se cambió la nota. Inténtalo de nuevo.',
  pt: 'A nota não foi alterada. Tente de novo.',
  de: 'Die Notiz wurde nicht geändert. Versuche es erneut.',
})

export const notesSelectionBar = message({
  en: 'Selected notes',
  'zh-CN': '所选笔记',
  'zh-TW': '所選筆記',
  ja: '選択したノート',
  fr: 'Notes sélectionnées',
  es: 'Notas seleccionadas',
  pt: 'Notas selecionadas',
  de: 'Ausgewählte Notizen',
})

export const notesSelected = message<{ count: number }>({
  en: ({ count }) => plural('en', count, { one: `${count} note selected`, other: `${count} notes selected` }),
  'zh-CN': ({ count }) => `已选择 ${count} 条笔记`,
  'zh-TW': ({ count }) => `已選擇 ${count} 則筆記`,
  ja: ({ count }) => `${count}件のノートを選択中`,
  fr: ({ count }) => plural('fr', count, { one: `${count} note sélectionnée`, other: `${count} notes sélectionnées` }),
  es: ({ count }) => plural('es', count, { one: `${count} nota seleccionada`, other: `${count} notas seleccionadas` }),
  pt: ({ count }) => plural('pt', count, { one: `${count} nota selecionada`, other: `${count} notas selecionadas` }),
  de: ({ count }) => plural('de', count, { one: `${count} Notiz ausgewählt`, other: `${count} Notizen ausgewählt` }),
})

export const notesTrash = message({
  en: 'Move to trash',
  'zh-CN': '移到回收站',
  'zh-TW': '移到垃圾桶',
  ja: 'ゴミ箱に入れる',
  fr: 'Mettre à la corbeille',
  es: 'Mover a la papelera',
  pt: 'Mover para a lixeira',
  de: 'In den Papierkorb',
})

export const notesTrashTitle = message<{ count: number }>({
  en: ({ count }) =>
    plural('en', count, { one: `Move ${count} note to the trash?`, other: `Move ${count} notes to the trash?` }),
  'zh-CN': ({ count }) => `将 ${count} 条笔记移到回收站？`,
  'zh-TW': ({ count }) => `要將 ${count} 則筆記移到垃圾桶嗎？`,
  ja: ({ count }) => `${count}件のノートをゴミ箱に入れますか？`,
  fr: ({ count }) =>
    plural('fr', count, {
      one: `Mettre ${count} note à la corbeille ?`,
      other: `Mettre ${count} notes à la corbeille ?`,
    }),
  es: ({ count }) =>
    plural('es', count, { one: `¿Mover ${count} nota a la papelera?`, other: `¿Mover ${count} notas a la papelera?` }),
  pt: ({ count }) =>
    plural('pt', count, { one: `Mover ${count} nota para a lixeira?`, other: `Mover ${count} notas para a lixeira?` }),
  de: ({ count }) =>
    plural('de', count, {
      one: `${count} Notiz in den Papierkorb legen?`,
      other: `${count} Notizen in den Papierkorb legen?`,
    }),
})

export const notesTrashDescription = message({
  en: 'Notes in the trash can be restored until you empty it.',
  'zh-CN': '清空回收站之前，都可以恢复。',
  'zh-TW': '清空垃圾桶之前，都可以還原。',
  ja: 'ゴミ箱を空にするまでは復元できます。',
  fr: 'Les notes peuvent être restaurées tant que la corbeille n’est pas vidée.',
  es: 'Puedes restaurar las notas hasta que vacíes la papelera.',
  pt: 'É possível restaurar as notas até esvaziar a lixeira.',
  de: 'Bis du den Papierkorb leerst, lassen sich Notizen wiederherstellen.',
})

export const notesTrashed = message<{ count: number }>({
  en: () => 'Moved to the trash',
  'zh-CN': () => '已移到回收站',
  'zh-TW': () => '已移到垃圾桶',
  ja: () => 'ゴミ箱に入れました',
  fr: ({ count }) => plural('fr', count, { one: 'Note mise à la corbeille', other: 'Notes mises à la corbeille' }),
  es: ({ count }) => plural('es', count, { one: 'Nota movida a la papelera', other: 'Notas movidas a la papelera' }),
  pt: ({ count }) => plural('pt', count, { one: 'Nota movida para a lixeira', other: 'Notas movidas para a lixeira' }),
  de: () => 'In den Papierkorb gelegt',
})

export const notesRestore = message({
  en: 'Restore',
  'zh-CN': '恢复',
  'zh-TW': '還原',
  ja: '復元',
  fr: 'Restaurer',
  es: 'Restaurar',
  pt: 'Restaurar',
  de: 'Wiederherstellen',
})

export const notesRestored = message<{ count: number }>({
  en: () => 'Restored',
  'zh-CN': () => '已恢复',
  'zh-TW': () => '已還原',
  ja: () => '復元しました',
  fr: ({ count }) => plural('fr', count, { one: 'Note restaurée', other: 'Notes restaurées' }),
  es: ({ count }) => plural('es', count, { one: 'Nota restaurada', other: 'Notas restauradas' }),
  pt: ({ count }) => plural('pt', count, { one: 'Nota restaurada', other: 'Notas restauradas' }),
  de: () => 'Wiederhergestellt',
})

export const notesRestoreFailed = message({
  en: 'Nothing was restored. Try again.',
  'zh-CN': '没能恢复，请重试。',
  'zh-TW': '無法還原，請再試一次。',
  ja: '復元できませんでした。もう一度お試しください。',
  fr: 'Rien n’a été restauré. Réessayez.',
  es: 'No se restauró nada. Inténtalo de nuevo.',
  pt: 'Nada foi restaurado. Tente de novo.',
  de: 'Es wurde nichts wiederhergestellt. Versuche es erneut.',
})

export const notesDelete = message({
  en: 'Delete for good',
  'zh-CN': '永久删除',
  'zh-TW': '永久刪除',
  ja: '完全に削除',
  fr: 'Supprimer définitivement',
  es: 'Eliminar para siempre',
  pt: 'Excluir para sempre',
  de: 'Endgültig löschen',
})

export const notesDeleteTitle = message<{ count: number }>({
  en: ({ count }) =>
    plural('en', count, { one: `Delete ${count} note for good?`, other: `Delete ${count} notes for good?` }),
  'zh-CN': ({ count }) => `永久删除 ${count} 条笔记？`,
  'zh-TW': ({ count }) => `要永久刪除 ${count} 則筆記嗎？`,
  ja: ({ count }) => `${count}件のノートを完全に削除しますか？`,
  fr: ({ count }) =>
    plural('fr', count, {
      one: `Supprimer définitivement ${count} note ?`,
      other: `Supprimer définitivement ${count} notes ?`,
    }),
  es: ({ count }) =>
    plural('es', count, {
      one: `¿Eliminar ${count} nota para siempre?`,
      other: `¿Eliminar ${count} notas para siempre?`,
    }),
  pt: ({ count }) =>
    plural('pt', count, { one: `Excluir ${count} nota para sempre?`, other: `Excluir ${count} notas para sempre?` }),
  de: ({ count }) =>
    plural('de', count, { one: `${count} Notiz endgültig löschen?`, other: `${count} Notizen endgültig löschen?` }),
})

export const notesDeleteDescription = message({
  en: 'Memos, recordings and attachments are deleted too. This cannot be undone.',
  'zh-CN': '随记、录音和附件会一并删除，且无法撤销。',
  'zh-TW': '隨記、錄音和附件會一併刪除，且無法復原。',
  ja: 'メモ、録音、添付ファイルも削除されます。元には戻せません。',
  fr: 'Les mémos, enregistrements et pièces jointes sont aussi supprimés. Cette action est irréversible.',
  es: 'También se eliminan los apuntes, las grabaciones y los adjuntos. No se puede deshacer.',
  pt: 'Anotações, gravações e anexos também são excluídos. Não é possível desfazer.',
  de: 'Memos, Aufnahmen und Anhänge werden mitgelöscht. Das lässt sich nicht rückgängig machen.',
})

export const notesDeleted = message<{ count: number }>({
  en: () => 'Deleted for good',
  'zh-CN': () => '已永久删除',
  'zh-TW': () => '已永久刪除',
  ja: () => '完全に削除しました',
  fr: ({ count }) =>
    plural('fr', count, { one: 'Note supprimée définitivement', other: 'Notes supprimées définitivement' }),
  es: ({ count }) =>
    plural('es', count, { one: 'Nota eliminada para siempre', other: 'Notas eliminadas para siempre' }),
  pt: ({ count }) => plural('pt', count, { one: 'Nota excluída para sempre', other: 'Notas excluídas para sempre' }),
  de: () => 'Endgültig gelöscht',
})

export const noteTrashNamedTitle = message<{ title: string }>({
  en: ({ title }) => `Move “${title}” to the trash?`,
  'zh-CN': ({ title }) => `将「${title}」移到回收站？`,
  'zh-TW': ({ title }) => `要將「${title}」移到垃圾桶嗎？`,
  ja: ({ title }) => `「${title}」をゴミ箱に入れますか？`,
  fr: ({ title }) => `Mettre « ${title} » à la corbeille ?`,
  es: ({ title }) => `¿Mover “${title}” a la papelera?`,
  pt: ({ title }) => `Mover “${title}” para a lixeira?`,
  de: ({ title }) => `„${title}“ in den Papierkorb legen?`,
})

export const notesAddedTo = message<{ name: string; count: number }>({
  en: ({ name }) => `Added to “${name}”`,
  'zh-CN': ({ name }) => `已添加到「${name}」`,
  'zh-TW': ({ name }) => `已新增到「${name}」`,
  ja: ({ name }) => `「${name}」に追加しました`,
  fr: ({ name, count }) =>
    plural('fr', count, { one: `Note ajoutée à « ${name} »`, other: `Notes ajoutées à « ${name} »` }),
  es: ({ name, count }) =>
    plural('es', count, { one: `Nota añadida a “${name}”`, other: `Notas añadidas a “${name}”` }),
  pt: ({ name, count }) =>
    plural('pt', count, { one: `Nota adicionada a “${name}”`, other: `Notas adicionadas a “${name}”` }),
  de: ({ name }) => `Zu „${name}“ hinzugefügt`,
})

export const notesAlreadyThere = message<{ name: string }>({
  en: ({ name }) => `Already in “${name}”`,
  'zh-CN': ({ name }) => `已在「${name}」中`,
  'zh-TW': ({ name }) => `已在「${name}」中`,
  ja: ({ name }) => `すでに「${name}」にあります`,
  fr: ({ name }) => `Déjà dans « ${name} »`,
  es: ({ name }) => `Ya está en “${name}”`,
  pt: ({ name }) => `Já está em “${name}”`,
  de: ({ name }) => `Schon in „${name}“`,
})
