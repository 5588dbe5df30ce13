/*
 * Builds the translated labels for a block editor: text formatting, block, image and table
 * actions. Each constant passes one literal table of eight locales (en, zh-CN, zh-TW, ja, fr, es,
 * pt, de) to `message` while the module loads, and consumers import the result by name. The
 * constants don't depend on each other, so their order carries no meaning, and none of the texts
 * has a placeholder to fill. The copy label is re-exported from the common words under a `blocks`
 * name, so changing its wording there changes it here too.
 */
import { message } from './message'

export { commonCopy as blocksCopy } from './common-words'

/**
 * Names the style rather than commanding it: French, Spanish, Portuguese and German use
 * participles ("Souligné", "Unterstrichen"), unlike the infinitives in the indent labels below.
 */
export const blocksUnderline = message({
  en: 'Underline',
  'zh-CN': '下划线',
  'zh-TW': '底線',
  ja: '下線',
  fr: 'Souligné',
  es: 'Subrayado',
  pt: 'Sublinhado',
  de: 'Unterstrichen',
})

export const blocksIndent = message({
  en: 'Increase indent',
  'zh-CN': '增加缩进',
  'zh-TW': '增加縮排',
  ja: 'インデントを増やす',
  fr: 'Augmenter le retrait',
  es: 'Aumentar sangría',
  pt: 'Aumentar recuo',
  de: 'Einzug vergrößern',
})

export const blocksOutdent = message({
  en: 'Decrease indent',
  'zh-CN': '减少缩进',
  'zh-TW': '減少縮排',
  ja: 'インデントを減らす',
  fr: 'Diminuer le retrait',
  es: 'Reducir sangría',
  pt: 'Diminuir recuo',
  de: 'Einzug verkleinern',
})

/**
 * "Block" is 内容块 in zh-CN but 區塊 in zh-TW, here and in the other block labels. The two Chinese
 * entries differ in vocabulary as well as script, so converting characters from one doesn't yield
 * the other.
 */
export const blocksMoveUp = message({
  en: 'Move block up',
  'zh-CN': '上移内容块',
  'zh-TW': '上移區塊',
  ja: 'ブロックを上へ移動',
  fr: 'Monter le bloc',
  es: 'Subir bloque',
  pt: 'Mover bloco para cima',
  de: 'Block nach oben',
})

export const blocksMoveDown = message({
  en: 'Move block down',
  'zh-CN': '下移内容块',
  'zh-TW': '下移區塊',
  ja: 'ブロックを下へ移動',
  fr: 'Descendre le bloc',
  es: 'Bajar bloque',
  pt: 'Mover bloco para baixo',
  de: 'Block nach unten',
})

/**
 * The key says reset while the visible text says clear, so searching the code for the on-screen
 * wording finds the string but not the constant's name.
 */
export const blocksResetFormatting = message({
  en: 'Clear formatting',
  'zh-CN': '清除格式',
  'zh-TW': '清除格式',
  ja: '書式をクリア',
  fr: 'Effacer la mise en forme',
  es: 'Borrar formato',
  pt: 'Limpar formatação',
  de: 'Formatierung entfernen',
})

/**
 * Names no object, unlike the row and column variants further down, which have to say what is
 * being copied.
 */
export const blocksDuplicate = message({
  en: 'Duplicate',
  'zh-CN': '创建副本',
  'zh-TW': '建立副本',
  ja: '複製',
  fr: 'Dupliquer',
  es: 'Duplicar',
  pt: 'Duplicar',
  de: 'Duplizieren',
})

/**
 * The French text uses the typographic apostrophe ’ (U+2019), which doesn't end a single-quoted
 * string. Typing a plain ' there would break the literal unless it were escaped.
 */
export const blocksSaveImage = message({
  en: 'Save image',
  'zh-CN': '保存图片',
  'zh-TW': '儲存圖片',
  ja: '画像を保存',
  fr: 'Sauvegarder l’image',
  es: 'Guardar imagen',
  pt: 'Salvar imagem',
  de: 'Bild speichern',
})

/**
 * The French entry equals the English one because the word is the same in both languages; it is
 * not an untranslated leftover.
 */
export const blocksImage = message({
  en: 'Image',
  'zh-CN': '图片',
  'zh-TW': '圖片',
  ja: '画像',
  fr: 'Image',
  es: 'Imagen',
  pt: 'Imagem',
  de: 'Bild',
})

export const blocksAlignLeft = message({
  en: 'Align left',
  'zh-CN': '左对齐',
  'zh-TW': '靠左對齊',
  ja: '左揃え',
  fr: 'Aligner à gauche',
  es: 'Alinear a la izquierda',
  pt: 'Alinhar à esquerda',
  de: 'Linksbündig',
})

