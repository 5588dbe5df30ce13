/*
 * Holds the words of signing in, from the account field through sending and entering a code to
 * success or failure, together with the choice of service region and the texts for signing in
 * through a provider or the browser. Most are fixed strings; those that name a provider are
 * functions of that name. Some sentences are split so that one part can be drawn or filled in
 * separately, and the parts are joined without adding a space. The language, submit and slogan
 * words come from common-words under local names, so their wording is changed there.
 */
import { message } from './message'

export {
  commonLanguage as signInLanguage,
  commonSignIn as signInSubmit,
  commonSlogan as signInSlogan,
} from './common-words'

// Each of the footer's two lines ends in a word that is drawn stronger, so text and word are apart. The space between
// them belongs to the text, since Chinese and Japanese have none.
export const signInFooterSpeech = message({
  en: 'Speech becomes ',
  'zh-CN': '声音变成',
  'zh-TW': '聲音變成',
  ja: '声が',
  fr: 'La voix devient ',
  es: 'La voz se vuelve ',
  pt: 'A voz vira ',
  de: 'Sprache wird zu ',
})

/**
 * Follows signInFooterSpeech directly. Japanese keeps the particle に on the stronger word, because
 * it has to come after the noun: 声が and 文字に join to 声が文字に, just as "Speech becomes " and "text"
 * join to "Speech becomes text".
 */
export const signInFooterSpeechResult = message({
  en: 'text',
  'zh-CN': '文字',
  'zh-TW': '文字',
  ja: '文字に',
  fr: 'texte',
  es: 'texto',
  pt: 'texto',
  de: 'Text',
})

/**
 * The verb is plural here in French, Spanish, Portuguese and German (deviennent, se vuelven,
 * viram, werden) but singular in signInFooterSpeech (devient, se vuelve, vira, wird), so the two
 * lines cannot share one text for it.
 */
export const signInFooterThoughts = message({
  en: 'Thoughts become ',
  'zh-CN': '想法变成',
  'zh-TW': '想法變成',
  ja: '考えが',
  fr: 'Les idées deviennent ',
  es: 'Las ideas se vuelven ',
  pt: 'As ideias viram ',
  de: 'Gedanken werden zu ',
})

/**
 * Completes signInFooterThoughts in the same way: 考えが and ノートに in Japanese, "Thoughts become " and
 * "notes" in English.
 */
export const signInFooterThoughtsResult = message({
  en: 'notes',
  'zh-CN': '笔记',
  'zh-TW': '筆記',
  ja: 'ノートに',
  fr: 'notes',
  es: 'notas',
  pt: 'notas',
  de: 'Notizen',
})

/**
 * The location is only a guess, hence "seems", and the user decides. signInRegionInternational and
 * signInRegionMainland are worded as the two answers to this question.
 */
export const signInRegionQuestion = message({
  en: 'This computer seems to be in mainland China. Which service do you use?',
  'zh-CN': '你似乎在中国大陆。要使用哪个服务？',
  'zh-TW': '你似乎在中國大陸。要使用哪個服務？',
  ja: '中国本土から接続しているようです。どちらのサービスを使いますか？',
  fr: 'Cet ordinateur semble se trouver en Chine continentale. Quel service utilisez-vous ?',
  es: 'Parece que este equipo está en China continental. ¿Qué servicio usas?',
  pt: 'Este computador parece estar na China continental. Qual serviço você usa?',
  de: 'Dieser Computer ist offenbar in Festlandchina. Welchen Dienst nutzt du?',
})

/**
 * Names the service and not the user's location, since someone in mainland China may well use the
 * international one.
 */
export const signInRegionInternational = message({
  en: 'International service',
  'zh-CN': '国际版',
  'zh-TW': '國際版',
  ja: '国際版',
  fr: 'Service international',
  es: 'Servicio internacional',
  pt: 'Serviço internacional',
  de: 'Internationaler Dienst',
})

/**
 * Built like signInRegionInternational in each language, 国际版 beside 中国大陆版 for example, so that the
 * two read as a pair. Reword them together.
 */
export const signInRegionMainland = message({
  en: 'Mainland service',
  'zh-CN': '中国大陆版',
  'zh-TW': '中國大陸版',
  ja: '中国本土版',
  fr: 'Service de Chine continentale',
  es: 'Servicio de China continental',
  pt: 'Serviço da China continental',
  de: 'Dienst für Festlandchina',
})

/**
 * For a field that takes an e-mail address alone. Where a phone number is accepted too,
 * signInEmailOrPhone is the matching label.
 */
