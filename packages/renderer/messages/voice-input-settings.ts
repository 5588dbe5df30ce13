/*
 * Supplies the wording of the voice keyboard settings in eight languages: switching it on,
 * permissions, shortcuts and their rejection reasons, microphone, text polishing, vocabulary and
 * selection reading. Most entries are fixed strings; those that need a name, keys, a count or
 * words are functions taking one object, the same for each language. Values are inserted as given,
 * so the caller has to format and join them first. Several numbers are part of the text, such as
 * 10 seconds, three modifier keys and 7 days, and have to be kept equal to the behaviour they
 * describe.
 */
import { message } from './message'

export { commonAdd as vocabularyAdd, commonNotConnected as voiceSettingsNotConnected } from './common-words'

export const voiceSettingsOpen = message({
  en: 'Voice keyboard settings',
  'zh-CN': '语音键盘设置',
  'zh-TW': '語音鍵盤設定',
  ja: '音声キーボードの設定',
  fr: 'Réglages du clavier vocal',
  es: 'Ajustes del teclado de voz',
  pt: 'Ajustes do teclado de voz',
  de: 'Einstellungen der Sprachtastatur',
})

/**
 * Phrased as the benefit and not as the feature's name; voiceSettingsEnabledDetail adds the
 * condition under which it works.
 */
export const voiceSettingsEnabled = message({
  en: 'Speak instead of typing',
  'zh-CN': '用说话代替打字',
  'zh-TW': '用說話取代打字',
  ja: 'キーボードを打つ代わりに話す',
  fr: 'Parler au lieu de taper',
  es: 'Hablar en vez de escribir',
  pt: 'Falar em vez de digitar',
  de: 'Sprechen statt tippen',
})

/**
 * The application name is a parameter, so no translation contains it. Chinese and Japanese join it
 * to the next word without a space, and Portuguese puts the masculine article "o" before it, so a
 * new name should be read through in these languages.
 */
export const voiceSettingsEnabledDetail = message<{ appName: string }>({
  // The condition matters to the user: once the application quits, speaking into other apps stops
  // working too.
  en: ({ appName }) => `Works in every app while ${appName} is running.`,
  'zh-CN': ({ appName }) => `${appName}运行时，在任何应用中都能用。`,
  'zh-TW': ({ appName }) => `${appName}執行時，在任何 App 中都能使用。`,
  ja: ({ appName }) => `${appName}の起動中は、どのアプリでも使えます。`,
  fr: ({ appName }) => `Fonctionne dans toutes les apps tant que ${appName} est ouvert.`,
  es: ({ appName }) => `Funciona en cualquier app mientras ${appName} está abierto.`,
  pt: ({ appName }) => `Funciona em qualquer app enquanto o ${appName} está aberto.`,
  de: ({ appName }) => `Funktioniert in jeder App, solange ${appName} läuft.`,
})

/**
 * For a voice keyboard that was running and then failed. voiceSettingsNotStarted covers one that
 * never came up, and voiceSettingsOff one that is switched off. This is the one of the three that
 * reassures the user about the history.
 */
export const voiceSettingsStopped = message({
  en: 'The voice keyboard stopped working. Your history is kept.',
  'zh-CN': '语音键盘已停止工作，历史记录仍在。',
  'zh-TW': '語音鍵盤已停止運作，歷史記錄仍在。',
  ja: '音声キーボードが停止しました。履歴は残っています。',
  fr: 'Le clavier vocal s’est arrêté. Votre historique est conservé.',
  es: 'El teclado de voz dejó de funcionar. Tu historial se conserva.',
  pt: 'O teclado de voz parou de funcionar. Seu histórico foi mantido.',
  de: 'Die Sprachtastatur läuft nicht mehr. Dein Verlauf bleibt erhalten.',
})

/**
 * The counterpart of voiceSettingsPending, for when no permission is left to grant.
 */
export const voiceSettingsAllSet = message({
  en: 'All set',
  'zh-CN': '已就绪',
  'zh-TW': '已就緒',
  ja: '準備完了',
  fr: 'Tout est prêt',
  es: 'Todo listo',
  pt: 'Tudo pronto',
  de: 'Alles bereit',
})

/**
 * Both values are strings: the count comes already formatted and the names already joined into one
 * list. With nothing pending the sentence would end after the colon, so that case needs
 * voiceSettingsAllSet instead.
 */
export const voiceSettingsPending = message<{ count: string; names: string }>({
  // For example, count "2" and names "Microphone, Accessibility" give "Still to allow (2):
  // Microphone, Accessibility". Standing in parentheses, the count needs no singular or plural
  // form.
  en: ({ count, names }) => `Still to allow (${count}): ${names}`,
  'zh-CN': ({ count, names }) => `还需允许 ${count} 项：${names}`,
  'zh-TW': ({ count, names }) => `還需允許 ${count} 項：${names}`,
  // Japanese attaches the counter 件 to the number, and Chinese uses 项, so the count should be a
  // bare number without a unit.
  ja: ({ count, names }) => `未許可（${count}件）：${names}`,
  fr: ({ count, names }) => `À autoriser (${count}) : ${names}`,
  es: ({ count, names }) => `Falta permitir (${count}): ${names}`,
  pt: ({ count, names }) => `Falta permitir (${count}): ${names}`,
  de: ({ count, names }) => `Noch zu erlauben (${count}): ${names}`,
})

export const voiceSettingsAsking = message({
  en: 'Asking…',
  'zh-CN': '正在请求…',
  'zh-TW': '正在要求…',
  ja: 'リクエスト中…',
  fr: 'Demande…',
  es: 'Solicitando…',
  pt: 'Solicitando…',
  de: 'Wird angefragt…',
})

