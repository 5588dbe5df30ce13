import { message } from './message'

export const crashTitle = message({
  en: 'Something Went Wrong',
  'zh-CN': '出错了',
  'zh-TW': '發生錯誤',
  ja: '問題が発生しました',
  fr: 'Un problème est survenu',
  es: 'Algo salió mal',
  pt: 'Algo deu errado',
  de: 'Etwas ist schiefgelaufen',
})

export const crashMessage = message({
  en: 'An unexpected error occurred while rendering this page. Please try refreshing.',
  'zh-CN': '显示此页面时出现意外错误，请尝试刷新。',
  'zh-TW': '顯示這個頁面時發生非預期的錯誤，請試著重新整理。',
  ja: 'ページの表示中に予期しないエラーが発生しました。再読み込みしてください。',
  fr: 'Une erreur inattendue est survenue à l’affichage de cette page. Essayez de l’actualiser.',
  es: 'Se produjo un error inesperado al mostrar esta página. Intenta actualizarla.',
  pt: 'Ocorreu um erro inesperado ao mostrar esta página. Tente atualizá-la.',
  de: 'Beim Anzeigen dieser Seite ist ein unerwarteter Fehler aufgetreten. Lade sie neu.',
})
