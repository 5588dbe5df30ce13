/*
 * Holds the texts a user sees while connecting through OAuth: failure reasons, outcome titles and
 * hints, and prompts for opening the sign-in page in a browser or popup. Each export is one call
 * to `message` with the same eight language keys, and the values are fixed strings without
 * parameters. Nothing here chooses an outcome or a language, so the importing code must pick the
 * constant that fits. The advice to reconnect, retry or contact support is part of the text, so
 * swapping two reasons also changes what the user is told to do.
 */
import { message } from './message'

/**
 * Unlike the reasons that follow, up to `oauthUnknownReason`, this one suggests no next step: a
 * cancelled authorization is worded as a finished choice, not as an error to retry.
 */
export const oauthAccessDenied = message({
  en: 'Authorization was cancelled.',
  'zh-CN': '授权已取消。',
  'zh-TW': '授權已取消。',
  ja: '認証をキャンセルしました。',
  fr: 'L’autorisation a été annulée.',
  es: 'Se canceló la autorización.',
  pt: 'A autorização foi cancelada.',
  de: 'Die Autorisierung wurde abgebrochen.',
})

/**
 * Asks for a new connection instead of a plain retry, because an expired link stays expired when
 * it is opened again.
 */
export const oauthInvalidState = message({
  en: 'This authorization link has expired. Please try connecting again.',
  'zh-CN': '这个授权链接已过期，请重新连接。',
  'zh-TW': '這個授權連結已過期，請重新連線。',
  ja: '認証リンクの有効期限が切れています。もう一度接続してください。',
  fr: 'Ce lien d’autorisation a expiré. Recommencez la connexion.',
  es: 'Este enlace de autorización ha caducado. Vuelve a conectar.',
  pt: 'Este link de autorização expirou. Conecte de novo.',
  de: 'Dieser Autorisierungslink ist abgelaufen. Starte die Verbindung noch einmal.',
})

/**
 * Ends with the same advice as `oauthInvalidState` in each language, so a change to that sentence
 * belongs in both. The first sentence reports only that the flow did not finish and names no
 * cause.
 */
export const oauthMissingCode = message({
  en: 'Authorization didn’t complete. Please try connecting again.',
  'zh-CN': '授权没有完成，请重新连接。',
  'zh-TW': '授權沒有完成，請重新連線。',
  ja: '認証が完了しませんでした。もう一度接続してください。',
  fr: 'L’autorisation n’a pas abouti. Recommencez la connexion.',
  es: 'La autorización no se completó. Vuelve a conectar.',
  pt: 'A autorização não foi concluída. Conecte de novo.',
  de: 'Die Autorisierung wurde nicht abgeschlossen. Starte die Verbindung noch einmal.',
})

/**
 * Shares its closing retry sentence with `oauthUnknownReason`, but says more: here it is the
 * connection that could not be completed.
 */
export const oauthExchangeFailed = message({
  en: 'We couldn’t complete the connection. Please try again.',
  'zh-CN': '连接没有完成，请重试。',
  'zh-TW': '連線沒有完成，請再試一次。',
  ja: '接続を完了できませんでした。もう一度お試しください。',
  fr: 'La connexion n’a pas pu être établie. Réessayez.',
  es: 'No se pudo completar la conexión. Inténtalo de nuevo.',
  pt: 'Não foi possível concluir a conexão. Tente de novo.',
  de: 'Die Verbindung kam nicht zustande. Versuche es erneut.',
})

/**
 * Points to support and leaves out any retry, since a configuration problem does not go away when
 * the user repeats the same steps.
 */
export const oauthMissingIdentity = message({
  en: 'Authorization failed due to a configuration issue. Please contact support.',
  'zh-CN': '由于配置问题，授权失败。请联系客服。',
  'zh-TW': '設定有問題，授權失敗。請聯絡客服。',
  ja: '設定の問題で認証できませんでした。サポートにお問い合わせください。',
  fr: 'L’autorisation a échoué à cause d’un problème de configuration. Contactez l’assistance.',
  es: 'La autorización falló por un problema de configuración. Contacta con soporte.',
  pt: 'A autorização falhou por um problema de configuração. Fale com o suporte.',
  de: 'Die Autorisierung scheiterte an einem Konfigurationsfehler. Wende dich an den Support.',
})

