/*
 * Holds the display text for a list of recordings kept on the user's computer: headings, actions,
 * confirmation questions and failure notices. Each entry hands `message` one variant per language,
 * in eight languages, and is built once when the module loads. Fixed texts are plain strings,
 * while texts that carry a count or a name are functions over a typed parameter object, so the
 * caller has to supply that value. The damaged-recordings text goes through `plural` in the
 * languages whose grammar changes with the number. One shared word is re-exported under a local
 * name, so it can be imported from here with the rest.
 */
import { message, plural } from './message'

export { commonContinue as recoveryContinue } from './common-words'

export const recoveryTitle = message({
  en: 'Audio on this computer',
  'zh-CN': '这台电脑上的录音',
  'zh-TW': '這台電腦上的錄音',
  ja: 'このコンピュータの録音',
  fr: 'Audio sur cet ordinateur',
  es: 'Audio en este equipo',
  pt: 'Áudio neste computador',
  de: 'Audio auf diesem Computer',
})

/**
 * Explains what would be listed instead of only saying that nothing is there. It names two kinds
 * of entry, interrupted recordings and backups of finished ones, so a third kind in the list would
 * have to be added to all eight variants.
 */
export const recoveryEmpty = message({
  en: 'Interrupted recordings and backups of finished ones appear here.',
  'zh-CN': '中断的录音和已完成录音的备份会显示在这里。',
  'zh-TW': '中斷的錄音和已完成錄音的備份會顯示在這裡。',
  ja: '中断された録音と、完了した録音のバックアップがここに表示されます。',
  fr: 'Les enregistrements interrompus et les copies de secours des enregistrements terminés apparaissent ici.',
  es: 'Aquí aparecen las grabaciones interrumpidas y las copias de seguridad de las terminadas.',
  pt: 'As gravações interrompidas e os backups das concluídas aparecem aqui.',
  de: 'Unterbrochene Aufnahmen und Sicherungskopien fertiger Aufnahmen erscheinen hier.',
})

/**
 * Kept apart from recoveryEmpty because being signed out says nothing about whether recordings
 * exist; the empty text would suggest that there are none.
 */
export const recoverySignedOut = message({
  en: 'Sign in to see your recordings on this computer.',
  'zh-CN': '登录后即可查看你在这台电脑上的录音。',
  'zh-TW': '登入後即可查看你在這台電腦上的錄音。',
  ja: 'ログインすると、このコンピュータの録音が表示されます。',
  fr: 'Connectez-vous pour voir vos enregistrements sur cet ordinateur.',
  es: 'Inicia sesión para ver tus grabaciones en este equipo.',
  pt: 'Entre para ver suas gravações neste computador.',
  de: 'Melde dich an, um deine Aufnahmen auf diesem Computer zu sehen.',
})

/**
 * `count` arrives as a string and is used twice: the string itself is printed, and `Number(count)`
 * picks the wording. With '1' English gives "1 recording is damaged. Its files are kept."; with
 * '3' it gives "3 recordings are damaged. Their files are kept." The string must be one that
 * `Number` can parse, since a grouped '1,200' turns into NaN and no longer carries a quantity to
 * choose by.
 */
