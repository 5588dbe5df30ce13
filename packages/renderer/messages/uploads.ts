/*
 * Explains, in eight languages, why a chosen file was not attached, and mostly what to do instead.
 * Except for the one about videos, each text is a function that puts the file's name into the
 * sentence, in the quotation marks usual for that language. Callers therefore pass the bare name,
 * without quotes of their own.
 */
import { message } from './message'

export const uploadTypeNotAccepted = message<{ name: string }>({
  en: ({ name }) => `Files like “${name}” cannot be attached.`,
  'zh-CN': ({ name }) => `不支持添加「${name}」这类文件。`,
  'zh-TW': ({ name }) => `不支援附加「${name}」這類檔案。`,
  ja: ({ name }) => `「${name}」は添付できない種類のファイルです。`,
  fr: ({ name }) => `Le format du fichier « ${name} » n’est pas accepté.`,
  es: ({ name }) => `No se pueden adjuntar archivos como “${name}”.`,
  pt: ({ name }) => `Não é possível anexar arquivos como “${name}”.`,
  de: ({ name }) => `Dateien wie „${name}“ lassen sich nicht anhängen.`,
})

/**
 * Takes no name, so it reads the same for one refused video or several.
 */
export const uploadVideoRefused = message({
  en: 'Videos cannot be attached.',
  'zh-CN': '无法添加视频。',
  'zh-TW': '無法附加影片。',
  ja: '動画は添付できません。',
  fr: 'Les vidéos ne peuvent pas être jointes.',
  es: 'No se pueden adjuntar videos.',
  pt: 'Não é possível anexar vídeos.',
  de: 'Videos lassen sich nicht anhängen.',
})

/**
 * The name is that of the folder itself; the files inside it are what the user is asked to attach.
 */
export const uploadFolderRefused = message<{ name: string }>({
  en: ({ name }) => `“${name}” is a folder. Attach the files in it instead.`,
  'zh-CN': ({ name }) => `「${name}」是文件夹，请改为添加其中的文件。`,
  'zh-TW': ({ name }) => `「${name}」是資料夾，請改為附加其中的檔案。`,
  ja: ({ name }) => `「${name}」はフォルダです。中のファイルを添付してください。`,
  fr: ({ name }) => `« ${name} » est un dossier. Joignez plutôt les fichiers qu’il contient.`,
  es: ({ name }) => `“${name}” es una carpeta. Adjunta los archivos que contiene.`,
  pt: ({ name }) => `“${name}” é uma pasta. Anexe os arquivos que estão nela.`,
  de: ({ name }) => `„${name}“ ist ein Ordner. Hänge stattdessen die Dateien darin an.`,
})

/**
 * The limit is a string that must already contain its unit: "a.pdf" and "20 MB" give “a.pdf” is
 * larger than 20 MB.
 */
export const uploadTooLarge = message<{ name: string; limit: string }>({
  en: ({ name, limit }) => `“${name}” is larger than ${limit}. Choose a smaller file.`,
  'zh-CN': ({ name, limit }) => `「${name}」超过了 ${limit}，请选择较小的文件。`,
  'zh-TW': ({ name, limit }) => `「${name}」超過 ${limit}，請選擇較小的檔案。`,
  ja: ({ name, limit }) => `「${name}」は${limit}を超えています。小さいファイルを選んでください。`,
  fr: ({ name, limit }) => `Le fichier « ${name} » dépasse ${limit}. Choisissez-en un plus petit.`,
  // The plural article "los" comes before the limit, so it has to read as a quantity, as in "los
  // 20 MB".
  es: ({ name, limit }) => `“${name}” supera los ${limit}. Elige un archivo más pequeño.`,
  pt: ({ name, limit }) => `“${name}” tem mais de ${limit}. Escolha um arquivo menor.`,
  de: ({ name, limit }) => `Die Datei „${name}“ ist größer als ${limit}. Wähle eine kleinere.`,
})

/**
 * Covers a changed and a deleted file in one text, since choosing it again is the answer to both.
 */
export const uploadFileChanged = message<{ name: string }>({
  en: ({ name }) => `“${name}” was changed or deleted after you chose it. Choose it again.`,
  'zh-CN': ({ name }) => `「${name}」在选择后被修改或删除，请重新选择。`,
  'zh-TW': ({ name }) => `「${name}」在選擇後已變更或刪除，請重新選擇。`,
  ja: ({ name }) => `「${name}」は選択後に変更または削除されました。もう一度選んでください。`,
  // Starts with "Le fichier" so that "modifié" and "supprimé" agree with that noun, whatever the
  // file is called. German does the same with "Die Datei" and "sie".
  fr: ({ name }) => `Le fichier « ${name} » a été modifié ou supprimé entre-temps. Choisissez-le à nouveau.`,
  es: ({ name }) => `“${name}” se modificó o se eliminó después de elegirlo. Elígelo otra vez.`,
  pt: ({ name }) => `“${name}” foi alterado ou excluído depois de escolhido. Escolha-o de novo.`,
  de: ({ name }) => `Die Datei „${name}“ wurde inzwischen geändert oder gelöscht. Wähle sie noch einmal aus.`,
})
