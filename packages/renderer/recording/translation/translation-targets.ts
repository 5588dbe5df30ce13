export interface TranslationTarget {
  /** As the backend names the language. */
  readonly value: string
  readonly label: string
}

export const TRANSLATION_TARGETS: readonly TranslationTarget[] = [
  { value: 'en', label: 'English' },
  { value: 'zh-Hans', label: '简体中文' },
  { value: 'zh-Hant', label: '繁體中文' },
  { value: 'ja', label: '日本語' },
  { value: 'ko', label: '한국어' },
  { value: 'fr', label: 'Français' },
  { value: 'es', label: 'Español' },
  { value: 'pt', label: 'Português' },
  { value: 'de', label: 'Deutsch' },
]

export function translationTargetLabel(value: string): string {
  return TRANSLATION_TARGETS.find((target) => target.value === value)?.label ?? value
}
