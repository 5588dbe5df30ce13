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
  en: 'Could not open the permissions window',
  'zh-CN': '无法打开权限窗口',
  'zh-TW': '無法開啟權限視窗',
  ja: '権限のウインドウを開けませんでした',
  fr: 'Impossible d’ouvrir la fenêtre des autorisations',
  es: 'No se pudo abrir la ventana de permisos',
  pt: 'Não foi possível abrir a janela de permissões',
  de: 'Das Fenster für Berechtigungen ließ sich nicht öffnen',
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
