/*
 * Provides the texts for making a recording, from the invitation to start, through pausing,
 * finishing and exporting, to discarding. Many entries are reasons why recording can't start, has
 * paused or has stopped, and near-identical ones differ in cause or in what the user can do about
 * it. They are all fixed strings without parameters, so choosing the right entry for a situation
 * is left entirely to the caller. Two shared words are re-exported under local names, so they can
 * be imported from here with the others.
 */
import { message } from './message'

export { commonResume as recordingResume, commonSaving as recordingSaving } from './common-words'

export const recordingEmptyTitle = message({
  en: 'Start a recording',
  'zh-CN': '开始录音',
  'zh-TW': '開始錄音',
  ja: '録音を始めましょう',
  fr: 'Lancez un enregistrement',
  es: 'Inicia una grabación',
  pt: 'Inicie uma gravação',
  de: 'Starte eine Aufnahme',
})

/**
 * "It" refers to the recording mentioned in recordingEmptyTitle. French "Il", Portuguese "Ela" and
 * German "Sie" follow the gender of that noun in their own titles, so the two texts have to be
 * changed together.
 */
export const recordingEmptyMessage = message({
  en: 'It is saved on this computer as you speak.',
  'zh-CN': '内容会实时保存在这台电脑上。',
  'zh-TW': '內容會即時儲存在這台電腦上。',
  ja: '話しながらこのコンピュータに保存されます。',
  fr: 'Il est sauvegardé sur cet ordinateur au fur et à mesure.',
  es: 'Se guarda en este equipo mientras hablas.',
  pt: 'Ela é salva neste computador enquanto você fala.',
  de: 'Sie wird laufend auf diesem Computer gespeichert.',
})

export const recordingNew = message({
  en: 'New recording',
  'zh-CN': '新录音',
  'zh-TW': '新錄音',
  ja: '新規録音',
  fr: 'Nouvel enregistrement',
  es: 'Nueva grabación',
  pt: 'Nova gravação',
  de: 'Neue Aufnahme',
})

export const recordingUnfinished = message({
  en: 'This recording is not finished yet',
  'zh-CN': '这段录音还没有结束',
  'zh-TW': '這段錄音還沒有結束',
  ja: 'この録音はまだ終了していません',
  fr: 'Cet enregistrement n’est pas encore terminé',
  es: 'Esta grabación aún no ha terminado',
  pt: 'Esta gravação ainda não terminou',
  de: 'Diese Aufnahme ist noch nicht beendet',
})

export const recordingPause = message({
  en: 'Pause',
  'zh-CN': '暂停',
  'zh-TW': '暫停',
  ja: '一時停止',
  fr: 'Pause',
  es: 'Pausar',
  pt: 'Pausar',
  de: 'Pausieren',
})

export const recordingFinish = message({
  en: 'Finish',
  'zh-CN': '结束',
  'zh-TW': '結束',
  ja: '終了',
  fr: 'Terminer',
  es: 'Finalizar',
  pt: 'Concluir',
  de: 'Beenden',
})

/**
 * Spells out what recordingFinish leaves open: finishing keeps the recording, in contrast to
 * recordingDiscard, which deletes it.
 */
export const recordingFinishHint = message({
  en: 'Finish and keep the recording',
  'zh-CN': '结束并保留录音',
  'zh-TW': '結束並保留錄音',
  ja: '録音を終了して保存',
  fr: 'Terminer et conserver l’enregistrement',
  es: 'Finalizar y conservar la grabación',
  pt: 'Concluir e manter a gravação',
  de: 'Aufnahme beenden und behalten',
})

/**
 * Gives the reason for a pause the user did not ask for; recordingPausedByLock is its counterpart
 * for a locked screen. Keeping the two apart lets the user see which event stopped the sound.
 */
export const recordingPausedBySleep = message({
  en: 'Paused while the computer slept',
  'zh-CN': '电脑睡眠，录音已暂停',
  'zh-TW': '電腦睡眠，錄音已暫停',
  ja: 'スリープのため一時停止しました',
  fr: 'Mis en pause pendant la veille',
  es: 'En pausa por el reposo del equipo',
  pt: 'Pausada durante o repouso',
  de: 'Wegen des Ruhezustands pausiert',
})

