/*
 * Holds the wording of the scheduled-task screens in eight languages, one constant for each piece
 * of text. Every call hands message a table keyed by the same eight locale codes. Fixed text is a
 * plain string, while text with a value in it is a function from a typed parameter object to a
 * string. Nothing here formats dates, times or zones: callers pass those in as finished strings.
 * The constants share no state, but several are worded to be read together, such as a title with
 * its hint, or a cycle that is placed inside a longer sentence.
 */
import { REMINDER_EXAMPLES } from '#shared/backend-api/chat-phrases'
import { message, plural } from './message'

export { commonPause as schedulePause, commonResume as scheduleResume } from './common-words'

/**
 * The form of address set here holds for the rest of the texts: French uses the formal "vous",
 * while Spanish and German speak to the reader informally. A new sentence has to keep to this, or
 * the tone shifts from one line to the next.
 */
export const scheduleIntro = message({
  en: 'Tasks the AI runs for you at set times.',
  'zh-CN': 'AI 会在设定的时间替你执行这些任务。',
  'zh-TW': 'AI 會在設定的時間替你執行這些任務。',
  ja: 'AIが決まった時刻に実行するタスクです。',
  fr: 'Des tâches que l’IA exécute pour vous à heure fixe.',
  es: 'Tareas que la IA hace por ti a horas fijas.',
  pt: 'Tarefas que a IA executa para você em horários definidos.',
  de: 'Aufgaben, die die KI zu festen Zeiten für dich erledigt.',
})

export const scheduleSearch = message({
  en: 'Search tasks',
  'zh-CN': '搜索任务',
  'zh-TW': '搜尋任務',
  ja: 'タスクを検索',
  fr: 'Rechercher une tâche',
  es: 'Buscar tareas',
  pt: 'Buscar tarefas',
  de: 'Aufgaben suchen',
})

/**
 * The Chinese entries say "filter tasks" while the others say "show tasks", so the text names the
 * choice between states and is not a command that reveals something hidden.
 */
export const scheduleFilter = message({
  en: 'Show tasks',
  'zh-CN': '筛选任务',
  'zh-TW': '篩選任務',
  ja: 'タスクの表示',
  fr: 'Afficher les tâches',
  es: 'Mostrar tareas',
  pt: 'Mostrar tarefas',
  de: 'Aufgaben anzeigen',
})

/**
 * French, Spanish and Portuguese use the feminine plural here because the word for task is
 * feminine. That ties the entry to tasks: beside a masculine noun, "Toutes" or "Todas" would be
 * wrong.
 */
export const scheduleAll = message({
  en: 'All',
  'zh-CN': '全部',
  'zh-TW': '全部',
  ja: 'すべて',
  fr: 'Toutes',
  es: 'Todas',
  pt: 'Todas',
  de: 'Alle',
})

/**
 * The state of one single task, hence the feminine singular in French, Spanish and Portuguese
 * ("Active", "Activa", "Ativa"). The filter over many tasks needs scheduleFilterActive. English
 * and German read the same in both, so a mix-up shows only in the other languages.
 */
export const scheduleActive = message({
  en: 'Active',
  'zh-CN': '已启用',
  'zh-TW': '已啟用',
  ja: '有効',
  fr: 'Active',
  es: 'Activa',
  pt: 'Ativa',
  de: 'Aktiv',
})

/**
 * Only Portuguese separates this from scheduleFilterPaused, with "Pausada" for one task and
 * "Pausadas" for many. The French and Spanish phrases do not change with number.
 */
export const schedulePaused = message({
  en: 'Paused',
  'zh-CN': '已暂停',
  'zh-TW': '已暫停',
  ja: '一時停止中',
  fr: 'En pause',
  es: 'En pausa',
  pt: 'Pausada',
  de: 'Pausiert',
})

/**
 * Singular like the other two states. Finished is a state of its own beside paused, with its own
 * filter name and its own empty-list text below.
 */
export const scheduleFinished = message({
  en: 'Finished',
  'zh-CN': '已结束',
  'zh-TW': '已結束',
  ja: '終了',
  fr: 'Terminée',
  es: 'Terminada',
  pt: 'Concluída',
  de: 'Beendet',
})