/**
 * English, French, Spanish and Portuguese give a verb here, while German gives a state
 * ("Zentriert"), matching "Linksbündig" and "Rechtsbündig" in its neighbours.
 */
export const blocksAlignCenter = message({
  en: 'Center',
  'zh-CN': '居中',
  'zh-TW': '置中',
  ja: '中央揃え',
  fr: 'Centrer',
  es: 'Centrar',
  pt: 'Centralizar',
  de: 'Zentriert',
})

export const blocksAlignRight = message({
  en: 'Align right',
  'zh-CN': '右对齐',
  'zh-TW': '靠右對齊',
  ja: '右揃え',
  fr: 'Aligner à droite',
  es: 'Alinear a la derecha',
  pt: 'Alinhar à direita',
  de: 'Rechtsbündig',
})

/**
 * Several translations mean a picture caption specifically (图片说明, "Pie de foto",
 * "Bildunterschrift"), so this label would read wrongly on a table or another kind of block even
 * though the English is neutral.
 */
export const blocksCaption = message({
  en: 'Caption',
  'zh-CN': '图片说明',
  'zh-TW': '圖片說明',
  ja: 'キャプション',
  fr: 'Légende',
  es: 'Pie de foto',
  pt: 'Legenda',
  de: 'Bildunterschrift',
})

/**
 * Spanish and Portuguese address the user directly ("Añade", "Adicione"), whereas the other add
 * labels use the infinitive ("Añadir", "Adicionar"). The text reads as a prompt there, not as a
 * command name.
 */
export const blocksAddCaption = message({
  en: 'Add a caption',
  'zh-CN': '添加图片说明',
  'zh-TW': '新增圖片說明',
  ja: 'キャプションを追加',
  fr: 'Ajouter une légende',
  es: 'Añade un pie de foto',
  pt: 'Adicione uma legenda',
  de: 'Bildunterschrift hinzufügen',
})

export const blocksInsertBlock = message({
  en: 'Insert block',
  'zh-CN': '插入内容块',
  'zh-TW': '插入區塊',
  ja: 'ブロックを挿入',
  fr: 'Insérer un bloc',
  es: 'Insertar bloque',
  pt: 'Inserir bloco',
  de: 'Block einfügen',
})

export const blocksAddEmoji = message({
  en: 'Add emoji',
  'zh-CN': '添加表情',
  'zh-TW': '加入表情符號',
  ja: '絵文字を追加',
  fr: 'Ajouter un emoji',
  es: 'Añadir emoji',
  pt: 'Adicionar emoji',
  de: 'Emoji hinzufügen',
})

export const blocksMoreActions = message({
  en: 'More actions',
  'zh-CN': '更多操作',
  'zh-TW': '更多操作',
  ja: 'その他の操作',
  fr: 'Autres actions',
  es: 'Más acciones',
  pt: 'Mais ações',
  de: 'Weitere Aktionen',
})

/**
 * A noun phrase that names a group of tools, not an action that can be run.
 */
export const blocksToolbar = message({
  en: 'Editing tools',
  'zh-CN': '编辑工具',
  'zh-TW': '編輯工具',
  ja: '編集ツール',
  fr: 'Outils d’édition',
  es: 'Herramientas de edición',
  pt: 'Ferramentas de edição',
  de: 'Bearbeitungswerkzeuge',
})

/**
 * An instruction to the user. Spanish and German use the informal form ("Escribe", "Tippe") and
 * French the formal one ("Tapez"), so edits should keep each language's own register.
 */
export const blocksTypeToSearch = message({
  en: 'Type to search',
  'zh-CN': '输入以搜索',
  'zh-TW': '輸入以搜尋',
  ja: '入力して検索',
  fr: 'Tapez pour rechercher',
  es: 'Escribe para buscar',
  pt: 'Digite para buscar',
  de: 'Tippe zum Suchen',
})

/**
 * Take care with 列 in all the table labels: it means column in zh-CN and Japanese but row in
 * zh-TW, where a column is 欄. So 列的操作 here is "row actions", while 列操作 in the next message is
 * zh-CN for "column actions".
 */
export const blocksRowActions = message({
  en: 'Row actions',
  'zh-CN': '行操作',
  'zh-TW': '列的操作',
  ja: '行の操作',
  fr: 'Actions de la ligne',
  es: 'Acciones de fila',
  pt: 'Ações da linha',
  de: 'Zeilenaktionen',
})