export const signInEmail = message({
  en: 'E-mail address',
  'zh-CN': '邮箱地址',
  'zh-TW': '電子郵件地址',
  ja: 'メールアドレス',
  fr: 'Adresse e-mail',
  es: 'Correo electrónico',
  pt: 'Endereço de e-mail',
  de: 'E-Mail-Adresse',
})

/**
 * Promises that either kind of account works, so it has to agree with what the field really
 * accepts.
 */
export const signInEmailOrPhone = message({
  en: 'E-mail address or phone number',
  'zh-CN': '邮箱地址或手机号',
  'zh-TW': '電子郵件地址或手機號碼',
  ja: 'メールアドレスまたは電話番号',
  fr: 'Adresse e-mail ou numéro de téléphone',
  es: 'Correo electrónico o número de teléfono',
  pt: 'Endereço de e-mail ou número de telefone',
  de: 'E-Mail-Adresse oder Telefonnummer',
})

/**
 * Calls the entry unfinished and shows a full one instead of calling it wrong. French, Spanish and
 * Portuguese translate the part before the @ (nom, nombre, nome). The domain example.com is
 * reserved for examples, so keep it when changing the text.
 */
export const signInAccountIncomplete = message({
  en: 'This is incomplete. Example: name@example.com.',
  'zh-CN': '请完整输入，例如 name@example.com。',
  'zh-TW': '請完整輸入，例如 name@example.com。',
  ja: '最後まで入力してください（例：name@example.com）。',
  fr: 'Saisie incomplète. Exemple : nom@example.com.',
  es: 'Escríbelo completo, como nombre@example.com.',
  pt: 'Digite por completo, como nome@example.com.',
  de: 'Das ist unvollständig. Beispiel: name@example.com.',
})

/**
 * First of three texts for one step: this one offers the action, signInSendingCode covers the
 * wait, and signInCodeNotSent reports that it failed. French, Spanish and Portuguese put it from
 * the user's side, as receiving a code.
 */
export const signInSendCode = message({
  en: 'Send code',
  'zh-CN': '发送验证码',
  'zh-TW': '傳送驗證碼',
  ja: 'コードを送信',
  fr: 'Recevoir un code',
  es: 'Recibir un código',
  pt: 'Receber um código',
  de: 'Code senden',
})

export const signInSendingCode = message({
  en: 'Sending the code…',
  'zh-CN': '正在发送验证码…',
  'zh-TW': '正在傳送驗證碼…',
  ja: 'コードを送信中…',
  fr: 'Envoi du code…',
  es: 'Enviando el código…',
  pt: 'Enviando o código…',
  de: 'Code wird gesendet…',
})

/**
 * Says that nothing went out, so asking again is the right advice. For a code that was sent but
 * has not arrived, signInCodeHintEmail and signInCodeHintPhone fit instead.
 */
export const signInCodeNotSent = message({
  en: 'The code was not sent. Try again.',
  'zh-CN': '验证码没有发出，请重试。',
  'zh-TW': '驗證碼沒有送出，請再試一次。',
  ja: 'コードを送信できませんでした。もう一度お試しください。',
  fr: 'Le code n’a pas été envoyé. Réessayez.',
  es: 'No se envió el código. Inténtalo de nuevo.',
  pt: 'O código não foi enviado. Tente de novo.',
  de: 'Der Code wurde nicht gesendet. Versuche es erneut.',
})

/**
 * Stands by itself between two ways of signing in, so it is lower case even in languages that
 * would capitalise the start of a sentence.
 */
export const signInOr = message({
  en: 'or',
  'zh-CN': '或',
  'zh-TW': '或',
  ja: 'または',
  fr: 'ou',
  es: 'o',
  pt: 'ou',
  de: 'oder',
})

/**
 * Pass the name without spaces around it, because each language sets its own: "ABC" becomes 使用 ABC
 * 继续 in Chinese but ABCで続ける in Japanese.
 */
export const signInWithProvider = message<{ provider: string }>({
  en: ({ provider }) => `Continue with ${provider}`,
  'zh-CN': ({ provider }) => `使用 ${provider} 继续`,
  'zh-TW': ({ provider }) => `使用 ${provider} 繼續`,
  ja: ({ provider }) => `${provider}で続ける`,
  fr: ({ provider }) => `Continuer avec ${provider}`,
  es: ({ provider }) => `Continuar con ${provider}`,
  pt: ({ provider }) => `Continuar com ${provider}`,
  de: ({ provider }) => `Weiter mit ${provider}`,
})

/**
 * Introduces the code that signInCodeSentTo and signInCodeInTerminal then call "it" ("Il", "Ele"
 * and "Er" in French, Portuguese and German). Those sentences make sense only after this title.
 */
