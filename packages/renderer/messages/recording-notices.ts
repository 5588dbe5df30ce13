/*
 * Supplies the titles, bodies and button labels that explain trouble with a recording, from
 * microphone permission and lost devices through full disks and failed saves to syncing and
 * captions. Many bodies share one pattern: what is happening to the recording, whether earlier
 * audio is kept, then the next step. Siblings differ by the recording's state, such as not
 * started, running, paused or stopped, so picking the wrong one misinforms the user about whether
 * sound is being captured. The check-again and save labels are shared common words under notice
 * names, so editing those words changes them here too.
 */
import { message } from './message'

export { commonCheckAgain as noticeCheckAgain, commonSave as noticeSave } from './common-words'

/**
 * Names the reference itself, while noticeCopyReference names the act of copying it. Both use the
 * same term within each language, so a new translation of the term has to go into both.
 */
export const noticeErrorReference = message({
  en: 'Error reference',
  'zh-CN': '错误编号',
  'zh-TW': '錯誤編號',
  ja: 'エラー参照番号',
  fr: 'Référence de l’erreur',
  es: 'Referencia del error',
  pt: 'Referência do erro',
  de: 'Fehlerreferenz',
})

export const noticeCopyReference = message({
  en: 'Copy the error reference',
  'zh-CN': '复制错误编号',
  'zh-TW': '複製錯誤編號',
  ja: 'エラー参照番号をコピー',
  fr: 'Copier la référence de l’erreur',
  es: 'Copiar la referencia del error',
  pt: 'Copiar a referência do erro',
  de: 'Fehlerreferenz kopieren',
})

/**
 * Speaks of folding the notice up, which leaves it there to be opened again. noticeDismiss is the
 * wording for sending it away, so the two are not interchangeable.
 */
export const noticeCollapse = message({
  en: 'Collapse',
  'zh-CN': '收起',
  'zh-TW': '收合',
  ja: '折りたたむ',
  fr: 'Réduire',
  es: 'Contraer',
  pt: 'Recolher',
  de: 'Einklappen',
})

/**
 * Not a word-for-word set: both Chinese entries say the equivalent of "got it", and the Spanish
 * one names the notice being discarded. Translate the act of closing the notice rather than the
 * English verb.
 */
export const noticeDismiss = message({
  en: 'Dismiss',
  'zh-CN': '知道了',
  'zh-TW': '知道了',
  ja: '閉じる',
  fr: 'Ignorer',
  es: 'Descartar aviso',
  pt: 'Dispensar',
  de: 'Ausblenden',
})

/**
 * Uses the same word for settings as noticeDeniedBody, noticeRevokedBody and
 * noticeSystemStoppedBody do in each language. Keep them in step, so that a user told to go to the
 * settings recognises this label.
 */
export const noticeOpenSettings = message({
  en: 'Open settings',
  'zh-CN': '打开设置',
  'zh-TW': '開啟設定',
  ja: '設定を開く',
  fr: 'Ouvrir les réglages',
  es: 'Abrir ajustes',
  pt: 'Abrir ajustes',
  de: 'Einstellungen öffnen',
})

/**
 * The English bodies that ask for another microphone use the same verb, choose, which lets the
 * user match the sentence to this label.
 */
export const noticeChooseMicrophone = message({
  en: 'Choose microphone',
  'zh-CN': '选择麦克风',
  'zh-TW': '選擇麥克風',
  ja: 'マイクを選択',
  fr: 'Choisir un micro',
  es: 'Elegir micrófono',
  pt: 'Escolher microfone',
  de: 'Mikrofon wählen',
})

/**
 * The word "still" makes this a follow-up: it fits after a repeated check has found the permission
 * missing again. On a first refusal it would refer to an earlier attempt that the user never made.
 */
export const noticeStillDenied = message({
  en: 'The microphone is still not allowed',
  'zh-CN': '仍未允许使用麦克风',
  'zh-TW': '仍未允許使用麥克風',
  ja: 'マイクはまだ許可されていません',
  fr: 'Le micro n’est toujours pas autorisé',
  es: 'El micrófono sigue sin estar permitido',
  pt: 'O microfone ainda não foi permitido',
  de: 'Das Mikrofon ist noch nicht erlaubt',
})

/**
 * Phrased as a request and not as a failure, so it reads correctly above noticeAwaitingBody,
 * noticeDeniedBody and noticeRevokedBody alike.
 */
export const noticePermissionTitle = message({
  en: 'Allow the microphone',
  'zh-CN': '请允许使用麦克风',
  'zh-TW': '請允許使用麥克風',
  ja: 'マイクを許可してください',
  fr: 'Autorisez le micro',
  es: 'Permite el micrófono',
  pt: 'Permita o microfone',
  de: 'Erlaube das Mikrofon',
})

/**
 * Promises that recording begins by itself once permission is granted, so it is true only while a
 * start is waiting on the system's question. After a refusal that question is closed, and
 * noticeDeniedBody gives the steps instead.
 */
export const noticeAwaitingBody = message({
  en: 'The system is asking for permission. The recording starts once you allow it.',
  'zh-CN': '系统正在请求权限，允许后即开始录音。',
  'zh-TW': '系統正在要求權限，允許後就會開始錄音。',
  ja: 'システムが許可を求めています。許可すると録音が始まります。',
  fr: 'Le système demande l’autorisation. L’enregistrement commence dès que vous l’accordez.',
  es: 'El sistema está pidiendo permiso. La grabación empieza cuando lo concedas.',
  pt: 'O sistema está pedindo permissão. A gravação começa assim que você permitir.',
  de: 'Das System fragt nach der Berechtigung. Die Aufnahme startet, sobald du sie erteilst.',
})

/**
 * Says that nothing at all is being recorded and does not mention kept audio, which suits a
 * refusal before the first sound was captured. If a recording already exists, noticeRevokedBody
 * adds the missing reassurance.
 */