/**
 * The two minutes return in voiceSettingsReplayLength. If the practice grows longer, change both.
 */
export const voiceSettingsTryTitle = message({
  en: 'Try it in two minutes',
  'zh-CN': '两分钟上手',
  'zh-TW': '兩分鐘上手',
  ja: '2分で試す',
  fr: 'Essayez en deux minutes',
  es: 'Pruébalo en dos minutos',
  pt: 'Teste em dois minutos',
  de: 'In zwei Minuten ausprobiert',
})

/**
 * Walks through the gesture in the order it is done: hold, speak, let go. It also says where the
 * text goes, so the user need not open another app first.
 */
export const voiceSettingsTryDetail = message({
  en: 'Hold the key, say a sentence, let go. The text lands on a practice page.',
  'zh-CN': '按住按键，说一句话，再松开。文字会出现在练习页上。',
  'zh-TW': '按住按鍵，說一句話，再放開。文字會出現在練習頁上。',
  ja: 'キーを押したまま話し、離します。練習ページに文字が入ります。',
  fr: 'Maintenez la touche, dites une phrase, relâchez. Le texte arrive sur une page d’essai.',
  es: 'Mantén la tecla, di una frase y suelta. El texto aparece en una página de práctica.',
  pt: 'Segure a tecla, diga uma frase e solte. O texto aparece numa página de treino.',
  de: 'Taste halten, einen Satz sagen, loslassen. Der Text landet auf einer Übungsseite.',
})

export const voiceSettingsTry = message({
  en: 'Start practice',
  'zh-CN': '开始练习',
  'zh-TW': '開始練習',
  ja: '練習を始める',
  fr: 'Commencer l’essai',
  es: 'Empezar a practicar',
  pt: 'Começar o treino',
  de: 'Übung starten',
})

export const voiceSettingsShortcuts = message({
  en: 'Shortcuts',
  'zh-CN': '快捷键',
  'zh-TW': '快速鍵',
  ja: 'ショートカット',
  fr: 'Raccourcis',
  es: 'Atajos',
  pt: 'Atalhos',
  de: 'Tastenkürzel',
})

/**
 * Describes two ways to finish. Letting go after 4 seconds inserts the text; past 10 seconds the
 * recording goes on without holding, and a second press inserts it. The 10 is literal in each
 * language and has to equal the real threshold. voiceHudHandsFree is the line for the second
 * phase.
 */
export const voiceSettingsDictationDetail = message({
  en: 'Hold to speak, release to insert. After 10 seconds it goes on hands-free: press again to insert.',
  'zh-CN': '按住说话，松开输入。超过 10 秒后不用一直按住，再按一次即可输入。',
  'zh-TW': '按住說話，放開輸入。超過 10 秒後不必一直按住，再按一次即可輸入。',
  ja: '押したまま話し、離すと入力されます。10 秒を過ぎるとハンズフリーになり、もう一度押すと入力されます。',
  fr: 'Maintenez pour parler, relâchez pour insérer. Après 10 secondes, l’écoute continue mains libres : appuyez de nouveau pour insérer.',
  es: 'Mantén para hablar y suelta para insertar. Pasados 10 segundos, sigue en manos libres: pulsa de nuevo para insertar.',
  pt: 'Segure para falar, solte para inserir. Após 10 segundos, continua com as mãos livres: pressione de novo para inserir.',
  de: 'Zum Sprechen halten, zum Einfügen loslassen. Nach 10 Sekunden geht es freihändig weiter: Zum Einfügen noch einmal drücken.',
})

/**
 * Two uses of one shortcut: it rewrites when there is a selection and answers when the user asks a
 * question.
 */
export const voiceSettingsAssistantDetail = message({
  en: 'Rewrites the selection or answers a question.',
  'zh-CN': '改写所选文字或回答问题。',
  'zh-TW': '改寫所選文字或回答問題。',
  ja: '選択したテキストを書き直したり、質問に答えたりします。',
  fr: 'Réécrit la sélection ou répond à une question.',
  es: 'Reescribe la selección o responde una pregunta.',
  pt: 'Reescreve a seleção ou responde a uma pergunta.',
  de: 'Formuliert die Auswahl um oder beantwortet eine Frage.',
})

/**
 * Spells out which shortcut is meant, as does voiceSettingsChangeAssistant, so the two remain
 * distinguishable when read without their surroundings. voiceSettingsChangeTip is the short form
 * that leaves this out.
 */
export const voiceSettingsChangeDictation = message({
  en: 'Change dictation shortcut',
  'zh-CN': '更改听写快捷键',
  'zh-TW': '變更聽寫快速鍵',
  ja: 'ディクテーションのショートカットを変更',
  fr: 'Modifier le raccourci de dictée',
  es: 'Cambiar el atajo de dictado',
  pt: 'Alterar o atalho de ditado',
  de: 'Tastenkürzel fürs Diktat ändern',
})

/**
 * Chinese and Japanese quote the feature's name exactly as voiceHistoryAskAi writes it, so
 * renaming the feature means changing it here too. The four other European languages speak simply
 * of the AI shortcut.
 */
export const voiceSettingsChangeAssistant = message({
  en: 'Change Ask AI shortcut',
  'zh-CN': '更改「问 AI」快捷键',
  'zh-TW': '變更「問 AI」快速鍵',
  ja: '「AIに質問」のショートカットを変更',
  fr: 'Modifier le raccourci de l’IA',
  es: 'Cambiar el atajo de la IA',
  pt: 'Alterar o atalho da IA',
  de: 'Tastenkürzel für die KI ändern',
})