export const recoveryUnreadable = message<{ count: string }>({
  en: ({ count }) =>
    plural('en', Number(count), {
      one: `${count} recording is damaged. Its files are kept.`,
      other: `${count} recordings are damaged. Their files are kept.`,
    }),
  'zh-CN': ({ count }) => `${count} 段录音已损坏，文件仍然保留。`,
  'zh-TW': ({ count }) => `${count} 段錄音已損壞，檔案仍然保留。`,
  // Japanese, like the two Chinese variants above, has no singular and plural to choose between,
  // so the count goes straight into a single sentence with a counter word.
  ja: ({ count }) => `${count}件の録音が破損しています。ファイルは残っています。`,
  // The language tag passed to `plural` has to match the key it sits under, because languages
  // disagree on which numbers take the singular; French uses it for 0 as well as 1.
  fr: ({ count }) =>
    plural('fr', Number(count), {
      one: `${count} enregistrement est endommagé. Ses fichiers sont conservés.`,
      other: `${count} enregistrements sont endommagés. Leurs fichiers sont conservés.`,
    }),
  es: ({ count }) =>
    plural('es', Number(count), {
      one: `${count} grabación está dañada. Sus archivos se conservan.`,
      other: `${count} grabaciones están dañadas. Sus archivos se conservan.`,
    }),
  pt: ({ count }) =>
    plural('pt', Number(count), {
      one: `${count} gravação está danificada. Os arquivos foram mantidos.`,
      other: `${count} gravações estão danificadas. Os arquivos foram mantidos.`,
    }),
  de: ({ count }) =>
    plural('de', Number(count), {
      one: `${count} Aufnahme ist beschädigt. Ihre Dateien bleiben erhalten.`,
      other: `${count} Aufnahmen sind beschädigt. Ihre Dateien bleiben erhalten.`,
    }),
})

export const recoveryOpenFolder = message({
  en: 'Open folder',
  'zh-CN': '打开文件夹',
  'zh-TW': '開啟資料夾',
  ja: 'フォルダを開く',
  fr: 'Ouvrir le dossier',
  es: 'Abrir carpeta',
  pt: 'Abrir pasta',
  de: 'Ordner öffnen',
})

export const recoveryFolderFailed = message({
  en: 'The folder could not be opened.',
  'zh-CN': '无法打开文件夹。',
  'zh-TW': '無法開啟資料夾。',
  ja: 'フォルダを開けませんでした。',
  fr: 'Le dossier n’a pas pu être ouvert.',
  es: 'No se pudo abrir la carpeta.',
  pt: 'Não foi possível abrir a pasta.',
  de: 'Der Ordner konnte nicht geöffnet werden.',
})

export const recoveryRestore = message({
  en: 'Restore as note',
  'zh-CN': '恢复为笔记',
  'zh-TW': '還原為筆記',
  ja: 'ノートとして復元',
  fr: 'Restaurer en note',
  es: 'Restaurar como nota',
  pt: 'Restaurar como nota',
  de: 'Als Notiz wiederherstellen',
})

export const recoveryBackup = message({
  en: 'Backup',
  'zh-CN': '备份',
  'zh-TW': '備份',
  ja: 'バックアップ',
  fr: 'Copie de secours',
  es: 'Copia de seguridad',
  pt: 'Backup',
  de: 'Sicherungskopie',
})

export const recoveryDeleteBackup = message({
  en: 'Delete backup',
  'zh-CN': '删除备份',
  'zh-TW': '刪除備份',
  ja: 'バックアップを削除',
  fr: 'Supprimer la copie',
  es: 'Eliminar copia',
  pt: 'Excluir backup',
  de: 'Sicherungskopie löschen',
})

/**
 * The name goes into the question exactly as given, inside the quotation marks of each language,
 * so callers pass it without quotes of their own. With the name 'Standup' the English text reads:
 * Delete the backup of “Standup”?
 */
export const recoveryDeleteBackupTitle = message<{ name: string }>({
  en: ({ name }) => `Delete the backup of “${name}”?`,
  'zh-CN': ({ name }) => `删除「${name}」的备份？`,
  'zh-TW': ({ name }) => `刪除「${name}」的備份？`,
  ja: ({ name }) => `「${name}」のバックアップを削除しますか？`,
  fr: ({ name }) => `Supprimer la copie de secours de « ${name} » ?`,
  es: ({ name }) => `¿Eliminar la copia de seguridad de “${name}”?`,
  pt: ({ name }) => `Excluir o backup de “${name}”?`,
  de: ({ name }) => `Sicherungskopie von „${name}“ löschen?`,
})

/**
 * "Its" points back to the recording named in recoveryDeleteBackupTitle, so this sentence needs
 * that question before it. The condition about the note matters: nothing is promised about the
 * audio when the note is already gone.
 */
