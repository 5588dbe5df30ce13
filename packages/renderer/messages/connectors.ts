/*
 * Supplies the texts for connecting outside services to the AI: the list with its two tabs, the
 * states of a connection, the choice of tools, the credentials, and the form for servers the user
 * adds, with address, access token and icon. Wordings shared with other features are re-exported
 * from common-words under connector names, so a screen can take them from this module too. Most
 * texts are fixed strings; those that mention a name or a size give `message` a type parameter and
 * one function for each language, because word order and quotation marks differ. The module holds
 * no state and decides nothing: the caller picks the text that fits.
 */
import { message } from './message'

export {
  commonChangeFailed as connectorChangeFailed,
  commonConnect as connectorConnect,
  commonConnecting as connectorConnecting,
  commonDisconnect as connectorDisconnect,
  commonEdit as ownConnectorEditAction,
  commonName as ownConnectorName,
  commonNotConnected as connectorNotConnected,
  commonReconnect as connectorReconnect,
} from './common-words'

export const connectorsIntro = message({
  en: 'Let the AI work with the other services you use.',
  'zh-CN': '让 AI 使用你的其他服务。',
  'zh-TW': '讓 AI 使用你的其他服務。',
  ja: 'ふだん使っているほかのサービスを、AIでも使えるようにします。',
  fr: 'Laissez l’IA travailler avec vos autres services.',
  es: 'Deja que la IA trabaje con los demás servicios que usas.',
  pt: 'Deixe a IA trabalhar com os outros serviços que você usa.',
  de: 'Lass die KI mit deinen anderen Diensten arbeiten.',
})

/**
 * The tab for services offered ready to connect. When that tab has nothing to show,
 * `connectorsNoAppsTitle` and `connectorsNoApps` explain why.
 */
export const connectorsTabApps = message({
  en: 'Apps',
  'zh-CN': '应用',
  'zh-TW': 'App',
  ja: 'アプリ',
  fr: 'Apps',
  es: 'Apps',
  pt: 'Apps',
  de: 'Apps',
})

/**
 * The tab for servers the user added, whose texts below begin with `ownConnector`. French, Spanish
 * and Portuguese use a masculine plural because the word "connectors" is understood.
 */
export const connectorsTabOwn = message({
  en: 'Custom',
  'zh-CN': '自定义',
  'zh-TW': '自訂',
  ja: 'カスタム',
  fr: 'Personnalisés',
  es: 'Personalizados',
  pt: 'Personalizados',
  de: 'Eigene',
})

/**
 * A heading without a full stop, made to stand above `connectorsLoadFailedHint`. It speaks about
 * loading the list and not about any single connection.
 */
export const connectorsLoadFailed = message({
  en: 'The connectors did not load',
  'zh-CN': '无法加载连接器',
  'zh-TW': '無法載入連接器',
  ja: 'コネクタを読み込めませんでした',
  fr: 'Les connecteurs ne se sont pas chargés',
  es: 'No se pudieron cargar los conectores',
  pt: 'Os conectores não carregaram',
  de: 'Die Konnektoren wurden nicht geladen',
})

/**
 * Tells the user that only the loading failed and that existing connections remain, so that nobody
 * sets them up again. It fits a failed request for the list, not a connection that was really
 * lost.
 */
export const connectorsLoadFailedHint = message({
  en: 'Your connections are safe. Check the network.',
  'zh-CN': '已有的连接不受影响。请检查网络。',
  'zh-TW': '已有的連線不受影響。請檢查網路。',
  ja: '接続の設定はそのまま残っています。ネットワークを確認してください。',
  fr: 'Vos connexions sont conservées. Vérifiez le réseau.',
  es: 'Tus conexiones siguen intactas. Revisa la red.',
  pt: 'Suas conexões estão intactas. Verifique a rede.',
  de: 'Deine Verbindungen sind sicher. Prüfe das Netzwerk.',
})

/**
 * One of the states of a connector, next to `connectorNotConnected` and `connectorExpired`. It is
 * a participle, so it cannot serve as the label of the connect button.
 */
export const connectorConnected = message({
  en: 'Connected',
  'zh-CN': '已连接',
  'zh-TW': '已連線',
  ja: '接続済み',
  fr: 'Connecté',
  es: 'Conectado',
  pt: 'Conectado',
  de: 'Verbunden',
})

/**
 * Differs from "Not connected" in saying that access was given before and has run out. "Reconnect"
 * is the wording that goes with it.
 */
