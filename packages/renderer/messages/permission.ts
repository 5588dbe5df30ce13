/*
 * Supplies the texts for asking for macOS permissions, both for the voice keyboard and for
 * recording: window titles, a title, description and hint per permission, and the states a
 * permission can be in. Entries that mention the app or a key are functions of a parameter object;
 * the rest are plain strings. A changed permission name or promise must be carried through several
 * entries, because titles, descriptions, hints and status lines repeat the same facts in different
 * lengths.
 */
import { message } from './message'

export {
  commonCheckAgain as permissionCheckAgain,
  commonPermissions as permissionsTitle,
  commonStartRecording as permissionStartRecording,
} from './common-words'

/**
 * The parameter object for texts that mention the app. Each translation destructures it, so an
 * object has to be supplied; calling such a function without one would throw.
 */
interface AppName {
  readonly appName: string
}

/**
 * Extends `AppName` because the typing description needs both values, while the other
 * parameterized texts here need only the app's name.
 */
interface AppAndKeyName extends AppName {
  /** The key that starts a dictation, as it is printed on the keyboard. */
  readonly keyName: string
}

/**
 * Each language is a function, so the name can stand where its grammar wants it. With `appName`
 * set to "Demo", English gives "Set up the Demo voice keyboard" and Japanese starts with "Demo".
 */
export const permissionVoiceKeyboardWindowTitle = message<AppName>({
  en: ({ appName }) => `Set up the ${appName} voice keyboard`,
  'zh-CN': ({ appName }) => `设置${appName}语音键盘`,
  'zh-TW': ({ appName }) => `設定${appName}語音鍵盤`,
  ja: ({ appName }) => `${appName}の音声キーボードの設定`,
  fr: ({ appName }) => `Configurer le clavier vocal de ${appName}`,
  es: ({ appName }) => `Configurar el teclado de voz de ${appName}`,
  // The Portuguese texts put a masculine article before the name, here merged into "do" and
  // elsewhere "no" or "o", so the name has to suit that gender.
  pt: ({ appName }) => `Configurar o teclado de voz do ${appName}`,
  de: ({ appName }) => `Sprachtastatur von ${appName} einrichten`,
})

export const permissionRecordingWindowTitle = message<AppName>({
  en: ({ appName }) => `Set up recording in ${appName}`,
  'zh-CN': ({ appName }) => `设置${appName}录音`,
  'zh-TW': ({ appName }) => `設定${appName}錄音`,
  ja: ({ appName }) => `${appName}の録音の設定`,
  fr: ({ appName }) => `Configurer l’enregistrement dans ${appName}`,
  es: ({ appName }) => `Configurar la grabación en ${appName}`,
  pt: ({ appName }) => `Configurar a gravação no ${appName}`,
  de: ({ appName }) => `Aufnahmen in ${appName} einrichten`,
})

// The line breaks of the two headings are drawn.
export const permissionRecordingHeading = message<AppName>({
  // The `\n` in the template is a real newline character. HTML folds it into a space unless the
  // styling preserves line breaks, so the two-line shape depends on how the heading is rendered.
  en: ({ appName }) => `Let ${appName} hear\nwhat you want to keep`,
  'zh-CN': ({ appName }) => `想留下的声音\n让${appName}听见`,
  'zh-TW': ({ appName }) => `想留下的聲音\n讓${appName}聽見`,
  // The name falls on the second line in Japanese and in both Chinese texts, but on the first in
  // the other five. Code that splits the heading must not expect the name in a fixed half.
  ja: ({ appName }) => `残しておきたい音を\n${appName}に聞かせましょう`,
  fr: ({ appName }) => `Laissez ${appName} entendre\nce que vous voulez garder`,
  es: ({ appName }) => `Deja que ${appName} oiga\nlo que quieres conservar`,
  pt: ({ appName }) => `Deixe o ${appName} ouvir\no que você quer guardar`,
  de: ({ appName }) => `Lass ${appName} hören,\nwas du behalten willst`,
})

export const permissionTypingTitle = message({
  en: 'Type into other apps',
  'zh-CN': '在其他应用里输入文字',
  'zh-TW': '在其他 App 裡輸入文字',
  ja: 'ほかのアプリに文字を入力',
  fr: 'Écrire dans les autres apps',
  es: 'Escribir en otras apps',
  pt: 'Digitar em outros apps',
  de: 'In andere Apps schreiben',
})

/**
 * Names the permission the way `permissionAccessibility` does in each language, so that the user
 * can match this sentence with the label. Change both together.
 */
