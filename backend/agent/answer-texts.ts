import type { AppLocale } from '#shared/identity/app-locale'
import { normalizeAppLocale } from '#shared/identity/locale-names'

interface AnswerTexts {
  readonly searched: string
  readonly notRead: (names: string) => string
  readonly partlyRead: (names: string) => string
  readonly taskPlanned: string
  readonly taskNotPlanned: string
  /** Where `taskNotPlanned` gives an example that only a language model understands. */
  readonly taskNeedsEnglish?: string
  readonly taskTooOften: string
  readonly taskTooRare: string
  readonly planningTask: string
  /** What a reminder's task tells the AI to do. `taskOf` takes the beginning off again. */
  readonly reminder: (task: string) => string
  readonly remembered: string
  readonly skillReady: (name: string) => string
  readonly skillUnclear: string
  readonly cycles: {
    readonly hourly: string
    /** "Every 4 hours" */
    readonly every: (span: string) => string
    readonly daily: string
    readonly weekly: (days: string) => string
    readonly monthly: (day: string) => string
    readonly once: string
  }
  readonly nextRun: (day: string) => string
  readonly wasMissed: (time: string) => string
}

const ENGLISH_TASK = 'Remind me tomorrow at 3 pm to call Anna'

/** What the backend itself says in an answer, by language. */
const TEXTS: Readonly<Record<AppLocale, AnswerTexts>> = {
  en: {
    searched: 'Looked through your notes',
    notRead: (names) => `Not read: ${names}`,
    partlyRead: (names) => `Read only in part: ${names}`,
    taskPlanned: 'The task is scheduled. You can change or pause it at any time.',
    taskNotPlanned: `Nothing was scheduled, since the time was not clear. Ask for one task at a time and put the time first, for example “${ENGLISH_TASK}”.`,
    taskTooOften: 'Nothing was scheduled, since a task can run once an hour at most.',
    taskTooRare:
      'Nothing was scheduled, since a task cannot repeat every year. An event in the calendar can, with a reminder.',
    remembered: 'I will remember that. You can change or delete it in the settings, under “Memory”.',
    skillReady: (name) => `The skill “${name}” is ready and turned on. You find it under “Skills”.`,
    skillUnclear: 'Say what the skill should do, such as “Create a skill that shortens my texts”.',
    planningTask: 'Planning the task',
    reminder: (task) => `Remind me: ${task}`,
    cycles: {
      hourly: 'Every hour',
      every: (span) => `Every ${span}`,
      daily: 'Every day',
      weekly: (days) => `Every ${days}`,
      monthly: (day) => `Monthly on day ${day}`,
      once: 'Once',
    },
    nextRun: (day) => `Next run: ${day}`,
    wasMissed: (time) => `This was due on ${time}, when tessaLoom was not running.`,
  },
  'zh-CN': {
    searched: '已查看你的笔记',
    notRead: (names) => `未读取：${names}`,
    partlyRead: (names) => `仅读取了一部分：${names}`,
    taskPlanned: '任务已安排，可以随时修改或暂停。',
    taskNotPlanned:
      '时间不明确，所以没有安排任务。请一次只说一个任务，并说明时间，例如「明天下午 3 点提醒我给安娜打电话」。',
    taskNeedsEnglish: `没有安排任务。没有语言模型时，只能用英文安排，例如「${ENGLISH_TASK}」。`,
    taskTooOften: '没有安排任务，因为任务最多每小时运行一次。',
    taskTooRare: '没有安排任务，因为任务不能每年重复。日历里的日程可以每年重复并提醒你。',
    remembered: '记住了。可以在设置的「记忆」里修改或删除。',
    skillReady: (name) => `技能「${name}」已创建并开启，可以在「技能」里找到。`,
    skillUnclear: '请说明这个技能要做什么，例如「创建一个技能，用来缩短我的文字」。',
    planningTask: '正在安排任务',
    reminder: (task) => `提醒我：${task}`,
    cycles: {
      hourly: '每小时',
      every: (span) => `每${span}`,
      daily: '每天',
      weekly: (days) => `每${days}`,
      monthly: (day) => `每月 ${day} 日`,
      once: '一次',
    },
    nextRun: (day) => `下次运行：${day}`,
    wasMissed: (time) => `原定时间为${time}，当时应用没有运行。`,
  },
  'zh-TW': {
    searched: '已查看你的筆記',
    notRead: (names) => `未讀取：${names}`,
    partlyRead: (names) => `只讀取了一部分：${names}`,
    taskPlanned: '任務已排定，可以隨時修改或暫停。',
    taskNotPlanned:
      '時間不明確，所以沒有排定任務。請一次只說一個任務，並說明時間，例如「明天下午 3 點提醒我打電話給安娜」。',
    taskNeedsEnglish: `沒有排定任務。沒有語言模型時，只能用英文安排，例如「${ENGLISH_TASK}」。`,
    taskTooOften: '沒有排定任務，因為任務最多每小時執行一次。',
    taskTooRare: '沒有排定任務，因為任務不能每年重複。行事曆裡的行程可以每年重複並提醒你。',
    remembered: '記住了。可以在設定的「記憶」裡修改或刪除。',
    skillReady: (name) => `技能「${name}」已建立並開啟，可以在「技能」裡找到。`,
    skillUnclear: '請說明這個技能要做什麼，例如「建立一個技能，用來縮短我的文字」。',
    planningTask: '正在排定任務',
    reminder: (task) => `提醒我：${task}`,
    cycles: {
      hourly: '每小時',
      every: (span) => `每 ${span}`,
      daily: '每天',
      weekly: (days) => `每${days}`,
      monthly: (day) => `每月 ${day} 日`,
      once: '一次',
    },
    nextRun: (day) => `下次執行：${day}`,
    wasMissed: (time) => `原定時間為${time}，當時 App 沒有執行。`,
  },
  ja: {
    searched: 'ノートを確認しました',
    notRead: (names) => `読んでいないもの：${names}`,
    partlyRead: (names) => `一部だけ読んだもの：${names}`,
    taskPlanned: 'タスクを予約しました。いつでも変更や一時停止ができます。',
    taskNotPlanned:
      '日時がわからないため、何も予約していません。タスクは1件ずつ、「明日15時にアンナへの電話をリマインドして」のように日時を入れて頼んでください。',
    taskNeedsEnglish: `何も予約していません。言語モデルがないときは、「${ENGLISH_TASK}」のように英語で頼んでください。`,
    taskTooOften: '何も予約していません。タスクの間隔は1時間以上にしてください。',
    taskTooRare:
      '何も予約していません。タスクは毎年の繰り返しができません。カレンダーの予定なら、毎年繰り返してリマインダーも付けられます。',
    remembered: '覚えておきます。設定の「記憶」で変更や削除ができます。',
    skillReady: (name) => `スキル「${name}」を作り、オンにしました。「スキル」の画面にあります。`,
    skillUnclear: 'スキルにさせたいことを書いてください。例：「次のことをするスキルを作って：文章を短くする」',
    planningTask: 'タスクを予約中',
    reminder: (task) => `リマインド：${task}`,
    cycles: {
      hourly: '1時間ごと',
      every: (span) => `${span}ごと`,
      daily: '毎日',
      weekly: (days) => `毎週${days}`,
      monthly: (day) => `毎月${day}日`,
      once: '1回',
    },
    nextRun: (day) => `次回の実行：${day}`,
    wasMissed: (time) => `予定は${time}でしたが、そのときtessaLoomは起動していませんでした。`,
  },
  fr: {
    searched: 'Vos notes ont été consultées',
    notRead: (names) => `Non lu\u00a0: ${names}`,
    partlyRead: (names) => `Lu en partie seulement\u00a0: ${names}`,
    taskPlanned: 'La tâche est planifiée. Vous pouvez la modifier ou la suspendre à tout moment.',
    taskNotPlanned:
      'Rien n’a été planifié, car la date ou l’heure n’est pas claire. Demandez une seule tâche à la fois en précisant quand, par exemple «\u00a0Rappelle-moi demain à 15\u00a0h d’appeler Anna\u00a0».',
    taskNeedsEnglish: `Rien n’a été planifié. Sans modèle de langage, une tâche n’est comprise qu’en anglais, par exemple «\u00a0${ENGLISH_TASK}\u00a0».`,
    taskTooOften: 'Rien n’a été planifié, car une tâche peut s’exécuter au plus une fois par heure.',
    taskTooRare:
      'Rien n’a été planifié, car une tâche ne peut pas se répéter chaque année. Un événement du calendrier le peut, avec un rappel.',
    remembered: 'C’est retenu. Vous pouvez le modifier ou le supprimer dans les réglages, sous «\u00a0Mémoire\u00a0».',
    skillReady: (name) =>
      `La compétence «\u00a0${name}\u00a0» est prête et activée. Vous la trouvez sous «\u00a0Compétences\u00a0».`,
    skillUnclear:
      'Dites ce que la compétence doit faire, par exemple «\u00a0Crée une compétence qui raccourcit mes textes\u00a0».',
    planningTask: 'Planification de la tâche',
    reminder: (task) => `Rappelle-moi\u00a0: ${task}`,
    cycles: {
      hourly: 'Toutes les heures',
      every: (span) => `${/heure|semaine/.test(span) ? 'Toutes' : 'Tous'} les ${span}`,
      daily: 'Tous les jours',
      weekly: (days) => `Chaque ${days}`,
      monthly: (day) => `Chaque mois le ${day === '1' ? '1er' : day}`,
      once: 'Une fois',
    },
    nextRun: (day) => `Prochaine exécution\u00a0: ${day}`,
    wasMissed: (time) => `C’était prévu le ${time}, mais tessaLoom n’était pas en marche.`,
  },
  es: {
    searched: 'Notas consultadas',
    notRead: (names) => `Sin leer: ${names}`,
    partlyRead: (names) => `Leído solo en parte: ${names}`,
    taskPlanned: 'La tarea está programada. Puedes cambiarla o pausarla en cualquier momento.',
    taskNotPlanned:
      'No se programó nada, porque no está claro cuándo. Pide las tareas de una en una e indica el día y la hora, por ejemplo “Recuérdame mañana a las 15:00 que llame a Ana”.',
    taskNeedsEnglish: `No se programó nada. Sin un modelo de lenguaje, las tareas solo se entienden en inglés, por ejemplo “${ENGLISH_TASK}”.`,
    taskTooOften: 'No se programó nada, porque una tarea puede ejecutarse como máximo una vez por hora.',
    taskTooRare:
      'No se programó nada, porque una tarea no puede repetirse cada año. Un evento del calendario sí puede, con un recordatorio.',
    remembered: 'Lo recordaré. Puedes cambiarlo o eliminarlo en los ajustes, en “Memoria”.',
    skillReady: (name) => `La habilidad “${name}” está lista y activada. La encuentras en “Habilidades”.`,
    skillUnclear: 'Di qué debe hacer la habilidad, por ejemplo “Crea una habilidad que acorte mis textos”.',
    planningTask: 'Programando la tarea',
    reminder: (task) => `Recuérdame: ${task}`,
    cycles: {
      hourly: 'Cada hora',
      every: (span) => `Cada ${span}`,
      daily: 'Todos los días',
      weekly: (days) => `Cada ${days}`,
      monthly: (day) => `Cada mes el día ${day}`,
      once: 'Una vez',
    },
    nextRun: (day) => `Próxima ejecución: ${day}`,
    wasMissed: (time) => `Estaba previsto para el ${time}, pero tessaLoom no estaba en marcha.`,
  },
  pt: {
    searched: 'Notas consultadas',
    notRead: (names) => `Não lido: ${names}`,
    partlyRead: (names) => `Lido só em parte: ${names}`,
    taskPlanned: 'A tarefa está agendada. É possível alterá-la ou pausá-la a qualquer momento.',
    taskNotPlanned:
      'Nada foi agendado, porque não ficou claro quando. Peça uma tarefa por vez e diga o dia e a hora, por exemplo “Me lembre amanhã às 15h de ligar para Ana”.',
    taskNeedsEnglish: `Nada foi agendado. Sem um modelo de linguagem, as tarefas só são entendidas em inglês, por exemplo “${ENGLISH_TASK}”.`,
    taskTooOften: 'Nada foi agendado, porque uma tarefa pode ser executada no máximo uma vez por hora.',
    taskTooRare:
      'Nada foi agendado, porque uma tarefa não pode se repetir todo ano. Um evento do calendário pode, com um lembrete.',
    remembered: 'Vou me lembrar disso. É possível alterar ou excluir nos ajustes, em “Memória”.',
    skillReady: (name) => `A habilidade “${name}” está pronta e ativada. Ela fica em “Habilidades”.`,
    skillUnclear: 'Diga o que a habilidade deve fazer, por exemplo “Crie uma habilidade que encurte meus textos”.',
    planningTask: 'Agendando a tarefa',
    reminder: (task) => `Lembre-me: ${task}`,
    cycles: {
      hourly: 'A cada hora',
      every: (span) => `A cada ${span}`,
      daily: 'Todos os dias',
      weekly: (days) => `Toda semana: ${days}`,
      monthly: (day) => `Todo mês no dia ${day}`,
      once: 'Uma vez',
    },
    nextRun: (day) => `Próxima execução: ${day}`,
    wasMissed: (time) => `Estava previsto para ${time}, mas o tessaLoom não estava em execução.`,
  },
  de: {
    searched: 'Deine Notizen durchgesehen',
    notRead: (names) => `Nicht gelesen: ${names}`,
    partlyRead: (names) => `Nur zum Teil gelesen: ${names}`,
    taskPlanned: 'Die Aufgabe ist geplant. Du kannst sie jederzeit ändern oder pausieren.',
    taskNotPlanned:
      'Es wurde nichts geplant, weil der Zeitpunkt nicht klar ist. Nenne immer nur eine Aufgabe und ihren Zeitpunkt, zum Beispiel „Erinnere mich morgen um 15 Uhr daran, Anna anzurufen“.',
    taskNeedsEnglish: `Es wurde nichts geplant. Ohne Sprachmodell werden Aufgaben nur auf Englisch verstanden, zum Beispiel „${ENGLISH_TASK}“.`,
    taskTooOften: 'Es wurde nichts geplant, weil eine Aufgabe höchstens stündlich ausgeführt werden kann.',
    taskTooRare:
      'Es wurde nichts geplant, weil sich eine Aufgabe nicht jedes Jahr wiederholen kann. Ein Termin im Kalender kann es, mit einer Erinnerung.',
    remembered: 'Das merke ich mir. Du kannst es in den Einstellungen unter „Gedächtnis“ ändern oder löschen.',
    skillReady: (name) => `Der Skill „${name}“ ist fertig und eingeschaltet. Du findest ihn unter „Skills“.`,
    skillUnclear: 'Sag, was der Skill tun soll, zum Beispiel „Erstelle einen Skill, der meine Texte kürzt“.',
    planningTask: 'Aufgabe wird geplant',
    reminder: (task) => `Erinnere mich: ${task}`,
    cycles: {
      hourly: 'Jede Stunde',
      every: (span) => `Alle ${span}`,
      daily: 'Täglich',
      weekly: (days) => `Jeden ${days}`,
      monthly: (day) => `Monatlich am ${day}.`,
      once: 'Einmal',
    },
    nextRun: (day) => `Nächste Ausführung: ${day}`,
    wasMissed: (time) => `Das war am ${time} fällig, doch da lief tessaLoom nicht.`,
  },
}

export function answerTextsFor(language = 'en'): AnswerTexts {
  return TEXTS[normalizeAppLocale(language)]
}
