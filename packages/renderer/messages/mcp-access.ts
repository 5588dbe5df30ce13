/*
 * Supplies the texts for giving other programs access to a user's notes over MCP. One part follows
 * a consent request: a program asks, the user allows or denies, and the way leads back to the
 * program, with a title and an explanation for each way this can stop early. Another part presents
 * what a connected assistant can do and how each group of programs is connected. The last part is
 * about the access key, which can be shown, hidden, copied and reset. Texts that vary take a name,
 * a host or dates in one object; general words come from common-words.
 */
import { message } from './message'

export {
  commonAccount as mcpConsentAccount,
  commonCopy as mcpCopy,
  commonSearch as mcpCanSearch,
  commonSignIn as mcpConsentSignIn,
} from './common-words'

export const mcpConsentTitle = message<{ name: string }>({
  en: ({ name }) => `${name} asks for access`,
  'zh-CN': ({ name }) => `${name} 请求访问权限`,
  'zh-TW': ({ name }) => `${name} 要求存取權限`,
  // Japanese attaches the particle directly to the name, while the Chinese texts put a space after
  // it.
  ja: ({ name }) => `${name}がアクセスを求めています`,
  fr: ({ name }) => `${name} demande un accès`,
  es: ({ name }) => `${name} pide acceso`,
  pt: ({ name }) => `${name} pede acesso`,
  de: ({ name }) => `${name} bittet um Zugriff`,
})

/** The name of a program that gave none. */
export const mcpConsentUnnamed = message({
  en: 'An application',
  'zh-CN': '某个应用',
  'zh-TW': '某個 App',
  ja: 'あるアプリ',
  fr: 'Une app',
  es: 'Una app',
  pt: 'Um app',
  de: 'Eine Anwendung',
})

export const mcpConsentScope = message({
  en: 'Once allowed, it can search, read and change your notes, todos and events on your behalf.',
  'zh-CN': '允许后，它能以你的名义搜索、读取和更改你的笔记、待办和日程。',
  'zh-TW': '允許後，它能以你的名義搜尋、讀取和變更你的筆記、待辦事項和行程。',
  ja: '許可すると、このアプリがノート、ToDo、予定を検索、閲覧、変更できるようになります。',
  fr: 'Une fois l’accès autorisé, cette app peut chercher, lire et modifier vos notes, tâches et événements en votre nom.',
  es: 'Con tu permiso podrá buscar, leer y cambiar tus notas, tareas y eventos en tu nombre.',
  pt: 'Com sua permissão, ele pode buscar, ler e alterar suas notas, tarefas e eventos em seu nome.',
  de: 'Mit deiner Erlaubnis kann diese Anwendung deine Notizen, To-dos und Termine in deinem Namen durchsuchen, lesen und ändern.',
})

/**
 * Shows the host and not the name, because the name is what the program calls itself, while the
 * host tells the user where the browser goes next.
 */
export const mcpConsentReturn = message<{ host: string }>({
  en: ({ host }) => `You will then return to ${host}.`,
  'zh-CN': ({ host }) => `之后会返回 ${host}。`,
  'zh-TW': ({ host }) => `之後會返回 ${host}。`,
  ja: ({ host }) => `このあと${host}に戻ります。`,
  fr: ({ host }) => `Vous retournerez ensuite sur ${host}.`,
  es: ({ host }) => `Después vuelves a ${host}.`,
  pt: ({ host }) => `Depois você volta para ${host}.`,
  de: ({ host }) => `Danach geht es zurück zu ${host}.`,
})

/**
 * Belongs with the account label, for a user who is signed in but wants to give access to the
 * notes of a different account.
 */
export const mcpConsentSwitchAccount = message({
  en: 'Use another account',
  'zh-CN': '使用其他账号',
  'zh-TW': '使用其他帳號',
  ja: '別のアカウントを使う',
  fr: 'Utiliser un autre compte',
  es: 'Usar otra cuenta',
  pt: 'Usar outra conta',
  de: 'Anderes Konto verwenden',
})

