/*
 * Holds the wording of the settings screens: section names, theme choices, profile fields with
 * their results and errors, version and help texts, and the memo editor choice. Words shared with
 * other screens are re-exported from the common list under settings names, so a change there
 * reaches this screen too. The texts are independent constants without shared state. Those that
 * depend on a limit, a version or a name are functions that put the given value into a sentence.
 * They only state such limits, and checking them is up to the caller.
 */
import { message } from './message'

export {
  commonAccount as settingsAccount,
  commonChangeFailed as settingsSaveFailed,
  commonLanguage as settingsLanguage,
  commonPermissions as settingsPermissions,
  commonRecording as settingsRecording,
  commonSave as settingsSave,
  commonVoiceKeyboard as settingsVoiceKeyboard,
} from './common-words'

/**
 * The same word appears inside scheduleNoChannel in the schedules texts, which sends readers to
 * this screen by name. The two have to change together in each language.
 */
export const settingsTitle = message({
  en: 'Settings',
  'zh-CN': '设置',
  'zh-TW': '設定',
  ja: '設定',
  fr: 'Réglages',
  es: 'Ajustes',
  pt: 'Ajustes',
  de: 'Einstellungen',
})

export const settingsUsage = message({
  en: 'Usage',
  'zh-CN': '用量',
  'zh-TW': '用量',
  ja: '使用量',
  fr: 'Utilisation',
  es: 'Uso',
  pt: 'Uso',
  de: 'Nutzung',
})

export const settingsProfile = message({
  en: 'Profile',
  'zh-CN': '个人资料',
  'zh-TW': '個人資料',
  ja: 'プロフィール',
  fr: 'Profil',
  es: 'Perfil',
  pt: 'Perfil',
  de: 'Profil',
})

export const settingsContacts = message({
  en: 'Contacts',
  'zh-CN': '联系人',
  'zh-TW': '聯絡人',
  ja: '連絡先',
  fr: 'Contacts',
  es: 'Contactos',
  pt: 'Contatos',
  de: 'Kontakte',
})

/**
 * Memory in the sense of remembering, not computer storage. German therefore has "Gedächtnis" and
 * not "Speicher", and simplified Chinese has 记忆 and not 内存.
 */
export const settingsMemory = message({
  en: 'Memory',
  'zh-CN': '记忆',
  'zh-TW': '記憶',
  ja: '記憶',
  fr: 'Mémoire',
  es: 'Memoria',
  pt: 'Memória',
  de: 'Gedächtnis',
})

/**
 * The Chinese entries say "message channels", which is narrower than the English word and shows
 * the sense that a new translation should carry.
 */
export const settingsChannels = message({
  en: 'Channels',
  'zh-CN': '消息渠道',
  'zh-TW': '訊息管道',
  ja: 'チャンネル',
  fr: 'Canaux',
  es: 'Canales',
  pt: 'Canais',
  de: 'Kanäle',
})

/**
 * The abbreviation stays the same in all eight languages, but the table is still written out in
 * full so that this entry has the same shape as every other one.
 */
export const settingsMcp = message({
  en: 'MCP',
  'zh-CN': 'MCP',
  'zh-TW': 'MCP',
  ja: 'MCP',
  fr: 'MCP',
  es: 'MCP',
  pt: 'MCP',
  de: 'MCP',
})

export const settingsAppearance = message({
  en: 'Appearance',
  'zh-CN': '外观',
  'zh-TW': '外觀',
  ja: '外観',
  fr: 'Apparence',
  es: 'Apariencia',
  pt: 'Aparência',
  de: 'Darstellung',
})

export const settingsNotifications = message({
  en: 'Notifications',
  'zh-CN': '通知',
  'zh-TW': '通知',
  ja: '通知',
  fr: 'Notifications',
  es: 'Notificaciones',
  pt: 'Notificações',
  de: 'Mitteilungen',
})

/**
 * Japanese uses the word for a dictionary and Chinese one for a stock of words, so the sense is a
 * collection of terms and not a lesson in vocabulary.
 */
export const settingsVocabulary = message({
  en: 'Vocabulary',
  'zh-CN': '词库',
  'zh-TW': '詞庫',
  ja: '辞書',
  fr: 'Vocabulaire',
  es: 'Vocabulario',
  pt: 'Vocabulário',
  de: 'Wortschatz',
})

/**
 * Portuguese shortens this to "Desenvolvedor" and leaves out the word for options.
 */
