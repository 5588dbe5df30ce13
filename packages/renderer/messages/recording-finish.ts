/*
 * Supplies the texts for what follows a recording: playback, saving and uploading, the resulting
 * note, and attached files. Most entries are fixed strings, while those that mention a limit or a
 * file name are functions of a small object. Progress, success and failure have separate texts, so
 * the caller has to choose by the actual state; "saved", "note ready" and "uploading" are
 * different claims and do not imply each other.
 */
import { message } from './message'

export { commonTranscribing as recordingTranscribing } from './common-words'

export const recordingPlay = message({
  en: 'Play',
  'zh-CN': '播放',
  'zh-TW': '播放',
  ja: '再生',
  fr: 'Lire',
  es: 'Reproducir',
  pt: 'Reproduzir',
  de: 'Abspielen',
})

/**
 * Names the position control itself and contains no time value, so the current position has to be
 * shown or announced separately.
 */
export const recordingSeek = message({
  en: 'Playback position',
  'zh-CN': '播放位置',
  'zh-TW': '播放位置',
  ja: '再生位置',
  fr: 'Position de lecture',
  es: 'Posición de reproducción',
  pt: 'Posição da reprodução',
  de: 'Wiedergabeposition',
})

export const recordingPlaybackRate = message({
  en: 'Playback speed',
  'zh-CN': '播放速度',
  'zh-TW': '播放速度',
  ja: '再生速度',
  fr: 'Vitesse de lecture',
  es: 'Velocidad de reproducción',
  pt: 'Velocidade de reprodução',
  de: 'Wiedergabetempo',
})

export const recordingPlaybackFailed = message({
  en: 'The audio could not be played. Try again.',
  'zh-CN': '无法播放音频，请重试。',
  'zh-TW': '無法播放音訊，請重試。',
  ja: '音声を再生できませんでした。もう一度お試しください。',
  fr: 'L’audio n’a pas pu être lu. Réessayez.',
  es: 'No se pudo reproducir el audio. Inténtalo de nuevo.',
  pt: 'Não foi possível reproduzir o áudio. Tente de novo.',
  de: 'Die Aufnahme ließ sich nicht abspielen. Versuche es erneut.',
})

/**
 * "Still" presupposes that an earlier save has already failed, so this text suits a failed retry,
 * not a first failure. It also asks the user to keep the window open, because the changes are not
 * yet saved.
 */
export const recordingContentRetryFailed = message({
  en: 'Your changes are still not saved. Keep this window open and try again.',
  'zh-CN': '修改仍未保存。请保持窗口打开并重试。',
  'zh-TW': '變更仍未儲存。請保持視窗開啟並重試。',
  ja: '変更はまだ保存されていません。ウインドウを閉じずにもう一度お試しください。',
  fr: 'Vos modifications ne sont toujours pas sauvegardées. Gardez cette fenêtre ouverte et réessayez.',
  es: 'Tus cambios aún no se guardaron. Deja esta ventana abierta y inténtalo de nuevo.',
  pt: 'Suas alterações ainda não foram salvas. Mantenha esta janela aberta e tente de novo.',
  de: 'Deine Änderungen sind noch nicht gespeichert. Lass dieses Fenster offen und versuche es erneut.',
})

/**
 * Describes work before the upload, while `recordingUploadingAudio` and
 * `recordingUploadingAttachments` name what is being sent. None of them includes a percentage or a
 * count.
 */
export const recordingPreparingAudio = message({
  en: 'Preparing audio',
  'zh-CN': '正在准备音频',
  'zh-TW': '正在準備音訊',
  ja: '音声を準備中',
  fr: 'Préparation de l’audio',
  es: 'Preparando el audio',
  pt: 'Preparando o áudio',
  de: 'Audio wird vorbereitet',
})

export const recordingUploadingAudio = message({
  en: 'Uploading audio',
  'zh-CN': '正在上传音频',
  'zh-TW': '正在上傳音訊',
  ja: '音声をアップロード中',
  fr: 'Envoi de l’audio',
  es: 'Cargando el audio',
  pt: 'Enviando o áudio',
  de: 'Audio wird hochgeladen',
})

export const recordingUploadingAttachments = message({
  en: 'Uploading attachments',
  'zh-CN': '正在上传附件',
  'zh-TW': '正在上傳附件',
  ja: '添付ファイルをアップロード中',
  fr: 'Envoi des pièces jointes',
  es: 'Cargando los adjuntos',
  pt: 'Enviando os anexos',
  de: 'Anhänge werden hochgeladen',
})

/**
 * Describes a pause, not a failure, and asks nothing of the user. `recordingUploadStopped` is the
 * text for an upload that is no longer running.
 */
export const recordingWaitingForNetwork = message({
  en: 'Waiting for the network',
  'zh-CN': '正在等待网络',
  'zh-TW': '正在等待網路',
  ja: 'ネットワークを待機中',
  fr: 'En attente du réseau',
  es: 'Esperando la red',
  pt: 'Aguardando a rede',
  de: 'Warten auf das Netzwerk',
})

