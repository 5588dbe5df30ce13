/*
 * Holds the words for listing, switching on, using, writing, editing and deleting skills, with the
 * empty and failed states of each view. Fixed texts are plain strings, while labels that name one
 * skill or note are functions of that name or index. The opening prompt for creating a skill with
 * AI is not written here but taken from the shared chat phrases, and the words for edit, name and
 * save come from common-words. French, Spanish and Portuguese use a feminine noun for a skill,
 * which shows in many of the texts, so check agreement when rewording.
 */
import { SKILL_BEGINNINGS } from '#shared/backend-api/chat-phrases'
import { message } from './message'

export { commonEdit as skillEdit, commonName as skillName, commonSave as skillSave } from './common-words'

/**
 * Comes before skillsIntroUse, whose "it" refers to the skill named here. The two are separate
 * messages so that they can be placed apart, but their order matters.
 */
export const skillsIntro = message({
  en: 'A skill teaches the AI one way of working.',
  'zh-CN': '每个技能教会 AI 一种做事的方法。',
  'zh-TW': '每個技能教會 AI 一種做事的方法。',
  ja: 'スキルを使うと、AIに仕事の進め方を教えられます。',
  fr: 'Une compétence apprend à l’IA une façon de travailler.',
  es: 'Una habilidad enseña a la IA una forma de trabajar.',
  pt: 'Uma habilidade ensina à IA um jeito de trabalhar.',
  de: 'Ein Skill bringt der KI eine Arbeitsweise bei.',
})

/**
 * Depends on skillsIntro for its subject: "Turn it on", "Activez-la" and "Actívala" name no skill
 * themselves.
 */
export const skillsIntroUse = message({
  en: 'Turn it on once, use it in any chat.',
  'zh-CN': '开启一次，所有对话都能用。',
  'zh-TW': '開啟一次，所有對話都能用。',
  ja: '一度オンにすれば、どのチャットでも使えます。',
  fr: 'Activez-la une fois, utilisez-la dans toutes vos discussions.',
  es: 'Actívala una vez y úsala en cualquier chat.',
  pt: 'Ative uma vez e use em qualquer conversa.',
  de: 'Einmal einschalten, in jedem Chat nutzen.',
})

export const skillsCreate = message({
  en: 'New skill',
  'zh-CN': '新技能',
  'zh-TW': '新技能',
  ja: '新規スキル',
  fr: 'Nouvelle compétence',
  es: 'Nueva habilidad',
  pt: 'Nova habilidade',
  de: 'Neuer Skill',
})

/**
 * One of two ways to start a new skill; skillsCreateByHand is the other.
 */
export const skillsCreateWithAi = message({
  en: 'Create with AI',
  'zh-CN': '用 AI 创建',
  'zh-TW': '用 AI 建立',
  ja: 'AIと一緒に作る',
  fr: 'Créer avec l’IA',
  es: 'Crear con IA',
  pt: 'Criar com IA',
  de: 'Mit KI erstellen',
})

/**
 * Spanish "Escribirla" and French "L’écrire" point back to the skill, so the text needs a mention
 * of one nearby.
 */
export const skillsCreateByHand = message({
  en: 'Write it yourself',
  'zh-CN': '自己编写',
  'zh-TW': '自己撰寫',
  ja: '自分で書く',
  fr: 'L’écrire vous-même',
  es: 'Escribirla',
  pt: 'Criar do zero',
  de: 'Selbst schreiben',
})

/**
 * The whole table of languages comes from the shared module, so it must keep the shape that
 * message accepts. Change the wording there, and remember that it sits among the chat phrases and
 * not only among interface texts.
 */
export const skillsAiPrompt = message(SKILL_BEGINNINGS)

/**
 * Describes a state, where skillTurnOn names the action that leads to it. Activée, Activada and
 * Ativada agree with the feminine word for a skill, so do not reuse this for other switches.
 */
export const skillOn = message({
  en: 'On',
  'zh-CN': '已开启',
  'zh-TW': '已開啟',
  ja: 'オン',
  fr: 'Activée',
  es: 'Activada',
  pt: 'Ativada',
  de: 'Ein',
})

