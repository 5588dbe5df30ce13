import { message } from './message'

export {
  commonHome as brandHome,
  commonRecording as recordingSection,
  commonSearch as paletteTitle,
} from './common-words'

export const toggleSidebar = message({
  en: 'Show or hide sidebar',
  'zh-CN': '显示或隐藏侧边栏',
  'zh-TW': '顯示或隱藏側邊欄',
  ja: 'サイドバーの表示を切り替え',
  fr: 'Afficher ou masquer la barre latérale',
  es: 'Mostrar u ocultar la barra lateral',
  pt: 'Mostrar ou ocultar a barra lateral',
  de: 'Seitenleiste ein- oder ausblenden',
})

export const closeSidebar = message({
  en: 'Close sidebar',
  'zh-CN': '关闭侧边栏',
  'zh-TW': '關閉側邊欄',
  ja: 'サイドバーを閉じる',
  fr: 'Fermer la barre latérale',
  es: 'Cerrar la barra lateral',
  pt: 'Fechar a barra lateral',
  de: 'Seitenleiste schließen',
})

export const resizeSidebar = message({
  en: 'Resize sidebar',
  'zh-CN': '调整侧边栏宽度',
  'zh-TW': '調整側邊欄寬度',
  ja: 'サイドバーの幅を変更',
  fr: 'Redimensionner la barre latérale',
  es: 'Cambiar el ancho de la barra lateral',
  pt: 'Redimensionar a barra lateral',
  de: 'Breite der Seitenleiste ändern',
})

export const resizeColumn = message({
  en: 'Resize column',
  'zh-CN': '调整栏宽',
  'zh-TW': '調整欄寬',
  ja: '列の幅を変更',
  fr: 'Redimensionner la colonne',
  es: 'Cambiar el ancho de la columna',
  pt: 'Redimensionar a coluna',
  de: 'Spaltenbreite ändern',
})

export const sidePanel = message({
  en: 'Side panel',
  'zh-CN': '侧边面板',
  'zh-TW': '側邊面板',
  ja: 'サイドパネル',
  fr: 'Panneau latéral',
  es: 'Panel lateral',
  pt: 'Painel lateral',
  de: 'Seitenbereich',
})

export const historyForward = message({
  en: 'Forward',
  'zh-CN': '前进',
  'zh-TW': '前進',
  ja: '進む',
  fr: 'Suivant',
  es: 'Adelante',
  pt: 'Avançar',
  de: 'Vorwärts',
})

export const settingsNotOpened = message({
  en: 'Settings did not open. Try again.',
  'zh-CN': '没能打开设置，请重试。',
  'zh-TW': '無法開啟設定，請再試一次。',
  ja: '設定を開けませんでした。もう一度お試しください。',
  fr: 'Les réglages ne se sont pas ouverts. Réessayez.',
  es: 'No se abrieron los ajustes. Inténtalo de nuevo.',
  pt: 'Os ajustes não abriram. Tente de novo.',
  de: 'Die Einstellungen ließen sich nicht öffnen. Versuche es erneut.',
})

export const untitledNote = message({
  en: 'Untitled note',
  'zh-CN': '无标题笔记',
  'zh-TW': '未命名筆記',
  ja: '無題のノート',
  fr: 'Note sans titre',
  es: 'Nota sin título',
  pt: 'Nota sem título',
  de: 'Notiz ohne Titel',
})

export const aiChatSection = message({
  en: 'AI chat',
  'zh-CN': 'AI 对话',
  'zh-TW': 'AI 對話',
  ja: 'AIチャット',
  fr: 'Discussion avec l’IA',
  es: 'Chat con IA',
  pt: 'Conversa com IA',
  de: 'KI-Chat',
})