/**
 * Names no cause, which makes it usable when none of the more specific reasons above applies.
 */
export const oauthUnknownReason = message({
  en: 'Something went wrong during authorization. Please try again.',
  'zh-CN': '授权时出了问题，请重试。',
  'zh-TW': '授權時發生問題，請再試一次。',
  ja: '認証中に問題が起きました。もう一度お試しください。',
  fr: 'Un problème est survenu pendant l’autorisation. Réessayez.',
  es: 'Algo falló durante la autorización. Inténtalo de nuevo.',
  pt: 'Algo deu errado na autorização. Tente de novo.',
  de: 'Bei der Autorisierung ist etwas schiefgegangen. Versuche es erneut.',
})

/**
 * Forms a pair with `oauthNotConnectedTitle`. Both are headings without a full stop, so the
 * explanation has to come from a separate text.
 */
export const oauthConnectedTitle = message({
  en: 'Access allowed',
  'zh-CN': '已允许访问',
  'zh-TW': '已允許存取',
  ja: 'アクセスを許可しました',
  fr: 'Accès autorisé',
  es: 'Acceso permitido',
  pt: 'Acesso permitido',
  de: 'Zugriff erlaubt',
})

export const oauthNotConnectedTitle = message({
  en: 'Not connected',
  'zh-CN': '未连接',
  'zh-TW': '未連線',
  ja: '接続していません',
  fr: 'Non connecté',
  es: 'No conectado',
  pt: 'Não conectado',
  de: 'Nicht verbunden',
})

/**
 * The app's name is written into these strings, while the permission texts take it as a parameter,
 * and both Chinese entries use a Chinese name. Renaming the app means editing each language here
 * and in `oauthOpenApp`. The second sentence also promises that the connection updates by itself,
 * which holds only while the app notices the change without user action.
 */
export const oauthReturnHint = message({
  en: 'If tessaLoom does not open, switch to it yourself. It will pick up the change.',
  'zh-CN': '如果织言没有打开，请手动切换回去，连接状态会自动更新。',
  'zh-TW': '如果織言沒有開啟，請自行切換回去，連線狀態會自動更新。',
  ja: 'tessaLoomが開かないときは、アプリに戻ってください。変更は自動で反映されます。',
  fr: 'Si tessaLoom ne s’ouvre pas, revenez-y vous-même. L’app remarquera le changement.',
  es: 'Si tessaLoom no se abre, vuelve a la app. La conexión se actualiza sola.',
  pt: 'Se o tessaLoom não abrir, volte para ele. A conexão é atualizada sozinha.',
  de: 'Falls sich tessaLoom nicht öffnet, wechsle selbst dorthin. Die Änderung wird dort bemerkt.',
})

export const oauthCloseHint = message({
  en: 'You can close this window.',
  'zh-CN': '可以关闭这个窗口了。',
  'zh-TW': '可以關閉這個視窗了。',
  ja: 'このウインドウは閉じてかまいません。',
  fr: 'Vous pouvez fermer cette fenêtre.',
  es: 'Ya puedes cerrar esta ventana.',
  pt: 'Você já pode fechar esta janela.',
  de: 'Du kannst dieses Fenster schließen.',
})

export const oauthOpenApp = message({
  en: 'Open tessaLoom',
  'zh-CN': '打开织言',
  'zh-TW': '開啟織言',
  ja: 'tessaLoomを開く',
  fr: 'Ouvrir tessaLoom',
  es: 'Abrir tessaLoom',
  pt: 'Abrir o tessaLoom',
  de: 'tessaLoom öffnen',
})

/**
 * The short label for the action that `oauthCloseHint` describes as a full sentence; keep the word
 * for "window" the same in both.
 */
export const oauthCloseWindow = message({
  en: 'Close window',
  'zh-CN': '关闭窗口',
  'zh-TW': '關閉視窗',
  ja: 'ウインドウを閉じる',
  fr: 'Fermer la fenêtre',
  es: 'Cerrar ventana',
  pt: 'Fechar janela',
  de: 'Fenster schließen',
})