/** The names of states in the plural, for the filters. */
export const scheduleFilterActive = message({
  en: 'Active',
  'zh-CN': '已启用',
  'zh-TW': '已啟用',
  ja: '有効',
  fr: 'Actives',
  es: 'Activas',
  pt: 'Ativas',
  de: 'Aktiv',
})

/**
 * Looks like a duplicate of schedulePaused, but the Portuguese entry is plural. Merging the two
 * would break the agreement there.
 */
export const scheduleFilterPaused = message({
  en: 'Paused',
  'zh-CN': '已暂停',
  'zh-TW': '已暫停',
  ja: '一時停止中',
  fr: 'En pause',
  es: 'En pausa',
  pt: 'Pausadas',
  de: 'Pausiert',
})

/**
 * The plural partner of scheduleFinished: "Terminée" becomes "Terminées", "Terminada" becomes
 * "Terminadas" and "Concluída" becomes "Concluídas".
 */
export const scheduleFilterFinished = message({
  en: 'Finished',
  'zh-CN': '已结束',
  'zh-TW': '已結束',
  ja: '終了',
  fr: 'Terminées',
  es: 'Terminadas',
  pt: 'Concluídas',
  de: 'Beendet',
})

/**
 * Claims that there are no tasks whatsoever, so it is true only when neither a search nor a state
 * filter is hiding some. The narrower cases have their own texts: scheduleNoMatch and the three
 * that name a state.
 */
export const scheduleNone = message({
  en: 'No scheduled tasks',
  'zh-CN': '还没有定时任务',
  'zh-TW': '還沒有排程任務',
  ja: '予約タスクはありません',
  fr: 'Aucune tâche planifiée',
  es: 'No hay tareas programadas',
  pt: 'Nenhuma tarefa agendada',
  de: 'Keine geplanten Aufgaben',
})

export const scheduleNoneHint = message({
  en: `Ask for one: “${REMINDER_EXAMPLES.en}.”`,
  'zh-CN': `说一句就行，比如「${REMINDER_EXAMPLES['zh-CN']}」。`,
  'zh-TW': `說一句就行，例如「${REMINDER_EXAMPLES['zh-TW']}」。`,
  ja: `頼んでみましょう。例：「${REMINDER_EXAMPLES.ja}」`,
  fr: `Demandez-en une\u00a0: «\u00a0${REMINDER_EXAMPLES.fr}.\u00a0»`,
  es: `Pide una: “${REMINDER_EXAMPLES.es}”.`,
  pt: `Peça uma: “${REMINDER_EXAMPLES.pt}”.`,
  de: `Sag zum Beispiel: „${REMINDER_EXAMPLES.de}.“`,
})

/**
 * Speaks of matching, which fits a search that found nothing. It does not say that the list itself
 * is empty, as scheduleNone does.
 */
export const scheduleNoMatch = message({
  en: 'No matching tasks',
  'zh-CN': '没有匹配的任务',
  'zh-TW': '沒有符合的任務',
  ja: '一致するタスクはありません',
  fr: 'Aucune tâche ne correspond',
  es: 'Ninguna tarea coincide',
  pt: 'Nenhuma tarefa corresponde',
  de: 'Keine passenden Aufgaben',
})

/**
 * This and the next two texts name the state that came up empty, so a reader who picked a filter
 * can tell that tasks in other states may still exist.
 */
export const scheduleNoneActive = message({
  en: 'No active tasks',
  'zh-CN': '没有已启用的任务',
  'zh-TW': '沒有已啟用的任務',
  ja: '有効なタスクはありません',
  fr: 'Aucune tâche active',
  es: 'No hay tareas activas',
  pt: 'Nenhuma tarefa ativa',
  de: 'Keine aktiven Aufgaben',
})

export const scheduleNonePaused = message({
  en: 'No paused tasks',
  'zh-CN': '没有暂停的任务',
  'zh-TW': '沒有暫停的任務',
  ja: '一時停止中のタスクはありません',
  fr: 'Aucune tâche en pause',
  es: 'No hay tareas en pausa',
  pt: 'Nenhuma tarefa pausada',
  de: 'Keine pausierten Aufgaben',
})