export const connectorExpired = message({
  en: 'Access expired',
  'zh-CN': '授权已过期',
  'zh-TW': '授權已過期',
  ja: 'アクセス期限切れ',
  fr: 'Accès expiré',
  es: 'Acceso caducado',
  pt: 'Acesso expirado',
  de: 'Zugriff abgelaufen',
})

/** The provider's page is open. */
export const connectorWaiting = message({
  en: 'Waiting for your permission…',
  'zh-CN': '正在等待你的许可…',
  'zh-TW': '正在等待你的許可…',
  ja: '許可を待っています…',
  fr: 'En attente de votre autorisation…',
  es: 'Esperando tu permiso…',
  pt: 'Aguardando sua permissão…',
  de: 'Wartet auf deine Erlaubnis…',
})

/**
 * The name is put in by a function because its place changes: English begins with it, Spanish ends
 * the first sentence with it. With the name "Calendar" the English text is: “Calendar” was not
 * connected. Try again.
 */
export const connectorConnectFailed = message<{ name: string }>({
  en: ({ name }) => `“${name}” was not connected. Try again.`,
  'zh-CN': ({ name }) => `「${name}」没有连接成功，请重试。`,
  'zh-TW': ({ name }) => `「${name}」沒有連線成功，請再試一次。`,
  ja: ({ name }) => `「${name}」に接続できませんでした。もう一度お試しください。`,
  // French puts the name in guillemets with a space on the inner side of each. Losing the spaces
  // would break French typography.
  fr: ({ name }) => `« ${name} » n’a pas été connecté. Réessayez.`,
  es: ({ name }) => `No se conectó “${name}”. Inténtalo de nuevo.`,
  pt: ({ name }) => `“${name}” não foi conectado. Tente de novo.`,
  // German opens with low marks and closes with high ones. The quotation marks set off a name that
  // may consist of several words or look like part of the sentence.
  de: ({ name }) => `„${name}“ wurde nicht verbunden. Versuche es erneut.`,
})

/** Names the switch of a connected app or server. */
export const connectorUse = message<{ name: string }>({
  // Describes what the switch allows when it is on. The wording stays the same in both positions,
  // so the switch itself has to show whether it is on.
  en: ({ name }) => `Let the AI use “${name}”`,
  'zh-CN': ({ name }) => `允许 AI 使用「${name}」`,
  'zh-TW': ({ name }) => `允許 AI 使用「${name}」`,
  ja: ({ name }) => `AIに「${name}」の使用を許可`,
  fr: ({ name }) => `Laisser l’IA utiliser « ${name} »`,
  es: ({ name }) => `Dejar que la IA use “${name}”`,
  pt: ({ name }) => `Deixar a IA usar “${name}”`,
  de: ({ name }) => `KI darf „${name}“ nutzen`,
})

/**
 * The kind of thing, in the singular and without its name. A screen that uses it as a heading has
 * to show the name elsewhere.
 */
export const connectorDetails = message({
  en: 'Connector',
  'zh-CN': '连接器',
  'zh-TW': '連接器',
  ja: 'コネクタ',
  fr: 'Connecteur',
  es: 'Conector',
  pt: 'Conector',
  de: 'Konnektor',
})

export const connectorTools = message({
  en: 'Tools',
  'zh-CN': '工具',
  'zh-TW': '工具',
  ja: 'ツール',
  fr: 'Outils',
  es: 'Herramientas',
  pt: 'Ferramentas',
  de: 'Werkzeuge',
})

/**
 * One of three summaries of the tool choice, with `connectorToolsNone` and `connectorToolsSome`.
 * It means that no tool is left out.
 */
export const connectorToolsAll = message({
  en: 'All tools',
  'zh-CN': '全部工具',
  'zh-TW': '全部工具',
  ja: 'すべてのツール',
  fr: 'Tous les outils',
  es: 'Todas las herramientas',
  pt: 'Todas as ferramentas',
  de: 'Alle Werkzeuge',
})

/**
 * Says that the AI gets no tool from this connector. Both Chinese texts say "use no tools", so
 * they describe the choice and not a server that has none to offer.
 */
export const connectorToolsNone = message({
  en: 'No tools',
  'zh-CN': '不使用工具',
  'zh-TW': '不使用工具',
  ja: 'ツールなし',
  fr: 'Aucun outil',
  es: 'Ninguna herramienta',
  pt: 'Nenhuma ferramenta',
  de: 'Keine Werkzeuge',
})

/**
 * Takes no number, so it covers the whole range between the other two summaries. With five tools
 * it fits one to four chosen; none and all five have their own texts.
 */