export const voiceSettingsChangeTip = message({
  en: 'Click to change',
  'zh-CN': '点按以更改',
  'zh-TW': '按一下即可變更',
  ja: 'クリックして変更',
  fr: 'Cliquer pour modifier',
  es: 'Haz clic para cambiar',
  pt: 'Clique para alterar',
  de: 'Zum Ändern klicken',
})

export const voiceSettingsPressKeys = message({
  en: 'Press the keys',
  'zh-CN': '请按下按键',
  'zh-TW': '請按下按鍵',
  ja: 'キーを押してください',
  fr: 'Appuyez sur les touches',
  es: 'Pulsa las teclas',
  pt: 'Pressione as teclas',
  de: 'Drücke die Tasten',
})

/**
 * Stands where a shortcut's keys would otherwise appear. The French "Aucun" is masculine to agree
 * with "raccourci".
 */
export const voiceSettingsUnset = message({
  en: 'Not set',
  'zh-CN': '未设置',
  'zh-TW': '未設定',
  ja: '未設定',
  fr: 'Aucun',
  es: 'Sin asignar',
  pt: 'Não definido',
  de: 'Nicht belegt',
})

/**
 * Goes back to the default keys, which the Chinese texts say outright. voiceSettingsClear instead
 * leaves the action without a shortcut.
 */
export const voiceSettingsReset = message({
  en: 'Reset shortcut',
  'zh-CN': '恢复默认快捷键',
  'zh-TW': '還原預設快速鍵',
  ja: 'ショートカットをリセット',
  fr: 'Rétablir le raccourci',
  es: 'Restablecer atajo',
  pt: 'Redefinir atalho',
  de: 'Tastenkürzel zurücksetzen',
})

export const voiceSettingsClear = message({
  en: 'Remove shortcut',
  'zh-CN': '移除快捷键',
  'zh-TW': '移除快速鍵',
  ja: 'ショートカットを外す',
  fr: 'Retirer le raccourci',
  es: 'Quitar atajo',
  pt: 'Remover atalho',
  de: 'Tastenkürzel entfernen',
})

/**
 * First of the messages that explain why pressed keys were not accepted. It lists the kinds of key
 * that do work, so a change to the permitted keys has to be carried into all eight lists.
 */
export const voiceSettingsUnsupportedKey = message({
  en: 'That key cannot be used. Use a letter, a digit, Space or a function key.',
  'zh-CN': '这个键不能用。请用字母、数字、空格或功能键。',
  'zh-TW': '無法使用這個鍵。請用字母、數字、空白鍵或功能鍵。',
  ja: 'このキーは使えません。文字、数字、スペース、ファンクションキーを使ってください。',
  fr: 'Cette touche est inutilisable. Prenez une lettre, un chiffre, Espace ou une touche de fonction.',
  es: 'Esa tecla no sirve. Usa una letra, un número, Espacio o una tecla de función.',
  pt: 'Essa tecla não serve. Use uma letra, um número, Espaço ou uma tecla de função.',
  de: 'Diese Taste geht nicht. Nimm einen Buchstaben, eine Ziffer, die Leertaste oder eine Funktionstaste.',
})

/**
 * For a key pressed without the modifier it needs. The usable modifiers come in as one joined
 * string, so the list can differ from system to system without new translations.
 */
export const voiceSettingsMissingModifier = message<{ keys: string }>({
  // Keys "⌃ ⌥ ⌘" gives "Hold a modifier key with it: ⌃ ⌥ ⌘." The full stop is added here, so the
  // argument should not end in one.
  en: ({ keys }) => `Hold a modifier key with it: ${keys}.`,
  'zh-CN': ({ keys }) => `请同时按住修饰键：${keys}。`,
  'zh-TW': ({ keys }) => `請同時按住變更鍵：${keys}。`,
  // Japanese places the keys in parentheses in mid-sentence, while the others end with them. The
  // list therefore has to read well in both positions.
  ja: ({ keys }) => `修飾キー（${keys}）と一緒に押してください。`,
  fr: ({ keys }) => `Ajoutez une touche de modification : ${keys}.`,
  es: ({ keys }) => `Añade una tecla modificadora: ${keys}.`,
  pt: ({ keys }) => `Segure junto uma tecla modificadora: ${keys}.`,
  de: ({ keys }) => `Halte dazu eine Sondertaste: ${keys}.`,
})

/**
 * States the special rule for one key: alone or with Space, and no other combination. The key's
 * label is passed in rather than written into the translations.
 */
export const voiceSettingsFnCombination = message<{ key: string }>({
  // With key "fn" the result is "fn works alone or with Space."
  en: ({ key }) => `${key} works alone or with Space.`,
  'zh-CN': ({ key }) => `${key} 只能单独使用或搭配空格。`,
  'zh-TW': ({ key }) => `${key} 只能單獨使用或搭配空白鍵。`,
  ja: ({ key }) => `${key}は単独か、スペースとの組み合わせで使えます。`,
  // "seule" is feminine because it agrees with the unspoken word "touche"; Spanish "sola" and
  // Portuguese "sozinha" follow the same pattern with "tecla".
  fr: ({ key }) => `${key} s’utilise seule ou avec Espace.`,
  es: ({ key }) => `${key} funciona sola o con Espacio.`,
  pt: ({ key }) => `${key} funciona sozinha ou com Espaço.`,
  de: ({ key }) => `${key} geht allein oder mit der Leertaste.`,
})

/**
 * Limits the ordinary keys to one; voiceSettingsTooManyKeys limits the modifiers. Ctrl+A+B breaks
 * this rule, while Ctrl+Shift+A keeps it.
 */
