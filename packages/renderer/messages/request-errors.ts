import { message } from './message'

export const requestFailed = message({
  en: 'That did not work. Try again.',
  'zh-CN': '操作没有成功，请重试。',
  'zh-TW': '操作沒有成功，請再試一次。',
  ja: 'うまくいきませんでした。もう一度お試しください。',
  fr: 'L’opération a échoué. Réessayez.',
  es: 'No funcionó. Inténtalo de nuevo.',
  pt: 'Não funcionou. Tente de novo.',
  de: 'Das hat nicht geklappt. Versuche es erneut.',
})

export const requestNetworkFailed = message({
  en: 'The service cannot be reached. Check the network.',
  'zh-CN': '无法连接服务，请检查网络。',
  'zh-TW': '無法連線到服務，請檢查網路。',
  ja: 'サービスに接続できません。ネットワークを確認してください。',
  fr: 'Le service est injoignable. Vérifiez le réseau.',
  es: 'No se puede acceder al servicio. Comprueba la red.',
  pt: 'Não foi possível acessar o serviço. Verifique a rede.',
  de: 'Der Dienst ist nicht erreichbar. Prüfe das Netzwerk.',
})

export const requestNotFound = message({
  en: 'This is no longer there.',
  'zh-CN': '内容已不存在。',
  'zh-TW': '內容已不存在。',
  ja: 'この項目はもうありません。',
  fr: 'Cet élément n’existe plus.',
  es: 'Este elemento ya no existe.',
  pt: 'Este item não existe mais.',
  de: 'Das gibt es nicht mehr.',
})

export const requestForbidden = message({
  en: 'This account has no access.',
  'zh-CN': '此账号没有访问权限。',
  'zh-TW': '此帳號沒有存取權限。',
  ja: 'このアカウントではアクセスできません。',
  fr: 'Ce compte n’y a pas accès.',
  es: 'Esta cuenta no tiene acceso.',
  pt: 'Esta conta não tem acesso.',
  de: 'Dieses Konto hat keinen Zugriff.',
})

export const requestServerFailed = message({
  en: 'The service has a fault. Try again later.',
  'zh-CN': '服务出了故障，请稍后重试。',
  'zh-TW': '服務發生故障，請稍後再試。',
  ja: 'サービスで問題が起きています。しばらくしてからお試しください。',
  fr: 'Le service rencontre un problème. Réessayez plus tard.',
  es: 'El servicio tiene un problema. Inténtalo más tarde.',
  pt: 'O serviço está com problemas. Tente mais tarde.',
  de: 'Der Dienst hat eine Störung. Versuche es später noch einmal.',
})

export const requestSignedOut = message({
  en: 'This session has ended. Sign in again.',
  'zh-CN': '登录已失效，请重新登录。',
  'zh-TW': '登入已失效，請重新登入。',
  ja: 'セッションが終了しました。もう一度ログインしてください。',
  fr: 'La session a expiré. Reconnectez-vous.',
  es: 'La sesión ha terminado. Inicia sesión de nuevo.',
  pt: 'A sessão terminou. Entre de novo.',
  de: 'Die Sitzung ist abgelaufen. Melde dich noch einmal an.',
})

export const requestPlatformInvalid = message({
  en: 'The service does not support this version. Update the app.',
  'zh-CN': '服务不支持此版本，请更新应用。',
  'zh-TW': '服務不支援此版本，請更新 App。',
  ja: 'このバージョンには対応していません。アプリを更新してください。',
  fr: 'Le service ne prend pas en charge cette version. Mettez l’app à jour.',
  es: 'El servicio no admite esta versión. Actualiza la app.',
  pt: 'O serviço não aceita esta versão. Atualize o app.',
  de: 'Der Dienst unterstützt diese Version nicht. Aktualisiere die App.',
})

export const requestNotOffered = message({
  en: 'The service does not offer this.',
  'zh-CN': '服务不提供此操作。',
  'zh-TW': '服務不提供此操作。',
  ja: 'サービスはこの操作に対応していません。',
  fr: 'Le service ne propose pas cette opération.',
  es: 'El servicio no ofrece esta operación.',
  pt: 'O serviço não oferece esta operação.',
  de: 'Das bietet der Dienst nicht an.',
})

export const requestTooLarge = message({
  en: 'This is too large for the service.',
  'zh-CN': '内容过大，服务无法接收。',
  'zh-TW': '內容過大，服務無法接收。',
  ja: 'サイズが大きすぎて送信できません。',
  fr: 'C’est trop volumineux pour le service.',
  es: 'Es demasiado grande para el servicio.',
  pt: 'É grande demais para o serviço.',
  de: 'Das ist zu groß für den Dienst.',
})