export const connectorToolsSome = message({
  en: 'Selected tools',
  'zh-CN': '部分工具',
  'zh-TW': '部分工具',
  ja: '選んだツール',
  fr: 'Outils choisis',
  es: 'Herramientas elegidas',
  pt: 'Ferramentas escolhidas',
  de: 'Ausgewählte Werkzeuge',
})

/**
 * Speaks of permission: the tools listed under it are those the AI may use, not those it has used.
 */
export const connectorToolAccess = message({
  en: 'Tools the AI may use',
  'zh-CN': 'AI 可以使用的工具',
  'zh-TW': 'AI 可以使用的工具',
  ja: 'AIが使えるツール',
  fr: 'Outils que l’IA peut utiliser',
  es: 'Herramientas que puede usar la IA',
  pt: 'Ferramentas que a IA pode usar',
  de: 'Werkzeuge, die die KI nutzen darf',
})

/**
 * The name stands without quotation marks here, as it reads like the name of a service. With
 * "Calendar" this gives "Connect Calendar" in English and "Calendar verbinden" in German, where
 * the verb comes last.
 */
export const credentialsTitle = message<{ name: string }>({
  en: ({ name }) => `Connect ${name}`,
  'zh-CN': ({ name }) => `连接 ${name}`,
  'zh-TW': ({ name }) => `連線到 ${name}`,
  ja: ({ name }) => `${name}に接続`,
  fr: ({ name }) => `Connecter ${name}`,
  es: ({ name }) => `Conectar ${name}`,
  pt: ({ name }) => `Conectar ${name}`,
  de: ({ name }) => `${name} verbinden`,
})

/**
 * The second sentence is a promise to the user: once entered, the details are not shown again. A
 * form that filled them in later would make this text untrue.
 */
export const credentialsHint = message<{ name: string }>({
  en: ({ name }) => `You can find these details in your ${name} account. They will not be shown here again.`,
  'zh-CN': ({ name }) => `这些信息可以在你的 ${name} 账号中找到，之后不会再显示。`,
  'zh-TW': ({ name }) => `這些資訊可以在你的 ${name} 帳號中找到，之後不會再顯示。`,
  ja: ({ name }) => `この情報は${name}のアカウントにあります。入力したあとは表示されません。`,
  fr: ({ name }) => `Ces informations se trouvent dans votre compte ${name}. Elles ne seront plus affichées ensuite.`,
  es: ({ name }) => `Estos datos están en tu cuenta de ${name}. Después no se vuelven a mostrar.`,
  // Portuguese "do" treats the name as masculine, and `credentialsRefused` does the same with "O".
  // Change both together if the article is dropped.
  pt: ({ name }) => `Esses dados estão na sua conta do ${name}. Depois eles não aparecem mais.`,
  // German says "Konto bei" before the name, so the name needs no ending. Most names could not
  // take a genitive without looking odd.
  de: ({ name }) => `Diese Angaben stehen in deinem Konto bei ${name}. Sie werden später nicht mehr angezeigt.`,
})

/**
 * Says that the service answered and turned the details down, so the user should correct them.
 * When no answer came, `connectorConnectFailed` fits better, since the details may be right.
 */
export const credentialsRefused = message<{ name: string }>({
  en: ({ name }) => `${name} did not accept these details. Check them and try again.`,
  'zh-CN': ({ name }) => `${name} 不接受这些信息。请检查后重试。`,
  'zh-TW': ({ name }) => `${name} 不接受這些資訊。請檢查後再試一次。`,
  // Japanese does not make the service the one who refuses; it says that the details were not
  // accepted there. The name therefore takes "で" and not a subject particle.
  ja: ({ name }) => `${name}でこの情報が受け付けられませんでした。確認して、もう一度お試しください。`,
  fr: ({ name }) => `${name} n’a pas accepté ces informations. Vérifiez-les et réessayez.`,
  es: ({ name }) => `${name} no aceptó estos datos. Revísalos e inténtalo de nuevo.`,
  pt: ({ name }) => `O ${name} não aceitou esses dados. Confira e tente de novo.`,
  de: ({ name }) => `${name} hat diese Angaben nicht angenommen. Prüfe sie und versuche es erneut.`,
})

export const ownConnectorAdd = message({
  en: 'Add connector',
  'zh-CN': '添加连接器',
  'zh-TW': '新增連接器',
  ja: 'コネクタを追加',
  fr: 'Ajouter un connecteur',
  es: 'Añadir conector',
  pt: 'Adicionar conector',
  de: 'Konnektor hinzufügen',
})

