/*
 * Holds the calendar's interface texts, each in the same eight languages: English, Simplified and
 * Traditional Chinese, Japanese, French, Spanish, Portuguese and German. Fixed texts hand
 * `message` an object of strings; texts with a value in them declare a parameter type and hand it
 * one function per language, so each language can place the value where its grammar wants it.
 * General words are re-exported from common-words under calendar names, so editing them there
 * changes them here too. Nothing here keeps state, but several texts form sets whose wording must
 * agree, such as a title and its choices.
 */
import { message, plural } from './message'

export {
  commonDelete as calendarDelete,
  commonDiscard as calendarDiscard,
  commonMapFailed as calendarMapFailed,
  commonSave as calendarSave,
  commonToday as calendarToday,
  commonTodo as calendarKindTodo,
} from './common-words'

/**
 * Says "period" and not day, week or month, so this label and the next one stay true whichever of
 * the three views is showing.
 */
export const calendarPrevious = message({
  en: 'Previous period',
  'zh-CN': '上一时段',
  'zh-TW': '上一個期間',
  ja: '前の期間',
  fr: 'Période précédente',
  es: 'Periodo anterior',
  pt: 'Período anterior',
  de: 'Vorheriger Zeitraum',
})

export const calendarNext = message({
  en: 'Next period',
  'zh-CN': '下一时段',
  'zh-TW': '下一個期間',
  ja: '次の期間',
  fr: 'Période suivante',
  es: 'Periodo siguiente',
  pt: 'Próximo período',
  de: 'Nächster Zeitraum',
})

/**
 * Names the choice between views as a whole; the three texts that follow name the single choices.
 */
export const calendarViews = message({
  en: 'Calendar view',
  'zh-CN': '日历视图',
  'zh-TW': '行事曆檢視',
  ja: 'カレンダーの表示',
  fr: 'Vue du calendrier',
  es: 'Vista del calendario',
  pt: 'Visualização do calendário',
  de: 'Kalenderansicht',
})

/**
 * A bare noun in each language, not an adjective such as "Daily". The week and month labels follow
 * the same pattern, so change the three together.
 */
export const calendarViewDay = message({
  en: 'Day',
  'zh-CN': '日',
  'zh-TW': '日',
  ja: '日',
  fr: 'Jour',
  es: 'Día',
  pt: 'Dia',
  de: 'Tag',
})

export const calendarViewWeek = message({
  en: 'Week',
  'zh-CN': '周',
  'zh-TW': '週',
  ja: '週',
  fr: 'Semaine',
  es: 'Semana',
  pt: 'Semana',
  de: 'Woche',
})

export const calendarViewMonth = message({
  en: 'Month',
  'zh-CN': '月',
  'zh-TW': '月',
  ja: '月',
  fr: 'Mois',
  es: 'Mes',
  pt: 'Mês',
  de: 'Monat',
})

export const calendarNewEvent = message({
  en: 'New event',
  'zh-CN': '新建日程',
  'zh-TW': '新增行程',
  ja: '新規予定',
  fr: 'Nouvel événement',
  es: 'Nuevo evento',
  pt: 'Novo evento',
  de: 'Neuer Termin',
})

export const calendarEditEvent = message({
  en: 'Edit event',
  'zh-CN': '编辑日程',
  'zh-TW': '編輯行程',
  ja: '予定を編集',
  fr: 'Modifier l’événement',
  es: 'Editar evento',
  pt: 'Editar evento',
  de: 'Termin bearbeiten',
})

export const calendarDeleteEvent = message({
  en: 'Delete event',
  'zh-CN': '删除日程',
  'zh-TW': '刪除行程',
  ja: '予定を削除',
  fr: 'Supprimer l’événement',
  es: 'Eliminar evento',
  pt: 'Excluir evento',
  de: 'Termin löschen',
})

export const calendarSidePanel = message({
  en: 'Month and todos',
  'zh-CN': '月历和待办',
  'zh-TW': '月曆和待辦事項',
  ja: '月表示とToDo',
  fr: 'Mois et tâches',
  es: 'Mes y tareas',
  pt: 'Mês e tarefas',
  de: 'Monat und To-dos',
})