export const scheduleNoneFinished = message({
  en: 'No finished tasks',
  'zh-CN': '没有已结束的任务',
  'zh-TW': '沒有已結束的任務',
  ja: '終了したタスクはありません',
  fr: 'Aucune tâche terminée',
  es: 'No hay tareas terminadas',
  pt: 'Nenhuma tarefa concluída',
  de: 'Keine beendeten Aufgaben',
})

/**
 * Has no closing full stop because it stands as a title. The full sentences are in
 * scheduleLoadFailedHint.
 */
export const scheduleLoadFailed = message({
  en: 'The tasks did not load',
  'zh-CN': '无法加载任务',
  'zh-TW': '無法載入任務',
  ja: 'タスクを読み込めませんでした',
  fr: 'Les tâches ne se sont pas chargées',
  es: 'No se pudieron cargar las tareas',
  pt: 'As tarefas não carregaram',
  de: 'Die Aufgaben wurden nicht geladen',
})

/**
 * Begins with a pronoun for the tasks named in scheduleLoadFailed, feminine in French ("Elles")
 * and Portuguese ("Elas"). Shown without that title, the sentence has nothing to refer to. It also
 * tells the reader that a failed load does not stop the runs.
 */
export const scheduleLoadFailedHint = message({
  en: 'They still run as planned. Check the network.',
  'zh-CN': '任务仍会按时运行，请检查网络。',
  'zh-TW': '任務仍會按時執行，請檢查網路。',
  ja: 'タスクは予定どおり実行されます。ネットワークを確認してください。',
  fr: 'Elles s’exécutent toujours comme prévu. Vérifiez le réseau.',
  es: 'Se siguen ejecutando según lo previsto. Revisa la red.',
  pt: 'Elas continuam sendo executadas como previsto. Verifique a rede.',
  de: 'Sie laufen weiter wie geplant. Prüfe das Netzwerk.',
})

/**
 * The title goes in unchanged between the quotation marks of each language, so “Water plants”
 * gives: Actions for “Water plants”. An empty title would leave an empty pair of quotes.
 */
export const scheduleActions = message<{ title: string }>({
  en: ({ title }) => `Actions for “${title}”`,
  'zh-CN': ({ title }) => `「${title}」的操作`,
  'zh-TW': ({ title }) => `「${title}」的操作`,
  ja: ({ title }) => `「${title}」の操作`,
  fr: ({ title }) => `Actions pour « ${title} »`,
  es: ({ title }) => `Acciones de “${title}”`,
  pt: ({ title }) => `Ações de “${title}”`,
  de: ({ title }) => `Aktionen für „${title}“`,
})

export const scheduleOpenChat = message({
  en: 'Open chat',
  'zh-CN': '打开对话',
  'zh-TW': '開啟對話',
  ja: 'チャットを開く',
  fr: 'Ouvrir la discussion',
  es: 'Abrir chat',
  pt: 'Abrir conversa',
  de: 'Chat öffnen',
})

/**
 * Explains why there is nothing for scheduleOpenChat to open. The "yet" matters, since it says
 * that a chat can still come.
 */
export const scheduleNoChat = message({
  en: 'This task has no chat yet',
  'zh-CN': '这个任务还没有对话',
  'zh-TW': '這個任務還沒有對話',
  ja: 'このタスクにはまだチャットがありません',
  fr: 'Cette tâche n’a pas encore de discussion',
  es: 'Esta tarea todavía no tiene chat',
  pt: 'Esta tarefa ainda não tem conversa',
  de: 'Diese Aufgabe hat noch keinen Chat',
})

export const scheduleDelete = message({
  en: 'Delete task',
  'zh-CN': '删除任务',
  'zh-TW': '刪除任務',
  ja: 'タスクを削除',
  fr: 'Supprimer la tâche',
  es: 'Eliminar tarea',
  pt: 'Excluir tarefa',
  de: 'Aufgabe löschen',
})