export const recoveryDeleteBackupDetail = message({
  en: 'Its note, if you still have it, keeps its own audio.',
  'zh-CN': '对应的笔记如果还在，其中的音频会保留。',
  'zh-TW': '對應的筆記如果還在，其中的音訊會保留。',
  ja: 'ノートが残っていれば、その音声はそのまま残ります。',
  fr: 'Si sa note existe encore, elle garde son propre audio.',
  es: 'Si su nota todavía existe, conserva su propio audio.',
  pt: 'Se a nota ainda existir, ela mantém o próprio áudio.',
  de: 'Gibt es die Notiz noch, behält sie ihr eigenes Audio.',
})

/**
 * Asks about giving up a recording, not a backup copy. French uses "Supprimer" for both questions,
 * while the other languages keep two different verbs, so the two entries can't be merged.
 */
export const recoveryDiscardTitle = message<{ name: string }>({
  en: ({ name }) => `Discard “${name}”?`,
  'zh-CN': ({ name }) => `丢弃「${name}」？`,
  'zh-TW': ({ name }) => `捨棄「${name}」？`,
  ja: ({ name }) => `「${name}」を破棄しますか？`,
  fr: ({ name }) => `Supprimer « ${name} » ?`,
  es: ({ name }) => `¿Descartar “${name}”?`,
  pt: ({ name }) => `Descartar “${name}”?`,
  de: ({ name }) => `„${name}“ verwerfen?`,
})

/**
 * Promises that the recordings still exist, so it suits a failed read and not a recording known to
 * be missing, which recordingGone describes.
 */
export const recoveryScanFailed = message({
  en: 'Your recordings could not be read. They are still on this computer.',
  'zh-CN': '无法读取录音，它们仍在这台电脑上。',
  'zh-TW': '無法讀取錄音，它們仍在這台電腦上。',
  ja: '録音を読み込めませんでした。録音はこのコンピュータに残っています。',
  fr: 'Vos enregistrements n’ont pas pu être lus. Ils sont toujours sur cet ordinateur.',
  es: 'No se pudieron leer tus grabaciones. Siguen en este equipo.',
  pt: 'Não foi possível ler suas gravações. Elas continuam neste computador.',
  de: 'Deine Aufnahmen konnten nicht gelesen werden. Sie sind noch auf diesem Computer.',
})

export const recoveryOpenFailed = message({
  en: 'The recording could not be opened. It is still on this computer. Try again.',
  'zh-CN': '无法打开录音，它仍在这台电脑上。请重试。',
  'zh-TW': '無法開啟錄音，它仍在這台電腦上。請重試。',
  ja: '録音を開けませんでした。録音はこのコンピュータに残っています。もう一度お試しください。',
  fr: 'L’enregistrement n’a pas pu être ouvert. Il est toujours sur cet ordinateur. Réessayez.',
  es: 'No se pudo abrir la grabación. Sigue en este equipo. Inténtalo de nuevo.',
  pt: 'Não foi possível abrir a gravação. Ela continua neste computador. Tente de novo.',
  de: 'Die Aufnahme konnte nicht geöffnet werden. Sie ist noch auf diesem Computer. Versuche es erneut.',
})

export const recoveryExportFailed = message({
  en: 'The audio was not exported. It is still on this computer. Try again.',
  'zh-CN': '音频未能导出，它仍在这台电脑上。请重试。',
  'zh-TW': '音訊未能匯出，它仍在這台電腦上。請重試。',
  ja: '音声を書き出せませんでした。音声はこのコンピュータに残っています。もう一度お試しください。',
  fr: 'L’audio n’a pas été exporté. Il est toujours sur cet ordinateur. Réessayez.',
  es: 'El audio no se exportó. Sigue en este equipo. Inténtalo de nuevo.',
  pt: 'O áudio não foi exportado. Ele continua neste computador. Tente de novo.',
  de: 'Die Aufnahme wurde nicht exportiert. Sie ist noch auf diesem Computer. Versuche es erneut.',
})