export const blocksColumnActions = message({
  en: 'Column actions',
  'zh-CN': '列操作',
  'zh-TW': '欄的操作',
  ja: '列の操作',
  fr: 'Actions de la colonne',
  es: 'Acciones de columna',
  pt: 'Ações da coluna',
  de: 'Spaltenaktionen',
})

export const blocksCellActions = message({
  en: 'Cell actions',
  'zh-CN': '单元格操作',
  'zh-TW': '儲存格操作',
  ja: 'セルの操作',
  fr: 'Actions de la cellule',
  es: 'Acciones de celda',
  pt: 'Ações da célula',
  de: 'Zellenaktionen',
})

/**
 * Covers both directions of change, adding and removing, although the key mentions only extending.
 */
export const blocksExtendRows = message({
  en: 'Add or remove rows',
  'zh-CN': '添加或移除行',
  'zh-TW': '新增或移除列',
  ja: '行を追加・削除',
  fr: 'Ajouter ou retirer des lignes',
  es: 'Añadir o quitar filas',
  pt: 'Adicionar ou remover linhas',
  de: 'Zeilen hinzufügen oder entfernen',
})

export const blocksExtendColumns = message({
  en: 'Add or remove columns',
  'zh-CN': '添加或移除列',
  'zh-TW': '新增或移除欄',
  ja: '列を追加・削除',
  fr: 'Ajouter ou retirer des colonnes',
  es: 'Añadir o quitar columnas',
  pt: 'Adicionar ou remover colunas',
  de: 'Spalten hinzufügen oder entfernen',
})

/**
 * The zh-TW text 標題列 means header row, yet its zh-CN look-alike 标题列 is the header column in the
 * next message. Copying between the two locales would swap the meanings.
 */
export const blocksHeaderRow = message({
  en: 'Header row',
  'zh-CN': '标题行',
  'zh-TW': '標題列',
  ja: '見出し行',
  fr: 'Ligne d’en-tête',
  es: 'Fila de encabezado',
  pt: 'Linha de cabeçalho',
  de: 'Kopfzeile',
})

export const blocksHeaderColumn = message({
  en: 'Header column',
  'zh-CN': '标题列',
  'zh-TW': '標題欄',
  ja: '見出し列',
  fr: 'Colonne d’en-tête',
  es: 'Columna de encabezado',
  pt: 'Coluna de cabeçalho',
  de: 'Kopfspalte',
})

export const blocksMoveRowUp = message({
  en: 'Move row up',
  'zh-CN': '上移行',
  'zh-TW': '上移此列',
  ja: '行を上へ移動',
  fr: 'Monter la ligne',
  es: 'Subir fila',
  pt: 'Mover linha para cima',
  de: 'Zeile nach oben',
})

export const blocksMoveRowDown = message({
  en: 'Move row down',
  'zh-CN': '下移行',
  'zh-TW': '下移此列',
  ja: '行を下へ移動',
  fr: 'Descendre la ligne',
  es: 'Bajar fila',
  pt: 'Mover linha para baixo',
  de: 'Zeile nach unten',
})

export const blocksMoveColumnLeft = message({
  en: 'Move column left',
  'zh-CN': '左移列',
  'zh-TW': '左移此欄',
  ja: '列を左へ移動',
  fr: 'Déplacer la colonne à gauche',
  es: 'Mover columna a la izquierda',
  pt: 'Mover coluna para a esquerda',
  de: 'Spalte nach links',
})

export const blocksMoveColumnRight = message({
  en: 'Move column right',
  'zh-CN': '右移列',
  'zh-TW': '右移此欄',
  ja: '列を右へ移動',
  fr: 'Déplacer la colonne à droite',
  es: 'Mover columna a la derecha',
  pt: 'Mover coluna para a direita',
  de: 'Spalte nach rechts',
})

export const blocksAddRowAbove = message({
  en: 'Add row above',
  'zh-CN': '在上方添加行',
  'zh-TW': '在上方新增一列',
  ja: '上に行を追加',
  fr: 'Ajouter une ligne au-dessus',
  es: 'Añadir fila encima',
  pt: 'Adicionar linha acima',
  de: 'Zeile darüber hinzufügen',
})

export const blocksAddColumnLeft = message({
  en: 'Add column left',
  'zh-CN': '在左侧添加列',
  'zh-TW': '在左側新增一欄',
  ja: '左に列を追加',
  fr: 'Ajouter une colonne à gauche',
  es: 'Añadir columna a la izquierda',
  pt: 'Adicionar coluna à esquerda',
  de: 'Spalte links hinzufügen',
})