export const settingsDeveloper = message({
  en: 'Developer options',
  'zh-CN': '开发者选项',
  'zh-TW': '開發者選項',
  ja: '開発者向けオプション',
  fr: 'Options développeur',
  es: 'Opciones de desarrollo',
  pt: 'Desenvolvedor',
  de: 'Entwickleroptionen',
})

/**
 * Names the section that covers both help and information about the app. The plain word for help
 * alone is settingsHelp.
 */
export const settingsHelpAbout = message({
  en: 'Help and about',
  'zh-CN': '帮助与关于',
  'zh-TW': '說明與關於',
  ja: 'ヘルプと情報',
  fr: 'Aide et à propos',
  es: 'Ayuda e información',
  pt: 'Ajuda e informações',
  de: 'Hilfe und Info',
})

/**
 * Speaks of "this section" without naming it, so the one text serves whichever part of the
 * settings failed to load.
 */
export const settingsLoadFailed = message({
  en: 'This section did not load.',
  'zh-CN': '无法加载这部分内容。',
  'zh-TW': '無法載入這部分內容。',
  ja: 'この項目を読み込めませんでした。',
  fr: 'Cette section ne s’est pas chargée.',
  es: 'No se pudo cargar esta sección.',
  pt: 'Esta seção não carregou.',
  de: 'Dieser Bereich wurde nicht geladen.',
})

/**
 * German says "Farbschema", colour scheme, which matches the choices below: they concern light and
 * dark, not a wider set of designs.
 */
export const settingsTheme = message({
  en: 'Theme',
  'zh-CN': '主题',
  'zh-TW': '主題',
  ja: 'テーマ',
  fr: 'Thème',
  es: 'Tema',
  pt: 'Tema',
  de: 'Farbschema',
})

/**
 * Not a third look but the choice to follow the operating system, as the Chinese entries say
 * outright. The result on screen is then light or dark.
 */
export const settingsThemeSystem = message({
  en: 'System',
  'zh-CN': '跟随系统',
  'zh-TW': '跟隨系統',
  ja: 'システム',
  fr: 'Système',
  es: 'Sistema',
  pt: 'Sistema',
  de: 'System',
})

export const settingsThemeLight = message({
  en: 'Light',
  'zh-CN': '浅色',
  'zh-TW': '淺色',
  ja: 'ライト',
  fr: 'Clair',
  es: 'Claro',
  pt: 'Claro',
  de: 'Hell',
})

export const settingsThemeDark = message({
  en: 'Dark',
  'zh-CN': '深色',
  'zh-TW': '深色',
  ja: 'ダーク',
  fr: 'Sombre',
  es: 'Oscuro',
  pt: 'Escuro',
  de: 'Dunkel',
})

/**
 * Tells the reader that a new name does not show at once but only after a restart. The Dock and
 * the menu bar are parts of macOS, so the sentence makes sense only there.
 */
export const settingsAppNameNote = message<{ appName: string }>({
  en: ({ appName }) => `After a restart, the Dock and the menu bar show the name ${appName}.`,
  'zh-CN': ({ appName }) => `重新启动应用后，程序坞和菜单栏将显示名称「${appName}」。`,
  'zh-TW': ({ appName }) => `重新啟動 App 後，Dock 和選單列會顯示名稱「${appName}」。`,
  ja: ({ appName }) => `アプリを再起動すると、Dockとメニューバーの名前が「${appName}」になります。`,
  fr: ({ appName }) => `Après un redémarrage, le Dock et la barre des menus afficheront le nom ${appName}.`,
  es: ({ appName }) => `Tras reiniciar la app, el Dock y la barra de menús mostrarán el nombre ${appName}.`,
  pt: ({ appName }) => `Depois de reiniciar o app, o Dock e a barra de menus mostram o nome ${appName}.`,
  de: ({ appName }) => `Nach einem Neustart zeigen Dock und Menüleiste den Namen ${appName}.`,
})

/**
 * Stands where a name would be when the user has none. It describes a state and asks for nothing,
 * unlike settingsNameEmpty, which answers an empty input.
 */
export const settingsUnnamedUser = message({
  en: 'No name yet',
  'zh-CN': '未设置名字',
  'zh-TW': '尚未設定名稱',
  ja: '名前は未設定です',
  fr: 'Pas encore de nom',
  es: 'Aún sin nombre',
  pt: 'Ainda sem nome',
  de: 'Noch kein Name',
})

export const settingsUserId = message({
  en: 'User ID',
  'zh-CN': '用户 ID',
  'zh-TW': '使用者 ID',
  ja: 'ユーザーID',
  fr: 'Identifiant',
  es: 'ID de usuario',
  pt: 'ID de usuário',
  de: 'Benutzer-ID',
})

