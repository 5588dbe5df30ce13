/*
 * Supplies the titles, the copy label and the explanations for showing a voice input's text as a
 * result, in eight languages. Two titles tell the user's own words from AI output, and the longer
 * sentences say why nothing was replaced or typed, or why the text is incomplete.
 */
import { message } from './message'

export const voiceResultDictationTitle = message({
  en: 'Your dictation',
  'zh-CN': '你的听写',
  'zh-TW': '你的聽寫',
  ja: '話した内容',
  fr: 'Votre dictée',
  es: 'Tu dictado',
  pt: 'Seu ditado',
  de: 'Dein Diktat',
})

export const voiceResultAssistantTitle = message({
  en: 'AI result',
  'zh-CN': 'AI 结果',
  'zh-TW': 'AI 結果',
  ja: 'AIの結果',
  fr: 'Résultat de l’IA',
  es: 'Resultado de la IA',
  pt: 'Resultado da IA',
  de: 'KI-Ergebnis',
})

export const voiceResultCopy = message({
  en: 'Copy',
  'zh-CN': '复制',
  'zh-TW': '複製',
  ja: 'コピー',
  fr: 'Copier',
  es: 'Copiar',
  pt: 'Copiar',
  de: 'Kopieren',
})

/**
 * Here a selection is known to exist but its text could not be obtained. The second half assures
 * the user that the document is unchanged.
 */
export const voiceResultSelectionUnreadable = message({
  en: 'The selection could not be read, so nothing was replaced.',
  'zh-CN': '无法读取所选文字，因此没有替换。',
  'zh-TW': '無法讀取所選文字，因此沒有取代。',
  ja: '選択したテキストを読み取れなかったため、置き換えていません。',
  fr: 'La sélection n’a pas pu être lue, donc rien n’a été remplacé.',
  es: 'No se pudo leer la selección, así que no se reemplazó nada.',
  pt: 'Não foi possível ler a seleção, então nada foi substituído.',
  de: 'Die Auswahl war nicht lesbar, darum wurde nichts ersetzt.',
})

/**
 * Differs from voiceResultSelectionUnreadable: here it is not even known whether anything was
 * selected. Typing could then have overwritten a selection, which is why the sentence says that
 * nothing was typed.
 */
export const voiceResultContextUnavailable = message({
  en: 'It was unclear whether text was selected, so nothing was typed.',
  'zh-CN': '无法确定是否选中了文字，因此没有输入。',
  'zh-TW': '無法確定是否選取了文字，因此沒有輸入。',
  ja: 'テキストが選択されているか分からなかったため、入力していません。',
  fr: 'Impossible de savoir si du texte était sélectionné, donc rien n’a été écrit.',
  es: 'No se supo si había texto seleccionado, así que no se escribió nada.',
  pt: 'Não deu para saber se havia texto selecionado, então nada foi digitado.',
  de: 'Es war unklar, ob Text markiert ist. Darum wurde nichts geschrieben.',
})

/**
 * The last sentence announces the user's own words, so this text has to appear together with the
 * transcript and not with an AI answer.
 */
export const voiceResultInstructionTooLong = message({
  en: 'The instruction is too long for AI. Here are your words.',
  'zh-CN': '指令太长，AI 无法处理。这是你说的话。',
  'zh-TW': '指令太長，AI 無法處理。這是你說的話。',
  ja: '指示が長すぎるため、AIでは処理できません。話した内容は次のとおりです。',
  fr: 'La consigne est trop longue pour l’IA. Voici vos mots.',
  es: 'La instrucción es demasiado larga para la IA. Estas son tus palabras.',
  pt: 'A instrução é longa demais para a IA. Aqui estão suas palavras.',
  de: 'Die Anweisung ist zu lang für die KI. Hier sind deine Worte.',
})

/**
 * Warns that the text shown is only part of an answer, so it belongs beside that text rather than
 * in place of it.
 */
export const voiceResultTruncated = message({
  en: 'The answer was cut short.',
  'zh-CN': '回答不完整。',
  'zh-TW': '回答不完整。',
  ja: '回答が途中で切れています。',
  fr: 'La réponse a été coupée.',
  es: 'La respuesta quedó incompleta.',
  pt: 'A resposta foi cortada.',
  de: 'Die Antwort ist unvollständig.',
})