export const voiceSettingsSeveralKeys = message({
  en: 'Use only one key besides the modifier keys.',
  'zh-CN': '除修饰键外只能用一个键。',
  'zh-TW': '除變更鍵外只能用一個鍵。',
  ja: '修飾キー以外のキーは1つだけにしてください。',
  fr: 'N’utilisez qu’une touche en plus des touches de modification.',
  es: 'Usa solo una tecla además de las modificadoras.',
  pt: 'Use só uma tecla além das modificadoras.',
  de: 'Nimm neben den Sondertasten nur eine Taste.',
})

/**
 * Three modifiers are allowed and a fourth is too many. The number is spelled out in each
 * language, so raising the limit means editing eight strings.
 */
export const voiceSettingsTooManyKeys = message({
  en: 'Use up to three modifier keys.',
  'zh-CN': '最多使用三个修饰键。',
  'zh-TW': '最多使用三個變更鍵。',
  ja: '修飾キーは3つまでです。',
  fr: 'Utilisez au plus trois touches de modification.',
  es: 'Usa hasta tres teclas modificadoras.',
  pt: 'Use até três teclas modificadoras.',
  de: 'Nimm höchstens drei Sondertasten.',
})

/**
 * The opposite of voiceSettingsMissingModifier: here a modifier was pressed by itself, and a
 * further key has to join it.
 */
export const voiceSettingsSingleModifier = message({
  en: 'Add a second key to this one.',
  'zh-CN': '请再加一个键。',
  'zh-TW': '請再加一個鍵。',
  ja: 'もう1つキーを加えてください。',
  fr: 'Ajoutez une deuxième touche.',
  es: 'Añade una segunda tecla.',
  pt: 'Adicione uma segunda tecla.',
  de: 'Nimm eine zweite Taste dazu.',
})

/**
 * The conflict is with other applications, so the only way out is a different combination.
 * voiceSettingsTaken covers a clash between the two shortcuts of the voice keyboard itself.
 */
export const voiceSettingsReserved = message({
  en: 'Other apps need these keys. Press different ones.',
  'zh-CN': '其他应用要用这些键，请换一组。',
  'zh-TW': '其他 App 需要這些鍵，請換一組。',
  ja: 'このキーはほかのアプリで使われます。別のキーを押してください。',
  fr: 'D’autres apps ont besoin de ces touches. Choisissez-en d’autres.',
  es: 'Otras apps necesitan estas teclas. Pulsa otras.',
  pt: 'Outros apps precisam dessas teclas. Pressione outras.',
  de: 'Andere Apps brauchen diese Tasten. Drücke andere.',
})

/**
 * "The other shortcut" is unambiguous because there are two, dictation and Ask AI. A third one
 * would make this wording unclear.
 */
export const voiceSettingsTaken = message({
  en: 'The other shortcut uses these keys. Choose different ones.',
  'zh-CN': '另一个快捷键已用了这些键，请换一组。',
  'zh-TW': '另一個快速鍵已使用這些鍵，請換一組。',
  ja: 'もう一方のショートカットで使われています。別のキーを選んでください。',
  fr: 'L’autre raccourci utilise ces touches. Choisissez-en d’autres.',
  es: 'El otro atajo ya usa estas teclas. Elige otras.',
  pt: 'O outro atalho já usa essas teclas. Escolha outras.',
  de: 'Das andere Tastenkürzel verwendet diese Tasten. Wähle andere.',
})

/**
 * Accessibility is the name of a macOS permission, so each translation should use the term the
 * system shows in that language, such as "Bedienungshilfen" in German. Otherwise the user cannot
 * find the switch.
 */
export const voiceSettingsNeedsAccessibility = message({
  en: 'To detect the shortcuts, the voice keyboard needs Accessibility.',
  'zh-CN': '语音键盘需要辅助功能权限才能识别快捷键。',
  'zh-TW': '語音鍵盤需要輔助使用權限才能辨識快速鍵。',
  ja: 'ショートカットの検出にはアクセシビリティの許可が必要です。',
  fr: 'Pour détecter les raccourcis, le clavier vocal a besoin de l’Accessibilité.',
  es: 'Para detectar los atajos, el teclado de voz necesita Accesibilidad.',
  pt: 'Para detectar os atalhos, o teclado de voz precisa de Acessibilidade.',
  de: 'Um die Tastenkürzel zu erkennen, braucht die Sprachtastatur Zugriff auf die Bedienungshilfen.',
})

export const voiceSettingsSetUp = message({
  en: 'Set up',
  'zh-CN': '去设置',
  'zh-TW': '前往設定',
  ja: '設定する',
  fr: 'Configurer',
  es: 'Configurar',
  pt: 'Configurar',
  de: 'Einrichten',
})

/**
 * Describes a state without giving a cause. When the missing permission is the known reason,
 * voiceSettingsNeedsAccessibility tells the user more.
 */
export const voiceSettingsListenerUnready = message({
  en: 'The shortcuts do not work yet.',
  'zh-CN': '目前还识别不到快捷键。',
  'zh-TW': '目前還無法辨識快速鍵。',
  ja: 'ショートカットをまだ検出できません。',
  fr: 'Les raccourcis ne fonctionnent pas encore.',
  es: 'Aún no se detectan los atajos.',
  pt: 'Os atalhos ainda não são detectados.',
  de: 'Die Tastenkürzel funktionieren noch nicht.',
})

/**
 * The ellipsis marks this as work in progress that needs nothing from the user, unlike
 * voiceSettingsListenerUnready.
 */