/**
 * States two facts besides the failure: no note exists and the audio is still there. A restore
 * that breaks off after creating a note would need other wording, because "Try again" could then
 * lead to a second note.
 */
export const recoveryRestoreFailed = message({
  en: 'No note was made. The audio is still on this computer. Try again.',
  'zh-CN': '未能生成笔记，音频仍在这台电脑上。请重试。',
  'zh-TW': '未能建立筆記，音訊仍在這台電腦上。請重試。',
  ja: 'ノートを作成できませんでした。音声はこのコンピュータに残っています。もう一度お試しください。',
  fr: 'Aucune note n’a été créée. L’audio est toujours sur cet ordinateur. Réessayez.',
  es: 'No se creó ninguna nota. El audio sigue en este equipo. Inténtalo de nuevo.',
  pt: 'Nenhuma nota foi criada. O áudio continua neste computador. Tente de novo.',
  de: 'Es wurde keine Notiz angelegt. Die Aufnahme ist noch auf diesem Computer. Versuche es erneut.',
})

/**
 * Makes a stronger claim than recordingDiscardFailed, which says just that the discard did not
 * happen. This text is true only when the failure came before anything was removed.
 */
export const recoveryDiscardFailed = message({
  en: 'Nothing was deleted. Try again.',
  'zh-CN': '没有删除任何内容，请重试。',
  'zh-TW': '沒有刪除任何內容，請重試。',
  ja: '何も削除されていません。もう一度お試しください。',
  fr: 'Rien n’a été supprimé. Réessayez.',
  es: 'No se eliminó nada. Inténtalo de nuevo.',
  pt: 'Nada foi excluído. Tente de novo.',
  de: 'Es wurde nichts gelöscht. Versuche es erneut.',
})

export const recoveryInUse = message({
  en: 'Another window is using this recording. Try again when it is done.',
  'zh-CN': '另一个窗口正在使用这段录音，请等它完成后再试。',
  'zh-TW': '另一個視窗正在使用這段錄音，請等它完成後再試。',
  ja: '別のウインドウがこの録音を使用中です。終わってからもう一度お試しください。',
  fr: 'Une autre fenêtre utilise cet enregistrement. Réessayez quand elle aura terminé.',
  es: 'Otra ventana está usando esta grabación. Inténtalo de nuevo cuando termine.',
  pt: 'Outra janela está usando esta gravação. Tente de novo quando ela terminar.',
  de: 'Ein anderes Fenster verwendet diese Aufnahme. Versuche es danach noch einmal.',
})

/**
 * Separates the required permission from the optional one: there is no recording without the
 * microphone, while missing system audio costs just the other people in a call.
 */
export const recordingAccessDescription = message({
  en: 'A recording needs the microphone. System audio adds the others in a call.',
  'zh-CN': '录音需要麦克风。系统音频可以录下通话中的其他人。',
  'zh-TW': '錄音需要麥克風。系統音訊可以錄下通話中的其他人。',
  ja: '録音にはマイクが必要です。システムオーディオで通話相手の声も録音できます。',
  fr: 'Un enregistrement a besoin du micro. L’audio système ajoute les autres participants d’un appel.',
  es: 'Una grabación necesita el micrófono. El audio del sistema añade a los demás en una llamada.',
  pt: 'Uma gravação precisa do microfone. O áudio do sistema inclui os outros em uma chamada.',
  de: 'Eine Aufnahme braucht das Mikrofon. Systemaudio nimmt die anderen in einem Anruf mit auf.',
})

export const recordingAccessAll = message({
  en: 'Show all permissions',
  'zh-CN': '查看所有权限',
  'zh-TW': '查看所有權限',
  ja: 'すべてのアクセス許可を表示',
  fr: 'Voir toutes les autorisations',
  es: 'Ver todos los permisos',
  pt: 'Ver todas as permissões',
  de: 'Alle Berechtigungen anzeigen',
})