export const permissionTypingDescription = message<AppAndKeyName>({
  // The two values come in either order: English mentions the key first and the app last. Because
  // they are destructured by name, the order in the sentence does not matter to the caller.
  en: ({ appName, keyName }) =>
    `To detect the ${keyName} key and type your words at the cursor, ${appName} needs Accessibility.`,
  'zh-CN': ({ appName, keyName }) => `要响应 ${keyName} 键并把文字放到光标处，${appName}需要「辅助功能」权限。`,
  'zh-TW': ({ appName, keyName }) => `要回應 ${keyName} 鍵並把文字放到游標處，${appName}需要「輔助使用」權限。`,
  ja: ({ appName, keyName }) =>
    `${keyName}キーに反応してカーソルの位置に文字を入れるには、${appName}に「アクセシビリティ」の許可が必要です。`,
  fr: ({ appName, keyName }) =>
    `Pour réagir à la touche ${keyName} et écrire vos mots à l’endroit du curseur, ${appName} a besoin de l’autorisation Accessibilité.`,
  es: ({ appName, keyName }) =>
    `Para reconocer la tecla ${keyName} y escribir tus palabras donde está el cursor, ${appName} necesita el permiso de Accesibilidad.`,
  pt: ({ appName, keyName }) =>
    `Para reconhecer a tecla ${keyName} e escrever suas palavras onde está o cursor, o ${appName} precisa da permissão de Acessibilidade.`,
  de: ({ appName, keyName }) =>
    `Um auf die Taste ${keyName} zu reagieren und deine Worte am Cursor einzufügen, braucht ${appName} Zugriff auf die Bedienungshilfen.`,
})

/**
 * Condenses `permissionTypingDescription` to its two uses, reacting to the shortcut and typing the
 * words. It names neither key nor app, so it needs no parameters.
 */
export const permissionTypingHint = message({
  en: 'Detects the shortcut and types your words',
  'zh-CN': '响应快捷键并输入你说的话',
  'zh-TW': '回應快速鍵並輸入你說的話',
  ja: 'ショートカットに反応し、話した言葉を入力します',
  fr: 'Réagit au raccourci et écrit vos mots',
  es: 'Reconoce el atajo y escribe tus palabras',
  pt: 'Reconhece o atalho e digita suas palavras',
  de: 'Reagiert auf das Tastenkürzel und schreibt deine Worte',
})

export const permissionDictationTitle = message({
  en: 'Hear your dictation',
  'zh-CN': '听见你说的话',
  'zh-TW': '聽見你說的話',
  ja: 'ディクテーションを聞き取る',
  fr: 'Entendre votre dictée',
  es: 'Oír tu dictado',
  pt: 'Ouvir seu ditado',
  de: 'Dein Diktat hören',
})

/**
 * Makes a promise about behaviour: the microphone is on only during dictation. If recording ever
 * starts earlier or ends later than the dictation, this text and `permissionDictationHint` become
 * untrue in all eight languages.
 */
export const permissionDictationDescription = message<AppName>({
  en: ({ appName }) => `To turn speech into text, ${appName} needs the microphone. It is on only while you dictate.`,
  'zh-CN': ({ appName }) => `要把你说的话变成文字，${appName}需要使用麦克风。只有听写时麦克风才会打开。`,
  'zh-TW': ({ appName }) => `要把你說的話變成文字，${appName}需要使用麥克風。只有聽寫時麥克風才會開啟。`,
  ja: ({ appName }) =>
    `声を文字にするには、${appName}にマイクの許可が必要です。マイクが入るのはディクテーション中だけです。`,
  fr: ({ appName }) =>
    `Pour transformer la parole en texte, ${appName} a besoin du micro. Il n’est actif que pendant la dictée.`,
  es: ({ appName }) =>
    `Para convertir la voz en texto, ${appName} necesita el micrófono. Solo está activo mientras dictas.`,
  pt: ({ appName }) =>
    `Para transformar a fala em texto, o ${appName} precisa do microfone. Ele só fica ligado enquanto você dita.`,
  de: ({ appName }) =>
    `Um Sprache in Text zu verwandeln, braucht ${appName} das Mikrofon. Es ist nur an, während du diktierst.`,
})

export const permissionDictationHint = message({
  en: 'On only while you dictate',
  'zh-CN': '只在听写时打开',
  'zh-TW': '只在聽寫時開啟',
  ja: 'ディクテーション中だけオンになります',
  fr: 'Actif uniquement pendant la dictée',
  es: 'Activo solo mientras dictas',
  pt: 'Ligado só enquanto você dita',
  de: 'Nur an, während du diktierst',
})