/**
 * The question that scheduleDeleteDescription goes on to explain. It says only "this task", and
 * the description below names the task.
 */
export const scheduleDeleteTitle = message({
  en: 'Delete this task?',
  'zh-CN': '要删除这个任务吗？',
  'zh-TW': '要刪除這個任務嗎？',
  ja: 'このタスクを削除しますか？',
  fr: 'Supprimer cette tâche ?',
  es: '¿Eliminar esta tarea?',
  pt: 'Excluir esta tarefa?',
  de: 'Diese Aufgabe löschen?',
})

/**
 * States both effects of deleting: the task stops running and its chat stays. scheduleGoneHint
 * repeats the promise about the chat, so if deletion ever removed chats as well, both texts would
 * have to change.
 */
export const scheduleDeleteDescription = message<{ title: string }>({
  en: ({ title }) => `“${title}” will not run again. Its chat is kept.`,
  'zh-CN': ({ title }) => `「${title}」不会再运行，它的对话会保留。`,
  'zh-TW': ({ title }) => `「${title}」不會再執行，它的對話會保留。`,
  ja: ({ title }) => `「${title}」は今後実行されません。チャットは残ります。`,
  fr: ({ title }) => `« ${title} » ne s’exécutera plus. Sa discussion est conservée.`,
  es: ({ title }) => `“${title}” no volverá a ejecutarse. Su chat se conserva.`,
  pt: ({ title }) => `“${title}” não será mais executada. A conversa dela é mantida.`,
  de: ({ title }) => `„${title}“ wird nicht mehr ausgeführt. Der Chat bleibt erhalten.`,
})

export const scheduleTitleLabel = message({
  en: 'Task title',
  'zh-CN': '任务标题',
  'zh-TW': '任務標題',
  ja: 'タスクのタイトル',
  fr: 'Titre de la tâche',
  es: 'Título de la tarea',
  pt: 'Título da tarefa',
  de: 'Titel der Aufgabe',
})

/**
 * For a task that was there before and is now missing, which differs from scheduleNone, where
 * there is nothing to list.
 */
export const scheduleGone = message({
  en: 'This task no longer exists',
  'zh-CN': '这个任务已不存在',
  'zh-TW': '這個任務已不存在',
  ja: 'このタスクはもうありません',
  fr: 'Cette tâche n’existe plus',
  es: 'Esta tarea ya no existe',
  pt: 'Esta tarefa não existe mais',
  de: 'Diese Aufgabe gibt es nicht mehr',
})

/**
 * Refers back to the task in scheduleGone by a feminine pronoun in French, Portuguese and German
 * ("Elle", "Ela", "Sie"), so the two belong together in that order.
 */
export const scheduleGoneHint = message({
  en: 'It was deleted. Its chat is kept.',
  'zh-CN': '任务已删除，它的对话还在。',
  'zh-TW': '任務已刪除，它的對話還在。',
  ja: '削除されました。チャットは残っています。',
  fr: 'Elle a été supprimée. Sa discussion est conservée.',
  es: 'Se eliminó. Su chat se conserva.',
  pt: 'Ela foi excluída. A conversa foi mantida.',
  de: 'Sie wurde gelöscht. Ihr Chat ist noch da.',
})

export const scheduleInstruction = message({
  en: 'Instruction',
  'zh-CN': '指令',
  'zh-TW': '指令',
  ja: '指示',
  fr: 'Instruction',
  es: 'Instrucción',
  pt: 'Instrução',
  de: 'Anweisung',
})

/**
 * A noun in every language, as in "the schedule". The English word could also be read as a verb,
 * so a new translation should follow the German "Zeitplan" and not a command.
 */
export const scheduleHeading = message({
  en: 'Schedule',
  'zh-CN': '时间安排',
  'zh-TW': '時間安排',
  ja: 'スケジュール',
  fr: 'Planification',
  es: 'Programación',
  pt: 'Agendamento',
  de: 'Zeitplan',
})

export const scheduleResults = message({
  en: 'Results',
  'zh-CN': '结果',
  'zh-TW': '結果',
  ja: '結果',
  fr: 'Résultats',
  es: 'Resultados',
  pt: 'Resultados',
  de: 'Ergebnisse',
})

