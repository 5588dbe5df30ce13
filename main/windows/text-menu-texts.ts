import type { AppLocale } from '#shared/identity/app-locale'

type TextMenuItem = 'cut' | 'copy' | 'paste' | 'selectAll'

/** Electron names these items only in English. */
export const TEXT_MENU_TEXTS: Record<AppLocale, Record<TextMenuItem, string>> = {
  en: { cut: 'Cut', copy: 'Copy', paste: 'Paste', selectAll: 'Select All' },
  'zh-CN': { cut: '剪切', copy: '复制', paste: '粘贴', selectAll: '全选' },
  'zh-TW': { cut: '剪下', copy: '複製', paste: '貼上', selectAll: '全選' },
  ja: { cut: 'カット', copy: 'コピー', paste: 'ペースト', selectAll: 'すべてを選択' },
  fr: { cut: 'Couper', copy: 'Copier', paste: 'Coller', selectAll: 'Tout sélectionner' },
  es: { cut: 'Cortar', copy: 'Copiar', paste: 'Pegar', selectAll: 'Seleccionar todo' },
  pt: { cut: 'Cortar', copy: 'Copiar', paste: 'Colar', selectAll: 'Selecionar tudo' },
  de: { cut: 'Ausschneiden', copy: 'Kopieren', paste: 'Einfügen', selectAll: 'Alles auswählen' },
}
