/*
 * Holds the wording, in eight languages, for naming folders and smart topics, choosing their tags
 * and picking an emoji. Each constant is built once, when the module loads, by handing `message`
 * an object with one entry per language. No text here takes parameters, so the entries are plain
 * strings. Three more texts are passed on from './common-words' under topic names, so a change to
 * their wording there also reaches whatever else uses them.
 */
import { message } from './message'

export { commonAdd as topicAddTag, commonName as topicName, commonNoEmoji as topicEmojiNone } from './common-words'

/**
 * Speaks of renaming, while topicEditSmart speaks of editing: a smart topic has tags to change as
 * well as a name.
 */
export const topicRenameFolder = message({
  en: 'Rename folder',
  'zh-CN': '重命名文件夹',
  'zh-TW': '重新命名資料夾',
  ja: 'フォルダ名を変更',
  fr: 'Renommer le dossier',
  es: 'Cambiar nombre de la carpeta',
  pt: 'Renomear pasta',
  de: 'Ordner umbenennen',
})

/**
 * Keeps the term for a smart topic that topicSmartRefused also uses, so the two should change
 * together in each language.
 */
export const topicEditSmart = message({
  en: 'Edit smart topic',
  'zh-CN': '编辑智能主题',
  'zh-TW': '編輯智慧主題',
  ja: 'スマートトピックを編集',
  fr: 'Modifier le sujet intelligent',
  es: 'Editar tema inteligente',
  pt: 'Editar tópico inteligente',
  de: 'Smartes Thema bearbeiten',
})

/**
 * Names no object, so the same word fits a folder and a smart topic.
 */
export const topicCreate = message({
  en: 'Create',
  'zh-CN': '创建',
  'zh-TW': '建立',
  ja: '作成',
  fr: 'Créer',
  es: 'Crear',
  pt: 'Criar',
  de: 'Erstellen',
})

/**
 * Stands apart from topicSmartPlaceholder because the noun differs; no language here has one word
 * that covers both.
 */
export const topicFolderPlaceholder = message({
  en: 'Folder name',
  'zh-CN': '文件夹名称',
  'zh-TW': '資料夾名稱',
  ja: 'フォルダ名',
  fr: 'Nom du dossier',
  es: 'Nombre de la carpeta',
  pt: 'Nome da pasta',
  de: 'Ordnername',
})

/**
 * Says just "topic" in all eight languages, without the word "smart" that topicEditSmart and
 * topicSmartRefused carry.
 */
export const topicSmartPlaceholder = message({
  en: 'Topic name',
  'zh-CN': '主题名称',
  'zh-TW': '主題名稱',
  ja: 'トピック名',
  fr: 'Nom du sujet',
  es: 'Nombre del tema',
  pt: 'Nome do tópico',
  de: 'Name des Themas',
})

/**
 * Mentions neither folder nor topic, so one text serves both kinds of name.
 */
export const topicNameMissing = message({
  en: 'Enter a name.',
  'zh-CN': '请输入名称。',
  'zh-TW': '請輸入名稱。',
  ja: '名前を入力してください。',
  fr: 'Saisissez un nom.',
  es: 'Escribe un nombre.',
  pt: 'Digite um nome.',
  de: 'Gib einen Namen ein.',
})

/**
 * Gives no number, so the text stays right if the permitted length changes. It asks the user to
 * shorten the name, whereas topicNameCut reports that text has already been removed.
 */
export const topicNameTooLong = message({
  en: 'The name is too long. Shorten it.',
  'zh-CN': '名称过长，请缩短。',
  'zh-TW': '名稱過長，請縮短。',
  ja: '名前が長すぎます。短くしてください。',
  fr: 'Le nom est trop long. Raccourcissez-le.',
  es: 'El nombre es demasiado largo. Acórtalo.',
  pt: 'O nome é longo demais. Encurte-o.',
  de: 'Der Name ist zu lang. Kürze ihn.',
})

/**
 * Reports something already done and asks for nothing, so it must not replace topicNameTooLong,
 * which leaves the shortening to the user.
 */
