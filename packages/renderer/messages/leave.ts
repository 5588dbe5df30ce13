/*
 * Words the questions and notices shown when someone leaves while something is unfinished: unsaved
 * changes, a draft, uploads, a recording, or text kept only on the device. A situation usually has
 * a title, a description and matching actions such as staying, waiting, discarding or cancelling.
 * The descriptions differ mainly in what they say is lost and what is kept, so choosing the right
 * one matters more than the similar names suggest. The title for saving in progress is borrowed
 * from the shared common words.
 */
import { message } from './message'

export { commonSaving as leaveWaitingTitle } from './common-words'

/**
 * Goes with leaveWaitingTitle while the save is still running. It says "first", meaning that
 * leaving follows the save.
 */
export const leaveWaitingDescription = message({
  en: 'Your latest changes are being saved first.',
  'zh-CN': '先保存最新的更改。',
  'zh-TW': '先儲存最新的變更。',
  ja: '先に最新の変更を保存しています。',
  fr: 'Vos dernières modifications sont d’abord sauvegardées.',
  es: 'Primero se guardan tus últimos cambios.',
  pt: 'Suas últimas alterações estão sendo salvas primeiro.',
  de: 'Deine letzten Änderungen werden zuerst gespeichert.',
})

/**
 * Title for a save that failed, as opposed to one that is still running.
 */
export const leaveFailedTitle = message({
  en: 'Your changes were not saved',
  'zh-CN': '更改未保存',
  'zh-TW': '變更尚未儲存',
  ja: '変更を保存できませんでした',
  fr: 'Vos modifications n’ont pas été sauvegardées',
  es: 'No se guardaron tus cambios',
  pt: 'Suas alterações não foram salvas',
  de: 'Deine Änderungen wurden nicht gespeichert',
})

/**
 * Says the changes are still in this window, so they must be held there until the reader tries
 * again or discards them. Clearing them before the choice is made would make the text false.
 */
export const leaveFailedDescription = message({
  en: 'They are still in this window. Try again, or discard them and leave.',
  'zh-CN': '更改仍在此窗口中。可以重试，或放弃更改后离开。',
  'zh-TW': '變更仍在這個視窗中。可以重試，或捨棄變更後離開。',
  ja: '変更はこのウインドウに残っています。再試行するか、破棄して離れてください。',
  fr: 'Elles sont toujours dans cette fenêtre. Réessayez, ou abandonnez-les pour quitter.',
  es: 'Siguen en esta ventana. Vuelve a intentarlo, o descártalos y sal.',
  pt: 'Elas continuam nesta janela. Tente de novo, ou descarte-as e saia.',
  de: 'Sie sind noch in diesem Fenster. Versuche es erneut oder verwirf sie, um fortzufahren.',
})

/**
 * Asks about a draft as a whole. For edits or input that are not a draft, use leaveTextTitle.
 */
export const leaveDraftTitle = message({
  en: 'Discard the draft?',
  'zh-CN': '放弃草稿？',
  'zh-TW': '要捨棄草稿嗎？',
  ja: '下書きを破棄しますか？',
  fr: 'Abandonner le brouillon ?',
  es: '¿Descartar el borrador?',
  pt: 'Descartar o rascunho?',
  de: 'Entwurf verwerfen?',
})

/**
 * Warns of real loss. It must not be used for a draft that remains on the device;
 * leaveKeptDraftDescription says the opposite.
 */
export const leaveDraftDescription = message({
  en: 'The draft has not been saved and is lost when you leave.',
  'zh-CN': '草稿尚未保存，离开后将丢失。',
  'zh-TW': '草稿尚未儲存，離開後將會遺失。',
  ja: '下書きは保存されていません。離れると失われます。',
  fr: 'Le brouillon n’est pas sauvegardé et sera perdu si vous quittez.',
  es: 'El borrador no está guardado y se perderá si sales.',
  pt: 'O rascunho não foi salvo e será perdido se você sair.',
  de: 'Der Entwurf ist nicht gespeichert und geht beim Verlassen verloren.',
})

export const leaveTextTitle = message({
  en: 'Discard your changes?',
  'zh-CN': '要放弃更改吗？',
  'zh-TW': '要捨棄變更嗎？',
  ja: '変更を破棄しますか？',
  fr: 'Abandonner vos modifications ?',
  es: '¿Descartar los cambios?',
  pt: 'Descartar as alterações?',
  de: 'Änderungen verwerfen?',
})