/**
 * Starts the microphone texts for recording. They are separate from the dictation ones because the
 * reason differs: here the room is recorded too, and there is no promise about when the microphone
 * is on.
 */
export const permissionRoomTitle = message({
  en: 'Record your voice',
  'zh-CN': '录下你的声音',
  'zh-TW': '錄下你的聲音',
  ja: '自分の声を録音',
  fr: 'Enregistrer votre voix',
  es: 'Grabar tu voz',
  pt: 'Gravar sua voz',
  de: 'Deine Stimme aufnehmen',
})

/**
 * Says openly that the surroundings are captured as well as the speaker. `permissionRoomHint`
 * repeats this in short form, so the two should keep the same scope.
 */
export const permissionRoomDescription = message<AppName>({
  en: ({ appName }) => `To record you and the room around you, ${appName} needs the microphone.`,
  'zh-CN': ({ appName }) => `要录下你和周围的声音，${appName}需要使用麦克风。`,
  'zh-TW': ({ appName }) => `要錄下你和周圍的聲音，${appName}需要使用麥克風。`,
  ja: ({ appName }) => `自分の声とまわりの音を録音するには、${appName}にマイクの許可が必要です。`,
  fr: ({ appName }) => `Pour enregistrer votre voix et les sons qui vous entourent, ${appName} a besoin du micro.`,
  es: ({ appName }) => `Para grabar tu voz y lo que suena a tu alrededor, ${appName} necesita el micrófono.`,
  pt: ({ appName }) => `Para gravar sua voz e o som ao redor, o ${appName} precisa do microfone.`,
  de: ({ appName }) => `Um dich und deine Umgebung aufzunehmen, braucht ${appName} das Mikrofon.`,
})

export const permissionRoomHint = message({
  en: 'Records you and the room',
  'zh-CN': '录下你和周围的声音',
  'zh-TW': '錄下你和周圍的聲音',
  ja: '自分の声とまわりの音を録音します',
  fr: 'Enregistre votre voix et les sons alentour',
  es: 'Graba tu voz y tu entorno',
  pt: 'Grava sua voz e o ambiente',
  de: 'Nimmt dich und deine Umgebung auf',
})

/**
 * Names the Mac in each language, so the wording fits no other platform.
 */
export const permissionComputerTitle = message({
  en: 'Record what this Mac plays',
  'zh-CN': '录下这台 Mac 播放的声音',
  'zh-TW': '錄下這台 Mac 播放的聲音',
  ja: 'このMacで鳴っている音を録音',
  fr: 'Enregistrer le son de ce Mac',
  es: 'Grabar lo que suena en este Mac',
  pt: 'Gravar o que toca neste Mac',
  de: 'Aufnehmen, was dieser Mac abspielt',
})

/**
 * The last sentence marks this permission as optional: recording works without system audio, only
 * the other people in a call may be missing. It must stay in line with `permissionRecordingHint`,
 * which makes the microphone the one condition.
 */
export const permissionComputerDescription = message<AppName>({
  en: ({ appName }) =>
    `To record the others in a call too, ${appName} needs the system audio. Recording also works without it.`,
  'zh-CN': ({ appName }) => `要把通话中对方的声音也录下来，${appName}需要录制系统音频。不允许也能录音。`,
  'zh-TW': ({ appName }) => `要把通話中對方的聲音也錄下來，${appName}需要錄製系統音訊。不允許也能錄音。`,
  ja: ({ appName }) =>
    `通話の相手の声も録音するには、${appName}にシステムオーディオの許可が必要です。許可しなくても録音はできます。`,
  fr: ({ appName }) =>
    `Pour enregistrer aussi les autres lors d’un appel, ${appName} a besoin de l’audio système. L’enregistrement reste possible sans lui.`,
  es: ({ appName }) =>
    `Para grabar también a los demás en una llamada, ${appName} necesita el audio del sistema. Sin él también puedes grabar.`,
  pt: ({ appName }) =>
    `Para gravar também os outros numa chamada, o ${appName} precisa do áudio do sistema. Sem ele, a gravação também funciona.`,
  de: ({ appName }) =>
    `Um auch die anderen in einem Anruf aufzunehmen, braucht ${appName} das Systemaudio. Aufnehmen geht auch ohne.`,
})

export const permissionComputerHint = message({
  en: 'Records the others in a call too',
  'zh-CN': '把通话中对方的声音也录下来',
  'zh-TW': '把通話中對方的聲音也錄下來',
  ja: '通話の相手の声も録音します',
  fr: 'Enregistre aussi les autres lors d’un appel',
  es: 'Graba también a los demás en una llamada',
  pt: 'Grava também os outros numa chamada',
  de: 'Nimmt auch die anderen in einem Anruf auf',
})