/**
 * Explains the word "connector" for people who have not added one yet. MCP is the name of a
 * protocol and stays the same in each language.
 */
export const ownConnectorAddHint = message({
  en: 'A connector is a server that offers its tools over MCP.',
  'zh-CN': '连接器是通过 MCP 提供工具的服务器。',
  'zh-TW': '連接器是透過 MCP 提供工具的伺服器。',
  ja: 'コネクタは、MCPでツールを提供するサーバーです。',
  fr: 'Un connecteur est un serveur qui propose ses outils par MCP.',
  es: 'Un conector es un servidor que ofrece sus herramientas por MCP.',
  pt: 'Um conector é um servidor que oferece suas ferramentas por MCP.',
  de: 'Ein Konnektor ist ein Server, der seine Werkzeuge über MCP anbietet.',
})

/**
 * Names the object as well, which suits the title of a form. The short action is
 * `ownConnectorEditAction`, re-exported above from the common words.
 */
export const ownConnectorEdit = message({
  en: 'Edit connector',
  'zh-CN': '编辑连接器',
  'zh-TW': '編輯連接器',
  ja: 'コネクタを編集',
  fr: 'Modifier le connecteur',
  es: 'Editar conector',
  pt: 'Editar conector',
  de: 'Konnektor bearbeiten',
})

/**
 * A heading for the list while it has no entries. It does not say that the list is empty;
 * `ownConnectorEmptyHint` explains what will appear there.
 */
export const ownConnectorEmpty = message({
  en: 'Your own connectors',
  'zh-CN': '你自己的连接器',
  'zh-TW': '你自己的連接器',
  ja: '自分で追加するコネクタ',
  fr: 'Vos propres connecteurs',
  es: 'Tus propios conectores',
  pt: 'Seus próprios conectores',
  de: 'Deine eigenen Konnektoren',
})

export const ownConnectorEmptyHint = message({
  en: 'Servers that you add appear here, with the tools they give the AI.',
  'zh-CN': '你添加的服务器会显示在这里，还有它们为 AI 提供的工具。',
  'zh-TW': '你新增的伺服器會顯示在這裡，還有它們為 AI 提供的工具。',
  ja: '追加したサーバーと、AIが使えるようになるツールがここに表示されます。',
  fr: 'Les serveurs que vous ajoutez apparaissent ici, avec les outils qu’ils donnent à l’IA.',
  es: 'Los servidores que añadas aparecen aquí, con las herramientas que dan a la IA.',
  pt: 'Os servidores que você adicionar aparecem aqui, com as ferramentas que dão à IA.',
  de: 'Hier erscheinen Server, die du hinzufügst, und ihre Werkzeuge für die KI.',
})

/**
 * Includes the name so that the action menus of several connectors can be told apart when only
 * their labels are read out.
 */
export const ownConnectorActions = message<{ name: string }>({
  en: ({ name }) => `Actions for “${name}”`,
  'zh-CN': ({ name }) => `「${name}」的操作`,
  'zh-TW': ({ name }) => `「${name}」的操作`,
  ja: ({ name }) => `「${name}」の操作`,
  fr: ({ name }) => `Actions pour « ${name} »`,
  es: ({ name }) => `Acciones de “${name}”`,
  pt: ({ name }) => `Ações de “${name}”`,
  de: ({ name }) => `Aktionen für „${name}“`,
})

export const ownConnectorRemove = message({
  en: 'Remove',
  'zh-CN': '移除',
  'zh-TW': '移除',
  ja: '削除',
  fr: 'Retirer',
  es: 'Quitar',
  pt: 'Remover',
  de: 'Entfernen',
})

/**
 * Asks with the same verb as `ownConnectorRemove`, so that question and button match. Spanish also
 * needs the opening question mark, and French has a space before the closing one.
 */
export const ownConnectorRemoveTitle = message<{ name: string }>({
  en: ({ name }) => `Remove “${name}”?`,
  'zh-CN': ({ name }) => `移除「${name}」？`,
  'zh-TW': ({ name }) => `移除「${name}」？`,
  ja: ({ name }) => `「${name}」を削除しますか？`,
  fr: ({ name }) => `Retirer « ${name} » ?`,
  es: ({ name }) => `¿Quitar “${name}”?`,
  pt: ({ name }) => `Remover “${name}”?`,
  de: ({ name }) => `„${name}“ entfernen?`,
})