export const calendarAllDay = message({
  en: 'All day',
  'zh-CN': '全天',
  'zh-TW': '整日',
  ja: '終日',
  fr: 'Toute la journée',
  es: 'Todo el día',
  pt: 'Dia inteiro',
  de: 'Ganztägig',
})

/**
 * Reads as a title itself, so it has no full stop. It is display text in the reader's language;
 * storing it as an event's real title would freeze it in that one language.
 */
export const calendarUntitled = message({
  en: 'Untitled event',
  'zh-CN': '无标题日程',
  'zh-TW': '未命名行程',
  ja: '無題の予定',
  fr: 'Événement sans titre',
  es: 'Evento sin título',
  pt: 'Evento sem título',
  de: 'Termin ohne Titel',
})

/**
 * The text states only the number it is given, so `count` has to be the number of entries left
 * out, not the total: with 5 entries and 2 visible, pass 3 to get "3 more".
 */
export const calendarMore = message<{ count: number }>({
  en: ({ count }) => `${count} more`,
  'zh-CN': ({ count }) => `还有 ${count} 项`,
  'zh-TW': ({ count }) => `還有 ${count} 項`,
  ja: ({ count }) => `他${count}件`,
  // French is the one language here whose word changes with the number: 1 gives "1 autre" and 3
  // gives "3 autres". The other seven use one form for any count, so they skip `plural`.
  fr: ({ count }) => plural('fr', count, { one: `${count} autre`, other: `${count} autres` }),
  es: ({ count }) => `${count} más`,
  pt: ({ count }) => `Mais ${count}`,
  de: ({ count }) => `${count} weitere`,
})

/**
 * Five languages inflect the noun and go through `plural`; Chinese and Japanese have no plural
 * form and use a plain template. Each call passes its own language code, because the rule for
 * which numbers count as "one" differs between languages. A copied line must have that code
 * changed as well as the words.
 */
export const calendarDayNotes = message<{ count: number }>({
  en: ({ count }) => plural('en', count, { one: `${count} note`, other: `${count} notes` }),
  'zh-CN': ({ count }) => `${count} 条笔记`,
  'zh-TW': ({ count }) => `${count} 則筆記`,
  ja: ({ count }) => `${count}件のノート`,
  fr: ({ count }) => plural('fr', count, { one: `${count} note`, other: `${count} notes` }),
  es: ({ count }) => plural('es', count, { one: `${count} nota`, other: `${count} notas` }),
  pt: ({ count }) => plural('pt', count, { one: `${count} nota`, other: `${count} notas` }),
  // Both forms are written out in full, number included, because the noun changes its ending: 1
  // gives "1 Notiz", 4 gives "4 Notizen".
  de: ({ count }) => plural('de', count, { one: `${count} Notiz`, other: `${count} Notizen` }),
})

/**
 * A heading without a full stop, to be read together with `calendarLoadFailedMessage`. It says
 * what failed; the message adds reassurance and the next step.
 */
export const calendarLoadFailedTitle = message({
  en: 'The calendar did not load',
  'zh-CN': '无法加载日历',
  'zh-TW': '無法載入行事曆',
  ja: 'カレンダーを読み込めませんでした',
  fr: 'Le calendrier ne s’est pas chargé',
  es: 'No se pudo cargar el calendario',
  pt: 'O calendário não carregou',
  de: 'Der Kalender wurde nicht geladen',
})

/**
 * Puts the reassurance first, since an empty calendar can look like lost events. The text holds
 * for a failure to load, not for a failure to save, which `calendarSaveFailed` reports.
 */
export const calendarLoadFailedMessage = message({
  en: 'Your events are safe. Check the network.',
  'zh-CN': '日程都还在，请检查网络。',
  'zh-TW': '行程都還在，請檢查網路。',
  ja: '予定は失われていません。ネットワークを確認してください。',
  fr: 'Vos événements sont conservés. Vérifiez le réseau.',
  es: 'Tus eventos están a salvo. Revisa la red.',
  pt: 'Seus eventos estão salvos. Verifique a rede.',
  de: 'Deine Termine sind sicher. Prüfe das Netzwerk.',
})

/**
 * Milder than `calendarLoadFailedTitle`: it allows that events are on screen and warns only that
 * they may be incomplete or old. Swapping the two would tell the reader either too much or too
 * little.
 */