/**
 * The action, whose success is reported by settingsUserIdCopied. The two share their wording in
 * each language, so the reader recognizes the result of the click.
 */
export const settingsCopyUserId = message({
  en: 'Copy user ID',
  'zh-CN': '复制用户 ID',
  'zh-TW': '複製使用者 ID',
  ja: 'ユーザーIDをコピー',
  fr: 'Copier l’identifiant',
  es: 'Copiar ID de usuario',
  pt: 'Copiar ID de usuário',
  de: 'Benutzer-ID kopieren',
})

export const settingsUserIdCopied = message({
  en: 'User ID copied',
  'zh-CN': '已复制用户 ID',
  'zh-TW': '已複製使用者 ID',
  ja: 'ユーザーIDをコピーしました',
  fr: 'Identifiant copié',
  es: 'ID de usuario copiado',
  pt: 'ID de usuário copiado',
  de: 'Benutzer-ID kopiert',
})

export const settingsEmail = message({
  en: 'E-mail address',
  'zh-CN': '邮箱',
  'zh-TW': '電子郵件',
  ja: 'メールアドレス',
  fr: 'Adresse e-mail',
  es: 'Correo electrónico',
  pt: 'E-mail',
  de: 'E-Mail-Adresse',
})

export const settingsPhone = message({
  en: 'Phone number',
  'zh-CN': '手机号',
  'zh-TW': '手機號碼',
  ja: '電話番号',
  fr: 'Numéro de téléphone',
  es: 'Teléfono',
  pt: 'Telefone',
  de: 'Telefonnummer',
})

/**
 * Says that a session exists on this machine, and makes no claim about sessions elsewhere.
 */
export const settingsThisDevice = message({
  en: 'Signed in on this computer',
  'zh-CN': '已在这台电脑上登录',
  'zh-TW': '已在這台電腦上登入',
  ja: 'このコンピュータでログイン中',
  fr: 'Session ouverte sur cet ordinateur',
  es: 'Sesión iniciada en este equipo',
  pt: 'Sessão ativa neste computador',
  de: 'Auf diesem Computer angemeldet',
})

/**
 * Means the picture of the user and not pictures in general. Chinese and Japanese use their words
 * for a profile picture, and French, Spanish and Portuguese simply say photo.
 */
export const settingsPicture = message({
  en: 'Picture',
  'zh-CN': '头像',
  'zh-TW': '大頭貼',
  ja: 'プロフィール画像',
  fr: 'Photo',
  es: 'Foto',
  pt: 'Foto',
  de: 'Bild',
})

/**
 * The size must already carry its unit: "5 MB" gives "PNG, JPEG, WebP or GIF, up to 5 MB". The
 * list of formats is fixed text and appears again in settingsPictureRefused, so a change in the
 * accepted formats means editing both tables in all eight languages.
 */
export const settingsPictureRule = message<{ size: string }>({
  en: ({ size }) => `PNG, JPEG, WebP or GIF, up to ${size}`,
  'zh-CN': ({ size }) => `PNG、JPEG、WebP 或 GIF，最大 ${size}`,
  'zh-TW': ({ size }) => `PNG、JPEG、WebP 或 GIF，最大 ${size}`,
  ja: ({ size }) => `PNG、JPEG、WebP、GIF（${size}まで）`,
  fr: ({ size }) => `PNG, JPEG, WebP ou GIF, jusqu’à ${size}`,
  es: ({ size }) => `PNG, JPEG, WebP o GIF, hasta ${size}`,
  pt: ({ size }) => `PNG, JPEG, WebP ou GIF, até ${size}`,
  de: ({ size }) => `PNG, JPEG, WebP oder GIF, bis ${size}`,
})

export const settingsChangePicture = message({
  en: 'Change picture',
  'zh-CN': '更换头像',
  'zh-TW': '更換大頭貼',
  ja: '画像を変更',
  fr: 'Changer de photo',
  es: 'Cambiar foto',
  pt: 'Trocar foto',
  de: 'Bild ändern',
})

/**
 * Repeats the rule from settingsPictureRule as a request, for a file that did not meet it. It
 * covers a wrong format and an excessive size in one sentence, so it does not say which of the two
 * applied. Both texts should receive the same size, or the rule and the refusal contradict each
 * other.
 */
