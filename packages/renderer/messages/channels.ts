/*
 * Supplies the texts for connecting a chat app by scanning a code, and for disconnecting it again.
 * They follow the course of that task: heading and explanation, the code being prepared, scanned,
 * expired or renewed, the outcome, and the question before disconnecting. Where a text names the
 * app, the caller passes in the name as a string, already in the reader's language, and the
 * template adds nothing to translate it. The plain connect and disconnect words are re-exported
 * from common-words.
 */
import { message } from './message'

export { commonConnect as channelConnect, commonDisconnect as channelDisconnect } from './common-words'

/**
 * Both Chinese texts use 微信, so the name must be looked up in the reader's language before it goes
 * into another text. A fixed "WeChat" would show the Latin name inside Chinese sentences.
 */
export const channelWeChat = message({
  en: 'WeChat',
  'zh-CN': '微信',
  'zh-TW': '微信',
  ja: 'WeChat',
  fr: 'WeChat',
  es: 'WeChat',
  pt: 'WeChat',
  de: 'WeChat',
})

export const channelsHeading = message({
  en: 'Chat apps',
  'zh-CN': '聊天应用',
  'zh-TW': '聊天 App',
  ja: 'チャットアプリ',
  fr: 'Apps de messagerie',
  es: 'Apps de mensajería',
  pt: 'Apps de mensagens',
  de: 'Chat-Apps',
})

/**
 * Promises two things, talking to the AI and getting task results. `channelDisconnectDescription`
 * lists the loss of the same two, so a change to what a connection offers has to reach both.
 */
export const channelsExplanation = message({
  en: 'Connect a chat app to talk to the AI there and to get the results of scheduled tasks.',
  'zh-CN': '连接聊天应用后，可以在那里与 AI 对话，并接收定时任务的结果。',
  'zh-TW': '連線到聊天 App 後，可以在那裡與 AI 對話，並接收排程任務的結果。',
  ja: 'チャットアプリを接続すると、そこでAIと話したり、予約タスクの結果を受け取ったりできます。',
  fr: 'Connectez une messagerie pour y parler à l’IA et y recevoir les résultats des tâches planifiées.',
  es: 'Conecta una app de mensajería para hablar allí con la IA y recibir los resultados de las tareas programadas.',
  pt: 'Conecte um app de mensagens para conversar lá com a IA e receber os resultados das tarefas agendadas.',
  de: 'Verbinde eine Chat-App, um dort mit der KI zu sprechen und Ergebnisse geplanter Aufgaben zu erhalten.',
})

/**
 * A function per language, not a verb joined to a name, because the order differs: English gives
 * "Connect WeChat", German "WeChat verbinden". Chinese sets no space before the name, which suits
 * 微信 and gives 连接微信.
 */
export const channelConnectTitle = message<{ channel: string }>({
  en: ({ channel }) => `Connect ${channel}`,
  'zh-CN': ({ channel }) => `连接${channel}`,
  'zh-TW': ({ channel }) => `連線到${channel}`,
  ja: ({ channel }) => `${channel}を接続`,
  fr: ({ channel }) => `Connecter ${channel}`,
  es: ({ channel }) => `Conectar ${channel}`,
  pt: ({ channel }) => `Conectar ${channel}`,
  de: ({ channel }) => `${channel} verbinden`,
})

export const channelScanHint = message<{ channel: string }>({
  en: ({ channel }) => `Scan the code with ${channel} on your phone.`,
  'zh-CN': ({ channel }) => `用手机上的${channel}扫描二维码。`,
  'zh-TW': ({ channel }) => `用手機上的${channel}掃描 QR code。`,
  ja: ({ channel }) => `スマートフォンの${channel}でコードを読み取ってください。`,
  fr: ({ channel }) => `Scannez le code avec ${channel} sur votre téléphone.`,
  es: ({ channel }) => `Escanea el código con ${channel} en tu teléfono.`,
  // Portuguese puts the masculine article "o" before the name, so a channel name that takes a
  // feminine article would need another wording.
  pt: ({ channel }) => `Escaneie o código com o ${channel} no celular.`,
  de: ({ channel }) => `Scanne den Code mit ${channel} auf deinem Telefon.`,
})

export const channelPreparing = message({
  en: 'Preparing the code…',
  'zh-CN': '正在准备二维码…',
  'zh-TW': '正在準備 QR code…',
  ja: 'コードを準備中…',
  fr: 'Préparation du code…',
  es: 'Preparando el código…',
  pt: 'Preparando o código…',
  de: 'Code wird vorbereitet…',
})

/**
 * "Code" means the QR code here, as the Chinese texts say outright. It pairs with
 * `channelRefresh`, whose "New code" is the remedy for an expired one.
 */
