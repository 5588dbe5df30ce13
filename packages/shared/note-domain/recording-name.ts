/*
 * Names an untitled recording by its length, in one language or in all of them. The length becomes
 * a rounded label whose numbers Intl formats with their units, and the label goes into the
 * language's template. The formatters are kept in a map that all calls share.
 */
import { APP_LOCALES, type AppLocale } from '../identity/app-locale'
import { spaceUnits } from '../text/space-units'

/** What a recording without a title is called. */
export const RECORDING_NAMES: Readonly<Record<AppLocale, (recording: { duration: string }) => string>> = {
  en: ({ duration }) => `Recording, ${duration}`,
  'zh-CN': ({ duration }) => `录音，${duration}`,
  'zh-TW': ({ duration }) => `錄音，${duration}`,
  ja: ({ duration }) => `録音（${duration}）`,
  fr: ({ duration }) => `Enregistrement, ${duration}`,
  es: ({ duration }) => `Grabación, ${duration}`,
  pt: ({ duration }) => `Gravação, ${duration}`,
  de: ({ duration }) => `Aufnahme, ${duration}`,
}

const unitFormats = new Map<string, Intl.NumberFormat>()

/** "45 sec", "42 min", "1 hr 5 min". */
export function durationLabel(seconds: number, locale: AppLocale): string {
  // NaN, infinity and negative lengths all count as 0 seconds.
  const wholeSeconds = Number.isFinite(seconds) ? Math.max(0, Math.floor(seconds)) : 0
  if (wholeSeconds < 60) return formatUnit(wholeSeconds, 'second', locale)
  // Rounding comes before the hours are split off: 3599 seconds become 60 minutes and so one full
  // hour, not "60 min".
  const minutes = Math.round(wholeSeconds / 60)
  if (minutes < 60) return formatUnit(minutes, 'minute', locale)
  const hours = formatUnit(Math.floor(minutes / 60), 'hour', locale)
  return minutes % 60 === 0 ? hours : spaceUnits(`${hours} ${formatUnit(minutes % 60, 'minute', locale)}`, locale)
}

/** In every language, since the user may search in any of them. */
export function recordingNamesOf(seconds: number): string[] {
  return APP_LOCALES.map((locale) => RECORDING_NAMES[locale]({ duration: durationLabel(seconds, locale) }))
}

function formatUnit(value: number, unit: 'second' | 'minute' | 'hour', locale: AppLocale): string {
  const key = `${locale} ${unit}`
  const format = unitFormats.get(key) ?? new Intl.NumberFormat(locale, { style: 'unit', unit })
  unitFormats.set(key, format)
  return spaceUnits(format.format(value), locale)
}