export const calendarRefreshFailed = message({
  en: 'Events may be missing or out of date.',
  'zh-CN': '日程可能不完整或不是最新的。',
  'zh-TW': '行程可能不完整或不是最新的。',
  ja: '予定が不足しているか、最新でない可能性があります。',
  fr: 'Des événements peuvent manquer ou ne pas être à jour.',
  es: 'Puede que falten eventos o no estén al día.',
  pt: 'Pode haver eventos faltando ou desatualizados.',
  de: 'Termine können fehlen oder veraltet sein.',
})

export const calendarGoToToday = message({
  en: 'Go to today',
  'zh-CN': '回到今天',
  'zh-TW': '回到今天',
  ja: '今日に戻る',
  fr: 'Aller à aujourd’hui',
  es: 'Ir a hoy',
  pt: 'Ir para hoje',
  de: 'Zum heutigen Tag',
})

/**
 * Forms a pair with the re-exported `calendarKindTodo`. Both are plain nouns naming one kind of
 * entry, and `calendarKind` names the choice between them.
 */
export const calendarKindEvent = message({
  en: 'Event',
  'zh-CN': '日程',
  'zh-TW': '行程',
  ja: '予定',
  fr: 'Événement',
  es: 'Evento',
  pt: 'Evento',
  de: 'Termin',
})

export const calendarKind = message({
  en: 'Kind of entry',
  'zh-CN': '类型',
  'zh-TW': '類型',
  ja: '種類',
  fr: 'Type d’entrée',
  es: 'Tipo de entrada',
  pt: 'Tipo de item',
  de: 'Art des Eintrags',
})

/**
 * Phrased as an invitation to type, not as a field name such as "Title". `calendarLocation` and
 * `calendarRemark` are phrased the same way, so the three should keep one style.
 */
export const calendarTitle = message({
  en: 'Add a title',
  'zh-CN': '添加标题',
  'zh-TW': '新增標題',
  ja: 'タイトルを追加',
  fr: 'Ajouter un titre',
  es: 'Añadir un título',
  pt: 'Adicionar um título',
  de: 'Titel hinzufügen',
})

/**
 * The German text ends in "am", which needs a date after it, as in "Beginnt am 3. Mai". The time
 * label is the plain noun "Beginn" instead, so the date and time labels can't stand in for each
 * other, even though they look close in English.
 */
export const calendarStartDate = message({
  en: 'Start date',
  'zh-CN': '开始日期',
  'zh-TW': '開始日期',
  ja: '開始日',
  fr: 'Date de début',
  es: 'Fecha de inicio',
  pt: 'Data de início',
  de: 'Beginnt am',
})

/**
 * Matches the start date label in form, including the German "am", so the two read as a pair.
 */
export const calendarEndDate = message({
  en: 'End date',
  'zh-CN': '结束日期',
  'zh-TW': '結束日期',
  ja: '終了日',
  fr: 'Date de fin',
  es: 'Fecha de fin',
  pt: 'Data de término',
  de: 'Endet am',
})

export const calendarStartTime = message({
  en: 'Start time',
  'zh-CN': '开始时间',
  'zh-TW': '開始時間',
  ja: '開始時刻',
  fr: 'Heure de début',
  es: 'Hora de inicio',
  pt: 'Hora de início',
  de: 'Beginn',
})

export const calendarEndTime = message({
  en: 'End time',
  'zh-CN': '结束时间',
  'zh-TW': '結束時間',
  ja: '終了時刻',
  fr: 'Heure de fin',
  es: 'Hora de fin',
  pt: 'Hora de término',
  de: 'Ende',
})

export const calendarLocation = message({
  en: 'Add a place',
  'zh-CN': '添加地点',
  'zh-TW': '新增地點',
  ja: '場所を追加',
  fr: 'Ajouter un lieu',
  es: 'Añadir un lugar',
  pt: 'Adicionar um local',
  de: 'Ort hinzufügen',
})

export const calendarRemark = message({
  en: 'Add a remark',
  'zh-CN': '添加备注',
  'zh-TW': '新增備註',
  ja: '備考を追加',
  fr: 'Ajouter une remarque',
  es: 'Añadir un comentario',
  pt: 'Adicionar uma observação',
  de: 'Bemerkung hinzufügen',
})