export const topicNameCut = message({
  en: 'The text was cut to fit.',
  'zh-CN': '超出的文字已截去。',
  'zh-TW': '超出的文字已截去。',
  ja: '入りきらない部分を省きました。',
  fr: 'Le texte a été raccourci.',
  es: 'Se recortó el texto.',
  pt: 'O texto foi cortado.',
  de: 'Der Text wurde gekürzt.',
})

/**
 * Says that the name "may" be in use, because a refused save does not prove that cause. Every
 * translation keeps this doubt, and a new one has to keep it too.
 */
export const topicFolderRefused = message({
  en: 'The folder was not saved. This name may be in use: choose another.',
  'zh-CN': '没能保存文件夹。此名称可能已在使用，请换一个。',
  'zh-TW': '無法儲存資料夾。這個名稱可能已在使用，請換一個。',
  ja: 'フォルダを保存できませんでした。この名前は使用中の可能性があります。別の名前にしてください。',
  fr: 'Le dossier n’a pas été sauvegardé. Ce nom est peut-être déjà pris : choisissez-en un autre.',
  es: 'La carpeta no se guardó. Puede que este nombre ya exista: elige otro.',
  pt: 'A pasta não foi salva. Este nome pode já estar em uso: escolha outro.',
  de: 'Der Ordner wurde nicht gespeichert. Der Name ist vielleicht schon vergeben: Wähle einen anderen.',
})

/**
 * Repeats topicFolderRefused as a whole sentence instead of filling in a noun, since the noun
 * changes the grammar around it: Spanish has "La carpeta no se guardó" but "El tema inteligente no
 * se guardó", and German changes "Der Ordner" to "Das smarte Thema".
 */
export const topicSmartRefused = message({
  en: 'The smart topic was not saved. This name may be in use: choose another.',
  'zh-CN': '没能保存智能主题。此名称可能已在使用，请换一个。',
  'zh-TW': '無法儲存智慧主題。這個名稱可能已在使用，請換一個。',
  ja: 'スマートトピックを保存できませんでした。この名前は使用中の可能性があります。別の名前にしてください。',
  fr: 'Le sujet intelligent n’a pas été sauvegardé. Ce nom est peut-être déjà pris : choisissez-en un autre.',
  es: 'El tema inteligente no se guardó. Puede que este nombre ya exista: elige otro.',
  pt: 'O tópico inteligente não foi salvo. Este nome pode já estar em uso: escolha outro.',
  de: 'Das smarte Thema wurde nicht gespeichert. Der Name ist vielleicht schon vergeben: Wähle einen anderen.',
})

/**
 * One matching tag is enough: with the tags "work" and "travel" chosen, a note tagged only
 * "travel" is listed. Translations must say "any", not "all", or they would describe a different
 * rule.
 */
export const topicTagsHint = message({
  en: 'Notes with any of these tags appear in this topic.',
  'zh-CN': '带有其中任一标签的笔记会出现在此主题中。',
  'zh-TW': '帶有其中任一標籤的筆記會出現在這個主題中。',
  ja: 'いずれかのタグが付いたノートがこのトピックに表示されます。',
  fr: 'Les notes portant l’un de ces tags apparaissent dans ce sujet.',
  es: 'Las notas con alguna de estas etiquetas aparecen en este tema.',
  pt: 'As notas com qualquer uma destas tags aparecem neste tópico.',
  de: 'Notizen mit einem dieser Schlagwörter erscheinen in diesem Thema.',
})

/**
 * Goes with the rule in topicTagsHint: with no tag chosen, no note could match and the topic would
 * stay empty.
 */
export const topicTagsMissing = message({
  en: 'Choose at least one tag.',
  'zh-CN': '请至少选择一个标签。',
  'zh-TW': '請至少選擇一個標籤。',
  ja: 'タグを1つ以上選択してください。',
  fr: 'Choisissez au moins un tag.',
  es: 'Elige al menos una etiqueta.',
  pt: 'Escolha pelo menos uma tag.',
  de: 'Wähle mindestens ein Schlagwort.',
})

/**
 * Uses the same word for a tag as topicTagsHint and topicTagsMissing, such as "Schlagwort" in
 * German and "etiqueta" in Spanish.
 */