export const channelCodeExpired = message({
  en: 'The code has expired',
  'zh-CN': '二维码已过期',
  'zh-TW': 'QR code 已過期',
  ja: 'コードの有効期限が切れました',
  fr: 'Le code a expiré',
  es: 'El código caducó',
  pt: 'O código expirou',
  de: 'Der Code ist abgelaufen',
})

/**
 * Names no particular app and gives no cause, so it fits any failed connection. An expired code
 * has its own, more helpful text above.
 */
export const channelNotConnected = message({
  en: 'The chat app was not connected',
  'zh-CN': '聊天应用未连接',
  'zh-TW': '聊天 App 未連線',
  ja: 'チャットアプリを接続できませんでした',
  fr: 'La messagerie n’a pas été connectée',
  es: 'No se conectó la app de mensajería',
  pt: 'O app de mensagens não foi conectado',
  de: 'Die Chat-App wurde nicht verbunden',
})

export const channelRefresh = message({
  en: 'New code',
  'zh-CN': '刷新二维码',
  'zh-TW': '更新 QR code',
  ja: '新しいコード',
  fr: 'Nouveau code',
  es: 'Código nuevo',
  pt: 'Novo código',
  de: 'Neuer Code',
})

export const channelOpenLink = message<{ channel: string }>({
  en: ({ channel }) => `Open ${channel}`,
  'zh-CN': ({ channel }) => `打开${channel}`,
  'zh-TW': ({ channel }) => `開啟${channel}`,
  ja: ({ channel }) => `${channel}を開く`,
  fr: ({ channel }) => `Ouvrir ${channel}`,
  es: ({ channel }) => `Abrir ${channel}`,
  pt: ({ channel }) => `Abrir ${channel}`,
  de: ({ channel }) => `${channel} öffnen`,
})

export const channelConnected = message({
  en: 'Chat app connected',
  'zh-CN': '聊天应用已连接',
  'zh-TW': '已連線到聊天 App',
  ja: 'チャットアプリを接続しました',
  fr: 'Messagerie connectée',
  es: 'App conectada',
  pt: 'App conectado',
  de: 'Chat-App verbunden',
})

export const channelDisconnectTitle = message({
  en: 'Disconnect the chat app?',
  'zh-CN': '断开聊天应用？',
  'zh-TW': '要中斷聊天 App 的連線嗎？',
  ja: 'チャットアプリの接続を解除しますか？',
  fr: 'Déconnecter la messagerie ?',
  es: '¿Desconectar la app de mensajería?',
  pt: 'Desconectar o app de mensagens?',
  de: 'Chat-App trennen?',
})

/**
 * The parameter is called `name` here, while the other texts in this group take `channel`; passing
 * the wrong key is a type error. The long templates sit on a line of their own but are still the
 * arrow function's direct result, so adding braces would also need a `return`.
 */
export const channelDisconnectDescription = message<{ name: string }>({
  en: ({ name }) =>
    `You will no longer be able to talk to the AI in ${name}, and scheduled tasks will no longer post there.`,
  'zh-CN': ({ name }) => `将无法在${name}中与 AI 对话，定时任务也不再发送到那里。`,
  'zh-TW': ({ name }) => `將無法在${name}中與 AI 對話，排程任務也不再傳送到那裡。`,
  ja: ({ name }) => `${name}でAIと話せなくなり、予約タスクの結果も届かなくなります。`,
  fr: ({ name }) =>
    `Vous ne pourrez plus parler à l’IA dans ${name}, et les tâches planifiées n’y enverront plus rien.`,
  es: ({ name }) =>
    `Ya no podrás hablar con la IA en ${name}, y las tareas programadas dejarán de enviar resultados allí.`,
  pt: ({ name }) =>
    `Você não poderá mais falar com a IA no ${name}, e as tarefas agendadas deixam de enviar resultados para lá.`,
  de: ({ name }) =>
    `Du erreichst die KI dann nicht mehr über ${name}, und geplante Aufgaben senden nichts mehr dorthin.`,
})

/**
 * Makes clear that the connection still stands, so the user does not assume the app is already cut
 * off, and ends with the one thing left to do, trying again.
 */
export const channelNotDisconnected = message({
  en: 'The chat app was not disconnected. Try again.',
  'zh-CN': '没能断开聊天应用，请重试。',
  'zh-TW': '無法中斷聊天 App 的連線，請再試一次。',
  ja: '接続を解除できませんでした。もう一度お試しください。',
  fr: 'La messagerie n’a pas été déconnectée. Réessayez.',
  es: 'No se pudo desconectar la app de mensajería. Inténtalo de nuevo.',
  pt: 'Não foi possível desconectar o app de mensagens. Tente de novo.',
  de: 'Die Chat-App wurde nicht getrennt. Versuche es erneut.',
})
