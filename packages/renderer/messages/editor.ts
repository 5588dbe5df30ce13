/*
 * Holds the texts of the memo editor: placeholders, block kinds, text styles, links, tables,
 * formulas and images, along with the notices for files it does not take. Some labels are words
 * shared with the rest of the app and are passed on from common-words under editor names, so
 * rewording one of those changes it wherever else it is used. The remaining texts are made here
 * with message and take no values. Call them while drawing, since the language is read at the
 * call.
 */
import { message } from './message'

export {
  commonAdd as editorImageSubmit,
  commonBold as editorBold,
  commonDelete as editorDelete,
  commonDone as editorDone,
  commonItalic as editorItalic,
  commonNoEmoji as editorEmojiNoMatch,
  commonTodo as editorTask,
} from './common-words'

/**
 * The editor's text is called a memo, which is a different thing from a note: Spanish has "apunte"
 * against "nota", Portuguese "anotação" against "nota". Keep the two words apart in new texts,
 * because editorFileRefused depends on the difference.
 */
export const editorLabel = message({
  en: 'Memo text',
  'zh-CN': '随记内容',
  'zh-TW': '隨記內容',
  ja: 'メモの本文',
  fr: 'Texte du mémo',
  es: 'Texto del apunte',
  pt: 'Texto da anotação',
  de: 'Memotext',
})

/**
 * The slash is a literal key to press and stays the same in all languages, so it must match the
 * character that opens the command list. This longer form also invites writing, which fits a memo
 * with nothing in it.
 */
export const editorPlaceholderEmpty = message({
  en: 'Write something, or type / for commands',
  'zh-CN': '写点什么，或输入 / 选择命令',
  'zh-TW': '寫點什麼，或輸入 / 選擇指令',
  ja: 'テキストを入力、または「/」でコマンド',
  fr: 'Écrivez, ou tapez / pour les commandes',
  es: 'Escribe algo o usa / para ver comandos',
  pt: 'Escreva algo ou digite / para comandos',
  de: 'Schreib etwas oder tippe / für Befehle',
})

/**
 * Leaves out the invitation to write and keeps just the hint about the slash. If the trigger
 * character changes, change it here and in editorPlaceholderEmpty together.
 */
export const editorPlaceholderLine = message({
  en: 'Type / for commands',
  'zh-CN': '输入 / 选择命令',
  'zh-TW': '輸入 / 選擇指令',
  ja: '「/」でコマンド',
  fr: 'Tapez / pour les commandes',
  es: 'Usa / para ver comandos',
  pt: 'Digite / para comandos',
  de: 'Tippe / für Befehle',
})

export const editorPlaceholderHeading = message({
  en: 'Heading',
  'zh-CN': '标题',
  'zh-TW': '標題',
  ja: '見出し',
  fr: 'Titre',
  es: 'Título',
  pt: 'Título',
  de: 'Überschrift',
})

/**
 * Names ordinary body text as a kind of block beside the headings, as the Chinese entries make
 * plain. It is not the same as editorPlainText, which means text without formatting.
 */
export const editorText = message({
  en: 'Text',
  'zh-CN': '正文',
  'zh-TW': '內文',
  ja: 'テキスト',
  fr: 'Texte',
  es: 'Texto',
  pt: 'Texto',
  de: 'Text',
})

/**
 * The level is written into each text rather than passed as a value, because languages differ in
 * how they express it: Simplified Chinese says "first-level heading" in words, where the others
 * use the digit. A further level needs its own message.
 */
export const editorHeading1 = message({
  en: 'Heading 1',
  'zh-CN': '一级标题',
  'zh-TW': '標題 1',
  ja: '見出し1',
  fr: 'Titre 1',
  es: 'Título 1',
  pt: 'Título 1',
  de: 'Überschrift 1',
})

export const editorHeading2 = message({
  en: 'Heading 2',
  'zh-CN': '二级标题',
  'zh-TW': '標題 2',
  ja: '見出し2',
  fr: 'Titre 2',
  es: 'Título 2',
  pt: 'Título 2',
  de: 'Überschrift 2',
})