/**
 * The choice for having no reminder at all, as distinct from `calendarReminderAtStart`, which is a
 * reminder with no lead time.
 */
export const calendarNoReminder = message({
  en: 'No reminder',
  'zh-CN': '不提醒',
  'zh-TW': '不提醒',
  ja: 'リマインダーなし',
  fr: 'Aucun rappel',
  es: 'Sin recordatorio',
  pt: 'Sem lembrete',
  de: 'Keine Erinnerung',
})

/**
 * Covers the case of zero lead time in words of its own; sent through `calendarReminderBefore`, it
 * would come out as something like "0 minutes before".
 */
export const calendarReminderAtStart = message({
  en: 'At the start',
  'zh-CN': '开始时',
  'zh-TW': '開始時',
  ja: '開始時',
  fr: 'Au début',
  es: 'Al comenzar',
  pt: 'No início',
  de: 'Zu Beginn',
})

/**
 * `duration` is a finished phrase, unit included and already in the reader's language, because the
 * templates add only the word for "before". In English "10 minutes" becomes "10 minutes before";
 * in Japanese "10分" becomes "10分前". A bare 10 would lose its unit, and an English phrase would
 * show up untranslated inside the other languages.
 */
export const calendarReminderBefore = message<{ duration: string }>({
  en: ({ duration }) => `${duration} before`,
  'zh-CN': ({ duration }) => `提前 ${duration}`,
  'zh-TW': ({ duration }) => `提前 ${duration}`,
  ja: ({ duration }) => `${duration}前`,
  fr: ({ duration }) => `${duration} avant`,
  es: ({ duration }) => `${duration} antes`,
  pt: ({ duration }) => `${duration} antes`,
  de: ({ duration }) => `${duration} vorher`,
})

/**
 * Opens by stating that the save went through, so it is right only after a successful save whose
 * reminder is not ready yet. It asks for nothing, since there is no error to act on.
 */
export const calendarReminderPending = message({
  en: 'Saved. The reminder is still being set up.',
  'zh-CN': '已保存，提醒仍在设置中。',
  'zh-TW': '已儲存，提醒仍在設定中。',
  ja: '保存しました。リマインダーは設定中です。',
  fr: 'Sauvegardé. Le rappel est en cours de configuration.',
  es: 'Guardado. El recordatorio aún se está configurando.',
  pt: 'Salvo. O lembrete ainda está sendo configurado.',
  de: 'Gespeichert. Die Erinnerung wird noch eingerichtet.',
})

/**
 * The export name gives a shade, while the text gives the everyday colour word: sky reads "Blue"
 * and emerald reads "Green". The texts alone have to tell the six colours apart in each language,
 * so a new one needs a word that none of the others uses.
 */
export const calendarColorSky = message({
  en: 'Blue',
  'zh-CN': '蓝色',
  'zh-TW': '藍色',
  ja: 'ブルー',
  fr: 'Bleu',
  es: 'Azul',
  pt: 'Azul',
  de: 'Blau',
})

export const calendarColorEmerald = message({
  en: 'Green',
  'zh-CN': '绿色',
  'zh-TW': '綠色',
  ja: 'グリーン',
  fr: 'Vert',
  es: 'Verde',
  pt: 'Verde',
  de: 'Grün',
})

export const calendarColorOrange = message({
  en: 'Orange',
  'zh-CN': '橙色',
  'zh-TW': '橘色',
  ja: 'オレンジ',
  fr: 'Orange',
  es: 'Naranja',
  pt: 'Laranja',
  de: 'Orange',
})

export const calendarColorRed = message({
  en: 'Red',
  'zh-CN': '红色',
  'zh-TW': '紅色',
  ja: 'レッド',
  fr: 'Rouge',
  es: 'Rojo',
  pt: 'Vermelho',
  de: 'Rot',
})

/**
 * Chinese and Japanese use their ordinary word for purple here, while the European languages say
 * violet. The difference is one of usage; all eight mean the same colour.
 */
export const calendarColorViolet = message({
  en: 'Violet',
  'zh-CN': '紫色',
  'zh-TW': '紫色',
  ja: 'パープル',
  fr: 'Violet',
  es: 'Violeta',
  pt: 'Violeta',
  de: 'Violett',
})

