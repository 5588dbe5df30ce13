export interface TranscriptionLanguage {
  /** As the backend names it. */
  readonly code: string
  /** ISO 639-3, as the voice keyboard's settings store it. */
  readonly settingsCode: string
  readonly nativeName: string
}

/** The languages that speech can be recognised in. */
export const TRANSCRIPTION_LANGUAGES: readonly TranscriptionLanguage[] = [
  { code: 'en', settingsCode: 'eng', nativeName: 'English' },
  { code: 'zh-Hans', settingsCode: 'zho', nativeName: '中文' },
  { code: 'ja', settingsCode: 'jpn', nativeName: '日本語' },
  { code: 'ko', settingsCode: 'kor', nativeName: '한국어' },
  { code: 'de', settingsCode: 'deu', nativeName: 'Deutsch' },
  { code: 'es', settingsCode: 'spa', nativeName: 'Español' },
  { code: 'fr', settingsCode: 'fra', nativeName: 'Français' },
  { code: 'pt', settingsCode: 'por', nativeName: 'Português' },
  { code: 'id', settingsCode: 'ind', nativeName: 'Bahasa Indonesia' },
  { code: 'ms', settingsCode: 'msa', nativeName: 'Bahasa Melayu' },
  { code: 'fil', settingsCode: 'fil', nativeName: 'Filipino' },
  { code: 'th', settingsCode: 'tha', nativeName: 'ไทย (Thai)' },
  { code: 'ar', settingsCode: 'ara', nativeName: 'العربية' },
]

/** Takes either kind of code. */
export function findTranscriptionLanguage(code: string): TranscriptionLanguage | undefined {
  return TRANSCRIPTION_LANGUAGES.find((language) => language.code === code || language.settingsCode === code)
}