/**
 * Confirms the recording only. Whether a note exists is a separate claim, made by
 * `recordingNoteReady`.
 */
export const recordingSaved = message({
  en: 'Recording saved',
  'zh-CN': '录音已保存',
  'zh-TW': '錄音已儲存',
  ja: '録音を保存しました',
  fr: 'Enregistrement sauvegardé',
  es: 'Grabación guardada',
  pt: 'Gravação salva',
  de: 'Aufnahme gespeichert',
})

export const recordingNoteReady = message({
  en: 'Your note is ready',
  'zh-CN': '笔记已生成',
  'zh-TW': '筆記已建立',
  ja: 'ノートができました',
  fr: 'Votre note est prête',
  es: 'Tu nota está lista',
  pt: 'Sua nota está pronta',
  de: 'Deine Notiz ist fertig',
})

/**
 * Tells the user that transcription is theirs to start from the note. Showing it while a
 * transcription is already running would contradict `recordingTranscribing`.
 */
export const recordingAwaitingTranscription = message({
  en: 'Transcribe it in the note',
  'zh-CN': '可在笔记中转写',
  'zh-TW': '可在筆記中轉錄',
  ja: 'ノートで文字起こしできます',
  fr: 'À transcrire dans la note',
  es: 'Transcríbela en la nota',
  pt: 'Transcreva na nota',
  de: 'Transkribiere sie in der Notiz',
})

/**
 * States a final limit and offers no retry, since trying again would not make the recording
 * shorter. It does not say what the limit is.
 */
export const recordingTooLongToTranscribe = message({
  en: 'Too long to transcribe',
  'zh-CN': '录音过长，无法转写',
  'zh-TW': '錄音過長，無法轉錄',
  ja: '長すぎるため文字起こしできません',
  fr: 'Trop long pour être transcrit',
  es: 'Demasiado larga para transcribirla',
  pt: 'Longa demais para transcrever',
  de: 'Zu lang zum Transkribieren',
})

export const recordingNoteNotOpened = message({
  en: 'The note could not be opened.',
  'zh-CN': '无法打开笔记。',
  'zh-TW': '無法開啟筆記。',
  ja: 'ノートを開けませんでした。',
  fr: 'La note n’a pas pu être ouverte.',
  es: 'No se pudo abrir la nota.',
  pt: 'Não foi possível abrir a nota.',
  de: 'Die Notiz konnte nicht geöffnet werden.',
})

export const recordingOpenNote = message({
  en: 'Open note',
  'zh-CN': '打开笔记',
  'zh-TW': '開啟筆記',
  ja: 'ノートを開く',
  fr: 'Ouvrir la note',
  es: 'Abrir nota',
  pt: 'Abrir nota',
  de: 'Notiz öffnen',
})

export const recordingOpenAudio = message({
  en: 'Open audio',
  'zh-CN': '打开音频',
  'zh-TW': '開啟音訊',
  ja: '音声を開く',
  fr: 'Ouvrir l’audio',
  es: 'Abrir el audio',
  pt: 'Abrir o áudio',
  de: 'Audio öffnen',
})

/**
 * Gives the reason and its consequence together: without audio there is nothing to make a note
 * from. It suggests no retry.
 */
export const recordingIssueNoAudio = message({
  en: 'The recording has no audio, so it cannot become a note.',
  'zh-CN': '没有音频，无法生成笔记。',
  'zh-TW': '沒有音訊，無法建立筆記。',
  ja: '音声がないため、ノートを作成できません。',
  fr: 'L’enregistrement ne contient pas de son et ne peut donc pas devenir une note.',
  es: 'Sin audio no se puede crear la nota.',
  pt: 'Sem áudio, não é possível criar a nota.',
  de: 'Die Aufnahme enthält keinen Ton und kann deshalb nicht zur Notiz werden.',
})

export const recordingListen = message({
  en: 'Listen',
  'zh-CN': '试听',
  'zh-TW': '試聽',
  ja: '聴く',
  fr: 'Écouter',
  es: 'Escuchar',
  pt: 'Ouvir',
  de: 'Anhören',
})

/**
 * The label names a deletion and says "leftover" so that the user does not take it for deleting
 * the recording itself; keep that qualifier in each language.
 */
export const recordingRetryCleanup = message({
  en: 'Delete leftover audio',
  'zh-CN': '删除残留音频',
  'zh-TW': '刪除殘留音訊',
  ja: '残った音声を削除',
  fr: 'Supprimer l’audio restant',
  es: 'Eliminar el audio restante',
  pt: 'Excluir o áudio restante',
  de: 'Restliches Audio löschen',
})

export const recordingAddAttachments = message({
  en: 'Add attachments',
  'zh-CN': '添加附件',
  'zh-TW': '新增附件',
  ja: '添付ファイルを追加',
  fr: 'Ajouter des pièces jointes',
  es: 'Añadir adjuntos',
  pt: 'Adicionar anexos',
  de: 'Anhänge hinzufügen',
})

/**
 * Takes the limit as a value so the text follows the caller's number. With `count` 10, English
 * reads "up to 10 attachments". The nouns are written in the plural, so the wording expects a
 * limit of at least two, and the digits are printed without grouping.
 */