/**
 * Ties recording to the microphone alone and does not mention system audio, which matches the
 * promise in `permissionComputerDescription` that recording also works without it.
 */
export const permissionRecordingHint = message({
  en: 'You can record once the microphone is allowed.',
  'zh-CN': '允许使用麦克风后就能录音。',
  'zh-TW': '允許使用麥克風後就能錄音。',
  ja: 'マイクを許可すると、録音できるようになります。',
  fr: 'Vous pourrez enregistrer dès que le micro sera autorisé.',
  es: 'Podrás grabar en cuanto permitas el micrófono.',
  pt: 'Você poderá gravar assim que permitir o microfone.',
  de: 'Du kannst aufnehmen, sobald das Mikrofon erlaubt ist.',
})

export const permissionAllow = message({
  en: 'Allow',
  'zh-CN': '允许',
  'zh-TW': '允許',
  ja: '許可',
  fr: 'Autoriser',
  es: 'Permitir',
  pt: 'Permitir',
  de: 'Erlauben',
})

/**
 * The action belonging to `permissionNeedsRestart`; `permissionRestartRefused` is the answer when
 * a recording is still running.
 */
export const permissionRestart = message({
  en: 'Restart',
  'zh-CN': '重新启动',
  'zh-TW': '重新啟動',
  ja: '再起動',
  fr: 'Redémarrer',
  es: 'Reiniciar',
  pt: 'Reiniciar',
  de: 'Neu starten',
})

/**
 * Gives the order to follow: finish the recording first, then restart. It does not say that the
 * app will restart by itself afterwards, so the user has to ask for it again.
 */
export const permissionRestartRefused = message({
  en: 'A recording is running. Finish it, then restart.',
  'zh-CN': '正在录音。请先结束录音，再重新启动。',
  'zh-TW': '正在錄音。請先結束錄音，再重新啟動。',
  ja: '録音中です。録音を終了してから再起動してください。',
  fr: 'Un enregistrement est en cours. Terminez-le, puis redémarrez.',
  es: 'Hay una grabación en curso. Finalízala y luego reinicia.',
  pt: 'Há uma gravação em andamento. Conclua-a e depois reinicie.',
  de: 'Eine Aufnahme läuft. Beende sie und starte dann neu.',
})

/** Only sound proves that the computer's own may be recorded. */
export const permissionNothingHeard = message({
  en: 'No sound was heard. Play something, then try again.',
  'zh-CN': '没听到声音。请播放一段声音，再试一次。',
  'zh-TW': '沒聽到聲音。請播放一段聲音，再試一次。',
  ja: '音が聞こえませんでした。何か再生してから、もう一度お試しください。',
  fr: 'Aucun son entendu. Lancez une lecture, puis réessayez.',
  es: 'No se oyó ningún sonido. Reproduce algo e inténtalo de nuevo.',
  pt: 'Nenhum som foi ouvido. Reproduza algo e tente de novo.',
  de: 'Es war kein Ton zu hören. Spiele etwas ab und versuche es erneut.',
})

/**
 * Describes a state, whereas `permissionAllow` is the request. French, Spanish and Portuguese add
 * the word for "access", so these labels run longer than the English one and need the room.
 */
export const permissionAllowed = message({
  en: 'Allowed',
  'zh-CN': '已允许',
  'zh-TW': '已允許',
  ja: '許可済み',
  fr: 'Accès autorisé',
  es: 'Acceso permitido',
  pt: 'Acesso permitido',
  de: 'Erlaubt',
})

export const permissionMicrophone = message({
  en: 'Microphone',
  'zh-CN': '麦克风',
  'zh-TW': '麥克風',
  ja: 'マイク',
  fr: 'Micro',
  es: 'Micrófono',
  pt: 'Microfone',
  de: 'Mikrofon',
})

/**
 * Follows the wording of the macOS permission in each language; in German, for example, it is
 * "Bedienungshilfen" and not a literal translation.
 */
export const permissionAccessibility = message({
  en: 'Accessibility',
  'zh-CN': '辅助功能',
  'zh-TW': '輔助使用',
  ja: 'アクセシビリティ',
  fr: 'Accessibilité',
  es: 'Accesibilidad',
  pt: 'Acessibilidade',
  de: 'Bedienungshilfen',
})

