import { message, plural } from './message'

export { commonTodoFailed as todoUpdateFailed, commonTodos as todosTitle } from './common-words'

export const todoInbox = message({
  en: 'Inbox',
  'zh-CN': '收件箱',
  'zh-TW': '收件匣',
  ja: 'インボックス',
  fr: 'Boîte de réception',
  es: 'Bandeja de entrada',
  pt: 'Caixa de entrada',
  de: 'Eingang',
})

export const todoUntitled = message({
  en: 'Untitled todo',
  'zh-CN': '无标题待办',
  'zh-TW': '未命名待辦事項',
  ja: '無題のToDo',
  fr: 'Tâche sans titre',
  es: 'Tarea sin título',
  pt: 'Tarefa sem título',
  de: 'To-do ohne Titel',
})

export const todoUntitledGroup = message({
  en: 'Untitled group',
  'zh-CN': '未命名分组',
  'zh-TW': '未命名群組',
  ja: '無題のグループ',
  fr: 'Groupe sans titre',
  es: 'Grupo sin título',
  pt: 'Grupo sem título',
  de: 'Gruppe ohne Titel',
})

export const todosEmpty = message({
  en: 'Add one with “New event”, under “Todo”.',
  'zh-CN': '点「新建日程」，再选「待办」，就能添加。',
  'zh-TW': '按「新增行程」，再選「待辦事項」，就能新增。',
  ja: '「新規予定」の「ToDo」から追加できます。',
  fr: 'Pour en ajouter une, choisissez « Nouvel événement », puis « Tâche ».',
  es: 'Para añadir una, elige “Nuevo evento” y luego “Tarea”.',
  pt: 'Para adicionar uma, escolha “Novo evento” e depois “Tarefa”.',
  de: 'Über „Neuer Termin“ und dann „To-do“ legst du eins an.',
})

export const todosLoadFailed = message({
  en: 'The todos did not load.',
  'zh-CN': '待办未能加载。',
  'zh-TW': '待辦事項無法載入。',
  ja: 'ToDoを読み込めませんでした。',
  fr: 'Les tâches n’ont pas pu être chargées.',
  es: 'No se pudieron cargar las tareas.',
  pt: 'As tarefas não foram carregadas.',
  de: 'Die To-dos wurden nicht geladen.',
})

export const todosOptions = message({
  en: 'Todo options',
  'zh-CN': '待办选项',
  'zh-TW': '待辦事項選項',
  ja: 'ToDoのオプション',
  fr: 'Options des tâches',
  es: 'Opciones de tareas',
  pt: 'Opções de tarefas',
  de: 'To-do-Optionen',
})

export const todosCompleted = message({
  en: 'Completed',
  'zh-CN': '已完成',
  'zh-TW': '已完成',
  ja: '完了済み',
  fr: 'Terminées',
  es: 'Completadas',
  pt: 'Concluídas',
  de: 'Erledigt',
})

export const todosShowCompleted = message({
  en: 'Show completed',
  'zh-CN': '显示已完成',
  'zh-TW': '顯示已完成',
  ja: '完了済みを表示',
  fr: 'Afficher les tâches terminées',
  es: 'Mostrar completadas',
  pt: 'Mostrar concluídas',
  de: 'Erledigte zeigen',
})

export const todosClearCompleted = message({
  en: 'Delete completed',
  'zh-CN': '删除已完成',
  'zh-TW': '刪除已完成',
  ja: '完了済みを削除',
  fr: 'Supprimer les tâches terminées',
  es: 'Eliminar completadas',
  pt: 'Excluir concluídas',
  de: 'Erledigte löschen',
})

export const todosClearTitle = message({
  en: 'Delete the completed todos?',
  'zh-CN': '删除已完成的待办？',
  'zh-TW': '要刪除已完成的待辦事項嗎？',
  ja: '完了済みのToDoを削除しますか？',
  fr: 'Supprimer les tâches terminées ?',
  es: '¿Eliminar las tareas completadas?',
  pt: 'Excluir as tarefas concluídas?',
  de: 'Erledigte To-dos löschen?',
})