/**
 * Names both results before the user agrees: the tools go, and so does the token. English and
 * German say "a stored access token", which also holds for a connector that has none.
 */
export const ownConnectorRemoveHint = message({
  en: 'The AI loses the tools of this server. A stored access token is deleted.',
  'zh-CN': 'AI 将无法再使用这个服务器的工具，保存的访问令牌也会删除。',
  'zh-TW': 'AI 將無法再使用這個伺服器的工具，儲存的存取權杖也會刪除。',
  ja: 'AIはこのサーバーのツールを使えなくなります。保存したアクセストークンも削除されます。',
  fr: 'L’IA perd les outils de ce serveur. Le jeton d’accès conservé est supprimé.',
  es: 'La IA pierde las herramientas de este servidor. Se elimina el token de acceso guardado.',
  pt: 'A IA perde as ferramentas deste servidor. O token de acesso salvo é excluído.',
  de: 'Die KI verliert die Werkzeuge dieses Servers. Ein gespeichertes Zugriffstoken wird gelöscht.',
})

/** The user left the authorisation of a connector that was just added. */
export const ownConnectorAddedOnly = message<{ name: string }>({
  // Adding and connecting are two steps, and here only the first one was done. The text reports
  // the success first, since a plain failure message could lead the user to add the same server
  // twice.
  en: ({ name }) => `“${name}” was added, but is not connected yet.`,
  'zh-CN': ({ name }) => `已添加「${name}」，但还没有连接。`,
  'zh-TW': ({ name }) => `已新增「${name}」，但還沒有連線。`,
  ja: ({ name }) => `「${name}」を追加しましたが、まだ接続していません。`,
  fr: ({ name }) => `« ${name} » a été ajouté, mais n’est pas encore connecté.`,
  es: ({ name }) => `Se añadió “${name}”, pero todavía no está conectado.`,
  pt: ({ name }) => `“${name}” foi adicionado, mas ainda não está conectado.`,
  de: ({ name }) => `„${name}“ wurde hinzugefügt, ist aber noch nicht verbunden.`,
})

/**
 * Goes with a list that is still shown although it could not be confirmed as current. It is milder
 * than `connectorsLoadFailed`, which says that loading failed, and "may" leaves open whether
 * anything changed.
 */
export const ownConnectorsStale = message({
  en: 'This list may be out of date.',
  'zh-CN': '这个列表可能不是最新的。',
  'zh-TW': '這個清單可能不是最新的。',
  ja: 'このリストは最新でない可能性があります。',
  fr: 'Cette liste n’est peut-être pas à jour.',
  es: 'Puede que esta lista no esté al día.',
  pt: 'Esta lista pode estar desatualizada.',
  de: 'Diese Liste ist vielleicht nicht aktuell.',
})

export const ownConnectorEndpoint = message({
  en: 'Server address',
  'zh-CN': '服务器地址',
  'zh-TW': '伺服器位址',
  ja: 'サーバーのアドレス',
  fr: 'Adresse du serveur',
  es: 'Dirección del servidor',
  pt: 'Endereço do servidor',
  de: 'Serveradresse',
})

/**
 * The sample address also follows the other rules below: it begins with https, has no # and ends
 * in /mcp. Keep that so if the sample changes, or the advice would lead to the next message.
 */
export const ownConnectorEndpointInvalid = message({
  en: 'Enter a full address, such as https://example.com/mcp.',
  'zh-CN': '请输入完整的地址，例如 https://example.com/mcp。',
  'zh-TW': '請輸入完整的位址，例如 https://example.com/mcp。',
  ja: 'https://example.com/mcpのように、アドレス全体を入力してください。',
  fr: 'Saisissez une adresse complète, par exemple https://example.com/mcp.',
  es: 'Escribe una dirección completa, como https://example.com/mcp.',
  pt: 'Digite um endereço completo, como https://example.com/mcp.',
  de: 'Gib eine vollständige Adresse ein, etwa https://example.com/mcp.',
})

/**
 * Has two parts: https is needed, except for servers on the same computer. The check that leads to
 * this text has to allow that exception, or the second sentence is wrong.
 */