export const scheduleRepeat = message({
  en: 'Repeat',
  'zh-CN': '重复',
  'zh-TW': '重複',
  ja: '繰り返し',
  fr: 'Répétition',
  es: 'Repetición',
  pt: 'Repetição',
  de: 'Wiederholung',
})

/**
 * The time of day as a whole. French and Spanish use the same word here as for scheduleHour, but
 * German has "Uhrzeit" against "Stunde" and Japanese has 時刻 against 時, so the two constants cannot
 * be merged.
 */
export const scheduleTime = message({
  en: 'Time',
  'zh-CN': '时间',
  'zh-TW': '時間',
  ja: '時刻',
  fr: 'Heure',
  es: 'Hora',
  pt: 'Horário',
  de: 'Uhrzeit',
})

/**
 * Only the hour part of a time, next to scheduleMinute. In Chinese and Japanese it is the single
 * character that also serves as the unit after a number.
 */
export const scheduleHour = message({
  en: 'Hour',
  'zh-CN': '时',
  'zh-TW': '時',
  ja: '時',
  fr: 'Heure',
  es: 'Hora',
  pt: 'Hora',
  de: 'Stunde',
})

export const scheduleMinute = message({
  en: 'Minute',
  'zh-CN': '分',
  'zh-TW': '分',
  ja: '分',
  fr: 'Minute',
  es: 'Minuto',
  pt: 'Minuto',
  de: 'Minute',
})

/**
 * Speaks of the other tasks, so it is true only when part of the list is already there. When
 * nothing arrived, scheduleLoadFailed is the fitting text.
 */
export const scheduleMoreFailed = message({
  en: 'The other tasks could not be loaded.',
  'zh-CN': '无法加载其余任务。',
  'zh-TW': '無法載入其餘任務。',
  ja: '残りのタスクを読み込めませんでした。',
  fr: 'Les autres tâches n’ont pas pu être chargées.',
  es: 'No se pudieron cargar las demás tareas.',
  pt: 'Não foi possível carregar as outras tarefas.',
  de: 'Die übrigen Aufgaben konnten nicht geladen werden.',
})

/**
 * The zone is shown exactly as passed, so the caller decides whether the reader sees an identifier
 * or a friendly name. For example, "Europe/Paris" gives "Time zone: Europe/Paris".
 */
export const scheduleZone = message<{ zone: string }>({
  en: ({ zone }) => `Time zone: ${zone}`,
  'zh-CN': ({ zone }) => `时区：${zone}`,
  'zh-TW': ({ zone }) => `時區：${zone}`,
  ja: ({ zone }) => `タイムゾーン：${zone}`,
  fr: ({ zone }) => `Fuseau horaire : ${zone}`,
  es: ({ zone }) => `Zona horaria: ${zone}`,
  pt: ({ zone }) => `Fuso horário: ${zone}`,
  de: ({ zone }) => `Zeitzone: ${zone}`,
})

export const scheduleNoEnd = message({
  en: 'No end date',
  'zh-CN': '不设结束日期',
  'zh-TW': '不設結束日期',
  ja: '終了日なし',
  fr: 'Sans date de fin',
  es: 'Sin fecha de fin',
  pt: 'Sem data de término',
  de: 'Kein Enddatum',
})

export const scheduleSendTo = message({
  en: 'Send to',
  'zh-CN': '发送到',
  'zh-TW': '傳送到',
  ja: '送信先',
  fr: 'Envoyer à',
  es: 'Enviar a',
  pt: 'Enviar para',
  de: 'Senden an',
})

/**
 * Points the reader to the settings with the same word that settingsTitle uses in each language,
 * such as "Réglages", "Ajustes" or "Einstellungen". Renaming that title means changing this
 * sentence too.
 */