export const voiceSettingsListenerRecovering = message({
  en: 'Connecting to the keyboard…',
  'zh-CN': '正在连接键盘…',
  'zh-TW': '正在連接鍵盤…',
  ja: 'キーボードに接続中…',
  fr: 'Connexion au clavier…',
  es: 'Conectando con el teclado…',
  pt: 'Conectando ao teclado…',
  de: 'Verbindung zur Tastatur wird hergestellt…',
})

/**
 * For a second running copy of the same application that holds the shortcuts. The place tells the
 * user which copy to quit, which the name alone could not do because both share it.
 */
export const voiceSettingsKeysTaken = message<{ appName: string; place: string }>({
  // With appName "Demo" and place "Downloads" this starts "Another Demo uses the shortcuts:
  // Downloads."
  en: ({ appName, place }) => `Another ${appName} uses the shortcuts: ${place}. To use them here, quit it.`,
  'zh-CN': ({ appName, place }) => `另一个${appName}正在使用快捷键：${place}。退出它后即可在这里使用。`,
  'zh-TW': ({ appName, place }) => `另一個${appName}正在使用快速鍵：${place}。結束它後即可在這裡使用。`,
  // Japanese sets the place in parentheses directly after the name, where the other languages put
  // it after a colon. It should therefore be a short phrase and not a sentence.
  ja: ({ appName, place }) =>
    `別の${appName}（${place}）がショートカットを使用しています。終了すると、ここで使えるようになります。`,
  // The word for "another" carries a gender: masculine in French, Spanish and Portuguese, neuter
  // in the German "Ein anderes". A name of another gender would need new wording.
  fr: ({ appName, place }) =>
    `Un autre ${appName} utilise les raccourcis : ${place}. Quittez-le pour les utiliser ici.`,
  es: ({ appName, place }) => `Otro ${appName} usa los atajos: ${place}. Para usarlos aquí, ciérralo.`,
  pt: ({ appName, place }) => `Outro ${appName} usa os atalhos: ${place}. Para usá-los aqui, encerre-o.`,
  de: ({ appName, place }) =>
    `Ein anderes ${appName} verwendet die Tastenkürzel: ${place}. Beende es, um sie hier zu verwenden.`,
})

/**
 * A plain statement of the switched-off state with no hint of an error; voiceSettingsTurnOn is the
 * action that goes with it.
 */
export const voiceSettingsOff = message({
  en: 'The voice keyboard is off.',
  'zh-CN': '语音键盘已关闭。',
  'zh-TW': '語音鍵盤已關閉。',
  ja: '音声キーボードはオフです。',
  fr: 'Le clavier vocal est désactivé.',
  es: 'El teclado de voz está desactivado.',
  pt: 'O teclado de voz está desativado.',
  de: 'Die Sprachtastatur ist aus.',
})

export const voiceSettingsTurnOn = message({
  en: 'Turn on',
  'zh-CN': '开启',
  'zh-TW': '開啟',
  ja: 'オンにする',
  fr: 'Activer',
  es: 'Activar',
  pt: 'Ativar',
  de: 'Einschalten',
})

/**
 * Final for this system, so unlike voiceSettingsNotStarted it does not invite another try.
 */
export const voiceSettingsUnsupportedPlatform = message({
  en: 'The voice keyboard does not work on this system.',
  'zh-CN': '语音键盘不支持这个系统。',
  'zh-TW': '語音鍵盤不支援這個系統。',
  ja: 'このシステムでは音声キーボードを使えません。',
  fr: 'Le clavier vocal ne fonctionne pas sur ce système.',
  es: 'El teclado de voz no funciona en este sistema.',
  pt: 'O teclado de voz não funciona neste sistema.',
  de: 'Die Sprachtastatur funktioniert auf diesem System nicht.',
})

/**
 * Two windows cannot record a shortcut at once. The text sends the user to the window that is
 * already waiting, since trying again here would not help until that one is done.
 */
export const voiceSettingsCaptureBusy = message({
  en: 'Another window is waiting for keys. Finish there first.',
  'zh-CN': '另一个窗口正在等待按键，请先在那里完成。',
  'zh-TW': '另一個視窗正在等待按鍵，請先在那裡完成。',
  ja: '別のウインドウがキー入力を待っています。先にそちらを終えてください。',
  fr: 'Une autre fenêtre attend des touches. Terminez d’abord là-bas.',
  es: 'Otra ventana espera teclas. Termina allí primero.',
  pt: 'Outra janela está esperando teclas. Conclua lá primeiro.',
  de: 'Ein anderes Fenster wartet auf Tasten. Schließe das zuerst ab.',
})

/**
 * Makes clear that the former shortcut still applies, and gives no reason. The more specific
 * messages above are for keys that were turned down for a known cause.
 */
export const voiceSettingsCaptureFailed = message({
  en: 'The shortcut was not changed. Try again.',
  'zh-CN': '没能更改快捷键，请重试。',
  'zh-TW': '無法變更快速鍵，請再試一次。',
  ja: 'ショートカットを変更できませんでした。もう一度お試しください。',
  fr: 'Le raccourci n’a pas été modifié. Réessayez.',
  es: 'No se cambió el atajo. Inténtalo de nuevo.',
  pt: 'O atalho não foi alterado. Tente de novo.',
  de: 'Das Tastenkürzel wurde nicht geändert. Versuche es erneut.',
})

/**
 * The quoted words name an option in the macOS keyboard settings. They have to follow the label
 * the system uses in each language, and each entry keeps its own style of quotation marks.
 */