export const editorHeading3 = message({
  en: 'Heading 3',
  'zh-CN': '三级标题',
  'zh-TW': '標題 3',
  ja: '見出し3',
  fr: 'Titre 3',
  es: 'Título 3',
  pt: 'Título 3',
  de: 'Überschrift 3',
})

export const editorBulletList = message({
  en: 'Bulleted list',
  'zh-CN': '无序列表',
  'zh-TW': '項目符號清單',
  ja: '箇条書き',
  fr: 'Liste à puces',
  es: 'Lista con viñetas',
  pt: 'Lista com marcadores',
  de: 'Aufzählung',
})

export const editorOrderedList = message({
  en: 'Numbered list',
  'zh-CN': '有序列表',
  'zh-TW': '編號清單',
  ja: '番号付きリスト',
  fr: 'Liste numérotée',
  es: 'Lista numerada',
  pt: 'Lista numerada',
  de: 'Nummerierte Liste',
})

export const editorTaskList = message({
  en: 'Todo list',
  'zh-CN': '待办列表',
  'zh-TW': '待辦事項清單',
  ja: 'ToDoリスト',
  fr: 'Liste de tâches',
  es: 'Lista de tareas',
  pt: 'Lista de tarefas',
  de: 'To-do-Liste',
})

export const editorQuote = message({
  en: 'Quote',
  'zh-CN': '引用',
  'zh-TW': '引用',
  ja: '引用',
  fr: 'Citation',
  es: 'Cita',
  pt: 'Citação',
  de: 'Zitat',
})

/**
 * A block of its own, as opposed to editorInlineCode, which marks code within a line.
 */
export const editorCodeBlock = message({
  en: 'Code block',
  'zh-CN': '代码块',
  'zh-TW': '程式碼區塊',
  ja: 'コードブロック',
  fr: 'Bloc de code',
  es: 'Bloque de código',
  pt: 'Bloco de código',
  de: 'Codeblock',
})

export const editorTable = message({
  en: 'Table',
  'zh-CN': '表格',
  'zh-TW': '表格',
  ja: '表',
  fr: 'Tableau',
  es: 'Tabla',
  pt: 'Tabela',
  de: 'Tabelle',
})

export const editorDivider = message({
  en: 'Divider',
  'zh-CN': '分隔线',
  'zh-TW': '分隔線',
  ja: '区切り線',
  fr: 'Séparateur',
  es: 'Separador',
  pt: 'Divisor',
  de: 'Trennlinie',
})

export const editorFormula = message({
  en: 'Formula',
  'zh-CN': '公式',
  'zh-TW': '公式',
  ja: '数式',
  fr: 'Formule',
  es: 'Fórmula',
  pt: 'Fórmula',
  de: 'Formel',
})

/**
 * Uses the same word for commands as the two placeholders that mention the slash, so that users
 * recognise what they were told to open. Change the word in all three places or in none.
 */
export const editorCommands = message({
  en: 'Commands',
  'zh-CN': '命令',
  'zh-TW': '指令',
  ja: 'コマンド',
  fr: 'Commandes',
  es: 'Comandos',
  pt: 'Comandos',
  de: 'Befehle',
})

/**
 * German says "Format" here and "Formatierung" in editorFormatting, so the two labels stay
 * distinct.
 */
export const editorGroupStyle = message({
  en: 'Style',
  'zh-CN': '样式',
  'zh-TW': '樣式',
  ja: 'スタイル',
  fr: 'Style',
  es: 'Estilo',
  pt: 'Estilo',
  de: 'Format',
})

export const editorGroupInsert = message({
  en: 'Insert',
  'zh-CN': '插入',
  'zh-TW': '插入',
  ja: '挿入',
  fr: 'Insérer',
  es: 'Insertar',
  pt: 'Inserir',
  de: 'Einfügen',
})

export const editorFormatting = message({
  en: 'Formatting',
  'zh-CN': '格式',
  'zh-TW': '格式',
  ja: '書式',
  fr: 'Mise en forme',
  es: 'Formato',
  pt: 'Formatação',
  de: 'Formatierung',
})