export const recordingPausedByLock = message({
  en: 'Paused when the screen was locked',
  'zh-CN': '屏幕锁定，录音已暂停',
  'zh-TW': '螢幕鎖定，錄音已暫停',
  ja: '画面ロックのため一時停止しました',
  fr: 'Mis en pause au verrouillage de l’écran',
  es: 'En pausa al bloquearse la pantalla',
  pt: 'Pausada quando a tela foi bloqueada',
  de: 'Wegen der Bildschirmsperre pausiert',
})

/**
 * The limit is written into the sentences themselves, as a word in most languages and as the digit
 * 6 in Japanese. Nothing here is computed, so a different limit means editing all eight variants
 * by hand.
 */
export const recordingLimitReached = message({
  en: 'The six-hour limit is reached',
  'zh-CN': '已达到六小时上限',
  'zh-TW': '已達到六小時上限',
  ja: '6時間の上限に達しました',
  fr: 'La limite de six heures est atteinte',
  es: 'Se alcanzó el límite de seis horas',
  pt: 'O limite de seis horas foi atingido',
  de: 'Die Grenze von sechs Stunden ist erreicht',
})

/**
 * Reassures the user that audio recorded before the break still exists. It should not stand for a
 * failure in which recorded audio was lost.
 */
export const recordingInterrupted = message({
  en: 'Interrupted. What was recorded is safe.',
  'zh-CN': '录音已中断，已录内容完好。',
  'zh-TW': '錄音已中斷，已錄內容完好。',
  ja: '中断されました。録音済みの内容は残っています。',
  fr: 'Interrompu. Ce qui a été enregistré est conservé.',
  es: 'Interrumpida. Lo grabado está a salvo.',
  pt: 'Interrompida. O que foi gravado está salvo.',
  de: 'Unterbrochen. Das Aufgenommene ist sicher.',
})

export const recordingWaiting = message({
  en: 'Getting ready…',
  'zh-CN': '正在准备…',
  'zh-TW': '正在準備…',
  ja: '準備中…',
  fr: 'Préparation…',
  es: 'Preparando…',
  pt: 'Preparando…',
  de: 'Wird vorbereitet…',
})

/**
 * More specific than recordingWaiting: the delay comes from the account check, not from preparing
 * the recording in general.
 */
export const recordingIdentity = message({
  en: 'Waiting for your account…',
  'zh-CN': '正在确认账号…',
  'zh-TW': '正在確認帳號…',
  ja: 'アカウントを確認中…',
  fr: 'En attente de votre compte…',
  es: 'Comprobando tu cuenta…',
  pt: 'Verificando sua conta…',
  de: 'Warten auf dein Konto…',
})

/**
 * Names neither a cause nor a remedy, which makes it the fallback when no more precise reason
 * applies. Where the cause is known, entries such as recordingNeedsAccess or recordingInUse tell
 * the user more.
 */
export const recordingUnavailable = message({
  en: 'Recording is not possible right now',
  'zh-CN': '暂时无法录音',
  'zh-TW': '暫時無法錄音',
  ja: '現在は録音できません',
  fr: 'Impossible d’enregistrer pour le moment',
  es: 'Ahora no se puede grabar',
  pt: 'Não é possível gravar agora',
  de: 'Aufnehmen ist gerade nicht möglich',
})

/**
 * Says that some recording is open elsewhere, whereas recoveryInUse is about the very recording
 * the user picked and asks them to try again later.
 */
export const recordingInUse = message({
  en: 'A recording is open in another window',
  'zh-CN': '另一个窗口中有未完成的录音',
  'zh-TW': '另一個視窗中有未完成的錄音',
  ja: '別のウインドウに未完了の録音があります',
  fr: 'Un enregistrement est ouvert dans une autre fenêtre',
  es: 'Hay una grabación abierta en otra ventana',
  pt: 'Há uma gravação aberta em outra janela',
  de: 'In einem anderen Fenster ist eine Aufnahme offen',
})

/**
 * Phrased as a request because permission can still be given; recordingMicDenied is the wording
 * for when it has been refused.
 */
export const recordingNeedsAccess = message({
  en: 'Allow the microphone to record',
  'zh-CN': '请允许使用麦克风',
  'zh-TW': '請允許使用麥克風',
  ja: 'マイクの使用を許可してください',
  fr: 'Autorisez le micro pour enregistrer',
  es: 'Permite el micrófono para grabar',
  pt: 'Permita o microfone para gravar',
  de: 'Erlaube das Mikrofon, um aufzunehmen',
})