export const todosClearMessage = message<{ count: number }>({
  en: ({ count }) =>
    plural('en', count, {
      one: `${count} todo will be deleted for good.`,
      other: `${count} todos will be deleted for good.`,
    }),
  'zh-CN': ({ count }) => `将永久删除 ${count} 条待办。`,
  'zh-TW': ({ count }) => `將永久刪除 ${count} 項待辦事項。`,
  ja: ({ count }) => `${count}件のToDoが完全に削除されます。`,
  // The tag given to plural must be that of its own entry, because languages draw the line in
  // different places: French uses the singular for 0, English the plural.
  fr: ({ count }) =>
    plural('fr', count, {
      one: `${count} tâche sera supprimée définitivement.`,
      other: `${count} tâches seront supprimées définitivement.`,
    }),
  // The verb changes along with the noun, "Se eliminará 1 tarea" but "Se eliminarán 3 tareas", so
  // the whole sentence stands in each form and not just the noun.
  es: ({ count }) =>
    plural('es', count, {
      one: `Se eliminará ${count} tarea para siempre.`,
      other: `Se eliminarán ${count} tareas para siempre.`,
    }),
  pt: ({ count }) =>
    plural('pt', count, {
      one: `${count} tarefa será excluída para sempre.`,
      other: `${count} tarefas serão excluídas para sempre.`,
    }),
  de: ({ count }) =>
    plural('de', count, {
      one: `${count} To-do wird endgültig gelöscht.`,
      other: `${count} To-dos werden endgültig gelöscht.`,
    }),
})

export const todoCount = message<{ count: number }>({
  en: ({ count }) => plural('en', count, { one: `${count} todo`, other: `${count} todos` }),
  'zh-CN': ({ count }) => `${count} 条待办`,
  'zh-TW': ({ count }) => `${count} 項待辦事項`,
  ja: ({ count }) => `${count}件のToDo`,
  fr: ({ count }) => plural('fr', count, { one: `${count} tâche`, other: `${count} tâches` }),
  es: ({ count }) => plural('es', count, { one: `${count} tarea`, other: `${count} tareas` }),
  pt: ({ count }) => plural('pt', count, { one: `${count} tarefa`, other: `${count} tarefas` }),
  de: ({ count }) => plural('de', count, { one: `${count} To-do`, other: `${count} To-dos` }),
})

export const todosAllCompleted = message({
  en: 'All completed',
  'zh-CN': '已全部完成',
  'zh-TW': '已全部完成',
  ja: 'すべて完了',
  fr: 'Toutes terminées',
  es: 'Todas completadas',
  pt: 'Todas concluídas',
  de: 'Alle erledigt',
})

export const todoEditNamed = message<{ title: string }>({
  en: ({ title }) => `Edit ${title}`,
  'zh-CN': ({ title }) => `编辑 ${title}`,
  'zh-TW': ({ title }) => `編輯 ${title}`,
  // Japanese puts the title first and quotes it, which keeps it apart from the particle を that
  // follows directly.
  ja: ({ title }) => `「${title}」を編集`,
  fr: ({ title }) => `Modifier ${title}`,
  es: ({ title }) => `Editar ${title}`,
  pt: ({ title }) => `Editar ${title}`,
  // A German infinitive would stand after its object; with the colon the action comes first and
  // the title can follow unchanged.
  de: ({ title }) => `Bearbeiten: ${title}`,
})

export const todoNew = message({
  en: 'New todo',
  'zh-CN': '新建待办',
  'zh-TW': '新增待辦事項',
  ja: '新規ToDo',
  fr: 'Nouvelle tâche',
  es: 'Nueva tarea',
  pt: 'Nova tarefa',
  de: 'Neues To-do',
})

