/*
 * Supplies the texts for linking calendar providers: the account list, syncing, connecting and
 * disconnecting, and notices when a link fails or needs a new sign-in. Fixed texts are plain
 * strings, while texts that name an account or provider are one function per locale, since the
 * name falls at a different place in each language. Names are inserted exactly as given, with no
 * fallback for an empty one, so the caller passes a name that is ready to display.
 */
import { message } from './message'

export {
  commonAdd as calendarAddProvider,
  commonChangeFailed as calendarAccountChangeFailed,
  commonConnecting as calendarConnecting,
  commonDisconnect as calendarDisconnect,
  commonReconnect as calendarReconnect,
} from './common-words'

export const calendarAccounts = message({
  en: 'Calendars',
  'zh-CN': '日历',
  'zh-TW': '行事曆',
  ja: 'カレンダー',
  fr: 'Calendriers',
  es: 'Calendarios',
  pt: 'Calendários',
  de: 'Kalender',
})

export const calendarAddAccount = message({
  en: 'Add an account',
  'zh-CN': '添加账号',
  'zh-TW': '新增帳號',
  ja: 'アカウントを追加',
  fr: 'Ajouter un compte',
  es: 'Añadir una cuenta',
  pt: 'Adicionar uma conta',
  de: 'Konto hinzufügen',
})

/**
 * The account is whatever text identifies it to the reader. With "Work" this gives "Options for
 * Work" in English and "Workのオプション" in Japanese, where no space separates the name from the
 * particle.
 */
export const calendarAccountOptions = message<{ account: string }>({
  en: ({ account }) => `Options for ${account}`,
  'zh-CN': ({ account }) => `${account} 的选项`,
  'zh-TW': ({ account }) => `${account} 的選項`,
  ja: ({ account }) => `${account}のオプション`,
  fr: ({ account }) => `Options de ${account}`,
  es: ({ account }) => `Opciones de ${account}`,
  pt: ({ account }) => `Opções de ${account}`,
  de: ({ account }) => `Optionen für ${account}`,
})

export const calendarSyncNow = message({
  en: 'Sync now',
  'zh-CN': '立即同步',
  'zh-TW': '立即同步',
  ja: '今すぐ同期',
  fr: 'Synchroniser',
  es: 'Sincronizar ahora',
  pt: 'Sincronizar agora',
  de: 'Jetzt synchronisieren',
})

/**
 * States a finished result, so it belongs after a sync has succeeded and not at its start.
 */
export const calendarSynced = message<{ provider: string }>({
  en: ({ provider }) => `${provider} is up to date`,
  'zh-CN': ({ provider }) => `${provider} 已是最新`,
  'zh-TW': ({ provider }) => `${provider} 已是最新`,
  ja: ({ provider }) => `${provider}は最新です`,
  fr: ({ provider }) => `${provider} est à jour`,
  es: ({ provider }) => `${provider} está al día`,
  // Portuguese puts the masculine article before the provider name here, and its contractions no,
  // do and ao elsewhere. A name that takes a feminine article would need new wording.
  pt: ({ provider }) => `O ${provider} está atualizado`,
  de: ({ provider }) => `${provider} ist auf dem neuesten Stand`,
})

export const calendarDisconnectTitle = message<{ provider: string }>({
  en: ({ provider }) => `Disconnect ${provider}?`,
  'zh-CN': ({ provider }) => `断开与 ${provider} 的连接？`,
  'zh-TW': ({ provider }) => `要中斷與 ${provider} 的連線嗎？`,
  ja: ({ provider }) => `${provider}の接続を解除しますか？`,
  fr: ({ provider }) => `Déconnecter ${provider} ?`,
  es: ({ provider }) => `¿Desconectar ${provider}?`,
  pt: ({ provider }) => `Desconectar o ${provider}?`,
  de: ({ provider }) => `${provider} trennen?`,
})

/**
 * Answers the question in calendarDisconnectTitle by saying what goes and what stays. It holds
 * only if disconnecting removes the events from this app and deletes nothing at the provider.
 */