export const skillTurnOn = message({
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
 * Says which skill is meant, since skillTurnOn reads the same for each one in a list. The name is
 * inserted as it is, inside the quotation marks of the language: "Summary" gives “Summary” in
 * English, „Summary“ in German and 「Summary」 in Japanese.
 */
export const skillTurnOnLabel = message<{ name: string }>({
  en: ({ name }) => `Turn on “${name}”`,
  'zh-CN': ({ name }) => `开启「${name}」`,
  'zh-TW': ({ name }) => `開啟「${name}」`,
  ja: ({ name }) => `「${name}」をオンにする`,
  fr: ({ name }) => `Activer « ${name} »`,
  es: ({ name }) => `Activar “${name}”`,
  pt: ({ name }) => `Ativar “${name}”`,
  de: ({ name }) => `„${name}“ einschalten`,
})

export const skillUse = message({
  en: 'Use',
  'zh-CN': '使用',
  'zh-TW': '使用',
  ja: '使う',
  fr: 'Utiliser',
  es: 'Usar',
  pt: 'Usar',
  de: 'Nutzen',
})

/**
 * The full form of skillUse, naming both the skill and the place where it will be used.
 */
export const skillUseLabel = message<{ name: string }>({
  en: ({ name }) => `Use “${name}” in a chat`,
  'zh-CN': ({ name }) => `在对话中使用「${name}」`,
  'zh-TW': ({ name }) => `在對話中使用「${name}」`,
  ja: ({ name }) => `「${name}」をチャットで使う`,
  fr: ({ name }) => `Utiliser « ${name} » dans une discussion`,
  es: ({ name }) => `Usar “${name}” en un chat`,
  pt: ({ name }) => `Usar “${name}” em uma conversa`,
  de: ({ name }) => `„${name}“ in einem Chat nutzen`,
})

/**
 * Means that skills may exist but a search found none of them. For a list with nothing in it,
 * skillsNone is the right text.
 */
export const skillsNoMatch = message({
  en: 'No matching skills',
  'zh-CN': '没有匹配的技能',
  'zh-TW': '沒有符合的技能',
  ja: '一致するスキルはありません',
  fr: 'Aucune compétence ne correspond',
  es: 'Ninguna habilidad coincide',
  pt: 'Nenhuma habilidade corresponde',
  de: 'Keine passenden Skills',
})

/**
 * Heads the empty list, with skillsNoneHint as the explanation below it.
 */
export const skillsNone = message({
  en: 'No skills yet',
  'zh-CN': '还没有技能',
  'zh-TW': '還沒有技能',
  ja: 'スキルはまだありません',
  fr: 'Aucune compétence pour l’instant',
  es: 'Todavía no hay habilidades',
  pt: 'Nenhuma habilidade ainda',
  de: 'Noch keine Skills',
})

export const skillsNoneHint = message({
  en: 'Write down how you want something done, and the AI follows it.',
  'zh-CN': '写下你想要的做法，AI 会照着做。',
  'zh-TW': '寫下你想要的做法，AI 會照著做。',
  ja: 'やり方を書いておくと、AIがそのとおりに進めます。',
  fr: 'Décrivez comment vous voulez qu’une chose soit faite : l’IA s’y tient.',
  es: 'Escribe cómo quieres que se haga algo y la IA lo seguirá.',
  pt: 'Escreva como você quer que algo seja feito, e a IA segue.',
  de: 'Schreib auf, wie du etwas erledigt haben willst, und die KI hält sich daran.',
})

/**
 * For the whole list, while skillLoadFailed is for a single skill. Chinese and Japanese do not
 * mark the plural here, so their wording is the same in both messages.
 */
export const skillsLoadFailed = message({
  en: 'The skills did not load',
  'zh-CN': '无法加载技能',
  'zh-TW': '無法載入技能',
  ja: 'スキルを読み込めませんでした',
  fr: 'Les compétences ne se sont pas chargées',
  es: 'No se pudieron cargar las habilidades',
  pt: 'As habilidades não carregaram',
  de: 'Die Skills wurden nicht geladen',
})

/**
 * Tells the user that a failed load has not removed anything, and so belongs with skillsLoadFailed
 * and not with a skill that is gone.
 */
export const skillsFailedHint = message({
  en: 'Your skills are safe. Check the network.',
  'zh-CN': '技能都还在，请检查网络。',
  'zh-TW': '技能都還在，請檢查網路。',
  ja: 'スキルは保存されています。ネットワークを確認してください。',
  fr: 'Vos compétences sont conservées. Vérifiez le réseau.',
  es: 'Tus habilidades están a salvo. Revisa la red.',
  pt: 'Suas habilidades estão salvas. Verifique a rede.',
  de: 'Deine Skills sind sicher. Prüfe das Netzwerk.',
})

export const skillLoadFailed = message({
  en: 'The skill did not load',
  'zh-CN': '无法加载技能',
  'zh-TW': '無法載入技能',
  ja: 'スキルを読み込めませんでした',
  fr: 'La compétence ne s’est pas chargée',
  es: 'No se pudo cargar la habilidad',
  pt: 'A habilidade não carregou',
  de: 'Der Skill wurde nicht geladen',
})

/**
 * Differs from skillLoadFailed in that trying again cannot help: the skill itself is no longer
 * there.
 */
export const skillGone = message({
  en: 'This skill no longer exists',
  'zh-CN': '这个技能已不存在',
  'zh-TW': '這個技能已不存在',
  ja: 'このスキルはもうありません',
  fr: 'Cette compétence n’existe plus',
  es: 'Esta habilidad ya no existe',
  pt: 'Esta habilidade não existe mais',
  de: 'Diesen Skill gibt es nicht mehr',
})

/**
 * Names the skill so that the same menu on several skills can be told apart.
 */
export const skillActions = message<{ name: string }>({
  en: ({ name }) => `Actions for “${name}”`,
  'zh-CN': ({ name }) => `「${name}」的操作`,
  'zh-TW': ({ name }) => `「${name}」的操作`,
  ja: ({ name }) => `「${name}」の操作`,
  fr: ({ name }) => `Actions pour « ${name} »`,
  es: ({ name }) => `Acciones de “${name}”`,
  pt: ({ name }) => `Ações de “${name}”`,
  de: ({ name }) => `Aktionen für „${name}“`,
})

export const skillDelete = message({
  en: 'Delete skill',
  'zh-CN': '删除技能',
  'zh-TW': '刪除技能',
  ja: 'スキルを削除',
  fr: 'Supprimer la compétence',
  es: 'Eliminar habilidad',
  pt: 'Excluir habilidade',
  de: 'Skill löschen',
})

/**
 * Asks the question only; skillDeleteDescription adds which skill it is and what will be lost.
 */
export const skillDeleteTitle = message({
  en: 'Delete this skill?',
  'zh-CN': '要删除这个技能吗？',
  'zh-TW': '要刪除這個技能嗎？',
  ja: 'このスキルを削除しますか？',
  fr: 'Supprimer cette compétence ?',
  es: '¿Eliminar esta habilidad?',
  pt: 'Excluir esta habilidade?',
  de: 'Diesen Skill löschen?',
})

/**
 * Spells out the effect: the skill and its instruction go for good, while chats that used it stay.
 * If deleting ever works differently, this text has to change with it.
 */
export const skillDeleteDescription = message<{ name: string }>({
  en: ({ name }) => `“${name}” and its instruction will be deleted for good. Chats that used it are kept.`,
  'zh-CN': ({ name }) => `将永久删除「${name}」及其指令，用过它的对话会保留。`,
  'zh-TW': ({ name }) => `將永久刪除「${name}」及其指令，用過它的對話會保留。`,
  ja: ({ name }) => `「${name}」とその指示は完全に削除されます。使ったチャットは残ります。`,
  // The participle is feminine plural because it covers both the skill and its instruction.
  fr: ({ name }) =>
    `« ${name} » et son instruction seront supprimées définitivement. Les discussions qui l’ont utilisée sont conservées.`,
  es: ({ name }) => `“${name}” y su instrucción se eliminarán para siempre. Los chats que la usaron se conservan.`,
  pt: ({ name }) => `“${name}” e sua instrução serão excluídas para sempre. As conversas que a usaram são mantidas.`,
  // German puts the noun "Skill" before the name, which gives "seine" and "ihn" later in the text
  // a masculine word to refer to.
  de: ({ name }) =>
    `Der Skill „${name}“ und seine Anweisung werden endgültig gelöscht. Chats, die ihn genutzt haben, bleiben erhalten.`,
})

/**
 * Reads the same as skillsCreate in every language but is a message of its own, so a title and a
 * button can be reworded separately. Change both if they should stay alike.
 */
export const skillNewTitle = message({
  en: 'New skill',
  'zh-CN': '新技能',
  'zh-TW': '新技能',
  ja: '新規スキル',
  fr: 'Nouvelle compétence',
  es: 'Nueva habilidad',
  pt: 'Nova habilidade',
  de: 'Neuer Skill',
})

export const skillEditTitle = message({
  en: 'Edit skill',
  'zh-CN': '编辑技能',
  'zh-TW': '編輯技能',
  ja: 'スキルを編集',
  fr: 'Modifier la compétence',
  es: 'Editar habilidad',
  pt: 'Editar habilidade',
  de: 'Skill bearbeiten',
})

export const skillDescription = message({
  en: 'Description',
  'zh-CN': '简介',
  'zh-TW': '簡介',
  ja: '説明',
  fr: 'Description',
  es: 'Descripción',
  pt: 'Descrição',
  de: 'Beschreibung',
})

/**
 * Asks for the purpose in one sentence; the steps themselves belong in the instruction, which
 * skillInstructionHint explains.
 */
export const skillDescriptionHint = message({
  en: 'One sentence that says what it is for.',
  'zh-CN': '用一句话说明它的用途。',
  'zh-TW': '用一句話說明它的用途。',
  ja: '何のためのスキルか、1文で書きます。',
  fr: 'Une phrase qui dit à quoi elle sert.',
  es: 'Una frase que diga para qué sirve.',
  pt: 'Uma frase que diga para que serve.',
  de: 'Ein Satz, der sagt, wofür er da ist.',
})

export const skillInstruction = message({
  en: 'Instruction',
  'zh-CN': '指令',
  'zh-TW': '指令',
  ja: '指示',
  fr: 'Instruction',
  es: 'Instrucción',
  pt: 'Instrução',
  de: 'Anweisung',
})

/**
 * Asks for what to avoid as well as what to do, so that the writer states limits and not just
 * steps.
 */
export const skillInstructionHint = message({
  en: 'What the AI should do, step by step, and what it should leave out.',
  'zh-CN': '写明 AI 该怎么一步步做，以及不要做什么。',
  'zh-TW': '寫明 AI 該怎麼一步步做，以及不要做什麼。',
  ja: 'AIにしてほしいことを順番に、してほしくないことも書きます。',
  fr: 'Ce que l’IA doit faire, étape par étape, et ce qu’elle doit éviter.',
  es: 'Lo que la IA debe hacer, paso a paso, y lo que debe evitar.',
  pt: 'O que a IA deve fazer, passo a passo, e o que deve evitar.',
  de: 'Was die KI Schritt für Schritt tun und was sie weglassen soll.',
})

/**
 * Assures the user that the typed text is still in place, so the form must stay open and filled
 * when this appears.
 */
export const skillNotSaved = message({
  en: 'The skill was not saved. Your text is still here.',
  'zh-CN': '技能没有保存，你写的内容还在这里。',
  'zh-TW': '技能沒有儲存，你寫的內容還在這裡。',
  ja: 'スキルを保存できませんでした。入力した内容はそのまま残っています。',
  fr: 'La compétence n’a pas été sauvegardée. Votre texte est toujours là.',
  es: 'La habilidad no se guardó. Tu texto sigue aquí.',
  pt: 'A habilidade não foi salva. Seu texto continua aqui.',
  de: 'Der Skill wurde nicht gespeichert. Dein Text ist noch da.',
})

/**
 * The index is a string, so a caller with a number converts it first. "3" gives "Open note 3" in
 * English and ノート3を開く, without spaces, in Japanese.
 */
export const skillReference = message<{ index: string }>({
  en: ({ index }) => `Open note ${index}`,
  'zh-CN': ({ index }) => `打开笔记 ${index}`,
  'zh-TW': ({ index }) => `開啟筆記 ${index}`,
  ja: ({ index }) => `ノート${index}を開く`,
  fr: ({ index }) => `Ouvrir la note ${index}`,
  es: ({ index }) => `Abrir la nota ${index}`,
  pt: ({ index }) => `Abrir a nota ${index}`,
  de: ({ index }) => `Notiz ${index} öffnen`,
})