export const todoEdit = message({
  en: 'Edit todo',
  'zh-CN': '编辑待办',
  'zh-TW': '編輯待辦事項',
  ja: 'ToDoを編集',
  fr: 'Modifier la tâche',
  es: 'Editar tarea',
  pt: 'Editar tarefa',
  de: 'To-do bearbeiten',
})

export const todoText = message({
  en: 'Todo text',
  'zh-CN': '待办内容',
  'zh-TW': '待辦事項內容',
  ja: 'ToDoの内容',
  fr: 'Texte de la tâche',
  es: 'Texto de la tarea',
  pt: 'Texto da tarefa',
  de: 'Text des To-dos',
})

export const todoImportant = message({
  en: 'Important',
  'zh-CN': '重要',
  'zh-TW': '重要',
  ja: '重要',
  fr: 'Important',
  es: 'Importante',
  pt: 'Importante',
  de: 'Wichtig',
})

export const todoNoDate = message({
  en: 'No date',
  'zh-CN': '无日期',
  'zh-TW': '無日期',
  ja: '日付なし',
  fr: 'Sans date',
  es: 'Sin fecha',
  pt: 'Sem data',
  de: 'Kein Datum',
})

/**
 * Means the time of day, as Heure, Uhrzeit and 時刻 show, and not a length of time.
 */
export const todoTime = message({
  en: 'Time',
  'zh-CN': '时间',
  'zh-TW': '時間',
  ja: '時刻',
  fr: 'Heure',
  es: 'Hora',
  pt: 'Horário',
  de: 'Uhrzeit',
})

export const todoRemoveDate = message({
  en: 'Remove date',
  'zh-CN': '移除日期',
  'zh-TW': '移除日期',
  ja: '日付を外す',
  fr: 'Retirer la date',
  es: 'Quitar fecha',
  pt: 'Remover data',
  de: 'Datum entfernen',
})

export const todoOpenNote = message({
  en: 'Open note',
  'zh-CN': '打开笔记',
  'zh-TW': '開啟筆記',
  ja: 'ノートを開く',
  fr: 'Ouvrir la note',
  es: 'Abrir nota',
  pt: 'Abrir nota',
  de: 'Notiz öffnen',
})

export const todoOpenChat = message({
  en: 'Open chat',
  'zh-CN': '打开对话',
  'zh-TW': '開啟對話',
  ja: 'チャットを開く',
  fr: 'Ouvrir la discussion',
  es: 'Abrir chat',
  pt: 'Abrir conversa',
  de: 'Chat öffnen',
})

export const todoDelete = message({
  en: 'Delete todo',
  'zh-CN': '删除待办',
  'zh-TW': '刪除待辦事項',
  ja: 'ToDoを削除',
  fr: 'Supprimer la tâche',
  es: 'Eliminar tarea',
  pt: 'Excluir tarefa',
  de: 'To-do löschen',
})

export const todoDeleteNamed = message<{ title: string }>({
  en: ({ title }) => `Delete ${title}`,
  'zh-CN': ({ title }) => `删除 ${title}`,
  'zh-TW': ({ title }) => `刪除 ${title}`,
  ja: ({ title }) => `「${title}」を削除`,
  fr: ({ title }) => `Supprimer ${title}`,
  es: ({ title }) => `Eliminar ${title}`,
  pt: ({ title }) => `Excluir ${title}`,
  de: ({ title }) => `Löschen: ${title}`,
})

export const todoDeleteTitle = message({
  en: 'Delete this todo?',
  'zh-CN': '删除这条待办？',
  'zh-TW': '要刪除這項待辦事項嗎？',
  ja: 'このToDoを削除しますか？',
  fr: 'Supprimer cette tâche ?',
  es: '¿Eliminar esta tarea?',
  pt: 'Excluir esta tarefa?',
  de: 'Dieses To-do löschen?',
})