export const calendarColorGray = message({
  en: 'Gray',
  'zh-CN': '灰色',
  'zh-TW': '灰色',
  ja: 'グレー',
  fr: 'Gris',
  es: 'Gris',
  pt: 'Cinza',
  de: 'Grau',
})

export const calendarDiscardTitle = message({
  en: 'Discard the unsaved event?',
  'zh-CN': '放弃未保存的日程？',
  'zh-TW': '要捨棄未儲存的行程嗎？',
  ja: '保存していない予定を破棄しますか？',
  fr: 'Abandonner l’événement non sauvegardé ?',
  es: '¿Descartar el evento sin guardar?',
  pt: 'Descartar o evento não salvo?',
  de: 'Ungespeicherten Termin verwerfen?',
})

export const calendarDiscardTodoTitle = message({
  en: 'Discard the unsaved todo?',
  'zh-CN': '放弃未保存的待办？',
  'zh-TW': '要捨棄未儲存的待辦事項嗎？',
  ja: '保存していないToDoを破棄しますか？',
  fr: 'Abandonner la tâche non sauvegardée ?',
  es: '¿Descartar la tarea sin guardar?',
  pt: 'Descartar a tarefa não salva?',
  de: 'Ungespeichertes To-do verwerfen?',
})

export const calendarDiscardMessage = message({
  en: 'Your changes will be lost.',
  'zh-CN': '所做的修改将会丢失。',
  'zh-TW': '所做的變更將會遺失。',
  ja: '変更内容は失われます。',
  fr: 'Vos modifications seront perdues.',
  es: 'Se perderán los cambios.',
  pt: 'As alterações serão perdidas.',
  de: 'Deine Änderungen gehen verloren.',
})

/**
 * The way out of the discard question that keeps the changes. It says what happens next, where a
 * plain "Cancel" could be taken as cancelling the event.
 */
export const calendarKeepEditing = message({
  en: 'Keep editing',
  'zh-CN': '继续编辑',
  'zh-TW': '繼續編輯',
  ja: '編集を続ける',
  fr: 'Continuer à modifier',
  es: 'Seguir editando',
  pt: 'Continuar editando',
  de: 'Weiter bearbeiten',
})

/**
 * This title and the delete title share the same three choices: this event, this and following
 * events, all events. The choices therefore contain no verb and must make sense after either
 * title.
 */
export const calendarScopeEditTitle = message({
  en: 'Change a repeating event',
  'zh-CN': '修改重复日程',
  'zh-TW': '變更重複行程',
  ja: '繰り返しの予定を変更',
  fr: 'Modifier un événement récurrent',
  es: 'Cambiar un evento que se repite',
  pt: 'Alterar um evento que se repete',
  de: 'Serientermin ändern',
})

export const calendarScopeDeleteTitle = message({
  en: 'Delete a repeating event',
  'zh-CN': '删除重复日程',
  'zh-TW': '刪除重複行程',
  ja: '繰り返しの予定を削除',
  fr: 'Supprimer un événement récurrent',
  es: 'Eliminar un evento que se repite',
  pt: 'Excluir um evento que se repete',
  de: 'Serientermin löschen',
})

/**
 * German puts this in the accusative, "Diesen Termin", because it completes the title's verb, as
 * in "Serientermin ändern" or "Serientermin löschen". Both Chinese texts add the word for "only"
 * to set it apart from the wider choices.
 */
export const calendarScopeSingle = message({
  en: 'This event',
  'zh-CN': '仅此日程',
  'zh-TW': '僅此行程',
  ja: 'この予定',
  fr: 'Cet événement',
  es: 'Este evento',
  pt: 'Este evento',
  de: 'Diesen Termin',
})

/**
 * Includes the chosen event itself as well as the later ones, and each language says so. German
 * drops the noun, which is understood from "Diesen Termin" in the choice before it.
 */
export const calendarScopeFollowing = message({
  en: 'This and following events',
  'zh-CN': '此日程及后续日程',
  'zh-TW': '此行程及之後的行程',
  ja: 'これ以降の予定',
  fr: 'Cet événement et les suivants',
  es: 'Este evento y los siguientes',
  pt: 'Este evento e os seguintes',
  de: 'Diesen und alle folgenden',
})