/**
 * Covers input typed in place. It says only that the text is unsaved; the question of discarding
 * it is put by leaveTextTitle.
 */
export const leaveTextDescription = message({
  en: 'What you wrote here has not been saved.',
  'zh-CN': '这里填写的内容尚未保存。',
  'zh-TW': '這裡填寫的內容尚未儲存。',
  ja: 'ここに入力した内容はまだ保存されていません。',
  fr: 'Ce que vous avez saisi ici n’est pas sauvegardé.',
  es: 'Lo que escribiste aquí no se ha guardado.',
  pt: 'O que você digitou aqui não foi salvo.',
  de: 'Deine Eingaben sind noch nicht gespeichert.',
})

/**
 * Title for pending uploads. It says "unfinished", which is true of uploads still running as well
 * as of one that failed, so it can stand above any of the upload descriptions below.
 */
export const leaveUploadTitle = message({
  en: 'Uploads are unfinished',
  'zh-CN': '仍有上传待完成',
  'zh-TW': '仍有上傳待完成',
  ja: '未完了のアップロードがあります',
  fr: 'Des envois sont en attente',
  es: 'Hay cargas pendientes',
  pt: 'Há envios pendentes',
  de: 'Uploads sind noch offen',
})

/**
 * Offers two ways on, matching leaveWait and leaveCancelUploads. Waiting makes sense only while
 * uploads can still finish; after a failure use leaveUploadFailedDescription.
 */
export const leaveUploadDescription = message({
  en: 'Wait for the files to finish uploading, or cancel the uploads and leave.',
  'zh-CN': '可以等待文件上传完成，或取消上传后离开。',
  'zh-TW': '可以等待檔案上傳完成，或取消上傳後離開。',
  ja: '完了を待つか、アップロードをキャンセルして離れてください。',
  fr: 'Attendez la fin des envois, ou annulez-les pour quitter.',
  es: 'Espera a que terminen las cargas, o cancélalas y sal.',
  pt: 'Aguarde o fim dos envios, ou cancele-os e saia.',
  de: 'Warte, bis die Uploads fertig sind, oder brich sie ab, um fortzufahren.',
})

/**
 * For the time after the reader has chosen to wait. It promises that leaving happens by itself
 * once the last file is uploaded, so no further click should be required.
 */
export const leaveUploadWaitingDescription = message({
  en: 'You will leave as soon as the last file is uploaded.',
  'zh-CN': '最后一个文件上传完成后即会离开。',
  'zh-TW': '最後一個檔案上傳完成後就會離開。',
  ja: '最後のファイルのアップロードが終わりしだい続行します。',
  fr: 'Vous quitterez dès que le dernier fichier sera envoyé.',
  es: 'Saldrás en cuanto se cargue el último archivo.',
  pt: 'Você sairá assim que o último arquivo for enviado.',
  de: 'Es geht weiter, sobald die letzte Datei hochgeladen ist.',
})

/**
 * For the time between choosing to cancel and the uploads having stopped. The ellipsis marks it as
 * still in progress.
 */
export const leaveUploadCancellingDescription = message({
  en: 'Cancelling the uploads…',
  'zh-CN': '正在取消上传…',
  'zh-TW': '正在取消上傳…',
  ja: 'アップロードをキャンセル中…',
  fr: 'Annulation des envois…',
  es: 'Cancelando las cargas…',
  pt: 'Cancelando os envios…',
  de: 'Uploads werden abgebrochen…',
})

/**
 * Replaces the offer to wait, because a failed upload will not finish by waiting. The choices
 * become staying to try again or cancelling, which fits leaveStay and leaveCancelUploads.
 */
export const leaveUploadFailedDescription = message({
  en: 'An upload did not finish. Stay to try it again, or cancel the uploads and leave.',
  'zh-CN': '有上传未完成。可以留下重试，或取消上传后离开。',
  'zh-TW': '有上傳未完成。可以留下重試，或取消上傳後離開。',
  ja: '完了しなかったアップロードがあります。とどまって再試行するか、キャンセルして離れてください。',
  fr: 'Un envoi n’a pas abouti. Restez pour réessayer, ou annulez les envois pour quitter.',
  es: 'Una carga no terminó. Quédate para reintentarla, o cancela las cargas y sal.',
  pt: 'Um envio não foi concluído. Fique para tentar de novo, ou cancele os envios e saia.',
  de: 'Ein Upload wurde nicht fertig. Bleib, um es erneut zu versuchen, oder brich die Uploads ab.',
})

/**
 * Declines to leave and changes nothing else, so it suits any of these questions.
 */