export const noticeDeniedBody = message({
  en: 'Nothing is being recorded. Allow the microphone in the privacy settings, then check again.',
  'zh-CN': '当前没有录音。请在隐私设置中允许使用麦克风，然后重新检查。',
  'zh-TW': '目前沒有錄音。請在隱私權設定中允許使用麥克風，然後重新檢查。',
  ja: '録音されていません。プライバシー設定でマイクを許可してから、再確認してください。',
  fr: 'Rien n’est enregistré. Autorisez le micro dans les réglages de confidentialité, puis revérifiez.',
  es: 'No se está grabando nada. Permite el micrófono en los ajustes de privacidad y vuelve a comprobarlo.',
  pt: 'Nada está sendo gravado. Permita o microfone nos ajustes de privacidade e verifique de novo.',
  de: 'Es wird nichts aufgenommen. Erlaube das Mikrofon in den Datenschutzeinstellungen und prüfe erneut.',
})

/**
 * Narrows the claim to the user's voice, because other sound may still be recorded, and adds that
 * earlier content is kept. Example: if permission is withdrawn after ten minutes, those ten
 * minutes remain, and noticeDeniedBody would leave the user wondering about them.
 */
export const noticeRevokedBody = message({
  en: 'Your voice is not being recorded. Everything so far is kept. Allow the microphone in the privacy settings, then check again.',
  'zh-CN': '当前录不到你的声音，已录内容都已保留。请在隐私设置中允许使用麦克风，然后重新检查。',
  'zh-TW': '目前錄不到你的聲音，已錄內容都已保留。請在隱私權設定中允許使用麥克風，然後重新檢查。',
  ja: '声は録音されていません。ここまでの内容は残っています。プライバシー設定でマイクを許可してから、再確認してください。',
  fr: 'Votre voix n’est pas enregistrée. Tout ce qui précède est conservé. Autorisez le micro dans les réglages de confidentialité, puis revérifiez.',
  es: 'Tu voz no se está grabando. Lo grabado se conserva. Permite el micrófono en los ajustes de privacidad y vuelve a comprobarlo.',
  pt: 'Sua voz não está sendo gravada. O que já foi gravado está guardado. Permita o microfone nos ajustes de privacidade e verifique de novo.',
  de: 'Deine Stimme wird nicht aufgenommen. Alles Bisherige bleibt erhalten. Erlaube das Mikrofon in den Datenschutzeinstellungen und prüfe erneut.',
})

/**
 * Says "opened" and not "found", so it covers both a computer with no microphone and one whose
 * microphone is present but does not start. Narrowing it to a missing device would make it wrong
 * in the second case.
 */
export const noticeNoDeviceTitle = message({
  en: 'No microphone could be opened',
  'zh-CN': '无法打开麦克风',
  'zh-TW': '無法開啟麥克風',
  ja: 'マイクを開けませんでした',
  fr: 'Aucun micro n’a pu être ouvert',
  es: 'No se pudo abrir ningún micrófono',
  pt: 'Não foi possível abrir um microfone',
  de: 'Kein Mikrofon ließ sich öffnen',
})

/**
 * States that the recording has not started, so the last step is a retry of the start. For the
 * same device trouble during a recording this would be false; noticeNoDeviceLiveBody is worded for
 * that.
 */
export const noticeNoDeviceBody = message({
  en: 'The recording has not started. Connect or choose a microphone, then retry.',
  'zh-CN': '录音尚未开始。请连接或选择麦克风后重试。',
  'zh-TW': '錄音尚未開始。請連接或選擇麥克風後重試。',
  ja: '録音は始まっていません。マイクを接続または選択して、もう一度お試しください。',
  fr: 'L’enregistrement n’a pas commencé. Branchez ou choisissez un micro, puis réessayez.',
  es: 'La grabación no ha empezado. Conecta o elige un micrófono y reintenta.',
  pt: 'A gravação não começou. Conecte ou escolha um microfone e tente de novo.',
  de: 'Die Aufnahme hat nicht begonnen. Schließe ein Mikrofon an oder wähle eines und versuche es erneut.',
})

/**
 * Ends with choosing the microphone, not with a retry, since there is no failed start to repeat.
 * It promises less than noticeMicLostLiveBody: it says neither that the recording goes on nor that
 * earlier audio is kept.
 */
export const noticeNoDeviceLiveBody = message({
  en: 'Your voice is not being recorded. Connect a microphone, then choose it.',
  'zh-CN': '当前录不到你的声音。请连接麦克风，然后选择它。',
  'zh-TW': '目前錄不到你的聲音。請連接麥克風，然後選擇它。',
  ja: '声は録音されていません。マイクを接続して選んでください。',
  fr: 'Votre voix n’est pas enregistrée. Branchez un micro, puis choisissez-le.',
  es: 'Tu voz no se está grabando. Conecta un micrófono y elígelo.',
  pt: 'Sua voz não está sendo gravada. Conecte um microfone e escolha-o.',
  de: 'Deine Stimme wird nicht aufgenommen. Schließe ein Mikrofon an und wähle es aus.',
})

/**
 * Names a cause, where noticeNoInputTitle names a symptom. The languages differ in what is closed
 * (the computer in French, the display in Japanese), but they describe the same state.
 */
export const noticeLidTitle = message({
  en: 'The lid is closed',
  'zh-CN': '笔记本已合盖',
  'zh-TW': '筆電已闔上',
  ja: 'ディスプレイが閉じています',
  fr: 'L’ordinateur est fermé',
  es: 'La tapa está cerrada',
  pt: 'A tampa está fechada',
  de: 'Der Deckel ist geschlossen',
})

/**
 * True for the built-in microphone alone: with an external one in use, a closed lid does not make
 * the first sentence right. The text therefore depends on the device in use as well as on the lid,
 * and offers one way out for each.
 */
