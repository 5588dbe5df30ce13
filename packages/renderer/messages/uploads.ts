import { message } from './message'

export const uploadTypeNotAccepted = message<{ name: string }>({
  en: ({ name }) => `“${name}” is a kind of file that cannot be attached.`,
  'zh-CN': ({ name }) => `不支持添加「${name}」这类文件。`,
  'zh-TW': ({ name }) => `不支援附加「${name}」這類檔案。`,
  ja: ({ name }) => `「${name}」は添付できない種類のファイルです。`,
  fr: ({ name }) => `Le format du fichier « ${name} » n’est pas accepté.`,
  es: ({ name }) => `No se pueden adjuntar archivos como “${name}”.`,
  pt: ({ name }) => `Não é possível anexar arquivos como “${name}”.`,
  de: ({ name }) => `Dateien wie „${name}“ lassen sich nicht anhängen.`,
})

export const uploadTooLarge = message<{ name: string; limit: string }>({
  en: ({ name, limit }) => `“${name}” is larger than ${limit}. Choose a smaller file.`,
  'zh-CN': ({ name, limit }) => `「${name}」超过了 ${limit}，请选择较小的文件。`,
  'zh-TW': ({ name, limit }) => `「${name}」超過 ${limit}，請選擇較小的檔案。`,
  ja: ({ name, limit }) => `「${name}」は${limit}を超えています。小さいファイルを選んでください。`,
  fr: ({ name, limit }) => `Le fichier « ${name} » dépasse ${limit}. Choisissez-en un plus petit.`,
  es: ({ name, limit }) => `“${name}” supera los ${limit}. Elige un archivo más pequeño.`,
  pt: ({ name, limit }) => `“${name}” tem mais de ${limit}. Escolha um arquivo menor.`,
  de: ({ name, limit }) => `Die Datei „${name}“ ist größer als ${limit}. Wähle eine kleinere.`,
})