export const recordingOthers = message({
  en: 'Other recordings on this computer',
  'zh-CN': '这台电脑上的其他录音',
  'zh-TW': '這台電腦上的其他錄音',
  ja: 'このコンピュータ上のほかの録音',
  fr: 'Autres enregistrements sur cet ordinateur',
  es: 'Otras grabaciones en este equipo',
  pt: 'Outras gravações neste computador',
  de: 'Weitere Aufnahmen auf diesem Computer',
})

/**
 * Says that the recording itself is missing, so unlike the failure texts it offers no retry:
 * trying again would not bring it back.
 */
export const recordingGone = message({
  en: 'That recording is no longer on this computer',
  'zh-CN': '该录音已不在这台电脑上',
  'zh-TW': '該錄音已不在這台電腦上',
  ja: 'その録音はこのコンピュータにもうありません',
  fr: 'Cet enregistrement n’est plus sur cet ordinateur',
  es: 'Esa grabación ya no está en este equipo',
  pt: 'Essa gravação não está mais neste computador',
  de: 'Diese Aufnahme ist nicht mehr auf diesem Computer',
})

export const recordingExport = message({
  en: 'Export audio',
  'zh-CN': '导出音频',
  'zh-TW': '匯出音訊',
  ja: '音声を書き出す',
  fr: 'Exporter l’audio',
  es: 'Exportar audio',
  pt: 'Exportar áudio',
  de: 'Audio exportieren',
})

export const recordingExported = message({
  en: 'Audio exported',
  'zh-CN': '音频已导出',
  'zh-TW': '音訊已匯出',
  ja: '音声を書き出しました',
  fr: 'Audio exporté',
  es: 'Audio exportado',
  pt: 'Áudio exportado',
  de: 'Audio exportiert',
})

/**
 * Shorter than recoveryExportFailed, which also assures the user that the audio is still on the
 * computer. The two are not interchangeable where that assurance matters.
 */
export const recordingExportFailed = message({
  en: 'The audio was not exported. Try again.',
  'zh-CN': '无法导出音频，请重试。',
  'zh-TW': '無法匯出音訊，請重試。',
  ja: '音声を書き出せませんでした。もう一度お試しください。',
  fr: 'L’audio n’a pas été exporté. Réessayez.',
  es: 'No se pudo exportar el audio. Inténtalo de nuevo.',
  pt: 'Não foi possível exportar o áudio. Tente de novo.',
  de: 'Die Aufnahme wurde nicht exportiert. Versuche es erneut.',
})

export const recordingDiscard = message({
  en: 'Discard recording',
  'zh-CN': '丢弃录音',
  'zh-TW': '捨棄錄音',
  ja: '録音を破棄',
  fr: 'Supprimer l’enregistrement',
  es: 'Descartar grabación',
  pt: 'Descartar gravação',
  de: 'Aufnahme verwerfen',
})

export const recordingDiscardTitle = message({
  en: 'Discard this recording?',
  'zh-CN': '丢弃这段录音？',
  'zh-TW': '捨棄這段錄音？',
  ja: 'この録音を破棄しますか？',
  fr: 'Supprimer cet enregistrement ?',
  es: '¿Descartar esta grabación?',
  pt: 'Descartar esta gravação?',
  de: 'Diese Aufnahme verwerfen?',
})

/**
 * Lists what is lost so that the user can decide before confirming. The list is part of the
 * warning: if a recording gains another kind of content that is deleted with it, all eight
 * variants need to mention it.
 */
export const recordingDiscardDetail = message({
  en: 'Its audio, memos, markers and attachments are deleted from this computer and cannot be brought back.',
  'zh-CN': '音频、随记、标记和附件都会从这台电脑上删除，且无法恢复。',
  'zh-TW': '音訊、隨記、標記和附件都會從這台電腦上刪除，且無法復原。',
  ja: '音声、メモ、マーカー、添付ファイルがこのコンピュータから削除され、元に戻せません。',
  fr: 'Son audio, ses mémos, ses repères et ses pièces jointes seront effacés de cet ordinateur, sans retour possible.',
  es: 'Su audio, sus apuntes, sus marcadores y sus adjuntos se eliminan de este equipo y no se pueden recuperar.',
  pt: 'O áudio, as anotações, os marcadores e os anexos serão apagados deste computador e não poderão ser recuperados.',
  de: 'Audio, Memos, Markierungen und Anhänge werden von diesem Computer gelöscht und lassen sich nicht zurückholen.',
})

