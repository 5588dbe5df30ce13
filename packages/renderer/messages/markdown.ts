/*
 * Supplies the texts shown around rendered Markdown: copying code, diagrams, footnotes, callout
 * titles and the stages of showing an image. The text for a finished copy is the one from ui under
 * another name, so it is changed there. An image has separate texts for the offer to show it, for
 * loading and for two kinds of failure.
 */
import { message } from './message'

export { uiCopied as markdownCopied } from './ui'

export const markdownCopyCode = message({
  en: 'Copy code',
  'zh-CN': '复制代码',
  'zh-TW': '複製程式碼',
  ja: 'コードをコピー',
  fr: 'Copier le code',
  es: 'Copiar código',
  pt: 'Copiar código',
  de: 'Code kopieren',
})

export const markdownDiagram = message({
  en: 'Diagram',
  'zh-CN': '图表',
  'zh-TW': '圖表',
  ja: '図',
  fr: 'Diagramme',
  es: 'Diagrama',
  pt: 'Diagrama',
  de: 'Diagramm',
})

export const markdownFootnotes = message({
  en: 'Footnotes',
  'zh-CN': '脚注',
  'zh-TW': '註腳',
  ja: '脚注',
  fr: 'Notes de bas de page',
  es: 'Notas al pie',
  pt: 'Notas de rodapé',
  de: 'Fußnoten',
})

/**
 * "The text" means the body as opposed to the footnotes, which is why Japanese says 本文.
 */
export const markdownBackToText = message({
  en: 'Back to the text',
  'zh-CN': '返回正文',
  'zh-TW': '返回內文',
  ja: '本文に戻る',
  fr: 'Revenir au texte',
  es: 'Volver al texto',
  pt: 'Voltar ao texto',
  de: 'Zurück zum Text',
})

/**
 * First of five callout titles. They differ from one another in each language, and must stay so,
 * because the title tells the reader which kind of callout it is.
 */
export const markdownCalloutNote = message({
  en: 'Note',
  'zh-CN': '说明',
  'zh-TW': '說明',
  ja: '補足',
  fr: 'Remarque',
  es: 'Nota',
  pt: 'Observação',
  de: 'Hinweis',
})

export const markdownCalloutTip = message({
  en: 'Tip',
  'zh-CN': '提示',
  'zh-TW': '提示',
  ja: 'ヒント',
  fr: 'Astuce',
  es: 'Consejo',
  pt: 'Dica',
  de: 'Tipp',
})

export const markdownCalloutImportant = message({
  en: 'Important',
  'zh-CN': '重要',
  'zh-TW': '重要',
  ja: '重要',
  fr: 'Important',
  es: 'Importante',
  pt: 'Importante',
  de: 'Wichtig',
})

export const markdownCalloutWarning = message({
  en: 'Warning',
  'zh-CN': '警告',
  'zh-TW': '警告',
  ja: '警告',
  fr: 'Avertissement',
  es: 'Advertencia',
  pt: 'Aviso',
  de: 'Warnung',
})

/**
 * Must stay distinct from markdownCalloutWarning: Chinese and Japanese use 注意 here and 警告 there.
 */
export const markdownCalloutCaution = message({
  en: 'Caution',
  'zh-CN': '注意',
  'zh-TW': '注意',
  ja: '注意',
  fr: 'Attention',
  es: 'Precaución',
  pt: 'Cuidado',
  de: 'Vorsicht',
})

export const markdownImageLoading = message({
  en: 'Loading image…',
  'zh-CN': '正在加载图片…',
  'zh-TW': '正在載入圖片…',
  ja: '画像を読み込み中…',
  fr: 'Chargement de l’image…',
  es: 'Cargando imagen…',
  pt: 'Carregando imagem…',
  de: 'Bild wird geladen…',
})

/**
 * Gives no cause, so it fits any image that cannot be displayed.
 */
export const markdownImageLoadFailed = message({
  en: 'The image could not be shown.',
  'zh-CN': '图片无法显示。',
  'zh-TW': '圖片無法顯示。',
  ja: '画像を表示できませんでした。',
  fr: 'L’image n’a pas pu être affichée.',
  es: 'No se pudo mostrar la imagen.',
  pt: 'Não foi possível mostrar a imagem.',
  de: 'Das Bild konnte nicht angezeigt werden.',
})

/**
 * Blames the connection and asks the user to check it, so it suits a failed fetch and not a
 * damaged image.
 */
export const markdownImageRefreshFailed = message({
  en: 'The image could not be reached. Check the network.',
  'zh-CN': '没能获取图片，请检查网络。',
  'zh-TW': '無法取得圖片，請檢查網路。',
  ja: '画像を取得できませんでした。ネットワークを確認してください。',
  fr: 'L’image est inaccessible. Vérifiez le réseau.',
  es: 'No se pudo obtener la imagen. Revisa la red.',
  pt: 'Não foi possível obter a imagem. Verifique a rede.',
  de: 'Das Bild ist nicht erreichbar. Prüfe das Netzwerk.',
})

/** The image is on another site, and its address stands below this. */
export const markdownShowImage = message<{ host: string }>({
  en: ({ host }) => `Show image from ${host}`,
  'zh-CN': ({ host }) => `显示来自 ${host} 的图片`,
  'zh-TW': ({ host }) => `顯示來自 ${host} 的圖片`,
  // Japanese joins the host to the next word without a space, while Chinese sets spaces around it.
  ja: ({ host }) => `${host}の画像を表示`,
  fr: ({ host }) => `Afficher l’image de ${host}`,
  es: ({ host }) => `Mostrar la imagen de ${host}`,
  pt: ({ host }) => `Mostrar a imagem de ${host}`,
  de: ({ host }) => `Bild von ${host} anzeigen`,
})