export const noticeLidBody = message({
  en: 'The built-in microphone cannot hear you. Everything so far is kept. Open the lid or choose another microphone.',
  'zh-CN': '内置麦克风收不到声音，已录内容都已保留。请打开盖子或选择其他麦克风。',
  'zh-TW': '內建麥克風收不到聲音，已錄內容都已保留。請打開上蓋或選擇其他麥克風。',
  ja: '内蔵マイクは音を拾えません。ここまでの内容は残っています。ディスプレイを開くか、別のマイクを選択してください。',
  fr: 'Le micro intégré ne vous entend pas. Tout ce qui précède est conservé. Ouvrez l’écran ou choisissez un autre micro.',
  es: 'El micrófono integrado no te oye. Lo grabado se conserva. Abre la tapa o elige otro micrófono.',
  pt: 'O microfone integrado não capta sua voz. O que já foi gravado está guardado. Abra a tampa ou escolha outro microfone.',
  de: 'Das eingebaute Mikrofon hört dich nicht. Alles Bisherige bleibt erhalten. Öffne den Deckel oder wähle ein anderes Mikrofon.',
})

/**
 * Taken alone, this does not tell the user that an earlier recording exists. noticeInterruptedBody
 * supplies that, together with both ways to go on.
 */
export const noticeInterruptedTitle = message({
  en: 'Nothing is being recorded',
  'zh-CN': '现在没有在录音',
  'zh-TW': '現在沒有在錄音',
  ja: '今は録音していません',
  fr: 'Aucun enregistrement en cours',
  es: 'No se está grabando nada',
  pt: 'Nada está sendo gravado',
  de: 'Gerade wird nichts aufgenommen',
})

/**
 * Describes a choice with a side effect: resuming continues the earlier recording, while starting
 * a new one turns the earlier one into a note. The last sentence belongs to the second choice;
 * French, Spanish and Portuguese tie it there with a colon, Japanese with an explicit condition.
 * Without that tie it would sound as if resuming also ended the recording.
 */
export const noticeInterruptedBody = message({
  en: 'This is an earlier recording that was interrupted. Resume it, or start a new one. The earlier one then becomes a note.',
  'zh-CN': '这是之前中断的录音。你可以继续录，也可以开始新录音；之前的这段会变成笔记。',
  'zh-TW': '這是先前中斷的錄音。你可以繼續錄，也可以開始新錄音；先前的這段會變成筆記。',
  ja: 'これは以前に中断した録音です。再開するか、新しい録音を始めてください。新しく始めると、以前の録音はノートになります。',
  fr: 'Voici un enregistrement précédent qui a été interrompu. Reprenez-le ou commencez-en un nouveau : le précédent deviendra alors une note.',
  es: 'Esta es una grabación anterior que se interrumpió. Reanúdala o empieza una nueva: la anterior se convertirá en una nota.',
  pt: 'Esta é uma gravação anterior que foi interrompida. Retome-a ou comece uma nova: a anterior vira uma nota.',
  de: 'Das ist eine frühere Aufnahme, die unterbrochen wurde. Setze sie fort oder beginne eine neue. Aus der früheren wird dann eine Notiz.',
})

/**
 * Makes no claim about the recording itself, so it can head three different bodies: still running
 * without the voice, paused, and reconnecting. Adding the recording's state here would make it
 * wrong for two of them.
 */
export const noticeMicLostTitle = message({
  en: 'The microphone was disconnected',
  'zh-CN': '麦克风已断开',
  'zh-TW': '麥克風已中斷連線',
  ja: 'マイクの接続が切れました',
  fr: 'Le micro a été déconnecté',
  es: 'Se desconectó el micrófono',
  pt: 'O microfone foi desconectado',
  de: 'Das Mikrofon wurde getrennt',
})

/**
 * Asks the user to plug the microphone in and then to choose it, so plugging in is not presented
 * as enough. In noticeMicReconnectingBody, by contrast, the attempt is already running and
 * choosing is optional.
 */
export const noticeMicLostLiveBody = message({
  en: 'The recording goes on, but without your voice. Everything so far is kept. Plug the microphone in, then choose it or another one.',
  'zh-CN': '录音仍在继续，但录不到你的声音。已录内容都已保留。请接好麦克风后选择它，或选择其他麦克风。',
  'zh-TW': '錄音仍在繼續，但錄不到你的聲音。已錄內容都已保留。請接好麥克風後選擇它，或選擇其他麥克風。',
  ja: '録音は続いていますが、声は入っていません。ここまでの内容は残っています。マイクを接続して選択するか、別のマイクを選択してください。',
  fr: 'L’enregistrement continue, mais sans votre voix. Tout ce qui précède est conservé. Rebranchez le micro et choisissez-le, ou prenez-en un autre.',
  es: 'La grabación sigue, pero sin tu voz. Lo grabado se conserva. Conecta el micrófono y elígelo, o elige otro.',
  pt: 'A gravação continua, mas sem a sua voz. O que já foi gravado está guardado. Conecte o microfone e escolha-o, ou escolha outro.',
  de: 'Die Aufnahme läuft weiter, aber ohne deine Stimme. Alles Bisherige bleibt erhalten. Schließe das Mikrofon an und wähle es oder ein anderes.',
})

/**
 * Leaves out the "without your voice" part of noticeMicLostLiveBody, because a paused recording
 * has no running sound for the voice to be missing from. The steps are ordered device first, then
 * resume, so that the recording continues with a working microphone.
 */