export const todoDeleteMessage = message<{ content: string }>({
  en: ({ content }) => `“${content}” will be deleted for good.`,
  'zh-CN': ({ content }) => `将永久删除「${content}」。`,
  'zh-TW': ({ content }) => `將永久刪除「${content}」。`,
  ja: ({ content }) => `「${content}」は完全に削除されます。`,
  fr: ({ content }) => `La tâche « ${content} » sera supprimée définitivement.`,
  es: ({ content }) => `“${content}” se eliminará para siempre.`,
  pt: ({ content }) => `A tarefa “${content}” será excluída para sempre.`,
  de: ({ content }) => `„${content}“ wird endgültig gelöscht.`,
})

/**
 * Names the group, so that the same menu on several groups can be told apart. Here Chinese quotes
 * the title, as Japanese does, because 的 follows it directly.
 */
export const todoGroupOptions = message<{ title: string }>({
  en: ({ title }) => `Options for ${title}`,
  'zh-CN': ({ title }) => `「${title}」的选项`,
  'zh-TW': ({ title }) => `「${title}」的選項`,
  ja: ({ title }) => `「${title}」のオプション`,
  fr: ({ title }) => `Options de ${title}`,
  es: ({ title }) => `Opciones de ${title}`,
  pt: ({ title }) => `Opções de ${title}`,
  de: ({ title }) => `Optionen für ${title}`,
})

export const todoRenameGroup = message({
  en: 'Rename group',
  'zh-CN': '重命名分组',
  'zh-TW': '重新命名群組',
  ja: 'グループ名を変更',
  fr: 'Renommer le groupe',
  es: 'Cambiar nombre del grupo',
  pt: 'Renomear grupo',
  de: 'Gruppe umbenennen',
})

export const todoCreated = message<{ target: string }>({
  en: ({ target }) => `Todo added to ${target}`,
  'zh-CN': ({ target }) => `待办已添加到${target}`,
  'zh-TW': ({ target }) => `待辦事項已新增至${target}`,
  ja: ({ target }) => `ToDoを${target}に追加しました`,
  // French, like German, sets the target after a colon, so the sentence works without choosing an
  // article or preposition for an unknown name.
  fr: ({ target }) => `Tâche ajoutée : ${target}`,
  es: ({ target }) => `Tarea añadida a ${target}`,
  pt: ({ target }) => `Tarefa adicionada a ${target}`,
  de: ({ target }) => `To-do hinzugefügt: ${target}`,
})

/**
 * The date comes in already formatted for the language, and it has to fit the words around it.
 * French "au" and Spanish "al" contain the article, so "12 mai" gives "Tâche déplacée au 12 mai",
 * while "le 12 mai" would double it.
 */
export const todoMoved = message<{ when: string }>({
  en: ({ when }) => `Todo moved to ${when}`,
  'zh-CN': ({ when }) => `待办已移到 ${when}`,
  'zh-TW': ({ when }) => `待辦事項已移至 ${when}`,
  ja: ({ when }) => `ToDoを${when}に移動しました`,
  fr: ({ when }) => `Tâche déplacée au ${when}`,
  es: ({ when }) => `Tarea movida al ${when}`,
  pt: ({ when }) => `Tarefa movida para ${when}`,
  de: ({ when }) => `To-do auf ${when} verschoben`,
})

export const todoDeleted = message({
  en: 'Todo deleted',
  'zh-CN': '已删除待办',
  'zh-TW': '已刪除待辦事項',
  ja: 'ToDoを削除しました',
  fr: 'Tâche supprimée',
  es: 'Tarea eliminada',
  pt: 'Tarefa excluída',
  de: 'To-do gelöscht',
})