/**
 * Stands on its own as a label. Do not build a sentence by adding a block name after it: the
 * Japanese text means "change the type" and would not read on, even though the English one would.
 */
export const editorTurnInto = message({
  en: 'Turn into',
  'zh-CN': '转换为',
  'zh-TW': '轉換成',
  ja: '種類を変更',
  fr: 'Transformer en',
  es: 'Convertir en',
  pt: 'Transformar em',
  de: 'Umwandeln in',
})

export const editorStrike = message({
  en: 'Strikethrough',
  'zh-CN': '删除线',
  'zh-TW': '刪除線',
  ja: '取り消し線',
  fr: 'Barré',
  es: 'Tachado',
  pt: 'Tachado',
  de: 'Durchgestrichen',
})

/**
 * English says just "Code", while the Chinese entries say "inline code", so only the place where
 * it is shown sets it apart from editorCodeBlock in English.
 */
export const editorInlineCode = message({
  en: 'Code',
  'zh-CN': '行内代码',
  'zh-TW': '行內程式碼',
  ja: 'コード',
  fr: 'Code',
  es: 'Código',
  pt: 'Código',
  de: 'Code',
})

export const editorLink = message({
  en: 'Link',
  'zh-CN': '链接',
  'zh-TW': '連結',
  ja: 'リンク',
  fr: 'Lien',
  es: 'Enlace',
  pt: 'Link',
  de: 'Link',
})

export const editorLinkAddress = message({
  en: 'Link address',
  'zh-CN': '链接地址',
  'zh-TW': '連結網址',
  ja: 'リンク先',
  fr: 'Adresse du lien',
  es: 'Dirección del enlace',
  pt: 'Endereço do link',
  de: 'Linkadresse',
})

/**
 * A hint inside an empty field disappears once something is typed, so it cannot replace the
 * lasting name of the field, editorLinkAddress.
 */
export const editorLinkPlaceholder = message({
  en: 'Paste or type a link',
  'zh-CN': '粘贴或输入链接',
  'zh-TW': '貼上或輸入連結',
  ja: 'リンクを入力またはペースト',
  fr: 'Collez ou saisissez un lien',
  es: 'Pega o escribe un enlace',
  pt: 'Cole ou digite um link',
  de: 'Link einfügen oder eingeben',
})

export const editorLinkApply = message({
  en: 'Apply link',
  'zh-CN': '应用链接',
  'zh-TW': '套用連結',
  ja: 'リンクを適用',
  fr: 'Appliquer le lien',
  es: 'Aplicar enlace',
  pt: 'Aplicar link',
  de: 'Link übernehmen',
})

export const editorLinkOpen = message({
  en: 'Open link',
  'zh-CN': '打开链接',
  'zh-TW': '開啟連結',
  ja: 'リンクを開く',
  fr: 'Ouvrir le lien',
  es: 'Abrir enlace',
  pt: 'Abrir link',
  de: 'Link öffnen',
})

/**
 * Takes the link off and leaves the text, hence the verb for removing rather than the one used for
 * deleting rows and columns. The same distinction is kept for contact photos.
 */
export const editorLinkRemove = message({
  en: 'Remove link',
  'zh-CN': '移除链接',
  'zh-TW': '移除連結',
  ja: 'リンクを外す',
  fr: 'Retirer le lien',
  es: 'Quitar enlace',
  pt: 'Remover link',
  de: 'Link entfernen',
})

export const editorInvalidUrl = message({
  en: 'This is not a web address.',
  'zh-CN': '这不是有效的网址。',
  'zh-TW': '這不是有效的網址。',
  ja: '有効なURLではありません。',
  fr: 'Ce n’est pas une adresse web.',
  es: 'No es una dirección web.',
  pt: 'Isto não é um endereço da web.',
  de: 'Das ist keine Webadresse.',
})

export const editorEmoji = message({
  en: 'Emoji',
  'zh-CN': '表情',
  'zh-TW': '表情符號',
  ja: '絵文字',
  fr: 'Emoji',
  es: 'Emoji',
  pt: 'Emoji',
  de: 'Emoji',
})