export const noticeMicLostPausedBody = message({
  en: 'The recording is paused. Everything so far is kept. Plug the microphone in or choose another, then resume.',
  'zh-CN': '录音已暂停，已录内容都已保留。请接好麦克风或选择其他麦克风后继续。',
  'zh-TW': '錄音已暫停，已錄內容都已保留。請接好麥克風或選擇其他麥克風後繼續。',
  ja: '録音は一時停止中です。ここまでの内容は残っています。マイクを接続するか別のマイクを選択して、再開してください。',
  fr: 'L’enregistrement est en pause. Tout ce qui précède est conservé. Rebranchez le micro ou choisissez-en un autre, puis reprenez.',
  es: 'La grabación está en pausa. Lo grabado se conserva. Conecta el micrófono o elige otro y reanuda.',
  pt: 'A gravação está pausada. O que já foi gravado está guardado. Conecte o microfone ou escolha outro e retome.',
  de: 'Die Aufnahme ist pausiert. Alles Bisherige bleibt erhalten. Schließe das Mikrofon an oder wähle ein anderes und setze sie fort.',
})

/**
 * The English "it" has its noun in noticeMicLostTitle, so this body does not stand well alone. It
 * asks for no action, because the reconnection is described as already under way.
 */
export const noticeMicReconnectingBody = message({
  en: 'Trying to reconnect it. Everything so far is kept. You can also choose another microphone.',
  'zh-CN': '正在尝试重新连接，已录内容都已保留。也可以选择其他麦克风。',
  'zh-TW': '正在嘗試重新連線，已錄內容都已保留。也可以選擇其他麥克風。',
  ja: '再接続を試みています。ここまでの内容は残っています。別のマイクも選択できます。',
  fr: 'Reconnexion en cours. Tout ce qui précède est conservé. Vous pouvez aussi choisir un autre micro.',
  es: 'Intentando reconectarlo. Lo grabado se conserva. También puedes elegir otro micrófono.',
  pt: 'Tentando reconectar. O que já foi gravado está guardado. Você também pode escolher outro microfone.',
  de: 'Es wird neu verbunden. Alles Bisherige bleibt erhalten. Du kannst auch ein anderes Mikrofon wählen.',
})

export const noticeSwitchFailedTitle = message({
  en: 'Could not change the microphone',
  'zh-CN': '无法切换麦克风',
  'zh-TW': '無法切換麥克風',
  ja: 'マイクを切り替えられませんでした',
  fr: 'Impossible de changer de micro',
  es: 'No se pudo cambiar el micrófono',
  pt: 'Não foi possível trocar o microfone',
  de: 'Das Mikrofon ließ sich nicht wechseln',
})

/**
 * "The previous one" points back to the microphone in noticeSwitchFailedTitle. Example: if a
 * change from a headset to a desk microphone fails, the headset goes on recording. The text holds
 * only while that earlier device still works; if it is gone too, noticeMicLostLiveBody describes
 * the situation.
 */
export const noticeSwitchFailedBody = message({
  en: 'The recording goes on with the previous one. Try again or choose another.',
  'zh-CN': '录音仍使用之前的麦克风。请重试或选择其他麦克风。',
  'zh-TW': '錄音仍使用先前的麥克風。請重試或選擇其他麥克風。',
  ja: '前のマイクで録音を続けています。もう一度試すか、別のマイクを選択してください。',
  fr: 'L’enregistrement continue avec le précédent. Réessayez ou choisissez-en un autre.',
  es: 'La grabación sigue con el anterior. Reintenta o elige otro.',
  pt: 'A gravação continua com o anterior. Tente de novo ou escolha outro.',
  de: 'Die Aufnahme läuft mit dem bisherigen weiter. Versuche es erneut oder wähle ein anderes.',
})

/**
 * Reports silence from a microphone that is still there. A device that has gone away is the
 * subject of noticeMicLostTitle, and the remedies differ: unmuting helps here but not there.
 */
export const noticeNoInputTitle = message({
  en: 'No sound is arriving',
  'zh-CN': '没有收到声音',
  'zh-TW': '沒有收到聲音',
  ja: '音が入っていません',
  fr: 'Aucun son n’arrive',
  es: 'No llega sonido',
  pt: 'Nenhum som está chegando',
  de: 'Es kommt kein Ton an',
})

/**
 * The condition "If you are speaking" matters: in a quiet room silence is normal and nothing needs
 * doing. Since the recording goes on, the text mentions neither retry nor resume.
 */
export const noticeNoInputBody = message({
  en: 'The recording goes on, but the microphone is silent. If you are speaking, unmute it or choose another.',
  'zh-CN': '录音仍在继续，但麦克风没有声音。如果正在说话，请取消静音或选择其他麦克风。',
  'zh-TW': '錄音仍在繼續，但麥克風沒有聲音。如果正在說話，請取消靜音或選擇其他麥克風。',
  ja: '録音は続いていますが、マイクは無音です。話している場合は、ミュートを解除するか別のマイクを選択してください。',
  fr: 'L’enregistrement continue, mais le micro est muet. Si vous parlez, réactivez-le ou choisissez-en un autre.',
  es: 'La grabación sigue, pero el micrófono está en silencio. Si estás hablando, actívalo o elige otro.',
  pt: 'A gravação continua, mas o microfone está em silêncio. Se você está falando, ative-o ou escolha outro.',
  de: 'Die Aufnahme läuft, aber das Mikrofon ist still. Wenn du sprichst, hebe die Stummschaltung auf oder wähle ein anderes.',
})

/**
 * Concerns the other side of a call: the user's own microphone is still captured, while other
 * people are not. It is true only as long as the microphone keeps recording. The last sentence is
 * tied to wanting those people included, so someone recording alone can ignore it.
 */