/**
 * Limits the warning in recordingDiscardDetail: discarding removes the recording, not a note
 * already made from it. The variants refer to Notes by name, so that word should match what the
 * app calls the place in each language.
 */
export const recordingDiscardNoteStays = message({
  en: 'If it has already become a note, that note stays in Notes.',
  'zh-CN': '如果它已经生成了笔记，该笔记仍会保留在「笔记」中。',
  'zh-TW': '如果它已經產生了筆記，該筆記仍會保留在「筆記」中。',
  ja: 'すでにノートになっている場合、そのノートは「ノート」に残ります。',
  fr: 'S’il est déjà devenu une note, celle-ci reste dans Notes.',
  es: 'Si ya se ha convertido en una nota, esa nota sigue en Notas.',
  pt: 'Se ela já virou uma nota, essa nota continua em Notas.',
  de: 'Ist daraus schon eine Notiz geworden, bleibt diese unter „Notizen“.',
})

/**
 * Says that the discard did not take place, without claiming that every part of the recording is
 * untouched.
 */
export const recordingDiscardFailed = message({
  en: 'The recording was not discarded. Try again.',
  'zh-CN': '无法丢弃录音，请重试。',
  'zh-TW': '無法捨棄錄音，請重試。',
  ja: '録音を破棄できませんでした。もう一度お試しください。',
  fr: 'L’enregistrement n’a pas été supprimé. Réessayez.',
  es: 'No se pudo descartar la grabación. Inténtalo de nuevo.',
  pt: 'Não foi possível descartar a gravação. Tente de novo.',
  de: 'Die Aufnahme wurde nicht verworfen. Versuche es erneut.',
})

/**
 * Covers the time while the discard is still running. recordingDiscarded or recordingDiscardFailed
 * then reports how it ended, so this text must not stay once the outcome is known.
 */
export const recordingDiscarding = message({
  en: 'Discarding…',
  'zh-CN': '正在丢弃…',
  'zh-TW': '正在捨棄…',
  ja: '破棄中…',
  fr: 'Suppression…',
  es: 'Descartando…',
  pt: 'Descartando…',
  de: 'Wird verworfen…',
})

/**
 * French has a masculine form and Spanish and Portuguese feminine ones, each agreeing with its own
 * noun for a recording.
 */
export const recordingDiscarded = message({
  en: 'Discarded',
  'zh-CN': '已丢弃',
  'zh-TW': '已捨棄',
  ja: '破棄しました',
  fr: 'Supprimé',
  es: 'Descartada',
  pt: 'Descartada',
  de: 'Verworfen',
})

/**
 * Sends the user to the system's settings, because a refused permission has to be changed there.
 * The variants use the names macOS gives that app in each language, so they should follow its
 * naming and not be translated freely.
 */
export const recordingMicDenied = message({
  en: 'The microphone is not allowed. Allow it in System Settings.',
  'zh-CN': '麦克风未获授权，请在系统设置中允许。',
  'zh-TW': '麥克風未獲授權，請在系統設定中允許。',
  ja: 'マイクが許可されていません。システム設定で許可してください。',
  fr: 'Le micro n’est pas autorisé. Autorisez-le dans les Réglages Système.',
  es: 'El micrófono no está permitido. Permítelo en Ajustes del Sistema.',
  pt: 'O microfone não está permitido. Permita-o nos Ajustes do Sistema.',
  de: 'Das Mikrofon ist nicht erlaubt. Erlaube es in den Systemeinstellungen.',
})

/**
 * About a missing device, not a missing permission: the remedy is to connect a microphone, and the
 * settings named in recordingMicDenied would not help.
 */
export const recordingMicLost = message({
  en: 'The microphone is not connected',
  'zh-CN': '麦克风未连接',
  'zh-TW': '麥克風未連接',
  ja: 'マイクが接続されていません',
  fr: 'Le micro n’est pas connecté',
  es: 'El micrófono no está conectado',
  pt: 'O microfone não está conectado',
  de: 'Das Mikrofon ist nicht verbunden',
})