export const calendarDisconnectMessage = message<{ provider: string }>({
  en: ({ provider }) => `Its events disappear here. They stay in ${provider}.`,
  'zh-CN': ({ provider }) => `它的日程会从这里消失，但仍保留在 ${provider} 中。`,
  'zh-TW': ({ provider }) => `它的行程會從這裡消失，但仍保留在 ${provider} 中。`,
  ja: ({ provider }) => `予定はここに表示されなくなりますが、${provider}には残ります。`,
  fr: ({ provider }) => `Ses événements disparaissent d’ici. Ils restent dans ${provider}.`,
  es: ({ provider }) => `Sus eventos dejan de verse aquí. Siguen en ${provider}.`,
  pt: ({ provider }) => `Os eventos somem daqui. Eles continuam no ${provider}.`,
  de: ({ provider }) => `Die Termine verschwinden hier. In ${provider} bleiben sie erhalten.`,
})

export const calendarReadOnlyBadge = message({
  en: 'Read-only',
  'zh-CN': '只读',
  'zh-TW': '唯讀',
  ja: '閲覧のみ',
  fr: 'Lecture seule',
  es: 'Solo lectura',
  pt: 'Só leitura',
  de: 'Nur lesen',
})

export const calendarDefault = message({
  en: 'Default calendar',
  'zh-CN': '默认日历',
  'zh-TW': '預設行事曆',
  ja: 'デフォルトのカレンダー',
  fr: 'Calendrier par défaut',
  es: 'Calendario predeterminado',
  pt: 'Calendário padrão',
  de: 'Standardkalender',
})

/**
 * Fits a provider that was connected before and now wants a new sign-in. A first attempt that came
 * to nothing has calendarNotLinked instead.
 */
export const calendarReconnectMessage = message<{ provider: string }>({
  en: ({ provider }) => `${provider} asks you to sign in again.`,
  'zh-CN': ({ provider }) => `${provider} 要求你重新登录。`,
  'zh-TW': ({ provider }) => `${provider} 要求你重新登入。`,
  ja: ({ provider }) => `${provider}への再ログインが必要です。`,
  fr: ({ provider }) => `${provider} vous demande de vous reconnecter.`,
  es: ({ provider }) => `${provider} te pide que vuelvas a iniciar sesión.`,
  pt: ({ provider }) => `O ${provider} pede que você entre de novo.`,
  de: ({ provider }) => `${provider} möchte, dass du dich neu anmeldest.`,
})

export const calendarHideNotice = message({
  en: 'Hide notice',
  'zh-CN': '隐藏提示',
  'zh-TW': '隱藏提示',
  ja: '通知を隠す',
  fr: 'Masquer l’avis',
  es: 'Ocultar aviso',
  pt: 'Ocultar aviso',
  de: 'Hinweis ausblenden',
})

export const calendarLinked = message<{ provider: string }>({
  en: ({ provider }) => `${provider} connected`,
  'zh-CN': ({ provider }) => `已连接 ${provider}`,
  'zh-TW': ({ provider }) => `已連線到 ${provider}`,
  ja: ({ provider }) => `${provider}に接続しました`,
  fr: ({ provider }) => `${provider} est connecté`,
  es: ({ provider }) => `${provider} conectado`,
  pt: ({ provider }) => `${provider} conectado`,
  de: ({ provider }) => `${provider} ist verbunden`,
})

/**
 * Counterpart of calendarLinked. The wording gives no cause, so it can cover a refusal as well as
 * a sign-in that was broken off.
 */
export const calendarNotLinked = message<{ provider: string }>({
  en: ({ provider }) => `${provider} was not connected.`,
  'zh-CN': ({ provider }) => `没有连接上 ${provider}。`,
  'zh-TW': ({ provider }) => `沒有連線到 ${provider}。`,
  ja: ({ provider }) => `${provider}に接続できませんでした。`,
  fr: ({ provider }) => `${provider} n’a pas été connecté.`,
  es: ({ provider }) => `No se conectó ${provider}.`,
  pt: ({ provider }) => `O ${provider} não foi conectado.`,
  de: ({ provider }) => `${provider} wurde nicht verbunden.`,
})

/**
 * "Its" has no name to refer to inside the text, so the message has to stand next to the account
 * it is about.
 */
export const calendarListUnavailable = message({
  en: 'Its calendars could not be loaded.',
  'zh-CN': '没能加载它的日历。',
  'zh-TW': '無法載入它的行事曆。',
  ja: 'カレンダーを読み込めませんでした。',
  fr: 'Ses calendriers n’ont pas pu être chargés.',
  es: 'No se pudieron cargar sus calendarios.',
  pt: 'Não foi possível carregar os calendários.',
  de: 'Die Kalender ließen sich nicht laden.',
})