export const mcpConsentAllow = message({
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
 * Japanese forms this as the negation of mcpConsentAllow, 許可 and 許可しない, so the two have to be
 * reworded as a pair.
 */
export const mcpConsentDeny = message({
  en: 'Deny',
  'zh-CN': '拒绝',
  'zh-TW': '拒絕',
  ja: '許可しない',
  fr: 'Refuser',
  es: 'Denegar',
  pt: 'Negar',
  de: 'Ablehnen',
})

/**
 * Takes no name, because the program's name is not known until the request has loaded.
 */
export const mcpConsentLoading = message({
  en: 'Loading the request…',
  'zh-CN': '正在加载请求…',
  'zh-TW': '正在載入要求…',
  ja: 'リクエストを読み込み中…',
  fr: 'Chargement de la demande…',
  es: 'Cargando la solicitud…',
  pt: 'Carregando o pedido…',
  de: 'Anfrage wird geladen…',
})

/**
 * Title for mcpConsentSignedOut, which explains the reason. The pairs that follow work the same
 * way: a short title without a full stop, then one or two full sentences that say what to do.
 */
export const mcpConsentSignedOutTitle = message({
  en: 'Sign in again',
  'zh-CN': '请重新登录',
  'zh-TW': '請重新登入',
  ja: 'もう一度ログインしてください',
  fr: 'Reconnectez-vous',
  es: 'Vuelve a iniciar sesión',
  pt: 'Entre de novo',
  de: 'Melde dich noch einmal an',
})

/**
 * Here the request can still be answered once the user has signed in. That sets it apart from
 * mcpConsentExpired, where signing in would not help.
 */
export const mcpConsentSignedOut = message({
  en: 'You were signed out. Sign in to answer this request.',
  'zh-CN': '你的登录已失效。请登录后再回应这个请求。',
  'zh-TW': '你的登入已失效。請登入後再回應這個要求。',
  ja: 'ログアウトされました。ログインすると、このリクエストに答えられます。',
  fr: 'Vous avez été déconnecté. Connectez-vous pour répondre à cette demande.',
  es: 'Tu sesión terminó. Inicia sesión para responder a esta solicitud.',
  pt: 'Sua sessão terminou. Entre para responder a este pedido.',
  de: 'Du wurdest abgemeldet. Melde dich an, um die Anfrage zu beantworten.',
})

/**
 * Says "closed" and not "expired", because the explanation below covers a request that was already
 * answered as well.
 */
export const mcpConsentExpiredTitle = message({
  en: 'This request is closed',
  'zh-CN': '这个请求已关闭',
  'zh-TW': '這個要求已關閉',
  ja: 'このリクエストは終了しています',
  fr: 'Cette demande est close',
  es: 'Esta solicitud está cerrada',
  pt: 'Este pedido foi encerrado',
  de: 'Diese Anfrage ist geschlossen',
})

/**
 * One text for two causes, which it names side by side. In both cases the way forward is the same:
 * the user starts again in the application, since this request takes no more answers.
 */
export const mcpConsentExpired = message({
  en: 'It has expired or was already answered. To connect, start again in the application.',
  'zh-CN': '它已过期，或者你已经回应过。要连接，请在那个应用里重新开始。',
  'zh-TW': '它已過期，或者你已經回應過。要連線，請在那個 App 裡重新開始。',
  ja: '期限が切れたか、すでに回答済みです。接続するには、元のアプリでもう一度始めてください。',
  fr: 'Elle a expiré ou a déjà reçu une réponse. Pour connecter l’app, recommencez depuis celle-ci.',
  es: 'Ha caducado o ya la respondiste. Para conectar, empieza de nuevo en la app.',
  pt: 'Ele expirou ou já foi respondido. Para conectar, comece de novo no app.',
  de: 'Sie ist abgelaufen oder schon beantwortet. Beginne zum Verbinden noch einmal in der Anwendung.',
})

export const mcpConsentTooManyTitle = message({
  en: 'Too many attempts',
  'zh-CN': '尝试次数过多',
  'zh-TW': '嘗試次數過多',
  ja: '試行回数が多すぎます',
  fr: 'Trop de tentatives',
  es: 'Demasiados intentos',
  pt: 'Tentativas demais',
  de: 'Zu viele Versuche',
})

/**
 * The waiting time is written into the sentences and not passed in, so another limit would mean
 * editing all eight. Japanese says "about a minute", the others "a minute".
 */
export const mcpConsentTooMany = message({
  en: 'Wait a minute, then try again.',
  'zh-CN': '请等一分钟再试。',
  'zh-TW': '請等一分鐘再試。',
  ja: '1分ほど待ってから、もう一度お試しください。',
  fr: 'Attendez une minute, puis réessayez.',
  es: 'Espera un minuto e inténtalo de nuevo.',
  pt: 'Espere um minuto e tente de novo.',
  de: 'Warte eine Minute und versuche es dann noch einmal.',
})

/**
 * For a request that could not be fetched at all, in contrast to one that arrived but is closed.
 */
export const mcpConsentFailedTitle = message({
  en: 'The request did not load',
  'zh-CN': '无法加载请求',
  'zh-TW': '無法載入要求',
  ja: 'リクエストを読み込めませんでした',
  fr: 'La demande n’a pas été chargée',
  es: 'No se cargó la solicitud',
  pt: 'O pedido não foi carregado',
  de: 'Die Anfrage wurde nicht geladen',
})

/**
 * "Nothing was allowed" holds because the request did not load, so the user had nothing to answer
 * yet. Do not use this text after an answer was given; mcpConsentNotSent is meant for that.
 */
export const mcpConsentFailed = message({
  en: 'Nothing was allowed. Check the network and reload this page.',
  'zh-CN': '没有授予任何权限。请检查网络并重新加载这个页面。',
  'zh-TW': '沒有授予任何權限。請檢查網路並重新載入這個頁面。',
  ja: '何も許可していません。ネットワークを確認して、ページを再読み込みしてください。',
  fr: 'Aucun accès n’a été donné. Vérifiez le réseau et rechargez cette page.',
  es: 'No se permitió nada. Revisa la red y recarga esta página.',
  pt: 'Nada foi permitido. Verifique a rede e recarregue esta página.',
  de: 'Es wurde nichts erlaubt. Prüfe das Netzwerk und lade diese Seite neu.',
})

/**
 * The request is on screen and the user has answered, but the answer was not delivered. So the
 * advice is to try again, not to reload the page as in mcpConsentFailed.
 */
export const mcpConsentNotSent = message({
  en: 'Your answer did not arrive. Try again.',
  'zh-CN': '你的回应没有送达，请重试。',
  'zh-TW': '你的回應沒有送達，請再試一次。',
  ja: '回答を送信できませんでした。もう一度お試しください。',
  fr: 'Votre réponse n’est pas arrivée. Réessayez.',
  es: 'Tu respuesta no llegó. Inténtalo de nuevo.',
  pt: 'Sua resposta não chegou. Tente de novo.',
  de: 'Deine Antwort kam nicht an. Versuche es erneut.',
})

/** The program's address could run a script. */
export const mcpConsentUnsafe = message({
  en: 'The address of this application is not safe, so it was not opened.',
  'zh-CN': '这个应用给出的地址不安全，因此没有打开。',
  'zh-TW': '這個 App 提供的位址不安全，因此沒有開啟。',
  ja: 'このアプリのアドレスは安全ではないため、開きませんでした。',
  fr: 'L’adresse de cette app n’est pas sûre. Elle n’a pas été ouverte.',
  es: 'La dirección de esta app no es segura, así que no se abrió.',
  pt: 'O endereço deste app não é seguro, por isso não foi aberto.',
  de: 'Die Adresse dieser Anwendung ist nicht sicher und wurde deshalb nicht geöffnet.',
})

/**
 * Does not say how the user answered, so the same title fits after allowing and after denying.
 */
export const mcpConsentDoneTitle = message<{ name: string }>({
  en: ({ name }) => `Go back to ${name}`,
  'zh-CN': ({ name }) => `回到 ${name}`,
  'zh-TW': ({ name }) => `回到 ${name}`,
  ja: ({ name }) => `${name}に戻ってください`,
  fr: ({ name }) => `Retournez dans ${name}`,
  es: ({ name }) => `Vuelve a ${name}`,
  pt: ({ name }) => `Volte para ${name}`,
  de: ({ name }) => `Geh zurück zu ${name}`,
})

/**
 * For the case that the program does not come up by itself. "Here" points to the control labelled
 * with mcpConsentOpen, so the two need to be shown together.
 */
export const mcpConsentDone = message({
  en: 'If it does not open by itself, open it here.',
  'zh-CN': '如果没有自动打开，请在这里打开。',
  'zh-TW': '如果沒有自動開啟，請在這裡開啟。',
  ja: '自動で開かないときは、ここから開いてください。',
  fr: 'Si l’app ne s’ouvre pas d’elle-même, ouvrez-la ici.',
  es: 'Si no se abre por sí sola, ábrela aquí.',
  pt: 'Se não abrir sozinho, abra aqui.',
  de: 'Falls sich nichts von selbst öffnet, öffne es hier.',
})

/**
 * A function per language and not a verb plus a name, because the order differs: English has
 * "Open" first, while German and Japanese put the verb after the name.
 */
export const mcpConsentOpen = message<{ name: string }>({
  en: ({ name }) => `Open ${name}`,
  'zh-CN': ({ name }) => `打开 ${name}`,
  'zh-TW': ({ name }) => `開啟 ${name}`,
  ja: ({ name }) => `${name}を開く`,
  fr: ({ name }) => `Ouvrir ${name}`,
  es: ({ name }) => `Abrir ${name}`,
  pt: ({ name }) => `Abrir ${name}`,
  de: ({ name }) => `${name} öffnen`,
})

/**
 * The abbreviation MCP stays untranslated in all languages.
 */
export const mcpAboutLink = message({
  en: 'About MCP',
  'zh-CN': '了解 MCP',
  'zh-TW': '了解 MCP',
  ja: 'MCPについて',
  fr: 'À propos de MCP',
  es: 'Acerca de MCP',
  pt: 'Sobre o MCP',
  de: 'Über MCP',
})

export const mcpIntroTitle = message({
  en: 'Your notes in other AI apps',
  'zh-CN': '在其他 AI 应用中使用你的笔记',
  'zh-TW': '在其他 AI App 中使用你的筆記',
  ja: 'ほかのAIアプリでノートを使う',
  fr: 'Vos notes dans d’autres apps d’IA',
  es: 'Tus notas en otras apps de IA',
  pt: 'Suas notas em outros apps de IA',
  de: 'Deine Notizen in anderen KI-Apps',
})

/**
 * "Written and said" is meant literally: besides typed notes, an assistant can also open
 * transcripts, as mcpCanReadDetail states.
 */
export const mcpIntro = message({
  en: 'Connect an assistant once. Then it can work with what you have written and said.',
  'zh-CN': '连接一次，那个助手就能使用你写下和说过的内容。',
  'zh-TW': '連線一次，那個助理就能使用你寫下和說過的內容。',
  ja: 'アシスタントを一度接続すると、書いたことや話したことを使って作業できます。',
  fr: 'Connectez un assistant une fois. Il peut ensuite travailler avec ce que vous avez écrit et dit.',
  es: 'Conecta un asistente una vez. Después podrá trabajar con lo que has escrito y dicho.',
  pt: 'Conecte um assistente uma vez. Depois ele pode trabalhar com o que você escreveu e disse.',
  de: 'Verbinde einen Assistenten einmal. Dann kann er mit dem arbeiten, was du geschrieben und gesagt hast.',
})

/**
 * Explains the ability titled mcpCanSearch, which is the general word for searching. Search, read,
 * write and plan each have such a pair of one-word title and detail line. The details are written
 * with the assistant as the unspoken subject, hence "Finds" and "Opens" in English.
 */
export const mcpCanSearchDetail = message({
  en: 'Finds notes by topic, person or day',
  'zh-CN': '按主题、人物或日期查找笔记',
  'zh-TW': '依主題、人物或日期尋找筆記',
  ja: 'トピック、人、日付でノートを探します',
  fr: 'Cherche par sujet, personne ou jour',
  es: 'Busca por tema, persona o día',
  pt: 'Busca por assunto, pessoa ou dia',
  de: 'Sucht nach Thema, Person oder Datum',
})

export const mcpCanRead = message({
  en: 'Read',
  'zh-CN': '读取',
  'zh-TW': '讀取',
  ja: '閲覧',
  fr: 'Lire',
  es: 'Leer',
  pt: 'Ler',
  de: 'Lesen',
})

/**
 * Chinese spells out that the transcripts come from recordings, where the other languages use one
 * word.
 */
export const mcpCanReadDetail = message({
  en: 'Opens notes and transcripts',
  'zh-CN': '打开笔记和录音的转写内容',
  'zh-TW': '開啟筆記和錄音的轉錄內容',
  ja: 'ノートと文字起こしを開きます',
  fr: 'Ouvre notes et transcriptions',
  es: 'Abre notas y transcripciones',
  pt: 'Abre notas e transcrições',
  de: 'Öffnet Notizen und Transkripte',
})

export const mcpCanWrite = message({
  en: 'Write',
  'zh-CN': '写入',
  'zh-TW': '寫入',
  ja: '書き込み',
  fr: 'Écrire',
  es: 'Escribir',
  pt: 'Escrever',
  de: 'Schreiben',
})

/**
 * Describes adding notes and continuing existing ones. The consent text speaks more broadly of
 * changing notes, so this line is a summary for the reader and does not mark the limit of the
 * access.
 */
export const mcpCanWriteDetail = message({
  en: 'Adds notes and continues existing ones',
  'zh-CN': '新建笔记，或接着已有的笔记写',
  'zh-TW': '新增筆記，或接著現有的筆記寫',
  ja: 'ノートを追加し、続きを書きます',
  fr: 'Ajoute des notes et les complète',
  es: 'Añade notas y continúa las que hay',
  pt: 'Cria notas e continua as que já existem',
  de: 'Legt Notizen an und ergänzt sie',
})

export const mcpCanPlan = message({
  en: 'Plan',
  'zh-CN': '安排',
  'zh-TW': '安排',
  ja: '計画',
  fr: 'Planifier',
  es: 'Planificar',
  pt: 'Planejar',
  de: 'Planen',
})

export const mcpCanPlanDetail = message({
  en: 'Sees your week, adds todos and events',
  'zh-CN': '查看你的一周，添加待办和日程',
  'zh-TW': '查看你的一週，新增待辦事項和行程',
  ja: '1週間の予定を見て、ToDoや予定を追加します',
  fr: 'Lit votre semaine, ajoute tâches et événements',
  es: 'Ve tu semana, añade tareas y eventos',
  pt: 'Vê sua semana, adiciona tarefas e eventos',
  de: 'Liest deine Woche, trägt To-dos und Termine ein',
})

/**
 * First of three groups, divided by how a program is connected: by permission in the browser, by a
 * command in the terminal, or by a skill with an access key. The detail text of each group names
 * its way, so a program listed in the wrong group would come with the wrong directions.
 */
export const mcpGroupChat = message({
  en: 'Assistants',
  'zh-CN': '助手',
  'zh-TW': '助理',
  ja: 'アシスタント',
  fr: 'Assistants',
  es: 'Asistentes',
  pt: 'Assistentes',
  de: 'Assistenten',
})

/**
 * The permission mentioned here is the consent request that the mcpConsent texts describe. Saying
 * that no key is needed keeps users from handing one over.
 */
export const mcpGroupChatDetail = message({
  en: 'They ask for permission in your browser. No access key is needed.',
  'zh-CN': '它们会在浏览器里请求你的许可，不需要访问密钥。',
  'zh-TW': '它們會在瀏覽器裡要求你的許可，不需要存取金鑰。',
  ja: 'ブラウザで許可を求めます。アクセスキーは必要ありません。',
  fr: 'Ils demandent votre autorisation dans le navigateur. Aucune clé d’accès n’est nécessaire.',
  es: 'Piden permiso en el navegador. No hace falta una clave de acceso.',
  pt: 'Eles pedem permissão no navegador. Não é preciso chave de acesso.',
  de: 'Sie fragen im Browser um Erlaubnis. Ein Zugriffsschlüssel ist nicht nötig.',
})

export const mcpGroupCode = message({
  en: 'Coding tools',
  'zh-CN': '编程工具',
  'zh-TW': '程式開發工具',
  ja: '開発ツール',
  fr: 'Outils de programmation',
  es: 'Herramientas de programación',
  pt: 'Ferramentas de programação',
  de: 'Programmierwerkzeuge',
})

/**
 * Mentions one command and no key. The command itself is not part of the text.
 */
export const mcpGroupCodeDetail = message({
  en: 'One command in the terminal connects them.',
  'zh-CN': '在终端里输入一条命令即可连接。',
  'zh-TW': '在終端機輸入一個指令即可連線。',
  ja: 'ターミナルでコマンドを1つ入力すると接続します。',
  fr: 'Une commande dans le terminal suffit à les connecter.',
  es: 'Se conectan con un comando en la terminal.',
  pt: 'Um comando no terminal conecta cada uma.',
  de: 'Ein Befehl im Terminal verbindet sie.',
})

/**
 * German keeps the English word "Skills", and mcpGroupSkillDetail follows it; the other languages
 * translate the word in both places.
 */
export const mcpGroupSkill = message({
  en: 'Assistants with skills',
  'zh-CN': '支持技能的助手',
  'zh-TW': '支援技能的助理',
  ja: 'スキルに対応したアシスタント',
  fr: 'Assistants dotés de compétences',
  es: 'Asistentes con habilidades',
  pt: 'Assistentes com habilidades',
  de: 'Assistenten mit Skills',
})

/**
 * The one group whose detail asks for the access key, so a user who reads this needs the key texts
 * below next.
 */
export const mcpGroupSkillDetail = message({
  en: 'A skill teaches them to use your notes. They need your access key.',
  'zh-CN': '它们通过一个技能学会使用你的笔记，需要你的访问密钥。',
  'zh-TW': '它們透過一個技能學會使用你的筆記，需要你的存取金鑰。',
  ja: 'スキルでノートの使い方を覚えます。アクセスキーが必要です。',
  fr: 'Une compétence leur apprend à utiliser vos notes. Il leur faut votre clé d’accès.',
  es: 'Aprenden a usar tus notas con una habilidad y tu clave de acceso.',
  pt: 'Eles aprendem a usar suas notas com uma habilidade e sua chave de acesso.',
  de: 'Sie lernen durch einen Skill, mit deinen Notizen zu arbeiten, und brauchen deinen Zugriffsschlüssel.',
})

/**
 * The full term. The shorter labels below speak just of "the key", which is clear as long as they
 * stand near this heading.
 */
export const mcpAccessKey = message({
  en: 'Access key',
  'zh-CN': '访问密钥',
  'zh-TW': '存取金鑰',
  ja: 'アクセスキー',
  fr: 'Clé d’accès',
  es: 'Clave de acceso',
  pt: 'Chave de acesso',
  de: 'Zugriffsschlüssel',
})

/**
 * Leads to the directions titled mcpTutorial. German has the word "Anleitung" for both, while
 * Chinese and Japanese distinguish "method" from "tutorial" or "steps".
 */
export const mcpShowTutorial = message({
  en: 'How to connect',
  'zh-CN': '连接方法',
  'zh-TW': '連線方法',
  ja: '接続方法',
  fr: 'Mode d’emploi',
  es: 'Cómo conectar',
  pt: 'Como conectar',
  de: 'Anleitung',
})

/**
 * States the risk plainly: possession of the key is enough to read and change the notes, with no
 * further question to the user. That is the difference from the consent request, where each
 * program has to be allowed.
 */
export const mcpAccessKeyIntro = message({
  en: 'Whoever has this key can read and change your notes. Give it only to programs you trust.',
  'zh-CN': '拿到这个密钥的人可以读取和更改你的笔记。请只把它交给你信任的程序。',
  'zh-TW': '拿到這個金鑰的人可以讀取和變更你的筆記。請只把它交給你信任的程式。',
  ja: 'このキーを持つ人は、ノートを読んだり変更したりできます。信頼できるプログラムにだけ渡してください。',
  fr: 'Toute personne qui a cette clé peut lire et modifier vos notes. Ne la donnez qu’à des programmes de confiance.',
  es: 'Quien tenga esta clave puede leer y cambiar tus notas. Dásela solo a programas de confianza.',
  pt: 'Quem tem esta chave pode ler e alterar suas notas. Passe só para programas de confiança.',
  de: 'Wer diesen Schlüssel hat, kann deine Notizen lesen und ändern. Gib ihn nur Programmen, denen du vertraust.',
})

/**
 * Names what pressing will do, not the present state, so it belongs to a key that is hidden at the
 * moment. Once the key is visible, mcpKeyHide takes its place.
 */
export const mcpKeyShow = message({
  en: 'Show key',
  'zh-CN': '显示密钥',
  'zh-TW': '顯示金鑰',
  ja: 'キーを表示',
  fr: 'Afficher la clé',
  es: 'Mostrar clave',
  pt: 'Mostrar chave',
  de: 'Schlüssel anzeigen',
})

export const mcpKeyHide = message({
  en: 'Hide key',
  'zh-CN': '隐藏密钥',
  'zh-TW': '隱藏金鑰',
  ja: 'キーを隠す',
  fr: 'Masquer la clé',
  es: 'Ocultar clave',
  pt: 'Ocultar chave',
  de: 'Schlüssel verbergen',
})

/**
 * Describes the state, where mcpKeyShow and mcpKeyHide describe actions. It can stand in for the
 * characters of the key while those are not displayed.
 */
export const mcpKeyHidden = message({
  en: 'The key is hidden',
  'zh-CN': '密钥已隐藏',
  'zh-TW': '金鑰已隱藏',
  ja: 'キーは非表示です',
  fr: 'La clé est masquée',
  es: 'La clave está oculta',
  pt: 'A chave está oculta',
  de: 'Der Schlüssel ist verborgen',
})

/**
 * Confirms the copy without repeating the key, so it can appear even while the key is hidden.
 */
export const mcpKeyCopied = message({
  en: 'Access key copied',
  'zh-CN': '已复制访问密钥',
  'zh-TW': '已複製存取金鑰',
  ja: 'アクセスキーをコピーしました',
  fr: 'Clé d’accès copiée',
  es: 'Clave de acceso copiada',
  pt: 'Chave de acesso copiada',
  de: 'Zugriffsschlüssel kopiert',
})

/**
 * The reset texts form one path: this short label starts it, mcpKeyResetTitle asks,
 * mcpKeyResetHint names the consequence, mcpKeyResetConfirm carries it out and mcpKeyResetDone
 * reports the result.
 */
export const mcpKeyReset = message({
  en: 'Reset',
  'zh-CN': '重置',
  'zh-TW': '重設',
  ja: 'リセット',
  fr: 'Réinitialiser',
  es: 'Restablecer',
  pt: 'Redefinir',
  de: 'Zurücksetzen',
})

export const mcpKeyResetTitle = message({
  en: 'Reset the access key?',
  'zh-CN': '重置访问密钥？',
  'zh-TW': '重設存取金鑰？',
  ja: 'アクセスキーをリセットしますか？',
  fr: 'Réinitialiser la clé d’accès ?',
  es: '¿Restablecer la clave de acceso?',
  pt: 'Redefinir a chave de acesso?',
  de: 'Zugriffsschlüssel zurücksetzen?',
})

/**
 * Warns before the step that cannot be taken back: the old key stops working at once, so each
 * program using it loses access until it is given the new key. "At once" is a promise, true as
 * long as a reset leaves the old key no period of grace.
 */
export const mcpKeyResetHint = message({
  en: 'The old key stops working at once. Programs that use it need the new one.',
  'zh-CN': '旧密钥会立即失效，使用它的程序需要换成新密钥。',
  'zh-TW': '舊金鑰會立即失效，使用它的程式需要換成新金鑰。',
  ja: '古いキーはすぐに使えなくなります。使っているプログラムには新しいキーが必要です。',
  fr: 'L’ancienne clé cesse aussitôt de fonctionner. Les programmes qui l’utilisent ont besoin de la nouvelle.',
  es: 'La clave anterior deja de funcionar enseguida. Los programas que la usan necesitan la nueva.',
  pt: 'A chave antiga para de funcionar na hora. Os programas que a usam precisam da nova.',
  de: 'Der alte Schlüssel funktioniert sofort nicht mehr. Programme, die ihn verwenden, brauchen den neuen.',
})

/**
 * Names the key again, unlike the bare "Reset" of mcpKeyReset, so that the button makes sense on
 * its own beneath the question.
 */
export const mcpKeyResetConfirm = message({
  en: 'Reset key',
  'zh-CN': '重置密钥',
  'zh-TW': '重設金鑰',
  ja: 'キーをリセット',
  fr: 'Réinitialiser la clé',
  es: 'Restablecer clave',
  pt: 'Redefinir chave',
  de: 'Schlüssel zurücksetzen',
})

/**
 * Written in the past tense, so it is right after the reset has succeeded and not when it has just
 * been requested.
 */
export const mcpKeyResetDone = message({
  en: 'The access key was reset',
  'zh-CN': '访问密钥已重置',
  'zh-TW': '存取金鑰已重設',
  ja: 'アクセスキーをリセットしました',
  fr: 'La clé d’accès a été réinitialisée',
  es: 'Se restableció la clave de acceso',
  pt: 'A chave de acesso foi redefinida',
  de: 'Der Zugriffsschlüssel wurde zurückgesetzt',
})

/**
 * The date comes in as a finished string and is inserted unchanged, so the caller has to format it
 * for the current language. With "May 3" the English reads "Created May 3".
 */
export const mcpKeyCreated = message<{ created: string }>({
  en: ({ created }) => `Created ${created}`,
  'zh-CN': ({ created }) => `创建于 ${created}`,
  'zh-TW': ({ created }) => `建立於 ${created}`,
  ja: ({ created }) => `作成：${created}`,
  // French puts the article "le" before the date. The string therefore has to be a calendar date;
  // a word such as "hier" would not fit after it. The same goes for both dates in
  // mcpKeyCreatedAndUsed.
  fr: ({ created }) => `Créée le ${created}`,
  es: ({ created }) => `Creada: ${created}`,
  pt: ({ created }) => `Criada: ${created}`,
  de: ({ created }) => `Erstellt: ${created}`,
})

/**
 * Both dates are required, so a key that has not been used yet takes mcpKeyCreated instead. With
 * "May 3" and "May 9" the English reads "Created May 3 · Last used May 9".
 */
export const mcpKeyCreatedAndUsed = message<{ created: string; lastUsed: string }>({
  en: ({ created, lastUsed }) => `Created ${created} · Last used ${lastUsed}`,
  'zh-CN': ({ created, lastUsed }) => `创建于 ${created} · 上次使用 ${lastUsed}`,
  'zh-TW': ({ created, lastUsed }) => `建立於 ${created} · 上次使用 ${lastUsed}`,
  // Japanese separates the two parts with its own middle dot and no spaces, and uses full-width
  // colons.
  ja: ({ created, lastUsed }) => `作成：${created}・最後に使用：${lastUsed}`,
  fr: ({ created, lastUsed }) => `Créée le ${created} · Dernière utilisation le ${lastUsed}`,
  es: ({ created, lastUsed }) => `Creada: ${created} · Último uso: ${lastUsed}`,
  pt: ({ created, lastUsed }) => `Criada: ${created} · Último uso: ${lastUsed}`,
  de: ({ created, lastUsed }) => `Erstellt: ${created} · Zuletzt verwendet: ${lastUsed}`,
})

/**
 * Heading of the directions themselves, whereas mcpShowTutorial labels the way to them.
 */
export const mcpTutorial = message({
  en: 'Instructions',
  'zh-CN': '连接教程',
  'zh-TW': '連線教學',
  ja: '接続の手順',
  fr: 'Instructions',
  es: 'Instrucciones',
  pt: 'Instruções',
  de: 'Anleitung',
})

/**
 * Labels the line to be typed into the terminal, which is how the coding tools in mcpGroupCode are
 * connected.
 */
export const mcpCommand = message({
  en: 'Command',
  'zh-CN': '命令',
  'zh-TW': '指令',
  ja: 'コマンド',
  fr: 'Commande',
  es: 'Comando',
  pt: 'Comando',
  de: 'Befehl',
})