export const noticeSystemStoppedBody = message({
  en: 'Your microphone is still being recorded. To include other people in a call, allow system audio in Settings.',
  'zh-CN': '麦克风仍在录音。如需录下通话中其他人的声音，请在设置中允许系统音频。',
  'zh-TW': '麥克風仍在錄音。如需錄下通話中其他人的聲音，請在設定中允許系統音訊。',
  ja: 'マイクの録音は続いています。通話相手の声も録音するには、設定でシステムオーディオを許可してください。',
  fr: 'Votre voix est toujours enregistrée. Pour inclure les autres participants d’un appel, autorisez l’audio système dans les réglages.',
  es: 'Tu micrófono se sigue grabando. Para incluir a los demás en una llamada, permite el audio del sistema en Ajustes.',
  pt: 'Seu microfone continua gravando. Para incluir outras pessoas de uma chamada, permita o áudio do sistema nos Ajustes.',
  de: 'Dein Mikrofon wird weiter aufgenommen. Für die anderen in einem Anruf erlaube Systemaudio in den Einstellungen.',
})

/**
 * "There" (that window, in Chinese and Japanese) refers to a place this body does not name, so
 * whatever accompanies it has to say where the recording is open. Finishing comes first, since the
 * check is meant to find the recording no longer in use.
 */
export const noticeInUseBody = message({
  en: 'Nothing is lost. Finish the recording there, then check again.',
  'zh-CN': '内容不会丢失。请先在那个窗口结束录音，然后重新检查。',
  'zh-TW': '內容不會遺失。請先在那個視窗結束錄音，然後重新檢查。',
  ja: '内容は失われていません。そのウインドウで録音を終了してから、再確認してください。',
  fr: 'Rien n’est perdu. Terminez-y l’enregistrement, puis revérifiez.',
  es: 'No se ha perdido nada. Finaliza allí la grabación y vuelve a comprobarlo.',
  pt: 'Nada foi perdido. Conclua a gravação lá e verifique de novo.',
  de: 'Nichts ist verloren. Beende die Aufnahme dort und prüfe erneut.',
})

/**
 * Heads four bodies that differ by when space ran out: before the start, during recording, after
 * the finish, and before the recording became a note. It means the computer's own disk; a full
 * account is covered by noticeSyncStorageFull.
 */
export const noticeFullTitle = message({
  en: 'The disk is full',
  'zh-CN': '磁盘已满',
  'zh-TW': '磁碟已滿',
  ja: 'ディスクがいっぱいです',
  fr: 'Le disque est plein',
  es: 'El disco está lleno',
  pt: 'O disco está cheio',
  de: 'Der Speicher ist voll',
})

/**
 * No audio exists at this point, so the text promises nothing about kept sound and asks just for
 * space and a retry.
 */
export const noticeFullBeforeBody = message({
  en: 'The recording has not started. Free some space, then retry.',
  'zh-CN': '录音尚未开始。请释放一些空间后重试。',
  'zh-TW': '錄音尚未開始。請釋出一些空間後重試。',
  ja: '録音は始まっていません。空き容量を増やして、もう一度お試しください。',
  fr: 'L’enregistrement n’a pas commencé. Libérez de l’espace, puis réessayez.',
  es: 'La grabación no ha empezado. Libera espacio y reintenta.',
  pt: 'A gravação não começou. Libere espaço e tente de novo.',
  de: 'Die Aufnahme hat nicht begonnen. Gib Speicherplatz frei und versuche es erneut.',
})

/**
 * "Until then" marks the boundary. Example: if the disk fills at minute 40 of a planned 60, the
 * first 40 minutes are kept and the rest is not captured until the user resumes. Saving comes
 * before resuming in every language, so keep that order; exporting to another disk is the way out
 * for someone who cannot free space.
 */
export const noticeFullBody = message({
  en: 'The recording has stopped. Everything until then is kept. Free some space, save and resume, or export the audio to another disk.',
  'zh-CN': '录音已停止，此前的内容都已保留。请释放空间，保存后继续录音，或将音频导出到其他磁盘。',
  'zh-TW': '錄音已停止，先前的內容都已保留。請釋出空間，儲存後繼續錄音，或將音訊匯出到其他磁碟。',
  ja: '録音は停止しました。それまでの内容は残っています。空き容量を増やし、保存してから録音を再開するか、別のディスクに音声を書き出してください。',
  fr: 'L’enregistrement s’est arrêté. Tout ce qui précède est conservé. Libérez de l’espace, sauvegardez et reprenez, ou exportez l’audio sur un autre disque.',
  es: 'La grabación se detuvo. Lo grabado se conserva. Libera espacio, guarda y reanuda, o exporta el audio a otro disco.',
  pt: 'A gravação parou. O que já foi gravado está guardado. Libere espaço, salve e retome, ou exporte o áudio para outro disco.',
  de: 'Die Aufnahme wurde gestoppt. Alles bis dahin bleibt erhalten. Gib Speicherplatz frei, speichere und setze fort, oder exportiere den Ton auf ein anderes Laufwerk.',
})

/**
 * Separates two things: the finished recording, which is kept, and a change made afterwards, which
 * is not yet saved. The retry is about that change, not about the audio. noticeLaterSaveFailedBody
 * describes the same split without blaming a full disk.
 */
export const noticeFullLaterBody = message({
  en: 'The finished recording is kept, but a later change could not be saved. Free some space, then retry.',
  'zh-CN': '完成的录音已保存，但之后的修改没能保存。请释放空间后重试。',
  'zh-TW': '完成的錄音已保存，但之後的變更無法儲存。請釋出空間後重試。',
  ja: '終了した録音は保存されていますが、その後の変更を保存できませんでした。空き容量を増やして再試行してください。',
  fr: 'L’enregistrement terminé est conservé, mais une modification faite ensuite n’a pas pu être sauvegardée. Libérez de l’espace, puis réessayez.',
  es: 'La grabación terminada se conserva, pero no se pudo guardar un cambio posterior. Libera espacio y reinténtalo.',
  pt: 'A gravação concluída está guardada, mas uma alteração posterior não pôde ser salva. Libere espaço e tente de novo.',
  de: 'Die beendete Aufnahme ist gesichert, aber eine spätere Änderung ließ sich nicht speichern. Gib Speicherplatz frei und versuche es erneut.',
})