export const leaveStay = message({
  en: 'Stay',
  'zh-CN': '留下',
  'zh-TW': '留下',
  ja: 'とどまる',
  fr: 'Rester',
  es: 'Quedarse',
  pt: 'Ficar',
  de: 'Bleiben',
})

/**
 * Label for giving up edits. French and German use the bare verb, so the title or description
 * nearby has to say what is being discarded.
 */
export const leaveDiscard = message({
  en: 'Discard changes',
  'zh-CN': '放弃更改',
  'zh-TW': '捨棄變更',
  ja: '変更を破棄',
  fr: 'Abandonner',
  es: 'Descartar cambios',
  pt: 'Descartar alterações',
  de: 'Verwerfen',
})

/**
 * Names the draft explicitly and goes with leaveDraftTitle.
 */
export const leaveDiscardDraft = message({
  en: 'Discard draft',
  'zh-CN': '放弃草稿',
  'zh-TW': '捨棄草稿',
  ja: '下書きを破棄',
  fr: 'Abandonner le brouillon',
  es: 'Descartar borrador',
  pt: 'Descartar rascunho',
  de: 'Entwurf verwerfen',
})

export const leaveCancelUploads = message({
  en: 'Cancel uploads',
  'zh-CN': '取消上传',
  'zh-TW': '取消上傳',
  ja: 'アップロードをキャンセル',
  fr: 'Annuler les envois',
  es: 'Cancelar cargas',
  pt: 'Cancelar envios',
  de: 'Uploads abbrechen',
})

/**
 * Chooses to stay until the uploads end; leaveUploadWaitingDescription describes what happens
 * next.
 */
export const leaveWait = message({
  en: 'Wait',
  'zh-CN': '等待',
  'zh-TW': '等待',
  ja: '待つ',
  fr: 'Attendre',
  es: 'Esperar',
  pt: 'Aguardar',
  de: 'Warten',
})

/**
 * Asks about ending the recording, not about losing it. The matching action is leaveEndRecording.
 */
export const leaveRecordingTitle = message({
  en: 'End the recording?',
  'zh-CN': '结束录音？',
  'zh-TW': '要結束錄音嗎？',
  ja: '録音を終了しますか？',
  fr: 'Terminer l’enregistrement ?',
  es: '¿Finalizar la grabación?',
  pt: 'Concluir a gravação?',
  de: 'Aufnahme beenden?',
})

/**
 * Makes two statements: continuing stops the recording, and what was recorded up to then is kept.
 * Leaving therefore has to end the recording in a way that preserves it, not drop it.
 */
export const leaveRecordingDescription = message({
  en: 'If you continue, the recording stops. What you have recorded so far is kept.',
  'zh-CN': '继续将结束录音。已录下的内容会保留。',
  'zh-TW': '繼續會結束錄音。已錄下的內容會保留。',
  ja: '続けると、録音が終了します。ここまでの録音は残ります。',
  fr: 'Continuer termine l’enregistrement. Ce qui a déjà été enregistré est conservé.',
  es: 'Si continúas, terminará la grabación. Lo grabado hasta ahora se conserva.',
  pt: 'Continuar encerra a gravação. O que já foi gravado é mantido.',
  de: 'Wenn du fortfährst, endet die Aufnahme. Das bisher Aufgenommene bleibt erhalten.',
})

export const leaveEndRecording = message({
  en: 'End recording',
  'zh-CN': '结束录音',
  'zh-TW': '結束錄音',
  ja: '録音を終了',
  fr: 'Terminer l’enregistrement',
  es: 'Finalizar grabación',
  pt: 'Concluir gravação',
  de: 'Aufnahme beenden',
})

/**
 * Reassures before explaining. It fits both descriptions below, since text waiting for the account
 * and an unfinished draft are each kept on this device.
 */
export const leaveKeptTitle = message({
  en: 'Your text is kept on this device',
  'zh-CN': '内容已保留在这台设备上',
  'zh-TW': '內容已保留在這部裝置上',
  ja: 'テキストはこのデバイスに残っています',
  fr: 'Votre texte est conservé sur cet appareil',
  es: 'Tu texto se conserva en este dispositivo',
  pt: 'Seu texto está guardado neste dispositivo',
  de: 'Dein Text bleibt auf diesem Gerät',
})

/**
 * For text that will be saved without further action. Two conditions are named, being connected
 * and being signed in, and both must hold on this device: going online while signed out is not
 * enough. Do not use it for a draft that the reader still has to finish.
 */