export const voiceSettingsFnShared = message({
  en: 'macOS uses fn too. In the keyboard settings, set the fn key to “Do Nothing”.',
  'zh-CN': 'macOS 也会用到 fn。请在键盘设置中把 fn 键设为「不执行任何操作」。',
  'zh-TW': 'macOS 也會使用 fn。請在鍵盤設定中將 fn 鍵設為「不執行任何操作」。',
  ja: 'macOSもfnを使います。キーボード設定でfnキーを「何もしない」にしてください。',
  fr: 'macOS utilise aussi fn. Dans les réglages du clavier, réglez fn sur « Ne rien faire ».',
  es: 'macOS también usa fn. En los ajustes del teclado, pon fn en “No hacer nada”.',
  pt: 'O macOS também usa fn. Nos ajustes do teclado, defina fn como “Não Fazer Nada”.',
  de: 'Auch macOS nutzt fn. Stelle die Taste in den Tastatureinstellungen auf „Keine Aktion“.',
})

/**
 * Opens the place where the advice in voiceSettingsFnShared can be carried out, so both should
 * call these settings by the same name.
 */
export const voiceSettingsOpenKeyboard = message({
  en: 'Open keyboard settings',
  'zh-CN': '打开键盘设置',
  'zh-TW': '開啟鍵盤設定',
  ja: 'キーボード設定を開く',
  fr: 'Ouvrir les réglages du clavier',
  es: 'Abrir ajustes del teclado',
  pt: 'Abrir ajustes do teclado',
  de: 'Tastatureinstellungen öffnen',
})

export const voiceSettingsReplay = message({
  en: 'Replay the guide',
  'zh-CN': '重看引导',
  'zh-TW': '重看導覽',
  ja: 'ガイドをもう一度見る',
  fr: 'Revoir le guide',
  es: 'Repetir la guía',
  pt: 'Rever o guia',
  de: 'Einführung wiederholen',
})

/**
 * Short form of the two minutes promised in voiceSettingsTryTitle. The unit is part of the text,
 * and German abbreviates it with a full stop.
 */
export const voiceSettingsReplayLength = message({
  en: '2 min',
  'zh-CN': '2 分钟',
  'zh-TW': '2 分鐘',
  ja: '2分',
  fr: '2 min',
  es: '2 min',
  pt: '2 min',
  de: '2 Min.',
})

export const voiceSettingsSoundAndText = message({
  en: 'Sound and text',
  'zh-CN': '声音与文字',
  'zh-TW': '聲音與文字',
  ja: '音声とテキスト',
  fr: 'Son et texte',
  es: 'Sonido y texto',
  pt: 'Som e texto',
  de: 'Ton und Text',
})

/**
 * Means whichever microphone the system currently uses, not a particular device, so no device name
 * appears in it.
 */
export const voiceSettingsDefaultMicrophone = message({
  en: 'Default microphone',
  'zh-CN': '默认麦克风',
  'zh-TW': '預設麥克風',
  ja: 'デフォルトのマイク',
  fr: 'Micro par défaut',
  es: 'Micrófono predeterminado',
  pt: 'Microfone padrão',
  de: 'Standardmikrofon',
})

export const voiceSettingsInputLevel = message({
  en: 'Input level',
  'zh-CN': '输入音量',
  'zh-TW': '輸入音量',
  ja: '入力レベル',
  fr: 'Niveau d’entrée',
  es: 'Nivel de entrada',
  pt: 'Nível de entrada',
  de: 'Eingangspegel',
})

/**
 * Names the two things a user can check, permission and connection, because the failure itself
 * does not show which one is to blame.
 */
export const voiceSettingsMicrophoneClosed = message({
  en: 'The microphone could not be opened. Check its permission and its connection.',
  'zh-CN': '没能打开麦克风，请检查权限和连接。',
  'zh-TW': '無法開啟麥克風，請檢查權限和連線。',
  ja: 'マイクを開けませんでした。許可と接続を確認してください。',
  fr: 'Le micro n’a pas pu être ouvert. Vérifiez son autorisation et son branchement.',
  es: 'No se pudo abrir el micrófono. Revisa el permiso y la conexión.',
  pt: 'Não foi possível abrir o microfone. Confira a permissão e a conexão.',
  de: 'Das Mikrofon ließ sich nicht öffnen. Prüfe Berechtigung und Verbindung.',
})

/**
 * Opens with the requirement, since without a language model the option can do nothing. The
 * promise to keep the wording marks the limit: fillers and repetitions go, the rest stays.
 */
export const voiceSettingsPolishDetail = message({
  en: 'Needs a language model. Removes filler words and repetitions, keeps your wording.',
  'zh-CN': '需要语言模型。去掉口误和重复，保留你的措辞。',
  'zh-TW': '需要語言模型。去除口誤和重複，保留你的用詞。',
  ja: '言語モデルが必要です。言い間違いや繰り返しを除き、言い回しは残します。',
  fr: 'Nécessite un modèle de langage. Retire les hésitations et les répétitions, garde vos mots.',
  es: 'Necesita un modelo de lenguaje. Quita titubeos y repeticiones y conserva tus palabras.',
  pt: 'Precisa de um modelo de linguagem. Tira hesitações e repetições e mantém suas palavras.',
  de: 'Braucht ein Sprachmodell. Entfernt Füllwörter und Wiederholungen, dein Wortlaut bleibt.',
})

/**
 * Lives among the settings messages despite its voiceHistory prefix, so it has to be imported from
 * here. The 7 days must match voiceHistoryEmptyDescription in the history messages.
 */