export const todoEmptyDeleted = message({
  en: 'The empty todo was deleted',
  'zh-CN': '已删除空白待办',
  'zh-TW': '已刪除空白的待辦事項',
  ja: '空のToDoを削除しました',
  fr: 'La tâche vide a été supprimée',
  es: 'Se eliminó la tarea vacía',
  pt: 'A tarefa vazia foi excluída',
  de: 'Das leere To-do wurde gelöscht',
})

export const todoGone = message({
  en: 'This todo no longer exists.',
  'zh-CN': '这条待办已不存在。',
  'zh-TW': '這項待辦事項已不存在。',
  ja: 'このToDoはすでに存在しません。',
  fr: 'Cette tâche n’existe plus.',
  es: 'Esta tarea ya no existe.',
  pt: 'Esta tarefa não existe mais.',
  de: 'Dieses To-do gibt es nicht mehr.',
})

/**
 * Like the other failure texts below, it says that the change did not happen. The list should
 * therefore show the earlier state again by the time the user reads it.
 */
export const todoCreateFailed = message({
  en: 'The todo was not added. Try again.',
  'zh-CN': '没能添加待办，请重试。',
  'zh-TW': '無法新增待辦事項，請再試一次。',
  ja: 'ToDoを追加できませんでした。もう一度お試しください。',
  fr: 'La tâche n’a pas été ajoutée. Réessayez.',
  es: 'No se añadió la tarea. Inténtalo de nuevo.',
  pt: 'A tarefa não foi adicionada. Tente de novo.',
  de: 'Das To-do wurde nicht hinzugefügt. Versuche es erneut.',
})

export const todoMoveFailed = message({
  en: 'The todo was not moved. Try again.',
  'zh-CN': '没能移动待办，请重试。',
  'zh-TW': '無法移動待辦事項，請再試一次。',
  ja: 'ToDoを移動できませんでした。もう一度お試しください。',
  fr: 'La tâche n’a pas été déplacée. Réessayez.',
  es: 'No se movió la tarea. Inténtalo de nuevo.',
  pt: 'A tarefa não foi movida. Tente de novo.',
  de: 'Das To-do wurde nicht verschoben. Versuche es erneut.',
})

export const todoRenameFailed = message({
  en: 'The group was not renamed. Try again.',
  'zh-CN': '没能重命名分组，请重试。',
  'zh-TW': '無法重新命名群組，請再試一次。',
  ja: 'グループ名を変更できませんでした。もう一度お試しください。',
  fr: 'Le groupe n’a pas été renommé. Réessayez.',
  es: 'No se cambió el nombre del grupo. Inténtalo de nuevo.',
  pt: 'O grupo não foi renomeado. Tente de novo.',
  de: 'Die Gruppe wurde nicht umbenannt. Versuche es erneut.',
})

export const todoDeleteFailed = message({
  en: 'The todo was not deleted. Try again.',
  'zh-CN': '没能删除待办，请重试。',
  'zh-TW': '無法刪除待辦事項，請再試一次。',
  ja: 'ToDoを削除できませんでした。もう一度お試しください。',
  fr: 'La tâche n’a pas été supprimée. Réessayez.',
  es: 'No se eliminó la tarea. Inténtalo de nuevo.',
  pt: 'A tarefa não foi excluída. Tente de novo.',
  de: 'Das To-do wurde nicht gelöscht. Versuche es erneut.',
})

export const todosClearFailed = message({
  en: 'The completed todos were not deleted. Try again.',
  'zh-CN': '没能删除已完成的待办，请重试。',
  'zh-TW': '無法刪除已完成的待辦事項，請再試一次。',
  ja: '完了済みのToDoを削除できませんでした。もう一度お試しください。',
  fr: 'Les tâches terminées n’ont pas été supprimées. Réessayez.',
  es: 'No se eliminaron las tareas completadas. Inténtalo de nuevo.',
  pt: 'As tarefas concluídas não foram excluídas. Tente de novo.',
  de: 'Die erledigten To-dos wurden nicht gelöscht. Versuche es erneut.',
})
