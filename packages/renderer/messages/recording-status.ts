/*
 * Supplies the short texts that tell a user how a recording stands: running, paused, saved,
 * interrupted or in need of a check. Each entry is a fixed set of strings in eight languages
 * without parameters, so none of them can name a particular recording.
 */
import { message } from './message'

export const recordingTitle = message({
  en: 'Recording',
  'zh-CN': '录音',
  'zh-TW': '錄音',
  ja: '録音',
  fr: 'Enregistrement',
  es: 'Grabación',
  pt: 'Gravação',
  de: 'Aufnahme',
})

/**
 * Portuguese uses a feminine form because it describes "gravação"; choosing another noun for a
 * recording would mean changing this word too.
 */
export const recordingPaused = message({
  en: 'Paused',
  'zh-CN': '已暂停',
  'zh-TW': '已暫停',
  ja: '一時停止中',
  fr: 'En pause',
  es: 'En pausa',
  pt: 'Pausada',
  de: 'Pausiert',
})

export const recordingShow = message({
  en: 'Show the recording',
  'zh-CN': '查看录音',
  'zh-TW': '查看錄音',
  ja: '録音を表示',
  fr: 'Afficher l’enregistrement',
  es: 'Mostrar la grabación',
  pt: 'Mostrar a gravação',
  de: 'Aufnahme anzeigen',
})

export const recordingAccessFailed = message({
  en: 'The permissions window did not open. Try again.',
  'zh-CN': '无法打开权限窗口，请重试。',
  'zh-TW': '無法開啟權限視窗，請重試。',
  ja: 'アクセス許可のウインドウを開けませんでした。もう一度お試しください。',
  fr: 'La fenêtre des autorisations ne s’est pas ouverte. Réessayez.',
  es: 'No se pudo abrir la ventana de permisos. Inténtalo de nuevo.',
  pt: 'Não foi possível abrir a janela de permissões. Tente de novo.',
  de: 'Das Fenster für Berechtigungen ließ sich nicht öffnen. Versuche es erneut.',
})

export const recordingSavedList = message({
  en: 'Saved recordings',
  'zh-CN': '已保存的录音',
  'zh-TW': '已儲存的錄音',
  ja: '保存済みの録音',
  fr: 'Enregistrements conservés',
  es: 'Grabaciones guardadas',
  pt: 'Gravações salvas',
  de: 'Gespeicherte Aufnahmen',
})

export const recordingNeedsAttention = message({
  en: 'Check recording',
  'zh-CN': '请检查录音',
  'zh-TW': '請檢查錄音',
  ja: '録音を確認',
  fr: 'À vérifier',
  es: 'Revisar grabación',
  pt: 'Verificar gravação',
  de: 'Aufnahme prüfen',
})

/**
 * Names no cause, so it stays true for any kind of interruption. The cause is left to the detail
 * text.
 */
export const recordingCutShortTitle = message({
  en: 'The recording was interrupted',
  'zh-CN': '录音已中断',
  'zh-TW': '錄音已中斷',
  ja: '録音が中断されました',
  fr: 'L’enregistrement a été interrompu',
  es: 'La grabación se interrumpió',
  pt: 'A gravação foi interrompida',
  de: 'Die Aufnahme wurde unterbrochen',
})

/**
 * Blames the interruption on a lost sign-in, so it doesn't fit other causes. The order is
 * deliberate for the reader: what happened, what is kept, then what to do next.
 */
export const recordingCutShortDetail = message({
  en: 'You were signed out. What was recorded so far is kept on this computer. Sign in to go on.',
  'zh-CN': '登录已失效。已录下的内容保存在这台电脑上，登录后可以继续。',
  'zh-TW': '登入已失效。已錄下的內容保存在這台電腦上，登入後可以繼續。',
  ja: 'ログアウトされました。ここまでの録音はこのコンピュータに残っています。続けるにはログインしてください。',
  fr: 'Vous avez été déconnecté. Ce qui a été enregistré est conservé sur cet ordinateur. Connectez-vous pour continuer.',
  es: 'Tu sesión terminó. Lo grabado hasta ahora se conserva en este equipo. Inicia sesión para seguir.',
  pt: 'Sua sessão terminou. O que foi gravado até agora está guardado neste computador. Entre para continuar.',
  de: 'Du wurdest abgemeldet. Was bis dahin aufgenommen wurde, bleibt auf diesem Computer. Melde dich an, um weiterzumachen.',
})