export const ownConnectorEndpointScheme = message({
  en: 'Use an address that begins with https. Only servers on this computer work without encryption.',
  'zh-CN': '请使用以 https 开头的地址。只有这台电脑上的服务器可以不加密。',
  'zh-TW': '請使用以 https 開頭的位址。只有這台電腦上的伺服器可以不加密。',
  ja: 'httpsで始まるアドレスを使ってください。暗号化なしで使えるのは、このコンピュータ上のサーバーだけです。',
  fr: 'Utilisez une adresse qui commence par https. Seuls les serveurs de cet ordinateur fonctionnent sans chiffrement.',
  es: 'Usa una dirección que empiece por https. Solo los servidores de este equipo funcionan sin cifrado.',
  pt: 'Use um endereço que comece com https. Só servidores neste computador funcionam sem criptografia.',
  de: 'Verwende eine Adresse, die mit https beginnt. Nur Server auf diesem Computer funktionieren ohne Verschlüsselung.',
})

/**
 * An address ending in /mcp#tools should be entered as /mcp. The part from # on is a fragment,
 * which HTTP clients do not send to the server, so it could not select anything there.
 */
export const ownConnectorEndpointFragment = message({
  en: 'Leave out the part that begins with #.',
  'zh-CN': '请去掉从 # 开始的部分。',
  'zh-TW': '請去掉從 # 開始的部分。',
  ja: '#以降の部分を取り除いてください。',
  fr: 'Retirez la partie qui commence par #.',
  es: 'Quita la parte que empieza por #.',
  pt: 'Tire a parte que começa com #.',
  de: 'Lass den Teil ab # weg.',
})

/**
 * Advice and not a refusal. "Most" admits that a server may use another path, so this text should
 * not stop the user from saving.
 */
export const ownConnectorEndpointPath = message({
  en: 'Most server addresses end in /mcp.',
  'zh-CN': '大多数服务器地址以 /mcp 结尾。',
  'zh-TW': '大多數伺服器位址以 /mcp 結尾。',
  ja: 'サーバーのアドレスは、たいてい/mcpで終わります。',
  fr: 'La plupart des adresses de serveur finissent par /mcp.',
  es: 'La mayoría de las direcciones de servidor terminan en /mcp.',
  pt: 'A maioria dos endereços de servidor termina em /mcp.',
  de: 'Die meisten Serveradressen enden auf /mcp.',
})

export const accessTokenLabel = message({
  en: 'Access token',
  'zh-CN': '访问令牌',
  'zh-TW': '存取權杖',
  ja: 'アクセストークン',
  fr: 'Jeton d’accès',
  es: 'Token de acceso',
  pt: 'Token de acesso',
  de: 'Zugriffstoken',
})

/**
 * Lower case in the languages that have it, because it is an addition to a field label such as
 * `accessTokenLabel` and not a label of its own.
 */
export const fieldOptional = message({
  en: 'optional',
  'zh-CN': '可选',
  'zh-TW': '選填',
  ja: '任意',
  fr: 'facultatif',
  es: 'opcional',
  pt: 'opcional',
  de: 'optional',
})

/**
 * Tells that a token exists without showing any of it. `accessTokenNone` is the opposite state.
 */
export const accessTokenSaved = message({
  en: 'A token is stored',
  'zh-CN': '已保存令牌',
  'zh-TW': '已儲存權杖',
  ja: 'トークンを保存済み',
  fr: 'Un jeton est conservé',
  es: 'Hay un token guardado',
  pt: 'Há um token salvo',
  de: 'Ein Token ist gespeichert',
})

export const accessTokenNone = message({
  en: 'No token',
  'zh-CN': '没有令牌',
  'zh-TW': '沒有權杖',
  ja: 'トークンなし',
  fr: 'Aucun jeton',
  es: 'Sin token',
  pt: 'Sem token',
  de: 'Kein Token',
})

/**
 * In the future tense because the removal is still to come. The token is there until the change is
 * carried out.
 */
export const accessTokenWillBeRemoved = message({
  en: 'The token will be removed',
  'zh-CN': '将移除令牌',
  'zh-TW': '將移除權杖',
  ja: 'トークンは削除されます',
  fr: 'Le jeton sera retiré',
  es: 'Se quitará el token',
  pt: 'O token será removido',
  de: 'Das Token wird entfernt',
})

/**
 * For an edit that leaves the token alone. It tells the user that leaving the token as it is does
 * not delete it.
 */
export const accessTokenStays = message({
  en: 'The stored token stays in use.',
  'zh-CN': '继续使用已保存的令牌。',
  'zh-TW': '繼續使用已儲存的權杖。',
  ja: '保存済みのトークンをそのまま使います。',
  fr: 'Le jeton conservé reste utilisé.',
  es: 'Se sigue usando el token guardado.',
  pt: 'O token salvo continua em uso.',
  de: 'Das gespeicherte Token bleibt in Gebrauch.',
})