export const requestTooMany = message({
  en: 'Too many requests. Wait a moment, then try again.',
  'zh-CN': '请求过于频繁，请稍等片刻再试。',
  'zh-TW': '要求過於頻繁，請稍候再試。',
  ja: 'リクエストが多すぎます。少し待ってからお試しください。',
  fr: 'Trop de demandes. Patientez un instant, puis réessayez.',
  es: 'Demasiadas solicitudes. Espera un momento e inténtalo de nuevo.',
  pt: 'Solicitações demais. Espere um pouco e tente de novo.',
  de: 'Zu viele Anfragen. Warte einen Moment und versuche es dann noch einmal.',
})

export const requestStorageFull = message({
  en: 'The storage of this account is full.',
  'zh-CN': '此账号的存储空间已满。',
  'zh-TW': '此帳號的儲存空間已滿。',
  ja: 'このアカウントのストレージがいっぱいです。',
  fr: 'Le stockage de ce compte est plein.',
  es: 'El almacenamiento de esta cuenta está lleno.',
  pt: 'O armazenamento desta conta está cheio.',
  de: 'Der Speicherplatz dieses Kontos ist voll.',
})

export const requestStorageLeft = message<{ remaining: string }>({
  en: ({ remaining }) => `Not enough storage: ${remaining} left.`,
  'zh-CN': ({ remaining }) => `存储空间不足，还剩 ${remaining}。`,
  'zh-TW': ({ remaining }) => `儲存空間不足，還剩 ${remaining}。`,
  ja: ({ remaining }) => `ストレージが足りません。残りは${remaining}です。`,
  fr: ({ remaining }) => `Stockage insuffisant : il reste ${remaining}.`,
  es: ({ remaining }) => `No hay espacio suficiente: quedan ${remaining}.`,
  pt: ({ remaining }) => `Armazenamento insuficiente: restam ${remaining}.`,
  de: ({ remaining }) => `Zu wenig Speicherplatz: noch ${remaining} frei.`,
})

export const requestStorageHeld = message<{ remaining: string }>({
  en: ({ remaining }) => `Not enough storage: ${remaining} left. Uploads in progress hold some of it.`,
  'zh-CN': ({ remaining }) => `存储空间不足，还剩 ${remaining}。正在上传的文件占用了一部分。`,
  'zh-TW': ({ remaining }) => `儲存空間不足，還剩 ${remaining}。正在上傳的檔案佔用了一部分。`,
  ja: ({ remaining }) =>
    `ストレージが足りません。残りは${remaining}です。アップロード中のファイルが一部を使っています。`,
  fr: ({ remaining }) => `Stockage insuffisant : il reste ${remaining}. Les envois en cours en occupent une partie.`,
  es: ({ remaining }) => `No hay espacio suficiente: quedan ${remaining}. Las cargas en curso ocupan una parte.`,
  pt: ({ remaining }) => `Armazenamento insuficiente: restam ${remaining}. Envios em andamento ocupam uma parte.`,
  de: ({ remaining }) => `Zu wenig Speicherplatz: noch ${remaining} frei. Laufende Uploads belegen einen Teil.`,
})

export const requestAccountSuspended = message({
  en: 'This account is suspended.',
  'zh-CN': '此账号已停用。',
  'zh-TW': '此帳號已停用。',
  ja: 'このアカウントは停止されています。',
  fr: 'Ce compte est suspendu.',
  es: 'Esta cuenta está suspendida.',
  pt: 'Esta conta está suspensa.',
  de: 'Dieses Konto ist gesperrt.',
})

export const requestAccountMissing = message({
  en: 'There is no such account.',
  'zh-CN': '此账号不存在。',
  'zh-TW': '此帳號不存在。',
  ja: 'このアカウントはありません。',
  fr: 'Ce compte n’existe pas.',
  es: 'Esta cuenta no existe.',
  pt: 'Esta conta não existe.',
  de: 'Dieses Konto gibt es nicht.',
})

export const requestNoCredits = message({
  en: 'Your credits are used up. Try again when you have new ones.',
  'zh-CN': '额度已用完，有新额度后再试。',
  'zh-TW': '額度已用完，有新額度後再試。',
  ja: 'クレジットを使い切りました。追加されてからもう一度お試しください。',
  fr: 'Vos crédits sont épuisés. Réessayez quand vous en aurez de nouveaux.',
  es: 'Se agotaron tus créditos. Vuelve a intentarlo cuando tengas más.',
  pt: 'Seus créditos acabaram. Tente de novo quando tiver mais.',
  de: 'Dein Guthaben ist aufgebraucht. Versuche es erneut, wenn du neues hast.',
})