export const scheduleNoChannel = message({
  en: 'No chat app is connected. You can connect one in the settings.',
  'zh-CN': '还没有连接聊天应用，可以在设置里连接。',
  'zh-TW': '還沒有連線到聊天 App，可以在設定裡連線。',
  ja: 'チャットアプリが接続されていません。設定で接続できます。',
  fr: 'Aucune messagerie n’est connectée. Vous pouvez en connecter une dans les réglages.',
  es: 'No hay ninguna app de mensajería conectada. Puedes conectar una en los ajustes.',
  pt: 'Nenhum app de mensagens está conectado. Você pode conectar um nos Ajustes.',
  de: 'Keine Chat-App ist verbunden. Du kannst in den Einstellungen eine verbinden.',
})

/**
 * Expects a finished, localized date text. An empty string would leave a bare colon at the end,
 * which is why a task without a coming run has scheduleNoNextRun.
 */
export const scheduleNext = message<{ when: string }>({
  en: ({ when }) => `Next run: ${when}`,
  'zh-CN': ({ when }) => `下次运行：${when}`,
  'zh-TW': ({ when }) => `下次執行：${when}`,
  ja: ({ when }) => `次回：${when}`,
  fr: ({ when }) => `Prochaine exécution : ${when}`,
  es: ({ when }) => `Próxima ejecución: ${when}`,
  pt: ({ when }) => `Próxima execução: ${when}`,
  de: ({ when }) => `Nächste Ausführung: ${when}`,
})

export const scheduleNoNextRun = message({
  en: 'No further runs',
  'zh-CN': '不会再运行',
  'zh-TW': '不會再執行',
  ja: '次回はありません',
  fr: 'Plus aucune exécution prévue',
  es: 'No hay más ejecuciones',
  pt: 'Nenhuma outra execução',
  de: 'Keine weiteren Ausführungen',
})

/**
 * The bare name of the choice, beside hourly, daily, weekly and monthly. Once a date is known,
 * scheduleOnceOn gives the fuller text.
 */
export const scheduleOnce = message({
  en: 'Once',
  'zh-CN': '一次',
  'zh-TW': '一次',
  ja: '1回',
  fr: 'Une fois',
  es: 'Una vez',
  pt: 'Uma vez',
  de: 'Einmal',
})

/**
 * Takes the day already formatted for the locale: "May 3" gives "Once, May 3". Chinese and
 * Japanese join the parts with their own comma forms.
 */
export const scheduleOnceOn = message<{ day: string }>({
  en: ({ day }) => `Once, ${day}`,
  'zh-CN': ({ day }) => `一次，${day}`,
  'zh-TW': ({ day }) => `一次，${day}`,
  ja: ({ day }) => `1回、${day}`,
  fr: ({ day }) => `Une fois, ${day}`,
  es: ({ day }) => `Una vez, ${day}`,
  pt: ({ day }) => `Uma vez, ${day}`,
  de: ({ day }) => `Einmal, ${day}`,
})

/**
 * This and the next three name a kind of repetition without any number or day. scheduleEveryHours
 * and scheduleEveryWeekday say the same with the details filled in.
 */
export const scheduleHourly = message({
  en: 'Hourly',
  'zh-CN': '每小时',
  'zh-TW': '每小時',
  ja: '毎時',
  fr: 'Chaque heure',
  es: 'Cada hora',
  pt: 'A cada hora',
  de: 'Stündlich',
})

export const scheduleDaily = message({
  en: 'Daily',
  'zh-CN': '每天',
  'zh-TW': '每天',
  ja: '毎日',
  fr: 'Chaque jour',
  es: 'Cada día',
  pt: 'Todo dia',
  de: 'Täglich',
})

export const scheduleWeekly = message({
  en: 'Weekly',
  'zh-CN': '每周',
  'zh-TW': '每週',
  ja: '毎週',
  fr: 'Chaque semaine',
  es: 'Cada semana',
  pt: 'Toda semana',
  de: 'Wöchentlich',
})

export const scheduleMonthly = message({
  en: 'Monthly',
  'zh-CN': '每月',
  'zh-TW': '每月',
  ja: '毎月',
  fr: 'Chaque mois',
  es: 'Cada mes',
  pt: 'Todo mês',
  de: 'Monatlich',
})