export const oauthContinueHere = message({
  en: 'Continue here',
  'zh-CN': '在这里继续',
  'zh-TW': '在這裡繼續',
  ja: 'ここで続ける',
  fr: 'Continuer ici',
  es: 'Continuar aquí',
  pt: 'Continuar aqui',
  de: 'Hier weitermachen',
})

export const oauthInBrowser = message({
  en: 'Continue in your browser',
  'zh-CN': '在浏览器中继续',
  'zh-TW': '在瀏覽器中繼續',
  ja: 'ブラウザで続けてください',
  fr: 'Continuez dans votre navigateur',
  es: 'Continúa en el navegador',
  pt: 'Continue no navegador',
  de: 'Weiter geht es im Browser',
})

/** Also the only text of a new popup. */
export const oauthWaiting = message({
  en: 'Opening the sign-in page…',
  'zh-CN': '正在打开登录页面…',
  'zh-TW': '正在開啟登入頁面…',
  ja: 'ログインページを開いています…',
  fr: 'Ouverture de la page de connexion…',
  es: 'Abriendo la página de inicio de sesión…',
  pt: 'Abrindo a página de login…',
  de: 'Anmeldeseite wird geöffnet…',
})

/**
 * "There" refers to the sign-in page but does not name it, so this line needs a neighbouring text
 * that says where the user is being sent.
 */
export const oauthOpened = message({
  en: 'Allow access there, then come back.',
  'zh-CN': '在那里允许访问，然后回到这里。',
  'zh-TW': '在那裡允許存取，然後回到這裡。',
  ja: 'アクセスを許可してから、ここに戻ってください。',
  fr: 'Autorisez l’accès, puis revenez ici.',
  es: 'Permite el acceso y vuelve aquí.',
  pt: 'Permita o acesso e volte para cá.',
  de: 'Erlaube dort den Zugriff und komm dann zurück.',
})

export const oauthOpenFailed = message({
  en: 'The browser did not open. Try again.',
  'zh-CN': '浏览器没有打开，请重试。',
  'zh-TW': '瀏覽器沒有開啟，請再試一次。',
  ja: 'ブラウザが開きませんでした。もう一度お試しください。',
  fr: 'Le navigateur ne s’est pas ouvert. Réessayez.',
  es: 'El navegador no se abrió. Inténtalo de nuevo.',
  pt: 'O navegador não abriu. Tente de novo.',
  de: 'Der Browser hat sich nicht geöffnet. Versuche es erneut.',
})

/**
 * Worded as a heading without a full stop; `oauthPopupBlockedHint` carries the instruction that
 * goes with it.
 */
export const oauthPopupBlocked = message({
  en: 'The browser blocked the sign-in window',
  'zh-CN': '浏览器拦截了登录窗口',
  'zh-TW': '瀏覽器封鎖了登入視窗',
  ja: 'ログイン用のウインドウがブロックされました',
  fr: 'Le navigateur a bloqué la fenêtre de connexion',
  es: 'El navegador bloqueó la ventana de inicio de sesión',
  pt: 'O navegador bloqueou a janela de login',
  de: 'Der Browser hat das Anmeldefenster blockiert',
})

/**
 * Adds one step in front of the instruction in `oauthOpened`: the user opens the page by hand
 * first. `oauthReopen` is the matching label.
 */
export const oauthPopupBlockedHint = message({
  en: 'Open the page yourself, allow access there, then come back.',
  'zh-CN': '请手动打开页面，在那里允许访问，然后回到这里。',
  'zh-TW': '請自行開啟頁面，在那裡允許存取，然後回到這裡。',
  ja: '手動でページを開いてアクセスを許可し、ここに戻ってください。',
  fr: 'Ouvrez la page vous-même, autorisez l’accès, puis revenez ici.',
  es: 'Abre tú la página, permite el acceso y vuelve aquí.',
  pt: 'Abra a página manualmente, permita o acesso e volte para cá.',
  de: 'Öffne die Seite selbst, erlaube dort den Zugriff und komm dann zurück.',
})

export const oauthReopen = message({
  en: 'Open page',
  'zh-CN': '打开页面',
  'zh-TW': '開啟頁面',
  ja: 'ページを開く',
  fr: 'Ouvrir la page',
  es: 'Abrir página',
  pt: 'Abrir página',
  de: 'Seite öffnen',
})