export const settingsPictureRefused = message<{ size: string }>({
  en: ({ size }) => `Choose a PNG, JPEG, WebP or GIF picture of up to ${size}.`,
  'zh-CN': ({ size }) => `请选择不超过 ${size} 的 PNG、JPEG、WebP 或 GIF 图片。`,
  'zh-TW': ({ size }) => `請選擇不超過 ${size} 的 PNG、JPEG、WebP 或 GIF 圖片。`,
  ja: ({ size }) => `${size}以下のPNG、JPEG、WebP、GIF画像を選択してください。`,
  fr: ({ size }) => `Choisissez une image PNG, JPEG, WebP ou GIF de ${size} au plus.`,
  es: ({ size }) => `Elige una imagen PNG, JPEG, WebP o GIF de hasta ${size}.`,
  pt: ({ size }) => `Escolha uma imagem PNG, JPEG, WebP ou GIF de até ${size}.`,
  // The hyphens after PNG, JPEG and WebP are correct German: each stands for the shared second
  // part "Bild", which is written out only after GIF.
  de: ({ size }) => `Wähle ein PNG-, JPEG-, WebP- oder GIF-Bild bis ${size}.`,
})

/**
 * French, Spanish and Portuguese make "saved" agree with the feminine word for photo. In
 * settingsNameSaved the same word is masculine, so the two messages cannot be built from one
 * shared word.
 */
export const settingsPictureSaved = message({
  en: 'Picture saved',
  'zh-CN': '头像已保存',
  'zh-TW': '大頭貼已儲存',
  ja: '画像を保存しました',
  fr: 'Photo sauvegardée',
  es: 'Foto guardada',
  pt: 'Foto salva',
  de: 'Bild gespeichert',
})

export const settingsName = message({
  en: 'Name',
  'zh-CN': '名字',
  'zh-TW': '名稱',
  ja: '名前',
  fr: 'Nom',
  es: 'Nombre',
  pt: 'Nome',
  de: 'Name',
})

export const settingsEditName = message({
  en: 'Edit name',
  'zh-CN': '修改名字',
  'zh-TW': '編輯名稱',
  ja: '名前を編集',
  fr: 'Modifier le nom',
  es: 'Editar nombre',
  pt: 'Editar nome',
  de: 'Namen bearbeiten',
})

/**
 * The answer to an empty name, phrased as what to do next. A name that is too long gets
 * settingsNameTooLong.
 */
export const settingsNameEmpty = message({
  en: 'Enter a name.',
  'zh-CN': '请输入名字。',
  'zh-TW': '請輸入名稱。',
  ja: '名前を入力してください。',
  fr: 'Saisissez un nom.',
  es: 'Escribe un nombre.',
  pt: 'Digite um nome.',
  de: 'Gib einen Namen ein.',
})

/**
 * The limit goes in as a plain number without digit grouping: 40 gives "A name has up to 40
 * characters." No singular form is chosen, so the wording presumes a limit above one.
 */
export const settingsNameTooLong = message<{ max: number }>({
  en: ({ max }) => `A name has up to ${max} characters.`,
  'zh-CN': ({ max }) => `名字最多 ${max} 个字符。`,
  'zh-TW': ({ max }) => `名稱最多 ${max} 個字元。`,
  ja: ({ max }) => `名前は${max}文字までです。`,
  fr: ({ max }) => `Un nom compte au plus ${max} caractères.`,
  es: ({ max }) => `El nombre admite hasta ${max} caracteres.`,
  pt: ({ max }) => `O nome pode ter até ${max} caracteres.`,
  de: ({ max }) => `Ein Name hat höchstens ${max} Zeichen.`,
})

export const settingsNameSaved = message({
  en: 'Name saved',
  'zh-CN': '名字已保存',
  'zh-TW': '名稱已儲存',
  ja: '名前を保存しました',
  fr: 'Nom sauvegardé',
  es: 'Nombre guardado',
  pt: 'Nome salvo',
  de: 'Name gespeichert',
})

/**
 * A label that needs its date right after it, since "Membre depuis" or "Dabei seit" is incomplete
 * alone. The Chinese and Japanese entries instead name the registration date, so they also read
 * well as a heading over the value.
 */
export const settingsMemberSince = message({
  en: 'Member since',
  'zh-CN': '注册时间',
  'zh-TW': '註冊日期',
  ja: '登録日',
  fr: 'Membre depuis',
  es: 'Miembro desde',
  pt: 'Membro desde',
  de: 'Dabei seit',
})

/**
 * Pass the bare number: "1.2.0" gives "Version 1.2.0", while a leading "v" would appear in the
 * text as well. Japanese puts no space before the number.
 */
