/*
 * Supplies texts in eight languages about changes made in a recording and their way into a note:
 * still being sent, not sent, not checked for, or saved while the note failed to refresh. The
 * constants are built by message when the module loads; they take no parameters, share no state
 * and need no order of calls.
 */
import { message } from './message'

export const custodyPending = message({
  en: 'Changes from the recording are on their way',
  'zh-CN': '录音中的修改正在同步',
  'zh-TW': '錄音中的變更正在同步',
  ja: '録音での変更を同期中',
  fr: 'Les modifications de l’enregistrement sont en cours d’envoi',
  es: 'Sincronizando los cambios de la grabación',
  pt: 'Sincronizando as alterações da gravação',
  de: 'Änderungen aus der Aufnahme werden übertragen',
})

/**
 * Says that sending failed, where custodyPending says it is still under way. Swapping them would
 * leave the user waiting for something that has stopped.
 */
export const custodyBlocked = message({
  en: 'Changes from the recording could not be sent',
  'zh-CN': '录音中的修改未能同步',
  'zh-TW': '錄音中的變更無法同步',
  ja: '録音での変更を同期できませんでした',
  fr: 'Les modifications de l’enregistrement n’ont pas pu être envoyées',
  es: 'No se pudieron enviar los cambios de la grabación',
  pt: 'Não foi possível enviar as alterações da gravação',
  de: 'Änderungen aus der Aufnahme wurden nicht übertragen',
})

export const custodyOpenRecording = message({
  en: 'Open recording',
  'zh-CN': '打开录音',
  'zh-TW': '開啟錄音',
  ja: '録音を開く',
  fr: 'Ouvrir l’enregistrement',
  es: 'Abrir grabación',
  pt: 'Abrir gravação',
  de: 'Aufnahme öffnen',
})

export const custodyDiscoveryFailed = message({
  en: 'Recordings on this computer could not be checked for newer changes.',
  'zh-CN': '无法检查这台电脑上的录音是否有更新的修改。',
  'zh-TW': '無法檢查這台電腦上的錄音是否有較新的變更。',
  ja: 'このコンピュータの録音に新しい変更があるか確認できませんでした。',
  fr: 'Impossible de vérifier si les enregistrements de cet ordinateur contiennent des modifications plus récentes.',
  es: 'No se pudo comprobar si las grabaciones de este equipo tienen cambios más recientes.',
  pt: 'Não foi possível verificar se as gravações deste computador têm alterações mais recentes.',
  de: 'Die Aufnahmen auf diesem Computer konnten nicht auf neuere Änderungen geprüft werden.',
})

/**
 * Opens by stating that saving succeeded, so it fits a failure after the save. Shown for a failed
 * save, it would call lost edits kept.
 */
export const custodyReadbackFailed = message({
  en: 'Your changes are saved, but the note could not be refreshed.',
  'zh-CN': '修改已保存，但笔记未能刷新。',
  'zh-TW': '變更已儲存，但筆記無法重新整理。',
  ja: '変更は保存されましたが、ノートを更新できませんでした。',
  fr: 'Vos modifications sont sauvegardées, mais la note n’a pas pu être actualisée.',
  es: 'Tus cambios se guardaron, pero no se pudo actualizar la nota.',
  pt: 'Suas alterações foram salvas, mas não foi possível atualizar a nota.',
  de: 'Deine Änderungen sind gespeichert, aber die Notiz konnte nicht aktualisiert werden.',
})