export const leaveKeptDescription = message({
  en: 'It has not reached your account yet. You can leave: it is saved as soon as you are connected and signed in here.',
  'zh-CN': '内容尚未保存到你的账号。可以放心离开：在此设备联网并登录后会自动保存。',
  'zh-TW': '內容尚未儲存到你的帳號。可以放心離開：在這部裝置連線並登入後會自動儲存。',
  ja: 'まだアカウントに保存されていません。離れてもかまいません。このデバイスがオンラインでログイン中になれば、自動で保存されます。',
  fr: 'Il n’est pas encore dans votre compte. Vous pouvez quitter : il sera sauvegardé dès que votre compte sera de nouveau joignable ici.',
  es: 'Aún no llegó a tu cuenta. Puedes salir: se guardará en cuanto tengas conexión y la sesión iniciada aquí.',
  pt: 'Ele ainda não chegou à sua conta. Você pode sair: ele será salvo assim que houver conexão e sua sessão estiver ativa aqui.',
  de: 'Er ist noch nicht in deinem Konto. Du kannst fortfahren: Er wird gespeichert, sobald du hier verbunden und angemeldet bist.',
})

/**
 * For a draft kept on the device. Unlike leaveKeptDescription it promises no automatic saving,
 * only that the reader can come back and finish it here.
 */
export const leaveKeptDraftDescription = message({
  en: 'It has not been saved yet. You can leave, and finish it here later.',
  'zh-CN': '内容尚未保存。可以放心离开，以后在这台设备上继续写完。',
  'zh-TW': '內容尚未儲存。可以放心離開，日後在這部裝置上繼續寫完。',
  ja: 'まだ保存されていません。離れてもかまいません。後でこのデバイスで続きを書けます。',
  fr: 'Il n’est pas encore sauvegardé. Vous pouvez quitter et le terminer ici plus tard.',
  es: 'Aún no está guardado. Puedes salir y terminarlo aquí más tarde.',
  pt: 'Ele ainda não foi salvo. Você pode sair e terminá-lo aqui depois.',
  de: 'Er ist noch nicht gespeichert. Du kannst fortfahren und ihn später hier fertig schreiben.',
})

/**
 * Leaves without discarding anything, so it belongs with the two "kept" descriptions. German says
 * just "continue", in keeping with the wording of those descriptions.
 */
export const leaveKeep = message({
  en: 'Keep and leave',
  'zh-CN': '保留并离开',
  'zh-TW': '保留並離開',
  ja: '残して離れる',
  fr: 'Garder et quitter',
  es: 'Conservar y salir',
  pt: 'Manter e sair',
  de: 'Fortfahren',
})

/**
 * Separates two parts with different outcomes. The recording is kept up to the moment the disk
 * became full, while text written in it after that moment is lost on leaving. For example, with a
 * disk that fills at minute 40, audio up to minute 40 remains and a note typed at minute 42 does
 * not.
 */
export const leaveDiskFullDescription = message({
  en: 'The recording is kept up to the moment when the disk was full. Only what you have written in it since then is lost if you leave.',
  'zh-CN': '磁盘写满之前的录音都已保存。离开后，只有你在那之后写下的文字会丢失。',
  'zh-TW': '磁碟寫滿之前的錄音都已保存。離開後，只有你在那之後寫下的文字會遺失。',
  ja: 'ディスクがいっぱいになるまでの録音は保存されています。離れると、その後に書いた文字だけが失われます。',
  fr: 'L’enregistrement est conservé jusqu’au moment où le disque s’est rempli. Si vous quittez, seul ce que vous y avez écrit depuis est perdu.',
  es: 'La grabación se conserva hasta el momento en que se llenó el disco. Si sales, solo se pierde lo que escribiste en ella desde entonces.',
  pt: 'A gravação está guardada até o momento em que o disco ficou cheio. Se sair, só se perde o que você escreveu nela desde então.',
  de: 'Die Aufnahme ist bis zu dem Moment gesichert, in dem der Speicher voll war. Nur was du seitdem dazugeschrieben hast, geht beim Verlassen verloren.',
})

/**
 * A plain "leave" that names neither keeping nor discarding, so the description beside it has to
 * state the consequence.
 */
export const leaveAnyway = message({
  en: 'Leave',
  'zh-CN': '离开',
  'zh-TW': '離開',
  ja: '離れる',
  fr: 'Quitter',
  es: 'Salir',
  pt: 'Sair',
  de: 'Verlassen',
})