export const settingsVersion = message<{ version: string }>({
  en: ({ version }) => `Version ${version}`,
  'zh-CN': ({ version }) => `版本 ${version}`,
  'zh-TW': ({ version }) => `版本 ${version}`,
  ja: ({ version }) => `バージョン${version}`,
  fr: ({ version }) => `Version ${version}`,
  es: ({ version }) => `Versión ${version}`,
  pt: ({ version }) => `Versão ${version}`,
  de: ({ version }) => `Version ${version}`,
})

export const settingsCopyVersion = message({
  en: 'Copy version',
  'zh-CN': '复制版本号',
  'zh-TW': '複製版本號',
  ja: 'バージョンをコピー',
  fr: 'Copier la version',
  es: 'Copiar versión',
  pt: 'Copiar versão',
  de: 'Version kopieren',
})

export const settingsHelp = message({
  en: 'Help',
  'zh-CN': '帮助',
  'zh-TW': '說明',
  ja: 'ヘルプ',
  fr: 'Aide',
  es: 'Ayuda',
  pt: 'Ajuda',
  de: 'Hilfe',
})

export const settingsHelpGuide = message({
  en: 'Learn the voice keyboard',
  'zh-CN': '学习使用语音键盘',
  'zh-TW': '學習使用語音鍵盤',
  ja: '音声キーボードの使い方',
  fr: 'Découvrir le clavier vocal',
  es: 'Aprender a usar el teclado de voz',
  pt: 'Aprender a usar o teclado de voz',
  de: 'Sprachtastatur kennenlernen',
})

/**
 * Worded as a topic and not as a question. settingsHelpHistoryDetail gives the answer to it.
 */
export const settingsHelpHistory = message({
  en: 'Where dictations are kept',
  'zh-CN': '听写内容保存在哪里',
  'zh-TW': '聽寫內容儲存在哪裡',
  ja: 'ディクテーションの保存場所',
  fr: 'Où sont conservées les dictées',
  es: 'Dónde se guardan los dictados',
  pt: 'Onde ficam os ditados',
  de: 'Wo Diktate aufbewahrt werden',
})

/**
 * The seven days are part of the sentence and not a parameter, written as a word in most languages
 * and as a digit in Japanese. If the retention time changes, all eight entries must be edited by
 * hand. The text also promises that the history stays on this computer and can be deleted on the
 * voice keyboard page.
 */
export const settingsHelpHistoryDetail = message({
  en: 'The history stays on this computer for seven days. You can delete it on the voice keyboard page.',
  'zh-CN': '历史记录在这台电脑上保留七天，可在语音键盘页面删除。',
  'zh-TW': '歷史記錄會在這台電腦上保留七天，可在語音鍵盤頁面刪除。',
  ja: '履歴はこのコンピュータに7日間保存されます。音声キーボードのページで削除できます。',
  fr: 'L’historique reste sept jours sur cet ordinateur. Vous pouvez le supprimer sur la page du clavier vocal.',
  es: 'El historial queda siete días en este equipo. Puedes eliminarlo en la página del teclado de voz.',
  pt: 'O histórico fica sete dias neste computador. Dá para excluí-lo na página do teclado de voz.',
  de: 'Der Verlauf bleibt sieben Tage auf diesem Computer. Auf der Seite der Sprachtastatur kannst du ihn löschen.',
})

/**
 * The constant speaks of an engine, but the reader sees the word editor. settingsMemoEngineNote
 * explains when a choice takes effect.
 */
export const settingsMemoEngine = message({
  en: 'Memo editor',
  'zh-CN': '随记编辑器',
  'zh-TW': '隨記編輯器',
  ja: 'メモのエディタ',
  fr: 'Éditeur de mémos',
  es: 'Editor de apuntes',
  pt: 'Editor de anotações',
  de: 'Memo-Editor',
})

/**
 * Sets two limits on the choice above: it counts from the next memo that is edited, so one already
 * open is not promised to change, and it holds for this computer only.
 */
export const settingsMemoEngineNote = message({
  en: 'Applies to the next memo you edit on this computer.',
  'zh-CN': '在这台电脑上下次编辑随记时生效。',
  'zh-TW': '在這台電腦上下次編輯隨記時生效。',
  ja: 'このコンピュータで次に編集するメモから適用されます。',
  fr: 'S’applique au prochain mémo modifié sur cet ordinateur.',
  es: 'Se aplica al próximo apunte que edites en este equipo.',
  pt: 'Vale para a próxima anotação que você editar neste computador.',
  de: 'Gilt ab dem nächsten Memo, das du auf diesem Computer bearbeitest.',
})