/**
 * The audio is complete here, and what remains is turning it into a note. That follows the user's
 * retry and does not happen by itself, unlike in noticeNetworkBody, so the order of space, retry,
 * note has to stay.
 */
export const noticeFullUnsentBody = message({
  en: 'The recording is complete and kept on this computer. Free some space, then retry. It then becomes a note.',
  'zh-CN': '录音完整保存在这台电脑上。请释放空间后重试，之后它会变成笔记。',
  'zh-TW': '錄音完整保存在這台電腦上。請釋出空間後重試，之後它會變成筆記。',
  ja: '録音はすべてこのコンピュータに保存されています。空き容量を増やして再試行すると、ノートになります。',
  fr: 'L’enregistrement est complet et conservé sur cet ordinateur. Libérez de l’espace, puis réessayez : il deviendra alors une note.',
  es: 'La grabación está completa y se conserva en este equipo. Libera espacio y reinténtalo: entonces se convertirá en una nota.',
  pt: 'A gravação está completa e guardada neste computador. Libere espaço e tente de novo: ela vira então uma nota.',
  de: 'Die Aufnahme ist vollständig auf diesem Computer gesichert. Gib Speicherplatz frei und versuche es erneut, dann wird daraus eine Notiz.',
})

/**
 * Gives no cause, so it can stand above both noticeSaveFailedBody, where recording has stopped,
 * and noticeLaterSaveFailedBody, where it had already finished.
 */
export const noticeSaveFailedTitle = message({
  en: 'Saving failed',
  'zh-CN': '保存失败',
  'zh-TW': '儲存失敗',
  ja: '保存できませんでした',
  fr: 'La sauvegarde a échoué',
  es: 'No se pudo guardar',
  pt: 'Não foi possível salvar',
  de: 'Speichern fehlgeschlagen',
})

/**
 * "What reached the disk" is deliberately weaker than "everything so far": sound captured just
 * before the failure may not have been written. Using the stronger phrase from noticeFullBody
 * would promise more than a failed write allows.
 */
export const noticeSaveFailedBody = message({
  en: 'Nothing more is being recorded. What reached the disk is kept.',
  'zh-CN': '录音已停止，已写入磁盘的内容都已保留。',
  'zh-TW': '錄音已停止，已寫入磁碟的內容都已保留。',
  ja: '録音は止まっています。ディスクに書き込まれた内容は残っています。',
  fr: 'Plus rien n’est enregistré. Ce qui a été écrit sur le disque est conservé.',
  es: 'Ya no se está grabando. Lo que llegó al disco se conserva.',
  pt: 'Nada mais está sendo gravado. O que chegou ao disco está guardado.',
  de: 'Es wird nichts mehr aufgenommen. Was gespeichert wurde, bleibt erhalten.',
})

/**
 * Mentions no disk space, because the cause is left open; noticeFullLaterBody is the variant that
 * asks the user to free some. Saying "on this computer" limits the failure to the local copy.
 */
export const noticeLaterSaveFailedBody = message({
  en: 'The finished recording is kept, but a later change could not be saved on this computer. Try again.',
  'zh-CN': '已结束的录音已保留，但之后的修改未能保存到这台电脑。请重试。',
  'zh-TW': '已結束的錄音已保留，但之後的修改未能儲存到這台電腦。請再試一次。',
  ja: '終了した録音は残っていますが、その後の変更をこのコンピュータに保存できませんでした。もう一度お試しください。',
  fr: 'L’enregistrement terminé est conservé, mais une modification ultérieure n’a pas pu être sauvegardée sur cet ordinateur. Réessayez.',
  es: 'La grabación finalizada se conserva, pero un cambio posterior no se pudo guardar en este equipo. Inténtalo de nuevo.',
  pt: 'A gravação concluída está guardada, mas uma alteração posterior não pôde ser salva neste computador. Tente de novo.',
  de: 'Die beendete Aufnahme bleibt erhalten, aber eine spätere Änderung ließ sich auf diesem Computer nicht speichern. Versuche es erneut.',
})

/**
 * Applies to a page running in a browser, where private windows or blocked site data can deny
 * storage. Languages use their own browser terms for private mode, such as the "traceless" window
 * in Chinese and the anonymous one in Portuguese, so a literal translation of "private" may be
 * unfamiliar.
 */
export const noticeBrowserStorageBody = message({
  en: 'The browser does not let this page store audio. Use a normal window, not a private one, or allow site data.',
  'zh-CN': '浏览器不允许此页面保存录音。请改用普通窗口而不是无痕窗口，或允许网站数据。',
  'zh-TW': '瀏覽器不允許此頁面儲存錄音。請改用一般視窗而非無痕視窗，或允許網站資料。',
  ja: 'ブラウザがこのページでの録音の保存を許可していません。プライベートウインドウではなく通常のウインドウを使うか、サイトデータを許可してください。',
  fr: 'Le navigateur ne laisse pas cette page stocker d’audio. Utilisez une fenêtre normale, pas privée, ou autorisez les données du site.',
  es: 'El navegador no deja que esta página guarde audio. Usa una ventana normal, no privada, o permite los datos del sitio.',
  pt: 'O navegador não deixa esta página guardar áudio. Use uma janela normal, não anônima, ou permita os dados do site.',
  de: 'Der Browser lässt diese Seite keinen Ton speichern. Nimm ein normales Fenster, kein privates, oder erlaube Websitedaten.',
})

/**
 * Covers a failed start without naming a cause. The middle sentence tells the user that the
 * attempt changed no earlier recording. Where the cause is known, noticeNoDeviceBody and
 * noticeFullBeforeBody give more useful steps.
 */