export const calendarScopeAll = message({
  en: 'All events',
  'zh-CN': '所有日程',
  'zh-TW': '所有行程',
  ja: 'すべての予定',
  fr: 'Tous les événements',
  es: 'Todos los eventos',
  pt: 'Todos os eventos',
  de: 'Alle Termine',
})

/**
 * Warns of a side effect: occurrences that were given a time of their own are moved along with the
 * rest. It is true only for a change that really moves them, so it should not accompany other
 * edits.
 */
export const calendarScopeMoved = message({
  en: 'Events that were moved separately move, too.',
  'zh-CN': '单独移动过的日程也会一起移动。',
  'zh-TW': '單獨移動過的行程也會一起移動。',
  ja: '個別に移動した予定も一緒に移動します。',
  fr: 'Les événements déplacés séparément le seront aussi.',
  es: 'Los eventos que se movieron por separado también se mueven.',
  pt: 'Os eventos movidos separadamente também mudam.',
  de: 'Auch einzeln verschobene Termine werden verschoben.',
})

/**
 * Success notes such as this one, "Event updated" and "Event deleted" are short phrases without a
 * full stop, while the failure texts are whole sentences that end by saying what to do.
 */
export const calendarCreated = message({
  en: 'Event created',
  'zh-CN': '已创建日程',
  'zh-TW': '已建立行程',
  ja: '予定を作成しました',
  fr: 'Événement créé',
  es: 'Evento creado',
  pt: 'Evento criado',
  de: 'Termin erstellt',
})

export const calendarUpdated = message({
  en: 'Event updated',
  'zh-CN': '已更新日程',
  'zh-TW': '已更新行程',
  ja: '予定を更新しました',
  fr: 'Événement mis à jour',
  es: 'Evento actualizado',
  pt: 'Evento atualizado',
  de: 'Termin aktualisiert',
})

/**
 * `range` arrives as finished text, already formatted for the reader's language. With
 * "09:00–10:30" English gives "Time changed to 09:00–10:30" and German "Neue Zeit: 09:00–10:30".
 * French, Spanish, Portuguese and German set it after a colon, so it needs no grammatical ending.
 */
export const calendarResized = message<{ range: string }>({
  en: ({ range }) => `Time changed to ${range}`,
  'zh-CN': ({ range }) => `时间已改为 ${range}`,
  'zh-TW': ({ range }) => `時間已改為 ${range}`,
  ja: ({ range }) => `時間を${range}に変更しました`,
  fr: ({ range }) => `Nouvel horaire : ${range}`,
  es: ({ range }) => `Nuevo horario: ${range}`,
  pt: ({ range }) => `Novo horário: ${range}`,
  de: ({ range }) => `Neue Zeit: ${range}`,
})

export const calendarDeleted = message({
  en: 'Event deleted',
  'zh-CN': '已删除日程',
  'zh-TW': '已刪除行程',
  ja: '予定を削除しました',
  fr: 'Événement supprimé',
  es: 'Evento eliminado',
  pt: 'Evento excluído',
  de: 'Termin gelöscht',
})

/**
 * Tells the user to try again, so it suits a failure that a repeat may cure. `calendarConflict`
 * and `calendarEventGone` cover the cases where repeating at once would not help.
 */
export const calendarSaveFailed = message({
  en: 'The event was not saved. Try again.',
  'zh-CN': '没能保存日程，请重试。',
  'zh-TW': '無法儲存行程，請再試一次。',
  ja: '予定を保存できませんでした。もう一度お試しください。',
  fr: 'L’événement n’a pas été sauvegardé. Réessayez.',
  es: 'No se guardó el evento. Inténtalo de nuevo.',
  pt: 'O evento não foi salvo. Tente de novo.',
  de: 'Der Termin wurde nicht gespeichert. Versuche es erneut.',
})

/** Before the titles of what is not saved. */
export const calendarNotSaved = message({
  en: 'Not saved yet:',
  'zh-CN': '尚未保存：',
  'zh-TW': '尚未儲存：',
  ja: '未保存：',
  fr: 'Reste à sauvegarder :',
  es: 'Falta guardar:',
  pt: 'Falta salvar:',
  de: 'Noch nicht gespeichert:',
})