export const voiceHistoryKeptFor = message({
  en: 'Kept for 7 days',
  'zh-CN': '保留 7 天',
  'zh-TW': '保留 7 天',
  ja: '7日間保存',
  fr: 'Conservé 7 jours',
  es: 'Se conserva 7 días',
  pt: 'Mantido por 7 dias',
  de: 'Bleibt 7 Tage',
})

export const vocabularyLanguage = message({
  en: 'Spoken language',
  'zh-CN': '口述语言',
  'zh-TW': '口述語言',
  ja: '話す言語',
  fr: 'Langue parlée',
  es: 'Idioma hablado',
  pt: 'Idioma falado',
  de: 'Gesprochene Sprache',
})

/**
 * Makes clear that the setting concerns the language spoken while dictating, not the language of
 * the interface.
 */
export const vocabularyLanguageDetail = message({
  en: 'The language you dictate in.',
  'zh-CN': '听写时使用的语言。',
  'zh-TW': '聽寫時使用的語言。',
  ja: 'ディクテーションで使う言語です。',
  fr: 'La langue dans laquelle vous dictez.',
  es: 'El idioma en el que dictas.',
  pt: 'O idioma em que você dita.',
  de: 'Die Sprache, in der du diktierst.',
})

export const vocabularyAutomatic = message({
  en: 'Detect automatically',
  'zh-CN': '自动识别',
  'zh-TW': '自動偵測',
  ja: '自動で判別',
  fr: 'Détecter automatiquement',
  es: 'Detectar automáticamente',
  pt: 'Detectar automaticamente',
  de: 'Automatisch erkennen',
})

/**
 * An option in the sense of a choice, as 选项 and "Opción" show, and not the Option key of a Mac
 * keyboard.
 */
export const vocabularyOption = message({
  en: 'Option',
  'zh-CN': '选项',
  'zh-TW': '選項',
  ja: 'オプション',
  fr: 'Option',
  es: 'Opción',
  pt: 'Opção',
  de: 'Option',
})

export const vocabularyWords = message({
  en: 'Your words',
  'zh-CN': '我的词语',
  'zh-TW': '我的詞彙',
  ja: '登録した単語',
  fr: 'Vos mots',
  es: 'Tus palabras',
  pt: 'Suas palavras',
  de: 'Deine Wörter',
})

/**
 * Takes real numbers, unlike voiceSettingsPending, and inserts them without digit grouping, so
 * 1000 appears as "1000". The used amount comes first in the text although max comes first in the
 * type; passing them by name keeps the two from being swapped.
 */
export const vocabularyCount = message<{ max: number; used: number }>({
  // With max 200 and used 12 this shows "12 of 200"; Chinese and Japanese show "12 / 200".
  en: ({ max, used }) => `${used} of ${max}`,
  'zh-CN': ({ max, used }) => `${used} / ${max}`,
  'zh-TW': ({ max, used }) => `${used} / ${max}`,
  ja: ({ max, used }) => `${used} / ${max}`,
  fr: ({ max, used }) => `${used} sur ${max}`,
  es: ({ max, used }) => `${used} de ${max}`,
  pt: ({ max, used }) => `${used} de ${max}`,
  de: ({ max, used }) => `${used} von ${max}`,
})

export const vocabularyNewWords = message({
  en: 'New words',
  'zh-CN': '新词语',
  'zh-TW': '新詞彙',
  ja: '新しい単語',
  fr: 'Nouveaux mots',
  es: 'Palabras nuevas',
  pt: 'Novas palavras',
  de: 'Neue Wörter',
})

/**
 * Tells the user how to enter several words at once. Japanese asks for 読点, the mark 、, where the
 * others ask for commas, so splitting the input has to accept both kinds.
 */
export const vocabularyPlaceholder = message({
  en: 'Names and terms, separated by commas',
  'zh-CN': '人名和术语，用逗号分隔',
  'zh-TW': '人名和術語，用逗號分隔',
  ja: '名前や用語を読点で区切って入力',
  fr: 'Noms et termes, séparés par des virgules',
  es: 'Nombres y términos, separados por comas',
  pt: 'Nomes e termos, separados por vírgulas',
  de: 'Namen und Begriffe, durch Kommas getrennt',
})

/**
 * Names the word, so that otherwise identical remove buttons can be told apart. Each language
 * brings its own quotation marks, and the word should be passed without any.
 */
export const vocabularyRemove = message<{ word: string }>({
  // For the word "Kyoto" the result is Remove “Kyoto”.
  en: ({ word }) => `Remove “${word}”`,
  'zh-CN': ({ word }) => `移除「${word}」`,
  'zh-TW': ({ word }) => `移除「${word}」`,
  ja: ({ word }) => `「${word}」を削除`,
  fr: ({ word }) => `Retirer « ${word} »`,
  es: ({ word }) => `Quitar “${word}”`,
  pt: ({ word }) => `Remover “${word}”`,
  de: ({ word }) => `„${word}“ entfernen`,
})

/**
 * Sets out the same dependence on a language model as voiceSettingsPolishDetail. The words correct
 * the spelling in the written text, and they remain stored but idle while there is no model.
 */
export const vocabularyWordsDetail = message({
  en: 'With a language model, dictation spells these words as they are here. Without one, they have no effect.',
  'zh-CN': '有语言模型时，听写会按这里的写法写出这些词；没有时，它们不起作用。',
  'zh-TW': '有語言模型時，聽寫會照這裡的寫法寫出這些詞；沒有時，它們不起作用。',
  ja: '言語モデルがあれば、ディクテーションはここにある表記で書きます。なければ効果はありません。',
  fr: 'Avec un modèle de langage, la dictée écrit ces mots comme ici. Sans lui, ils restent sans effet.',
  es: 'Con un modelo de lenguaje, el dictado escribe estas palabras como aquí. Sin él, no tienen efecto.',
  pt: 'Com um modelo de linguagem, o ditado escreve estas palavras como aqui. Sem ele, elas não têm efeito.',
  de: 'Mit einem Sprachmodell schreibt das Diktat diese Wörter so wie hier. Ohne haben sie keine Wirkung.',
})