/**
 * A token is bound to the address it was stored for. When the address changes, the old token is
 * dropped and not passed on to a different server, so the user has to enter a new one if that
 * server needs it.
 */
export const accessTokenOtherServer = message({
  en: 'The stored token belongs to the old address and will be removed.',
  'zh-CN': '已保存的令牌属于原来的地址，将会移除。',
  'zh-TW': '已儲存的權杖屬於原本的位址，將會移除。',
  ja: '保存済みのトークンは以前のアドレス用のため、削除されます。',
  fr: 'Le jeton conservé appartient à l’ancienne adresse et sera retiré.',
  es: 'El token guardado es de la dirección anterior y se quitará.',
  pt: 'O token salvo é do endereço antigo e será removido.',
  de: 'Das gespeicherte Token gehört zur alten Adresse und wird entfernt.',
})

/**
 * Appears when token entry was opened but left empty, and offers two ways out. The word for Cancel
 * is written into each sentence, so it has to match the label of the button beside the field in
 * that language.
 */
export const accessTokenMissing = message({
  en: 'Enter the token, or choose Cancel next to it.',
  'zh-CN': '请输入令牌，或选择旁边的「取消」。',
  'zh-TW': '請輸入權杖，或選擇旁邊的「取消」。',
  ja: 'トークンを入力するか、横の「キャンセル」を選んでください。',
  fr: 'Saisissez le jeton ou choisissez Annuler à côté.',
  es: 'Escribe el token o elige Cancelar al lado.',
  pt: 'Digite o token ou escolha Cancelar ao lado.',
  de: 'Gib das Token ein oder wähle daneben „Abbrechen“.',
})

/**
 * For a connector without a token. Once one is stored, `accessTokenReplace` is the fitting label,
 * as it makes clear that the old token is given up.
 */
export const accessTokenAdd = message({
  en: 'Add token',
  'zh-CN': '添加令牌',
  'zh-TW': '新增權杖',
  ja: 'トークンを追加',
  fr: 'Ajouter un jeton',
  es: 'Añadir token',
  pt: 'Adicionar token',
  de: 'Token hinzufügen',
})

export const accessTokenReplace = message({
  en: 'Replace token',
  'zh-CN': '更换令牌',
  'zh-TW': '更換權杖',
  ja: 'トークンを変更',
  fr: 'Remplacer le jeton',
  es: 'Cambiar token',
  pt: 'Trocar token',
  de: 'Token ersetzen',
})

export const connectorIconChoose = message({
  en: 'Choose icon',
  'zh-CN': '选择图标',
  'zh-TW': '選擇圖示',
  ja: 'アイコンを選択',
  fr: 'Choisir une icône',
  es: 'Elegir icono',
  pt: 'Escolher ícone',
  de: 'Symbol auswählen',
})

/**
 * `size` is a finished string with its unit, not a number of bytes. With "1 MB" the English text
 * ends in "up to 1 MB". Formatting it for the user's language is up to the caller.
 */
export const connectorIconHint = message<{ size: string }>({
  en: ({ size }) => `PNG, JPEG, WebP or GIF, up to ${size}`,
  'zh-CN': ({ size }) => `PNG、JPEG、WebP 或 GIF，最大 ${size}`,
  'zh-TW': ({ size }) => `PNG、JPEG、WebP 或 GIF，最大 ${size}`,
  // Japanese puts the limit in brackets after the formats, with "まで" following the size: "1 MB"
  // becomes "（1 MBまで）".
  ja: ({ size }) => `PNG、JPEG、WebP、GIF（${size}まで）`,
  fr: ({ size }) => `PNG, JPEG, WebP ou GIF, ${size} au plus`,
  es: ({ size }) => `PNG, JPEG, WebP o GIF, hasta ${size}`,
  pt: ({ size }) => `PNG, JPEG, WebP ou GIF, até ${size}`,
  de: ({ size }) => `PNG, JPEG, WebP oder GIF, bis ${size}`,
})

/**
 * French, Spanish and Portuguese use the same verb for uploading as `commonNotUploaded`, for
 * example "Envoi" and "envoyé".
 */
export const connectorIconUploading = message({
  en: 'Uploading the icon…',
  'zh-CN': '正在上传图标…',
  'zh-TW': '正在上傳圖示…',
  ja: 'アイコンをアップロード中…',
  fr: 'Envoi de l’icône…',
  es: 'Cargando el icono…',
  pt: 'Enviando o ícone…',
  de: 'Symbol wird hochgeladen…',
})