export const noticeNotStartedBody = message({
  en: 'The recording has not started. Earlier recordings are untouched. Try again.',
  'zh-CN': '录音尚未开始，之前的录音不受影响。请重试。',
  'zh-TW': '錄音尚未開始，先前的錄音不受影響。請再試一次。',
  ja: '録音は始まっていません。以前の録音には影響ありません。もう一度お試しください。',
  fr: 'L’enregistrement n’a pas commencé. Les précédents sont intacts. Réessayez.',
  es: 'La grabación no ha empezado. Las anteriores están intactas. Inténtalo de nuevo.',
  pt: 'A gravação não começou. As anteriores estão intactas. Tente de novo.',
  de: 'Die Aufnahme hat nicht begonnen. Frühere Aufnahmen sind unberührt. Versuche es erneut.',
})

/**
 * Offers no resume, because this recording has reached its limit: the way on is to finish it and
 * start another. In noticeSuspendedBody the same recording can continue, so exchanging the two
 * would send the user the wrong way.
 */
export const noticeLimitBody = message({
  en: 'Everything is kept. Finish this recording, then start a new one to go on.',
  'zh-CN': '内容都已保留。请结束本次录音，再开始新的录音。',
  'zh-TW': '內容都已保留。請結束這次錄音，再開始新的錄音。',
  ja: '内容はすべて残っています。続けるには、この録音を終了して新しい録音を始めてください。',
  fr: 'Tout est conservé. Terminez cet enregistrement, puis lancez-en un autre pour continuer.',
  es: 'Todo se conserva. Finaliza esta grabación e inicia otra para continuar.',
  pt: 'Tudo está guardado. Conclua esta gravação e inicie outra para continuar.',
  de: 'Alles bleibt erhalten. Beende diese Aufnahme und starte eine neue, um fortzufahren.',
})

/**
 * Six hours is written into all eight entries and not passed in, so a different limit means
 * editing every one of them. It is an advance warning: at 5 h 50 min it is true with ten minutes
 * left, while at 6 h the pause has come and noticeLimitBody is the text that fits.
 */
export const noticeLimitNearTitle = message({
  en: 'The recording pauses at six hours',
  'zh-CN': '录音满六小时将暂停',
  'zh-TW': '錄音滿六小時將暫停',
  ja: '録音は6時間で一時停止します',
  fr: 'L’enregistrement se met en pause au bout de six heures',
  es: 'La grabación se pausa al cumplir seis horas',
  pt: 'A gravação pausa ao completar seis horas',
  de: 'Die Aufnahme pausiert nach sechs Stunden',
})

/**
 * Gives no reason for the stop, so whatever is shown with it has to. Resuming is said to continue
 * the same recording, which tells the user that no second one is created.
 */
export const noticeSuspendedBody = message({
  en: 'Everything until then is kept. Resume to go on in the same recording.',
  'zh-CN': '此前的内容都已保留。可以继续本次录音。',
  'zh-TW': '先前的內容都已保留。可以繼續這次錄音。',
  ja: 'それまでの内容は残っています。再開すると同じ録音に続けられます。',
  fr: 'Tout ce qui précède est conservé. Reprenez pour continuer le même enregistrement.',
  es: 'Lo grabado se conserva. Reanuda para seguir en la misma grabación.',
  pt: 'O que já foi gravado está guardado. Retome para continuar na mesma gravação.',
  de: 'Alles bis dahin bleibt erhalten. Du kannst dieselbe Aufnahme fortsetzen.',
})

/**
 * Speaks of the note and not of the recording, which is a separate matter: noticeSyncBlockedBody
 * says the recording is still kept. Possible reasons are worded apart, in noticeSyncNoteChanged,
 * noticeSyncStorageFull, noticeSyncTooLarge and noticeSyncAudioFailed.
 */
export const noticeSyncBlockedTitle = message({
  en: 'The note could not be completed',
  'zh-CN': '笔记未能完成',
  'zh-TW': '筆記未能完成',
  ja: 'ノートを完成できませんでした',
  fr: 'La note n’a pas pu être terminée',
  es: 'No se pudo completar la nota',
  pt: 'Não foi possível concluir a nota',
  de: 'Die Notiz ließ sich nicht fertigstellen',
})

/**
 * Promises that both the recording and the user's edits are on this computer, so it must not be
 * shown if either could be missing. noticeFullUnsentBody promises the recording alone.
 */
export const noticeSyncBlockedBody = message({
  en: 'The recording and your edits are kept on this computer. Try again.',
  'zh-CN': '录音和修改都保留在这台电脑上。请重试。',
  'zh-TW': '錄音和修改都保留在這台電腦上。請再試一次。',
  ja: '録音と編集内容はこのコンピュータに残っています。もう一度お試しください。',
  fr: 'L’enregistrement et vos modifications sont conservés sur cet ordinateur. Réessayez.',
  es: 'La grabación y tus cambios se conservan en este equipo. Inténtalo de nuevo.',
  pt: 'A gravação e suas edições estão guardadas neste computador. Tente de novo.',
  de: 'Die Aufnahme und deine Änderungen bleiben auf diesem Computer erhalten. Versuche es erneut.',
})

/**
 * States a reason and gives no next step, as do noticeSyncTooLarge and noticeSyncAudioFailed. The
 * advice to try again is in noticeSyncBlockedBody.
 */
export const noticeSyncNoteChanged = message({
  en: 'The note was changed elsewhere.',
  'zh-CN': '笔记已在别处修改。',
  'zh-TW': '筆記已在別處修改。',
  ja: 'ノートが別の場所で変更されました。',
  fr: 'La note a été modifiée ailleurs.',
  es: 'La nota se modificó en otro lugar.',
  pt: 'A nota foi alterada em outro lugar.',
  de: 'Die Notiz wurde woanders geändert.',
})