export const signInCodeTitle = message({
  en: 'Enter the code',
  'zh-CN': '输入验证码',
  'zh-TW': '輸入驗證碼',
  ja: 'コードを入力',
  fr: 'Saisissez le code',
  es: 'Introduce el código',
  pt: 'Digite o código',
  de: 'Gib den Code ein',
})

/** Precedes the address or number, with the space that the language needs. */
export const signInCodeSentTo = message({
  en: 'It was sent to ',
  'zh-CN': '验证码已发送至 ',
  'zh-TW': '驗證碼已傳送至 ',
  ja: '送信先：',
  fr: 'Il a été envoyé à ',
  es: 'Se envió a ',
  pt: 'Ele foi enviado para ',
  de: 'Er ging an ',
})

/**
 * For a code that is printed and not delivered. No address follows, so unlike signInCodeSentTo
 * this is a whole sentence with its closing mark.
 */
export const signInCodeInTerminal = message({
  en: 'It appears in the terminal in which this app was started.',
  'zh-CN': '验证码显示在启动本应用的终端里。',
  'zh-TW': '驗證碼顯示在啟動此 App 的終端機中。',
  ja: 'このアプリを起動したターミナルに表示されます。',
  fr: 'Il s’affiche dans le terminal où l’app a été lancée.',
  es: 'Aparece en la terminal donde se inició la app.',
  pt: 'Ele aparece no terminal em que o app foi iniciado.',
  de: 'Er erscheint in dem Terminal, in dem die App gestartet wurde.',
})

/**
 * Says "sign-in code" in full, as a name that is clear without the title beside it.
 */
export const signInCode = message({
  en: 'Sign-in code',
  'zh-CN': '登录验证码',
  'zh-TW': '登入驗證碼',
  ja: 'ログインコード',
  fr: 'Code de connexion',
  es: 'Código de inicio de sesión',
  pt: 'Código de acesso',
  de: 'Anmeldecode',
})

export const signInSubmitting = message({
  en: 'Signing in…',
  'zh-CN': '正在登录…',
  'zh-TW': '正在登入…',
  ja: 'ログイン中…',
  fr: 'Connexion…',
  es: 'Iniciando sesión…',
  pt: 'Entrando…',
  de: 'Anmeldung läuft…',
})

/**
 * Choose between this and signInCodeHintPhone by where the code was sent. A spam folder means
 * nothing to someone waiting for a text message.
 */
export const signInCodeHintEmail = message({
  en: 'No code yet? Look in your spam folder.',
  'zh-CN': '没收到验证码？请看看垃圾邮件。',
  'zh-TW': '沒收到驗證碼？請看看垃圾郵件。',
  ja: 'コードが届かないときは、迷惑メールを確認してください。',
  fr: 'Pas encore de code ? Regardez dans les courriers indésirables.',
  es: '¿No llegó el código? Mira en la carpeta de correo no deseado.',
  pt: 'O código não chegou? Veja a pasta de spam do seu e-mail.',
  de: 'Noch kein Code da? Sieh im Spam-Ordner nach.',
})

/**
 * The counterpart of signInCodeHintEmail for a code sent to a phone number, where missing
 * reception is the likely obstacle.
 */
export const signInCodeHintPhone = message({
  en: 'No code yet? Check that your phone has reception.',
  'zh-CN': '没收到验证码？请检查手机信号。',
  'zh-TW': '沒收到驗證碼？請檢查手機訊號。',
  ja: 'コードが届かないときは、電話の電波を確認してください。',
  fr: 'Pas encore de code ? Vérifiez que votre téléphone a du réseau.',
  es: '¿No llegó el código? Comprueba que tu teléfono tenga cobertura.',
  pt: 'O código não chegou? Veja se o seu telefone tem sinal.',
  de: 'Noch kein Code da? Prüfe, ob dein Telefon Empfang hat.',
})

/**
 * Covers a mistyped and an expired code in one sentence. It does not say "try again", as
 * signInFailed does, because an expired code will not work a second time.
 */
export const signInCodeRejected = message({
  en: 'This code is wrong or has expired.',
  'zh-CN': '验证码有误或已过期。',
  'zh-TW': '驗證碼有誤或已過期。',
  ja: 'コードが違うか、期限が切れています。',
  fr: 'Ce code est incorrect ou a expiré.',
  es: 'El código es incorrecto o ya no es válido.',
  pt: 'O código está incorreto ou expirou.',
  de: 'Dieser Code ist falsch oder abgelaufen.',
})

/**
 * Names no cause, so it suits a failure for which none of the more exact texts here fits.
 */
