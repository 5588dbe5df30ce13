import type { AppLocale } from '../identity/app-locale'

/** A reminder as the chat understands it without a language model. Pages and answers name it. */
export const REMINDER_EXAMPLES: Readonly<Record<AppLocale, string>> = {
  en: 'Remind me tomorrow at 3 pm to call Anna',
  'zh-CN': '明天下午 3 点提醒我给安娜打电话',
  'zh-TW': '明天下午 3 點提醒我打電話給安娜',
  ja: '明日15時にアンナへの電話をリマインドして',
  fr: 'Rappelle-moi demain à 15\u00a0h d’appeler Anna',
  es: 'Recuérdame mañana a las 15:00 que llame a Ana',
  pt: 'Me lembre amanhã às 15h de ligar para Ana',
  de: 'Erinnere mich morgen um 15 Uhr daran, Anna anzurufen',
}

/** A message that begins like this makes a skill of the rest. The skills page writes it into the composer. */
export const SKILL_BEGINNINGS: Readonly<Record<AppLocale, string>> = {
  en: 'Create a skill that ',
  'zh-CN': '创建一个技能，用来',
  'zh-TW': '建立一個技能，用來',
  ja: '次のことをするスキルを作って：',
  fr: 'Crée une compétence qui ',
  es: 'Crea una habilidad que ',
  pt: 'Crie uma habilidade que ',
  de: 'Erstelle einen Skill, der ',
}