/**
 * Means the account's storage, not the disk of noticeFullTitle, so freeing space on the computer
 * would not help. "First" puts the deletion before another attempt, which would otherwise meet the
 * same full account.
 */
export const noticeSyncStorageFull = message({
  en: 'Your account’s storage is full. Delete files first.',
  'zh-CN': '账号的存储空间已满，请先删除一些文件。',
  'zh-TW': '帳號的儲存空間已滿，請先刪除一些檔案。',
  ja: 'アカウントのストレージがいっぱいです。先にファイルを削除してください。',
  fr: 'Le stockage de votre compte est plein. Supprimez d’abord des fichiers.',
  es: 'El almacenamiento de tu cuenta está lleno. Elimina archivos primero.',
  pt: 'O armazenamento da sua conta está cheio. Exclua arquivos primeiro.',
  de: 'Der Speicherplatz deines Kontos ist voll. Lösche zuerst Dateien.',
})

/**
 * Says "a file" because the text takes no parameters and so cannot name the file or the permitted
 * size.
 */
export const noticeSyncTooLarge = message({
  en: 'A file is too large to upload.',
  'zh-CN': '有文件过大，无法上传。',
  'zh-TW': '有檔案過大，無法上傳。',
  ja: '大きすぎてアップロードできないファイルがあります。',
  fr: 'Un fichier est trop volumineux pour être envoyé.',
  es: 'Un archivo es demasiado grande para cargarlo.',
  pt: 'Um arquivo é grande demais para ser enviado.',
  de: 'Eine Datei ist zu groß zum Hochladen.',
})

export const noticeSyncAudioFailed = message({
  en: 'The audio could not be converted.',
  'zh-CN': '音频无法转换。',
  'zh-TW': '音訊無法轉換。',
  ja: '音声を変換できませんでした。',
  fr: 'L’audio n’a pas pu être converti.',
  es: 'No se pudo convertir el audio.',
  pt: 'Não foi possível converter o áudio.',
  de: 'Der Ton ließ sich nicht umwandeln.',
})

/**
 * Describes waiting and not failure, so it calls for no action. Wording it as an error would
 * contradict noticeNetworkBody, which says the note follows once the connection returns.
 */
export const noticeNetworkTitle = message({
  en: 'Waiting for the network',
  'zh-CN': '正在等待网络',
  'zh-TW': '正在等待網路',
  ja: 'ネットワークを待っています',
  fr: 'En attente du réseau',
  es: 'Esperando la red',
  pt: 'Aguardando a rede',
  de: 'Warten auf das Netzwerk',
})

/**
 * Asks for no retry: the note is promised as soon as the connection is back, and both Chinese
 * entries say outright that this is automatic. If continuing ever needed a click, the text would
 * leave users waiting for nothing.
 */
export const noticeNetworkBody = message({
  en: 'The recording is kept on this computer. It becomes a note as soon as the connection is back.',
  'zh-CN': '录音已保存在这台电脑上，网络恢复后会自动生成笔记。',
  'zh-TW': '錄音已儲存在這台電腦上，網路恢復後會自動產生筆記。',
  ja: '録音はこのコンピュータに残っています。接続が戻るとノートになります。',
  fr: 'L’enregistrement est conservé sur cet ordinateur. Il deviendra une note dès le retour de la connexion.',
  es: 'La grabación se conserva en este equipo. Se convertirá en nota cuando vuelva la conexión.',
  pt: 'A gravação está guardada neste computador. Ela vira uma nota assim que a conexão voltar.',
  de: 'Die Aufnahme bleibt auf diesem Computer. Sie wird zur Notiz, sobald die Verbindung wieder da ist.',
})

export const noticeCaptionsTitle = message({
  en: 'Live captions are offline',
  'zh-CN': '实时字幕已离线',
  'zh-TW': '即時字幕已離線',
  ja: 'ライブ字幕はオフラインです',
  fr: 'Sous-titres en direct hors ligne',
  es: 'Subtítulos en vivo sin conexión',
  pt: 'Legendas ao vivo offline',
  de: 'Live-Untertitel sind offline',
})

/**
 * Repeats the statement of noticeCaptionsTitle, so it is understandable without the title; change
 * the wording in both. The missing captions are not a lasting gap, because the whole recording is
 * transcribed afterwards, including the stretch spoken while captions were offline.
 */
export const noticeCaptionsBody = message({
  en: 'Live captions are offline. The recording goes on, and all of it is transcribed afterwards.',
  'zh-CN': '实时字幕已离线。录音仍在继续，结束后会完整转写。',
  'zh-TW': '即時字幕已離線。錄音仍在繼續，結束後會完整轉錄。',
  ja: 'ライブ字幕はオフラインです。録音は続いており、あとですべて文字起こしされます。',
  fr: 'Les sous-titres en direct sont hors ligne. L’enregistrement continue et sera entièrement transcrit ensuite.',
  es: 'Los subtítulos en vivo están sin conexión. La grabación sigue y se transcribirá completa después.',
  pt: 'As legendas ao vivo estão offline. A gravação continua e será transcrita por inteiro depois.',
  de: 'Live-Untertitel sind offline. Die Aufnahme läuft weiter und wird danach vollständig transkribiert.',
})

/**
 * The counterpart of noticeSaveFailedTitle after another attempt, as noticeStillDenied is for
 * permission. The "still" tells the user that the retry ran and failed, not that the click was
 * ignored.
 */
export const noticeStillFailing = message({
  en: 'Saving still fails',
  'zh-CN': '仍然无法保存',
  'zh-TW': '仍然無法儲存',
  ja: 'まだ保存できません',
  fr: 'La sauvegarde échoue toujours',
  es: 'Sigue sin poder guardarse',
  pt: 'Ainda não é possível salvar',
  de: 'Speichern schlägt weiterhin fehl',
})
