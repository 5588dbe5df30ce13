/*
 * Holds the notices for recording in a browser: advice to use an app instead, in a Mac and a
 * mobile variant, and help when the microphone is blocked. Each variant is a title and a body
 * meant to be shown together, because the title gives the instruction and the body gives the
 * reason. Choosing the variant is left to the caller.
 */
import { message } from './message'

export const browserGuidanceMacTitle = message({
  en: 'Record in the desktop app',
  'zh-CN': '请用桌面应用录音',
  'zh-TW': '請用桌面 App 錄音',
  ja: '録音にはデスクトップアプリを',
  fr: 'Enregistrez dans l’app de bureau',
  es: 'Graba en la app de escritorio',
  pt: 'Grave no app para computador',
  de: 'Nimm in der Desktop-App auf',
})

/**
 * The reason given is loss of sound in long recordings. The closing sentence tells the reader that
 * switching does not split their notes, and it holds only as long as browser and app show the same
 * ones.
 */
export const browserGuidanceMacBody = message({
  en: 'This browser can lose sound during a long recording. The Mac app keeps all of it. Your notes are the same in both.',
  'zh-CN': '长时间录音时，这个浏览器可能丢失声音，Mac 应用则会完整保留。两边的笔记是一样的。',
  'zh-TW': '長時間錄音時，這個瀏覽器可能遺失聲音，Mac App 則會完整保留。兩邊的筆記是一樣的。',
  ja: 'このブラウザでは、長い録音の途中で音が失われることがあります。Macアプリならすべて残ります。ノートはどちらでも同じです。',
  fr: 'Ce navigateur peut perdre du son pendant un long enregistrement. L’app Mac le garde en entier. Vos notes sont les mêmes des deux côtés.',
  es: 'Este navegador puede perder sonido en una grabación larga. La app para Mac lo conserva todo. Tus notas son las mismas en ambos.',
  pt: 'Este navegador pode perder som em uma gravação longa. O app para Mac guarda tudo. Suas notas são as mesmas nos dois.',
  de: 'Dieser Browser kann bei langen Aufnahmen Ton verlieren. Die Mac-App behält alles. Deine Notizen sind in beiden dieselben.',
})

export const browserGuidanceMobileTitle = message({
  en: 'Record in the mobile app',
  'zh-CN': '请用手机应用录音',
  'zh-TW': '請用手機 App 錄音',
  ja: '録音にはモバイルアプリを',
  fr: 'Enregistrez dans l’app mobile',
  es: 'Graba en la app móvil',
  pt: 'Grave no app para celular',
  de: 'Nimm in der mobilen App auf',
})

/**
 * Here the reason is the screen lock, which ends a browser recording, so this body can't stand in
 * for the Mac one.
 */
export const browserGuidanceMobileBody = message({
  en: 'The browser stops recording as soon as the screen locks. The app goes on. Your notes are the same in both.',
  'zh-CN': '屏幕一锁定，浏览器就会停止录音，应用则会继续。两边的笔记是一样的。',
  'zh-TW': '螢幕一鎖定，瀏覽器就會停止錄音，App 則會繼續。兩邊的筆記是一樣的。',
  ja: '画面がロックされると、ブラウザの録音は止まります。アプリなら続きます。ノートはどちらでも同じです。',
  fr: 'Le navigateur arrête l’enregistrement dès que l’écran se verrouille. L’app continue. Vos notes sont les mêmes des deux côtés.',
  es: 'El navegador deja de grabar en cuanto se bloquea la pantalla. La app sigue. Tus notas son las mismas en ambos.',
  pt: 'O navegador para de gravar assim que a tela bloqueia. O app continua. Suas notas são as mesmas nos dois.',
  de: 'Der Browser hört auf aufzunehmen, sobald der Bildschirm gesperrt wird. Die App nimmt weiter auf. Deine Notizen sind in beiden dieselben.',
})

/**
 * Names no platform, so one label suits both the Mac and the mobile advice.
 */
export const browserGetApp = message({
  en: 'Get the app',
  'zh-CN': '获取应用',
  'zh-TW': '取得 App',
  ja: 'アプリを入手',
  fr: 'Obtenir l’app',
  es: 'Obtener la app',
  pt: 'Obter o app',
  de: 'App laden',
})

/**
 * The permission sits in the browser's own site settings and a page can't grant it to itself, so
 * the text sends the reader there.
 */
export const browserMicrophoneBlocked = message({
  en: 'The browser blocks the microphone on this page. Allow it in the site settings beside the address.',
  'zh-CN': '浏览器阻止了此页面使用麦克风。请在地址旁的网站设置中允许。',
  'zh-TW': '瀏覽器封鎖了此頁面的麥克風。請在網址旁的網站設定中允許。',
  ja: 'ブラウザがこのページのマイクをブロックしています。アドレスの横にあるサイトの設定で許可してください。',
  fr: 'Le navigateur bloque le micro sur cette page. Autorisez-le dans les réglages du site, à côté de l’adresse.',
  es: 'El navegador bloquea el micrófono en esta página. Permítelo en los ajustes del sitio, junto a la dirección.',
  pt: 'O navegador bloqueia o microfone nesta página. Permita o uso nas configurações do site, ao lado do endereço.',
  de: 'Der Browser blockiert das Mikrofon auf dieser Seite. Erlaube es in den Website-Einstellungen neben der Adresse.',
})