/** The same, when all of it is sent again without the user. */
export const calendarNotSavedRetrying = message({
  en: 'Not saved yet, trying again:',
  'zh-CN': '尚未保存，正在重试：',
  'zh-TW': '尚未儲存，正在重試：',
  ja: '未保存（再試行中）：',
  fr: 'Reste à sauvegarder, nouvel essai en cours :',
  es: 'Falta guardar, se sigue intentando:',
  pt: 'Falta salvar, tentando de novo:',
  de: 'Noch nicht gespeichert, wird weiter versucht:',
})

export const calendarDeleteFailed = message({
  en: 'The event was not deleted. Try again.',
  'zh-CN': '没能删除日程，请重试。',
  'zh-TW': '無法刪除行程，請再試一次。',
  ja: '予定を削除できませんでした。もう一度お試しください。',
  fr: 'L’événement n’a pas été supprimé. Réessayez.',
  es: 'No se eliminó el evento. Inténtalo de nuevo.',
  pt: 'O evento não foi excluído. Tente de novo.',
  de: 'Der Termin wurde nicht gelöscht. Versuche es erneut.',
})

/**
 * Asks the user to look at the event before trying again, because it now differs from what they
 * were editing. Plain "Try again" could lead them to overwrite the other change unseen.
 */
export const calendarConflict = message({
  en: 'This event was changed elsewhere. Check it and try again.',
  'zh-CN': '此日程已在别处修改，请确认后重试。',
  'zh-TW': '此行程已在別處變更，請確認後重試。',
  ja: 'この予定は別の場所で変更されています。確認してからやり直してください。',
  fr: 'Cet événement a été modifié ailleurs. Vérifiez-le et réessayez.',
  es: 'Este evento se cambió en otro lugar. Revísalo y inténtalo de nuevo.',
  pt: 'Este evento foi alterado em outro lugar. Confira e tente de novo.',
  de: 'Dieser Termin wurde woanders geändert. Prüfe ihn und versuche es erneut.',
})

/**
 * Offers no retry, unlike the failure texts above, since there is no event left to act on.
 */
export const calendarEventGone = message({
  en: 'This event no longer exists.',
  'zh-CN': '此日程已不存在。',
  'zh-TW': '此行程已不存在。',
  ja: 'この予定はすでに存在しません。',
  fr: 'Cet événement n’existe plus.',
  es: 'Este evento ya no existe.',
  pt: 'Este evento não existe mais.',
  de: 'Diesen Termin gibt es nicht mehr.',
})

/**
 * `provider` is put in exactly as given, so pass a name fit for display and not an internal
 * identifier. The Chinese templates put spaces round it, which suits a name in Latin letters;
 * Japanese sets it without spaces.
 */
export const calendarSyncPending = message<{ provider: string }>({
  en: ({ provider }) => `Syncing with ${provider}…`,
  'zh-CN': ({ provider }) => `正在与 ${provider} 同步…`,
  'zh-TW': ({ provider }) => `正在與 ${provider} 同步…`,
  ja: ({ provider }) => `${provider}と同期中…`,
  fr: ({ provider }) => `Synchronisation avec ${provider}…`,
  es: ({ provider }) => `Sincronizando con ${provider}…`,
  // Portuguese puts the masculine article before the name here and in the three provider texts
  // that follow, the last one contracted to "no". A provider whose name takes a feminine article
  // would need different wording.
  pt: ({ provider }) => `Sincronizando com o ${provider}…`,
  de: ({ provider }) => `Wird mit ${provider} synchronisiert…`,
})

/**
 * Says that editing is blocked for now and how to unblock it. `calendarReadOnly` is for an event
 * where reconnecting changes nothing.
 */
export const calendarNeedsReconnect = message<{ provider: string }>({
  en: ({ provider }) => `Reconnect ${provider} to edit this event.`,
  'zh-CN': ({ provider }) => `重新连接 ${provider} 后才能编辑此日程。`,
  'zh-TW': ({ provider }) => `重新連線到 ${provider} 後才能編輯此行程。`,
  ja: ({ provider }) => `この予定を編集するには${provider}に再接続してください。`,
  fr: ({ provider }) => `Reconnectez ${provider} pour modifier cet événement.`,
  es: ({ provider }) => `Vuelve a conectar ${provider} para editar este evento.`,
  pt: ({ provider }) => `Reconecte o ${provider} para editar este evento.`,
  de: ({ provider }) => `Verbinde ${provider} erneut, um diesen Termin zu bearbeiten.`,
})