/**
 * Take care with the two Chinese entries: 列 means a row in Traditional Chinese as used here, but a
 * column in Simplified Chinese. Converting one script into the other character by character would
 * therefore label the wrong action.
 */
export const editorAddRow = message({
  en: 'Add row below',
  'zh-CN': '在下方添加行',
  'zh-TW': '在下方新增一列',
  ja: '下に行を追加',
  fr: 'Ajouter une ligne en dessous',
  es: 'Añadir fila debajo',
  pt: 'Adicionar linha abaixo',
  de: 'Zeile darunter hinzufügen',
})

export const editorAddColumn = message({
  en: 'Add column right',
  'zh-CN': '在右侧添加列',
  'zh-TW': '在右側新增一欄',
  ja: '右に列を追加',
  fr: 'Ajouter une colonne à droite',
  es: 'Añadir columna a la derecha',
  pt: 'Adicionar coluna à direita',
  de: 'Spalte rechts hinzufügen',
})

/**
 * The Traditional text 刪除列 deletes a row, while the Simplified 删除列 under editorDeleteColumn
 * deletes a column. They look alike but are not a mix-up.
 */
export const editorDeleteRow = message({
  en: 'Delete row',
  'zh-CN': '删除行',
  'zh-TW': '刪除列',
  ja: '行を削除',
  fr: 'Supprimer la ligne',
  es: 'Eliminar fila',
  pt: 'Excluir linha',
  de: 'Zeile löschen',
})

export const editorDeleteColumn = message({
  en: 'Delete column',
  'zh-CN': '删除列',
  'zh-TW': '刪除欄',
  ja: '列を削除',
  fr: 'Supprimer la colonne',
  es: 'Eliminar columna',
  pt: 'Excluir coluna',
  de: 'Spalte löschen',
})

export const editorCodeLanguage = message({
  en: 'Code language',
  'zh-CN': '代码语言',
  'zh-TW': '程式語言',
  ja: 'コードの言語',
  fr: 'Langage du code',
  es: 'Lenguaje del código',
  pt: 'Linguagem do código',
  de: 'Programmiersprache',
})

/**
 * Names text without formatting or a particular language, which makes it a fitting choice beside
 * editorCodeLanguage.
 */
export const editorPlainText = message({
  en: 'Plain text',
  'zh-CN': '纯文本',
  'zh-TW': '純文字',
  ja: 'プレーンテキスト',
  fr: 'Texte brut',
  es: 'Texto sin formato',
  pt: 'Texto simples',
  de: 'Reiner Text',
})

/**
 * Gives a formula without any source something visible, as there would otherwise be nothing to see
 * or click.
 */
export const editorFormulaEmpty = message({
  en: 'Empty formula',
  'zh-CN': '空公式',
  'zh-TW': '空白公式',
  ja: '空の数式',
  fr: 'Formule vide',
  es: 'Fórmula vacía',
  pt: 'Fórmula vazia',
  de: 'Leere Formel',
})

/**
 * LaTeX is the name of the notation and stays untranslated; it tells the user which syntax the
 * field expects.
 */
export const editorFormulaSource = message({
  en: 'Formula in LaTeX',
  'zh-CN': 'LaTeX 公式',
  'zh-TW': 'LaTeX 公式',
  ja: 'LaTeXの数式',
  fr: 'Formule en LaTeX',
  es: 'Fórmula en LaTeX',
  pt: 'Fórmula em LaTeX',
  de: 'Formel in LaTeX',
})

/**
 * The image can come from a file or from a link, and editorImagePickFile and editorImageUseUrl
 * name those two ways. The button that confirms is editorImageSubmit, the shared word for adding.
 */
export const editorImagePrompt = message({
  en: 'Add an image',
  'zh-CN': '添加图片',
  'zh-TW': '新增圖片',
  ja: '画像を追加',
  fr: 'Ajouter une image',
  es: 'Añadir una imagen',
  pt: 'Adicionar uma imagem',
  de: 'Bild hinzufügen',
})