/**
 * Returns only the unit word, never the number, so it can stand beside a number shown separately.
 * With n = 1 English gives "hour", with n = 6 "hours". n serves only to choose the form, so
 * Chinese and Japanese, where the word does not change, ignore it.
 */
export const scheduleUnitHours = message<{ n: number }>({
  en: ({ n }) => plural('en', n, { one: `hour`, other: `hours` }),
  'zh-CN': () => '小时',
  'zh-TW': () => '小時',
  ja: () => '時間',
  fr: ({ n }) => plural('fr', n, { one: `heure`, other: `heures` }),
  es: ({ n }) => plural('es', n, { one: `hora`, other: `horas` }),
  pt: ({ n }) => plural('pt', n, { one: `hora`, other: `horas` }),
  de: ({ n }) => plural('de', n, { one: `Stunde`, other: `Stunden` }),
})

/**
 * The singular form drops the number: n = 1 gives "Every hour" and n = 6 gives "Every 6 hours".
 * The locale code passed to plural has to match the key of its line, because that code names the
 * language whose forms are being chosen. Chinese and Japanese have one form and keep the number
 * even for 1.
 */
export const scheduleEveryHours = message<{ n: number }>({
  en: ({ n }) => plural('en', n, { one: `Every hour`, other: `Every ${n} hours` }),
  'zh-CN': ({ n }) => `每 ${n} 小时`,
  'zh-TW': ({ n }) => `每 ${n} 小時`,
  ja: ({ n }) => `${n}時間ごと`,
  fr: ({ n }) => plural('fr', n, { one: `Toutes les heures`, other: `Toutes les ${n} heures` }),
  es: ({ n }) => plural('es', n, { one: `Cada hora`, other: `Cada ${n} horas` }),
  pt: ({ n }) => plural('pt', n, { one: `A cada hora`, other: `A cada ${n} horas` }),
  // German changes the first word as well as the noun, "Jede Stunde" against "Alle 6 Stunden".
  // That is why whole phrases are passed to plural and not just the unit from scheduleUnitHours.
  de: ({ n }) => plural('de', n, { one: `Jede Stunde`, other: `Alle ${n} Stunden` }),
})

/**
 * What days must contain differs by language. Chinese adds only 每, so the text has to bring its
 * own word for week: 周一 gives 每周一. Japanese already adds 毎週, so 月曜日 gives 毎週月曜日.
 */
export const scheduleEveryWeekday = message<{ days: string }>({
  en: ({ days }) => `Every ${days}`,
  'zh-CN': ({ days }) => `每${days}`,
  'zh-TW': ({ days }) => `每${days}`,
  ja: ({ days }) => `毎週${days}`,
  fr: ({ days }) => `Chaque ${days}`,
  es: ({ days }) => `Cada ${days}`,
  // The colon avoids an article or "every" before the day, which would have to agree in gender:
  // "segunda-feira" is feminine and "sábado" is masculine.
  pt: ({ days }) => `Toda semana: ${days}`,
  // "Jeden" is the masculine form, which fits because the German names of the weekdays are all
  // masculine.
  de: ({ days }) => `Jeden ${days}`,
})

/**
 * Joins a finished cycle text and a finished time. With the English of scheduleDaily and "9:00" it
 * gives "Daily at 9:00". The cycle comes first in every language, so it keeps its capital letter.
 */
export const scheduleAt = message<{ cycle: string; time: string }>({
  en: ({ cycle, time }) => `${cycle} at ${time}`,
  'zh-CN': ({ cycle, time }) => `${cycle} ${time}`,
  'zh-TW': ({ cycle, time }) => `${cycle} ${time}`,
  ja: ({ cycle, time }) => `${cycle} ${time}`,
  fr: ({ cycle, time }) => `${cycle} à ${time}`,
  es: ({ cycle, time }) => `${cycle}, ${time}`,
  pt: ({ cycle, time }) => `${cycle}, ${time}`,
  // German adds "Uhr" after the time, so the time passed in must not already end with it.
  // "Täglich" and "9:00" give "Täglich um 9:00 Uhr".
  de: ({ cycle, time }) => `${cycle} um ${time} Uhr`,
})