/**
 * Speaks of syncing only and does not say that the event was not saved, so it must not replace
 * `calendarSaveFailed`.
 */
export const calendarSyncFailed = message<{ provider: string }>({
  en: ({ provider }) => `This event did not sync with ${provider}.`,
  'zh-CN': ({ provider }) => `此日程未能同步到 ${provider}。`,
  'zh-TW': ({ provider }) => `此行程未能同步到 ${provider}。`,
  ja: ({ provider }) => `この予定を${provider}と同期できませんでした。`,
  fr: ({ provider }) => `Cet événement n’a pas été synchronisé avec ${provider}.`,
  es: ({ provider }) => `Este evento no se sincronizó con ${provider}.`,
  pt: ({ provider }) => `Este evento não foi sincronizado com o ${provider}.`,
  de: ({ provider }) => `Dieser Termin wurde nicht mit ${provider} synchronisiert.`,
})

/**
 * Gives the provider as the place where the event is read-only, so the user knows that the limit
 * does not come from a setting in the calendar itself.
 */
export const calendarReadOnly = message<{ provider: string }>({
  en: ({ provider }) => `This event is read-only in ${provider}.`,
  'zh-CN': ({ provider }) => `此日程在 ${provider} 中为只读。`,
  'zh-TW': ({ provider }) => `此行程在 ${provider} 中為唯讀。`,
  ja: ({ provider }) => `この予定は${provider}では読み取り専用です。`,
  fr: ({ provider }) => `Cet événement est en lecture seule dans ${provider}.`,
  es: ({ provider }) => `Este evento es de solo lectura en ${provider}.`,
  pt: ({ provider }) => `Este evento é somente leitura no ${provider}.`,
  de: ({ provider }) => `Dieser Termin ist in ${provider} schreibgeschützt.`,
})

/**
 * The map name is translated here, as in French "Plans" and German "Karten", whereas the two named
 * services below keep their own names.
 */
export const calendarOpenMap = message({
  en: 'Open in Maps',
  'zh-CN': '在地图中打开',
  'zh-TW': '在地圖中開啟',
  ja: 'マップで開く',
  fr: 'Ouvrir dans Plans',
  es: 'Abrir en Mapas',
  pt: 'Abrir no Mapas',
  de: 'In Karten öffnen',
})

/**
 * Both Chinese texts use the service's Chinese name, and the other six use "Amap".
 */
export const calendarOpenAmap = message({
  en: 'Open in Amap',
  'zh-CN': '在高德地图中打开',
  'zh-TW': '在高德地圖中開啟',
  ja: 'Amapで開く',
  fr: 'Ouvrir dans Amap',
  es: 'Abrir en Amap',
  pt: 'Abrir no Amap',
  de: 'In Amap öffnen',
})

export const calendarOpenGoogleMaps = message({
  en: 'Open in Google Maps',
  'zh-CN': '在 Google 地图中打开',
  'zh-TW': '在 Google 地圖中開啟',
  ja: 'Googleマップで開く',
  fr: 'Ouvrir dans Google Maps',
  es: 'Abrir en Google Maps',
  pt: 'Abrir no Google Maps',
  de: 'In Google Maps öffnen',
})

/**
 * Names no map app, so it stays correct whichever one ends up opening; the three texts above each
 * promise a particular one.
 */
export const calendarShowOnMap = message({
  en: 'Show on map',
  'zh-CN': '在地图上查看',
  'zh-TW': '在地圖上查看',
  ja: '地図で見る',
  fr: 'Voir sur la carte',
  es: 'Ver en el mapa',
  pt: 'Ver no mapa',
  de: 'Auf der Karte zeigen',
})

export const calendarCopyPlace = message({
  en: 'Copy place',
  'zh-CN': '复制地点',
  'zh-TW': '複製地點',
  ja: '場所をコピー',
  fr: 'Copier le lieu',
  es: 'Copiar lugar',
  pt: 'Copiar local',
  de: 'Ort kopieren',
})