export const editorImagePickFile = message({
  en: 'Choose file',
  'zh-CN': '选择文件',
  'zh-TW': '選擇檔案',
  ja: 'ファイルを選択',
  fr: 'Choisir un fichier',
  es: 'Elegir archivo',
  pt: 'Escolher arquivo',
  de: 'Datei wählen',
})

export const editorImageUseUrl = message({
  en: 'Use link',
  'zh-CN': '使用链接',
  'zh-TW': '使用連結',
  ja: 'リンクを使用',
  fr: 'Utiliser un lien',
  es: 'Usar enlace',
  pt: 'Usar link',
  de: 'Link verwenden',
})

/**
 * Reports an upload that was tried and did not succeed. editorImageUnavailableTitle is for a place
 * where uploading is not possible at all, so trying again would not help there.
 */
export const editorImageUploadFailed = message({
  en: 'The image was not uploaded',
  'zh-CN': '图片没能上传',
  'zh-TW': '圖片未能上傳',
  ja: '画像をアップロードできませんでした',
  fr: 'L’image n’a pas été envoyée',
  es: 'No se cargó la imagen',
  pt: 'A imagem não foi enviada',
  de: 'Das Bild wurde nicht hochgeladen',
})

export const editorImageUnavailableTitle = message({
  en: 'Images cannot be uploaded here',
  'zh-CN': '这里不能上传图片',
  'zh-TW': '這裡無法上傳圖片',
  ja: 'ここには画像をアップロードできません',
  fr: 'Impossible d’envoyer une image ici',
  es: 'Aquí no se pueden cargar imágenes',
  pt: 'Não é possível enviar imagens aqui',
  de: 'Hier lassen sich keine Bilder hochladen',
})

/**
 * Continues editorImageUnavailableTitle with a way forward. "It" is the image, and the pronouns
 * follow the gender of that word in each language, "la" in French and "es" in German, so the text
 * does not fit other kinds of file.
 */
export const editorImageUnavailable = message({
  en: 'Add it to the note as an attachment.',
  'zh-CN': '可以把它添加为笔记的附件。',
  'zh-TW': '可以把它新增為筆記的附件。',
  ja: 'ノートの添付ファイルとして追加してください。',
  fr: 'Ajoutez-la à la note en pièce jointe.',
  es: 'Añádela a la nota como adjunto.',
  pt: 'Adicione-a à nota como anexo.',
  de: 'Füge es der Notiz als Anhang hinzu.',
})

/**
 * The ellipsis is a single character and marks work in progress, so the text should go away once
 * the table is in place.
 */
export const editorPastingTable = message({
  en: 'Pasting a long table…',
  'zh-CN': '正在粘贴长表格…',
  'zh-TW': '正在貼上長表格…',
  ja: '長い表を貼り付け中…',
  fr: 'Collage d’un long tableau…',
  es: 'Pegando una tabla larga…',
  pt: 'Colando uma tabela longa…',
  de: 'Lange Tabelle wird eingefügt…',
})

/**
 * Covers files in general and in the plural, unlike editorImageUnavailable, which speaks of one
 * image. It gives the reason first and then the alternative: the memo takes no files, but the note
 * it belongs with takes attachments.
 */
export const editorFileRefused = message({
  en: 'A memo cannot hold files. Add them to the note as attachments.',
  'zh-CN': '随记里不能放文件，可以添加为笔记的附件。',
  'zh-TW': '隨記裡無法放入檔案，可以新增為筆記的附件。',
  ja: 'メモにはファイルを入れられません。ノートの添付ファイルとして追加してください。',
  fr: 'Un mémo ne peut pas contenir de fichiers. Ajoutez-les à la note en pièces jointes.',
  es: 'Un apunte no admite archivos. Añádelos a la nota como adjuntos.',
  pt: 'Uma anotação não aceita arquivos. Adicione-os à nota como anexos.',
  de: 'Ein Memo kann keine Dateien enthalten. Füge sie der Notiz als Anhang hinzu.',
})