export const topicNewTag = message({
  en: 'New tag',
  'zh-CN': '新标签',
  'zh-TW': '新標籤',
  ja: '新規タグ',
  fr: 'Nouveau tag',
  es: 'Nueva etiqueta',
  pt: 'Nova tag',
  de: 'Neues Schlagwort',
})

/**
 * Counterpart of topicEmojiNone, which stands for having no emoji.
 */
export const topicEmoji = message({
  en: 'Choose emoji',
  'zh-CN': '选择表情',
  'zh-TW': '選擇表情符號',
  ja: '絵文字を選択',
  fr: 'Choisir un emoji',
  es: 'Elegir emoji',
  pt: 'Escolher emoji',
  de: 'Emoji auswählen',
})

export const topicEmojiSearch = message({
  en: 'Search emoji',
  'zh-CN': '搜索表情',
  'zh-TW': '搜尋表情符號',
  ja: '絵文字を検索',
  fr: 'Rechercher un emoji',
  es: 'Buscar emoji',
  pt: 'Buscar emoji',
  de: 'Emoji suchen',
})

/**
 * First of nine names for groups of emoji, ending with emojiFlags. Smileys and people are separate
 * groups here, so each needs its own name.
 */
export const emojiSmileys = message({
  en: 'Smileys',
  'zh-CN': '笑脸',
  'zh-TW': '笑臉',
  ja: 'スマイリー',
  fr: 'Émoticônes',
  es: 'Caritas',
  pt: 'Carinhas',
  de: 'Smileys',
})

export const emojiPeople = message({
  en: 'People',
  'zh-CN': '人物',
  'zh-TW': '人物',
  ja: '人',
  fr: 'Personnes',
  es: 'Personas',
  pt: 'Pessoas',
  de: 'Menschen',
})

/**
 * The text is wider than the constant's name: animals belong to this group too.
 */
export const emojiNature = message({
  en: 'Animals and nature',
  'zh-CN': '动物与自然',
  'zh-TW': '動物與自然',
  ja: '動物と自然',
  fr: 'Animaux et nature',
  es: 'Animales y naturaleza',
  pt: 'Animais e natureza',
  de: 'Tiere und Natur',
})

/**
 * Covers drinks as well, though the constant's name mentions only food.
 */
export const emojiFood = message({
  en: 'Food and drink',
  'zh-CN': '食物与饮料',
  'zh-TW': '食物與飲料',
  ja: '食べ物と飲み物',
  fr: 'Nourriture et boissons',
  es: 'Comida y bebida',
  pt: 'Comida e bebida',
  de: 'Essen und Trinken',
})

export const emojiActivities = message({
  en: 'Activities',
  'zh-CN': '活动',
  'zh-TW': '活動',
  ja: 'アクティビティ',
  fr: 'Activités',
  es: 'Actividades',
  pt: 'Atividades',
  de: 'Aktivitäten',
})

/**
 * Covers places as well as travel, so the text must keep both words.
 */
export const emojiTravel = message({
  en: 'Travel and places',
  'zh-CN': '旅行与地点',
  'zh-TW': '旅遊與地點',
  ja: '旅行と場所',
  fr: 'Voyages et lieux',
  es: 'Viajes y lugares',
  pt: 'Viagens e lugares',
  de: 'Reisen und Orte',
})

export const emojiObjects = message({
  en: 'Objects',
  'zh-CN': '物品',
  'zh-TW': '物品',
  ja: '物',
  fr: 'Objets',
  es: 'Objetos',
  pt: 'Objetos',
  de: 'Objekte',
})

export const emojiSymbols = message({
  en: 'Symbols',
  'zh-CN': '符号',
  'zh-TW': '符號',
  ja: '記号',
  fr: 'Symboles',
  es: 'Símbolos',
  pt: 'Símbolos',
  de: 'Symbole',
})

export const emojiFlags = message({
  en: 'Flags',
  'zh-CN': '旗帜',
  'zh-TW': '旗幟',
  ja: '旗',
  fr: 'Drapeaux',
  es: 'Banderas',
  pt: 'Bandeiras',
  de: 'Flaggen',
})