/**
 * Ascending corresponds to A to Z. The Chinese and Japanese texts say "ascending order" instead of
 * naming letters, so changing the direction means editing both kinds of wording.
 */
export const blocksSortRowAscending = message({
  en: 'Sort row A to Z',
  'zh-CN': '本行升序排列',
  'zh-TW': '此列遞增排序',
  ja: '行を昇順に並べ替え',
  fr: 'Trier la ligne de A à Z',
  es: 'Ordenar fila de A a Z',
  pt: 'Ordenar linha de A a Z',
  de: 'Zeile von A bis Z sortieren',
})

export const blocksSortRowDescending = message({
  en: 'Sort row Z to A',
  'zh-CN': '本行降序排列',
  'zh-TW': '此列遞減排序',
  ja: '行を降順に並べ替え',
  fr: 'Trier la ligne de Z à A',
  es: 'Ordenar fila de Z a A',
  pt: 'Ordenar linha de Z a A',
  de: 'Zeile von Z bis A sortieren',
})

export const blocksSortColumnAscending = message({
  en: 'Sort column A to Z',
  'zh-CN': '本列升序排列',
  'zh-TW': '此欄遞增排序',
  ja: '列を昇順に並べ替え',
  fr: 'Trier la colonne de A à Z',
  es: 'Ordenar columna de A a Z',
  pt: 'Ordenar coluna de A a Z',
  de: 'Spalte von A bis Z sortieren',
})

export const blocksSortColumnDescending = message({
  en: 'Sort column Z to A',
  'zh-CN': '本列降序排列',
  'zh-TW': '此欄遞減排序',
  ja: '列を降順に並べ替え',
  fr: 'Trier la colonne de Z à A',
  es: 'Ordenar columna de Z a A',
  pt: 'Ordenar coluna de Z a A',
  de: 'Spalte von Z bis A sortieren',
})

/**
 * Clearing empties the row rather than removing it; the zh-TW and Japanese texts say outright that
 * the contents are cleared.
 */
export const blocksClearRow = message({
  en: 'Clear row',
  'zh-CN': '清空行',
  'zh-TW': '清除此列內容',
  ja: '行の内容を消去',
  fr: 'Vider la ligne',
  es: 'Vaciar fila',
  pt: 'Limpar linha',
  de: 'Zeile leeren',
})

export const blocksClearColumn = message({
  en: 'Clear column',
  'zh-CN': '清空列',
  'zh-TW': '清除此欄內容',
  ja: '列の内容を消去',
  fr: 'Vider la colonne',
  es: 'Vaciar columna',
  pt: 'Limpar coluna',
  de: 'Spalte leeren',
})

/**
 * Mentions neither row, column nor cell count, so the wording fits a selection of any shape.
 */
export const blocksClearCells = message({
  en: 'Clear contents',
  'zh-CN': '清空内容',
  'zh-TW': '清除內容',
  ja: '内容を消去',
  fr: 'Effacer le contenu',
  es: 'Borrar contenido',
  pt: 'Limpar conteúdo',
  de: 'Inhalt leeren',
})

export const blocksDuplicateRow = message({
  en: 'Duplicate row',
  'zh-CN': '创建行副本',
  'zh-TW': '建立此列的副本',
  ja: '行を複製',
  fr: 'Dupliquer la ligne',
  es: 'Duplicar fila',
  pt: 'Duplicar linha',
  de: 'Zeile duplizieren',
})

export const blocksDuplicateColumn = message({
  en: 'Duplicate column',
  'zh-CN': '创建列副本',
  'zh-TW': '建立此欄的副本',
  ja: '列を複製',
  fr: 'Dupliquer la colonne',
  es: 'Duplicar columna',
  pt: 'Duplicar coluna',
  de: 'Spalte duplizieren',
})

/**
 * Plural, since merging takes several cells, while the split label below is singular because it
 * acts on one.
 */
export const blocksMergeCells = message({
  en: 'Merge cells',
  'zh-CN': '合并单元格',
  'zh-TW': '合併儲存格',
  ja: 'セルを結合',
  fr: 'Fusionner les cellules',
  es: 'Combinar celdas',
  pt: 'Mesclar células',
  de: 'Zellen verbinden',
})

export const blocksSplitCell = message({
  en: 'Split cell',
  'zh-CN': '拆分单元格',
  'zh-TW': '分割儲存格',
  ja: 'セルを分割',
  fr: 'Scinder la cellule',
  es: 'Dividir celda',
  pt: 'Dividir célula',
  de: 'Zelle teilen',
})