export const signInFailed = message({
  en: 'Signing in failed. Try again.',
  'zh-CN': '登录没有成功，请重试。',
  'zh-TW': '登入沒有成功，請再試一次。',
  ja: 'ログインできませんでした。もう一度お試しください。',
  fr: 'La connexion a échoué. Réessayez.',
  es: 'No se pudo iniciar sesión. Inténtalo de nuevo.',
  pt: 'Não foi possível entrar. Tente de novo.',
  de: 'Die Anmeldung hat nicht geklappt. Versuche es erneut.',
})

/**
 * Differs from providerFailed in sign-in-provider.ts in its advice: this one only suggests another
 * try, while that one also mentions support.
 */
export const signInProviderFailed = message<{ provider: string }>({
  en: ({ provider }) => `Signing in with ${provider} failed. Try again.`,
  'zh-CN': ({ provider }) => `使用 ${provider} 登录没有成功，请重试。`,
  'zh-TW': ({ provider }) => `使用 ${provider} 登入沒有成功，請再試一次。`,
  ja: ({ provider }) => `${provider}でログインできませんでした。もう一度お試しください。`,
  fr: ({ provider }) => `La connexion avec ${provider} a échoué. Réessayez.`,
  es: ({ provider }) => `No se pudo iniciar sesión con ${provider}. Inténtalo de nuevo.`,
  pt: ({ provider }) => `Não foi possível entrar com ${provider}. Tente de novo.`,
  de: ({ provider }) => `Die Anmeldung mit ${provider} hat nicht geklappt. Versuche es erneut.`,
})

/**
 * The browser did open but signing in was not finished in time, so another attempt the same way is
 * reasonable advice.
 */
export const signInBrowserTimedOut = message({
  en: 'Signing in with the browser took too long. Try again.',
  'zh-CN': '浏览器登录超时，请重试。',
  'zh-TW': '瀏覽器登入逾時，請再試一次。',
  ja: 'ブラウザでのログインに時間がかかりすぎました。もう一度お試しください。',
  fr: 'La connexion dans le navigateur a pris trop de temps. Réessayez.',
  es: 'El inicio de sesión en el navegador tardó demasiado. Inténtalo de nuevo.',
  pt: 'O login pelo navegador demorou demais. Tente de novo.',
  de: 'Die Anmeldung im Browser hat zu lange gedauert. Versuche es erneut.',
})

/**
 * Here a retry would probably meet the same obstacle, so the text sends the user to a code
 * instead. It needs a place where signing in with a code is offered.
 */
export const signInBrowserNotOpened = message({
  en: 'The browser could not be opened. Sign in with a code instead.',
  'zh-CN': '无法打开浏览器，请改用验证码登录。',
  'zh-TW': '無法開啟瀏覽器，請改用驗證碼登入。',
  ja: 'ブラウザを開けませんでした。コードでログインしてください。',
  fr: 'Le navigateur n’a pas pu s’ouvrir. Connectez-vous avec un code.',
  es: 'No se pudo abrir el navegador. Inicia sesión con un código.',
  pt: 'Não foi possível abrir o navegador. Entre com um código.',
  de: 'Der Browser ließ sich nicht öffnen. Melde dich mit einem Code an.',
})

export const signInDone = message({
  en: 'Signed in',
  'zh-CN': '已登录',
  'zh-TW': '已登入',
  ja: 'ログインしました',
  fr: 'Connexion réussie',
  es: 'Sesión iniciada',
  pt: 'Login concluído',
  de: 'Angemeldet',
})

/**
 * Concerns keeping the result of signing in, a later step than the ones signInFailed and
 * signInCodeRejected speak of.
 */
export const signInNotSaved = message({
  en: 'Failed to save authentication. Please try again.',
  'zh-CN': '登录信息没有保存，请重试。',
  'zh-TW': '登入資訊沒有儲存，請再試一次。',
  ja: 'ログイン情報を保存できませんでした。もう一度お試しください。',
  fr: 'La connexion n’a pas été sauvegardée. Réessayez.',
  es: 'No se guardó el inicio de sesión. Inténtalo de nuevo.',
  pt: 'O login não foi salvo. Tente de novo.',
  de: 'Die Anmeldung wurde nicht gespeichert. Versuche es erneut.',
})

/**
 * A promise about the user's own texts and recordings, so show it only where these really remain.
 */
export const signInWorkKept = message({
  en: 'Everything you wrote and recorded is kept.',
  'zh-CN': '你写下和录下的内容都还在。',
  'zh-TW': '你寫下和錄下的內容都還在。',
  ja: '書いた内容と録音はすべて残っています。',
  fr: 'Tout ce que vous avez écrit et enregistré est conservé.',
  es: 'Se conserva todo lo que escribiste y grabaste.',
  pt: 'Tudo o que você escreveu e gravou foi mantido.',
  de: 'Alles, was du geschrieben und aufgenommen hast, bleibt erhalten.',
})
