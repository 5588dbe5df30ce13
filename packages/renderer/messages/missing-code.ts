import { message } from './message'

export const missingCodeReloadToOpen = message({
  en: 'Reload the page to open this.',
  'zh-CN': '重新加载页面即可打开。',
  'zh-TW': '重新載入頁面即可開啟。',
  ja: 'ページを再読み込みすると開けます。',
  fr: 'Rechargez la page pour ouvrir cet élément.',
  es: 'Recarga la página para abrir esto.',
  pt: 'Recarregue a página para abrir isto.',
  de: 'Lade die Seite neu, um das zu öffnen.',
})

export const missingCodeReload = message({
  en: 'Reload',
  'zh-CN': '重新加载',
  'zh-TW': '重新載入',
  ja: '再読み込み',
  fr: 'Recharger',
  es: 'Recargar',
  pt: 'Recarregar',
  de: 'Neu laden',
})