export const recordingAttachmentLimit = message<{ count: number }>({
  en: ({ count }) => `A recording can hold up to ${count} attachments.`,
  'zh-CN': ({ count }) => `一段录音最多可添加 ${count} 个附件。`,
  'zh-TW': ({ count }) => `一段錄音最多可新增 ${count} 個附件。`,
  ja: ({ count }) => `1件の録音に添付できるファイルは${count}個までです。`,
  fr: ({ count }) => `Un enregistrement peut contenir jusqu’à ${count} pièces jointes.`,
  es: ({ count }) => `Una grabación admite hasta ${count} adjuntos.`,
  pt: ({ count }) => `Uma gravação pode ter até ${count} anexos.`,
  de: ({ count }) => `Eine Aufnahme kann bis zu ${count} Anhänge haben.`,
})

/**
 * Inserts the file name unchanged between the quotation marks of each language: “a.pdf” in
 * English, « a.pdf » in French and „a.pdf“ in German. Callers pass the bare name, otherwise the
 * quotes would double. The text also states that the file was not attached, so it must not be
 * shown for one that was.
 */
export const recordingAttachmentUnreadable = message<{ name: string }>({
  en: ({ name }) => `“${name}” could not be read, so it was not attached.`,
  'zh-CN': ({ name }) => `无法读取「${name}」，因此未添加。`,
  'zh-TW': ({ name }) => `無法讀取「${name}」，因此未新增。`,
  ja: ({ name }) => `「${name}」を読み取れないため、添付しませんでした。`,
  fr: ({ name }) => `Le fichier « ${name} » est illisible et n’a pas été ajouté.`,
  es: ({ name }) => `No se pudo leer “${name}”, así que no se adjuntó.`,
  pt: ({ name }) => `Não foi possível ler “${name}”, por isso ele não foi anexado.`,
  de: ({ name }) => `„${name}“ kann nicht gelesen werden und wurde nicht angehängt.`,
})

/**
 * A status for a file that has not been saved yet but still may be; `recordingAttachmentFailed` is
 * for one where saving did not succeed. French, Portuguese and German say only "waiting".
 */
export const recordingAttachmentWaiting = message({
  en: 'Waiting to save',
  'zh-CN': '等待保存',
  'zh-TW': '等待儲存',
  ja: '保存待ち',
  fr: 'En attente',
  es: 'Por guardar',
  pt: 'Aguardando',
  de: 'Wartet',
})

export const recordingAttachmentFailed = message({
  en: 'Not saved',
  'zh-CN': '未保存',
  'zh-TW': '未儲存',
  ja: '未保存',
  fr: 'Non sauvegardé',
  es: 'Sin guardar',
  pt: 'Não salvo',
  de: 'Nicht gespeichert',
})

/**
 * Explains that the file now belongs to the note, so its absence here is no loss.
 * `recordingAttachmentUnavailable` instead describes a temporary state and does not say where the
 * file is.
 */
export const recordingAttachmentReleased = message({
  en: 'This file is in the note now.',
  'zh-CN': '此文件已保存到笔记。',
  'zh-TW': '此檔案已儲存到筆記。',
  ja: 'このファイルはノートに保存されています。',
  fr: 'Ce fichier se trouve maintenant dans la note.',
  es: 'Este archivo ya está en la nota.',
  pt: 'Este arquivo agora está na nota.',
  de: 'Diese Datei ist jetzt in der Notiz.',
})

export const recordingAttachmentUnavailable = message({
  en: 'This file is not available right now.',
  'zh-CN': '此文件暂时不可用。',
  'zh-TW': '此檔案暫時無法使用。',
  ja: 'このファイルは現在利用できません。',
  fr: 'Ce fichier est indisponible pour le moment.',
  es: 'Este archivo no está disponible ahora.',
  pt: 'Este arquivo não está disponível agora.',
  de: 'Diese Datei ist gerade nicht verfügbar.',
})

/**
 * Puts the file name into the label so that several remove actions in one list can be told apart.
 * It uses the same quotation marks per language as `recordingAttachmentUnreadable`.
 */
export const recordingAttachmentRemove = message<{ name: string }>({
  en: ({ name }) => `Remove “${name}”`,
  'zh-CN': ({ name }) => `移除「${name}」`,
  'zh-TW': ({ name }) => `移除「${name}」`,
  ja: ({ name }) => `「${name}」を外す`,
  fr: ({ name }) => `Retirer « ${name} »`,
  es: ({ name }) => `Quitar “${name}”`,
  pt: ({ name }) => `Remover “${name}”`,
  de: ({ name }) => `„${name}“ entfernen`,
})

/**
 * Gives neither a cause nor a next step, so a reason or a retry action has to come from another
 * text.
 */
export const recordingUploadStopped = message({
  en: 'Upload stopped',
  'zh-CN': '上传已停止',
  'zh-TW': '上傳已停止',
  ja: 'アップロードを停止しました',
  fr: 'Envoi interrompu',
  es: 'Carga detenida',
  pt: 'Envio interrompido',
  de: 'Upload angehalten',
})