/**
 * States the effect without a reason. It concerns the computer's sound alone and says nothing
 * about the microphone; recordingSystemDenied is the version to use when permission is the cause.
 */
export const recordingSystemUnavailable = message({
  en: 'The computer’s sound is not being recorded',
  'zh-CN': '未录制电脑声音',
  'zh-TW': '未錄製電腦聲音',
  ja: 'コンピュータの音声は録音されていません',
  fr: 'Le son de l’ordinateur n’est pas enregistré',
  es: 'No se está grabando el sonido del equipo',
  pt: 'O som do computador não está sendo gravado',
  de: 'Der Ton des Computers wird nicht aufgenommen',
})

export const recordingSystemDenied = message({
  en: 'Recording the computer’s sound is not allowed',
  'zh-CN': '未获准录制电脑声音',
  'zh-TW': '未獲准錄製電腦聲音',
  ja: 'コンピュータの音声の録音が許可されていません',
  fr: 'L’enregistrement du son de l’ordinateur n’est pas autorisé',
  es: 'No se permite grabar el sonido del equipo',
  pt: 'Não é permitido gravar o som do computador',
  de: 'Die Aufnahme des Computertons ist nicht erlaubt',
})

/**
 * Describes what was noticed, that sound no longer comes in, without guessing why. A known cause
 * such as a disconnected microphone has its own text.
 */
export const recordingCaptureFailed = message({
  en: 'Sound stopped arriving',
  'zh-CN': '收不到声音了',
  'zh-TW': '收不到聲音了',
  ja: '音声が届かなくなりました',
  fr: 'Le son n’arrive plus',
  es: 'Dejó de llegar el sonido',
  pt: 'O som parou de chegar',
  de: 'Es kommt kein Ton mehr an',
})

/**
 * Means that the storage can't be used at all, so freeing space would not help;
 * recordingStorageFull covers the case where it would.
 */
export const recordingStorageUnavailable = message({
  en: 'This computer’s storage cannot be reached',
  'zh-CN': '无法访问这台电脑的存储',
  'zh-TW': '無法存取這台電腦的儲存空間',
  ja: 'ストレージにアクセスできません',
  fr: 'Le stockage de cet ordinateur est inaccessible',
  es: 'No se puede acceder al almacenamiento',
  pt: 'Não é possível acessar o armazenamento',
  de: 'Der Speicher dieses Computers ist nicht erreichbar',
})

/**
 * The order of the two steps matters, since a retry before space is freed would meet the same full
 * disk. The text needs a way to retry wherever it is shown.
 */
export const recordingStorageFull = message({
  en: 'The disk is full. Free some space, then retry.',
  'zh-CN': '磁盘已满，请释放空间后重试。',
  'zh-TW': '磁碟已滿，請釋出空間後重試。',
  ja: 'ディスクがいっぱいです。空きを作ってもう一度お試しください。',
  fr: 'Le disque est plein. Libérez de l’espace, puis réessayez.',
  es: 'El disco está lleno. Libera espacio y reintenta.',
  pt: 'O disco está cheio. Libere espaço e tente de novo.',
  de: 'Der Speicher ist voll. Gib Speicherplatz frei und versuche es erneut.',
})

/**
 * Ties two facts together: saving failed, and the recording stopped because of it. It is wrong
 * while sound is still being recorded, since the user would believe that nothing more is captured.
 */
export const recordingPersistFailed = message({
  en: 'Saving failed, so the recording has stopped',
  'zh-CN': '保存失败，录音已停止',
  'zh-TW': '儲存失敗，錄音已停止',
  ja: '保存に失敗したため録音を停止しました',
  fr: 'La sauvegarde a échoué, l’enregistrement est arrêté',
  es: 'No se pudo guardar y la grabación se detuvo',
  pt: 'Não foi possível salvar e a gravação parou',
  de: 'Speichern fehlgeschlagen, die Aufnahme wurde angehalten',
})

export const recordingNoteHint = message({
  en: 'Write down your thoughts while you record',
  'zh-CN': '边录音边记下想法',
  'zh-TW': '邊錄音邊記下想法',
  ja: '録音しながら考えを書き留めましょう',
  fr: 'Notez vos idées pendant l’enregistrement',
  es: 'Anota tus ideas mientras grabas',
  pt: 'Anote suas ideias enquanto grava',
  de: 'Notiere deine Gedanken während der Aufnahme',
})
