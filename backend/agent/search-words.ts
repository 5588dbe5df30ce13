import { splitWords } from '../words'

/** Words of questions about recorded calls, or a day as a whole. What is said in a call is seldom found by them. */
const CALLS = new Set(
  `call calls meeting meetings interview interviews recording recordings talk talked speak spoke spoken day
  anruf anrufe anrufen telefonat telefoniert geredet gesprach gesprache besprechung aufnahme tag
  appel appels reunion entretien entretiens enregistrement journee llamada llamadas entrevista entrevistas grabacion dia
  chamada chamadas reuniao ligacao gravacao falei hable
  采访 採訪 インタビュー 会议 會議 会議 通话 通話 录音 錄音 録音`.split(/\s+/),
)
const PROMISED = new Set(
  `promise promises promised agree agreed versprochen zugesagt vereinbart promis convenu prometi prometido acordamos acordado
  combinamos combinado 答应 答應 承诺 承諾 約束`.split(/\s+/),
)

/**
 * Who takes part in a call, what comes of it, and how many there were. Without one, they ask for todos or contacts, which
 * are no notes.
 */
const OF_A_CALL = new Set(
  `client clients customer customers people action actions item items decided decisions date dates deadline deadlines minutes next step
  steps task tasks todo todos list after others kunde kunden leute entschieden aufgabe aufgaben protokoll nachste nachsten
  schritte taches tareas tarefas two three four five zwei drei vier funf deux trois quatre cinq dos tres cuatro cinco dois
  duas quatro resume 一次 两次 兩次 三次 待办 待辦 任务 任務 纪要 紀要 議事録 タスク`.split(/\s+/),
)

/** Words that are in most questions and say nothing about their subject. */
const COMMON = new Set(
  `what when where which who whom whose why how that this these those there here with from into about have has had does did
  was were will would should could can may might must shall the and for are you your our his her its they them their not but
  summarize summarise compare summary overview make made latest recent last lately recently wrote written discuss discussed happened
  today yesterday week month morning write down than then some any all more most much many also just only very please tell show give find know note notes say said
  was wann wer wem wen wie wieso warum welche welcher welches der die das den dem des ein eine einen einem einer und oder aber
  ist sind war waren wird werden hat haben kann soll muss nicht auch noch mit von vom fur auf aus bei zum zur uber mein meine
  meinen ich mir mich wir uns notiz notizen steht gibt zuletzt geschrieben
  que qui quoi quand comment pourquoi quel quelle quels quelles est sont dans pour avec sur les des une mes mon note
  habe thema zeig zeige alle letzte letzten letzter letztes letztem vergangene vergangenen diese diesen dieser woche monat heute gestern
  notiert aufgeschrieben besprochen gesprochen passiert fass fasse fassen zusammen zusammenfassung vergleiche
  ecrit parle avons nous aujourd'hui hier derniere dernieres dernier derniers cette semaine mois passe passee resumez comparez
  escribi escrito hablamos falamos tengo tenho ayer hoy esta este pasada pasado passada passado anote anotei semana ultima ultimo ultimas ultimos resumen resumir escrevi ontem hoje resuma resumo compara
  比较 比較 比べ 最后 最後 上次 一下 我的 どんな 我们 我們 讨论 討論 星期 礼拜 禮拜 我有 哪些 什么 什麼 上个 上個 这个 這個 上月 先月 今月 本月 何を 这周 這週 本週 上週 先週 今週 昨日 今日 書き 最近 要約 まとめ ノート 昨天 前天 今天 上周 本周 总结 總結 笔记 筆記 写了 寫了
  cuando donde como quien cual cuales por para com con los las del una mis nota notas quando onde quem qual quais sobre
  dos das uma meu meus minha minhas anotacao anotacoes`
    .split(/\s+/)
    .filter(Boolean),
)
const MIN_LENGTH = 3
const MAX_WORDS = 12

const NOTES =
  /(?<!\p{L})(?:not(?:es?|izen|iz|as?)|anot(?:aç\p{L}+|é|ei|ado)|wrote|written|(?:auf)?geschrieben|notiert|did (?:i|we) (?:write|discuss|talk)|besprochen|écrit|noté|parlé|escrito|escribí|escrevi|hablamos|falamos)(?!\p{L})|笔记|筆記|ノート|写了|寫了|讨论了|討論了|書(?:いた|きました)/iu

/** Whether the question is about the notes as a whole. */
export const mentionsNotes = (question: string) => NOTES.test(question)

/** "L'équipe" and "d'équipe" are about the same, and so are "Marit" and "Marit's". */
const ELISION = /^(?:[cdjlmnst]|qu)'|'s$/

/** Two Chinese characters, none of which belongs to the grammar of a question. */
const CHINESE_NAME =
  /^(?:(?![的是了在有没沒不也都就还還会會能要去来來到给給把被从從吗嗎呢吧啊我你您他她它这這那哪谁誰几幾多个個次和跟与與对對过過啥请請说說讲講谈談聊写寫做])\p{Script=Han}){2}$/u

/** Names such as “赵敏” are in no dictionary, so their characters are divided like words. */
function findChineseNames(words: readonly string[]): string[] {
  return words
    .map((word, index) => (word.length === 1 ? `${word}${words[index + 1]}` : ''))
    .filter((pair) => CHINESE_NAME.test(pair) && !COMMON.has(pair))
}

/** The words of a question that its subject can be found by. */
export function searchWordsOf(question: string): string[] {
  const divided = splitWords(question).map((word) => word.replace(ELISION, ''))
  const words = divided.filter((word) => {
    const isWide = /[\p{Script=Han}\p{Script=Katakana}]/u.test(word)
    return word.length >= (isWide ? 2 : MIN_LENGTH) && !COMMON.has(word)
  })
  return [...new Set([...findChineseNames(divided), ...words])].slice(0, MAX_WORDS)
}

/**
 * Whether it is about recorded calls, and names no other subject, as in "What did I promise today?" Behind an earlier
 * question, "And what did he promise?" is about the subject of that one.
 */
export function isOnlyAboutCalls(question: string, isFollowUp = false): boolean {
  const words = searchWordsOf(question)
  const hasSubject = words.some((word) => ![CALLS, PROMISED, OF_A_CALL].some((known) => known.has(word)))
  return !hasSubject && words.some((word) => CALLS.has(word) || (!isFollowUp && PROMISED.has(word)))
}