export const connectorIconRemove = message({
  en: 'Remove icon',
  'zh-CN': '移除图标',
  'zh-TW': '移除圖示',
  ja: 'アイコンを外す',
  fr: 'Retirer l’icône',
  es: 'Quitar icono',
  pt: 'Remover ícone',
  de: 'Symbol entfernen',
})

/**
 * Needs the same limit as `connectorIconHint`, or the two texts contradict each other. With "1 MB"
 * it reads: The image is larger than 1 MB. Choose a smaller one.
 */
export const connectorIconTooLarge = message<{ size: string }>({
  en: ({ size }) => `The image is larger than ${size}. Choose a smaller one.`,
  'zh-CN': ({ size }) => `图片超过了 ${size}，请选择小一点的。`,
  'zh-TW': ({ size }) => `圖片超過了 ${size}，請選擇小一點的。`,
  ja: ({ size }) => `画像が${size}を超えています。小さい画像を選んでください。`,
  fr: ({ size }) => `L’image dépasse ${size}. Choisissez-en une plus petite.`,
  es: ({ size }) => `La imagen pasa de ${size}. Elige una más pequeña.`,
  pt: ({ size }) => `A imagem passa de ${size}. Escolha uma menor.`,
  de: ({ size }) => `Das Bild ist größer als ${size}. Wähle ein kleineres.`,
})

/**
 * Names the same four formats as `connectorIconHint`, so a change in the accepted formats has to
 * reach both texts. It does not suggest trying again, because the same file would be refused
 * again.
 */
export const connectorIconRefused = message({
  en: 'This file is not a PNG, JPEG, WebP or GIF image.',
  'zh-CN': '这个文件不是 PNG、JPEG、WebP 或 GIF 图片。',
  'zh-TW': '這個檔案不是 PNG、JPEG、WebP 或 GIF 圖片。',
  ja: 'このファイルはPNG、JPEG、WebP、GIFの画像ではありません。',
  fr: 'Ce fichier n’est pas une image PNG, JPEG, WebP ou GIF.',
  es: 'Este archivo no es una imagen PNG, JPEG, WebP o GIF.',
  pt: 'Este arquivo não é uma imagem PNG, JPEG, WebP ou GIF.',
  de: 'Diese Datei ist kein PNG-, JPEG-, WebP- oder GIF-Bild.',
})

/**
 * For an upload that failed for a reason other than size or format, where trying again with the
 * same file makes sense.
 */
export const connectorIconFailed = message({
  en: 'The icon was not uploaded. Try again.',
  'zh-CN': '图标没有上传成功，请重试。',
  'zh-TW': '圖示沒有上傳成功，請再試一次。',
  ja: 'アイコンをアップロードできませんでした。もう一度お試しください。',
  fr: 'L’icône n’a pas été envoyée. Réessayez.',
  es: 'No se cargó el icono. Inténtalo de nuevo.',
  pt: 'O ícone não foi enviado. Tente de novo.',
  de: 'Das Symbol wurde nicht hochgeladen. Versuche es erneut.',
})

/**
 * A normal result and not an error: the list was loaded and has no entries. If loading failed,
 * `connectorsLoadFailed` is the right text.
 */
export const connectorsNoAppsTitle = message({
  en: 'No apps to connect',
  'zh-CN': '没有可连接的应用',
  'zh-TW': '沒有可連線的 App',
  ja: '接続できるアプリはありません',
  fr: 'Aucune app à connecter',
  es: 'No hay apps que conectar',
  pt: 'Nenhum app para conectar',
  de: 'Keine Apps zum Verbinden',
})

/**
 * Gives the reason under `connectorsNoAppsTitle`: which apps exist depends on the service the user
 * is signed in to. "None" refers back to the apps in the title, and in Spanish and Portuguese its
 * gender follows that noun, so the two texts belong together.
 */
export const connectorsNoApps = message({
  en: 'The service you are signed in to offers none.',
  'zh-CN': '你登录的服务没有提供应用。',
  'zh-TW': '你登入的服務沒有提供 App。',
  ja: 'ログイン中のサービスでは提供されていません。',
  fr: 'Le service auquel vous êtes connecté n’en propose pas.',
  es: 'El servicio en el que has iniciado sesión no ofrece ninguna.',
  pt: 'O serviço em que você entrou não oferece nenhum.',
  de: 'Der Dienst, bei dem du angemeldet bist, bietet keine an.',
})