/**
 * One of three reasons for not adding a word, next to vocabularyDuplicate and vocabularyFull. Each
 * takes the affected words as one string that is already joined, so a single message can report
 * several words.
 */
export const vocabularyTooLong = message<{ words: string }>({
  en: ({ words }) => `Too long: ${words}`,
  'zh-CN': ({ words }) => `太长：${words}`,
  'zh-TW': ({ words }) => `太長：${words}`,
  ja: ({ words }) => `長すぎます：${words}`,
  fr: ({ words }) => `Trop long : ${words}`,
  es: ({ words }) => `Demasiado largo: ${words}`,
  pt: ({ words }) => `Longo demais: ${words}`,
  de: ({ words }) => `Zu lang: ${words}`,
})

/**
 * Not an error that needs correcting: the words listed are already there. Naming them lets the
 * user see which part of a longer input was left out.
 */
export const vocabularyDuplicate = message<{ words: string }>({
  // With words "Kyoto, Osaka" this gives "Already in your vocabulary: Kyoto, Osaka". An empty
  // string would leave the sentence hanging after the colon.
  en: ({ words }) => `Already in your vocabulary: ${words}`,
  'zh-CN': ({ words }) => `词库中已有：${words}`,
  'zh-TW': ({ words }) => `詞庫中已有：${words}`,
  ja: ({ words }) => `登録済み：${words}`,
  fr: ({ words }) => `Déjà dans votre vocabulaire : ${words}`,
  es: ({ words }) => `Ya está en tu vocabulario: ${words}`,
  pt: ({ words }) => `Já está no seu vocabulário: ${words}`,
  de: ({ words }) => `Schon im Wortschatz: ${words}`,
})

/**
 * Lists the words that no longer fit, so the user can free a place and enter just those again.
 * vocabularyCount shows how close the limit is.
 */
export const vocabularyFull = message<{ words: string }>({
  en: ({ words }) => `No room left for: ${words}`,
  'zh-CN': ({ words }) => `词库已满，无法添加：${words}`,
  'zh-TW': ({ words }) => `詞庫已滿，無法新增：${words}`,
  ja: ({ words }) => `空きがありません：${words}`,
  fr: ({ words }) => `Plus de place pour : ${words}`,
  es: ({ words }) => `No queda espacio para: ${words}`,
  pt: ({ words }) => `Sem espaço para: ${words}`,
  de: ({ words }) => `Kein Platz mehr für: ${words}`,
})

export const voiceSettingsNotStarted = message({
  en: 'The voice keyboard did not start. Try again.',
  'zh-CN': '语音键盘没能启动，请重试。',
  'zh-TW': '語音鍵盤無法啟動，請再試一次。',
  ja: '音声キーボードを起動できませんでした。もう一度お試しください。',
  fr: 'Le clavier vocal n’a pas démarré. Réessayez.',
  es: 'El teclado de voz no se inició. Inténtalo de nuevo.',
  pt: 'O teclado de voz não iniciou. Tente de novo.',
  de: 'Die Sprachtastatur ist nicht gestartet. Versuche es erneut.',
})

/**
 * Names the method as well as the purpose, because copying touches the clipboard;
 * voiceSettingsCopySelectionDetail explains what that means for the user.
 */
export const voiceSettingsCopySelection = message({
  en: 'Read selections by copying',
  'zh-CN': '用复制读取所选文字',
  'zh-TW': '用複製讀取所選文字',
  ja: 'コピーして選択範囲を読み取る',
  fr: 'Lire la sélection en la copiant',
  es: 'Leer la selección copiándola',
  pt: 'Ler a seleção copiando',
  de: 'Auswahl durch Kopieren lesen',
})

/**
 * Carries three facts the user needs for the choice: which apps it concerns, that the clipboard
 * gets its content back, and what happens when the option is off. In that last case the selection
 * goes unnoticed and spoken text overwrites it. Keep all three when shortening.
 */
export const voiceSettingsCopySelectionDetail = message({
  en: 'For apps that do not show their selection. Your clipboard is restored. When off, speaking there replaces selected text.',
  'zh-CN': '用于不提供所选文字的应用，剪贴板会恢复原样。关闭后，在这些应用里说话会替换所选文字。',
  'zh-TW': '用於不提供所選文字的 App，剪貼簿會復原。關閉後，在這些 App 裡說話會取代所選文字。',
  ja: '選択範囲を公開しないアプリで使います。クリップボードは元に戻ります。オフにすると、そこで話した内容が選択中のテキストを置き換えます。',
  fr: 'Pour les apps qui ne communiquent pas leur sélection. Votre presse-papiers est rétabli. Sans cette option, vos paroles y remplacent le texte sélectionné.',
  es: 'Para apps que no muestran su selección. El portapapeles se restaura. Si lo desactivas, lo que digas allí sustituye el texto seleccionado.',
  pt: 'Para apps que não mostram a seleção. A área de transferência é restaurada. Se desativar, o que você disser ali substitui o texto selecionado.',
  de: 'Für Apps, die ihre Auswahl nicht mitteilen. Die Zwischenablage wird wiederhergestellt. Ohne diese Option ersetzt das Gesprochene dort den markierten Text.',
})