export const permissionSystemAudio = message({
  en: 'System audio',
  'zh-CN': '系统音频',
  'zh-TW': '系統音訊',
  ja: 'システムオーディオ',
  fr: 'Audio système',
  es: 'Audio del sistema',
  pt: 'Áudio do sistema',
  de: 'Systemaudio',
})

/**
 * The word is the same in each language, yet all eight keys are written out, as in the other
 * entries.
 */
export const permissionBluetooth = message({
  en: 'Bluetooth',
  'zh-CN': '蓝牙',
  'zh-TW': '藍牙',
  ja: 'Bluetooth',
  fr: 'Bluetooth',
  es: 'Bluetooth',
  pt: 'Bluetooth',
  de: 'Bluetooth',
})

export const permissionCamera = message({
  en: 'Camera',
  'zh-CN': '摄像头',
  'zh-TW': '相機',
  ja: 'カメラ',
  fr: 'Caméra',
  es: 'Cámara',
  pt: 'Câmera',
  de: 'Kamera',
})

/**
 * The permission is switched off, and the user can turn it on in System Settings. This differs
 * from `permissionRestricted`, where the user is told that the administrator decides.
 */
export const permissionDenied = message({
  en: 'Off in System Settings',
  'zh-CN': '已在「系统设置」中关闭',
  'zh-TW': '已在「系統設定」中關閉',
  ja: '「システム設定」でオフになっています',
  fr: 'Désactivé dans Réglages Système',
  es: 'Desactivado en Ajustes del Sistema',
  pt: 'Desativado nos Ajustes do Sistema',
  de: 'In den Systemeinstellungen ausgeschaltet',
})

/**
 * Mentions no place to change the setting, because sending the user to System Settings would not
 * lift a block set by an administrator.
 */
export const permissionRestricted = message({
  en: 'Blocked by the administrator of this Mac',
  'zh-CN': '已由这台 Mac 的管理员禁用',
  'zh-TW': '已由這台 Mac 的管理者停用',
  ja: 'このMacの管理者が制限しています',
  fr: 'Bloqué par l’administrateur de ce Mac',
  es: 'Bloqueado por el administrador de este Mac',
  pt: 'Bloqueado pelo administrador deste Mac',
  de: 'Von der Verwaltung dieses Mac gesperrt',
})

/**
 * Reports an unknown state, neither allowed nor denied. Showing it as a denial would tell the user
 * to fix something that may already be in order.
 */
export const permissionUnreadable = message({
  en: 'macOS did not say whether this is allowed',
  'zh-CN': '无法确认 macOS 是否已允许',
  'zh-TW': '無法確認 macOS 是否已允許',
  ja: '許可されているかどうか、macOSから回答がありません',
  fr: 'macOS n’a pas indiqué si l’accès est autorisé',
  es: 'macOS no ha indicado si está permitido',
  pt: 'O macOS não informou se está permitido',
  de: 'macOS hat nicht gesagt, ob es erlaubt ist',
})

/**
 * Separates a permission that is granted but not yet in effect from one that is still off, so the
 * user restarts the app and does not search the settings again.
 */
export const permissionNeedsRestart = message({
  en: 'Takes effect after the app restarts',
  'zh-CN': '重新启动应用后生效',
  'zh-TW': '重新啟動 App 後生效',
  ja: 'アプリを再起動すると有効になります',
  fr: 'Prend effet au redémarrage de l’app',
  es: 'Tendrá efecto al reiniciar la app',
  pt: 'Passa a valer quando o app reiniciar',
  de: 'Gilt nach einem Neustart der App',
})

export const permissionOpenSystemSettings = message({
  en: 'Open System Settings',
  'zh-CN': '打开「系统设置」',
  'zh-TW': '開啟「系統設定」',
  ja: '「システム設定」を開く',
  fr: 'Ouvrir Réglages Système',
  es: 'Abrir Ajustes del Sistema',
  pt: 'Abrir Ajustes do Sistema',
  de: 'Systemeinstellungen öffnen',
})

/**
 * Uses the same localized name for System Settings as `permissionDenied` and
 * `permissionOpenSystemSettings`. It reports only that the window did not open and says nothing
 * about the permission itself.
 */
export const permissionSystemSettingsFailed = message({
  en: 'System Settings did not open.',
  'zh-CN': '「系统设置」未能打开。',
  'zh-TW': '「系統設定」未能開啟。',
  ja: '「システム設定」を開けませんでした。',
  fr: 'Réglages Système ne s’est pas ouvert.',
  es: 'No se pudo abrir Ajustes del Sistema.',
  pt: 'Não foi possível abrir os Ajustes do Sistema.',
  de: 'Die Systemeinstellungen ließen sich nicht öffnen.',
})
