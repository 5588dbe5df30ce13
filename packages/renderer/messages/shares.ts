/*
 * Holds the wording of the list of published items: its empty and failed states, a service that
 * offers no publishing, and the fallback texts and notes for single entries. All texts are fixed
 * strings, so nothing has to be passed in. Titles and messages come in pairs that are meant to be
 * read together.
 */
import { message } from './message'

export const sharesEmptyTitle = message({
  en: 'Nothing is published',
  'zh-CN': '还没有发布内容',
  'zh-TW': '還沒有發佈內容',
  ja: '公開したものはありません',
  fr: 'Rien n’est publié',
  es: 'No hay nada publicado',
  pt: 'Nada publicado',
  de: 'Nichts veröffentlicht',
})

export const sharesEmptyMessage = message({
  en: 'Notes, chats and files you share appear here.',
  'zh-CN': '分享的笔记、对话和文件会显示在这里。',
  'zh-TW': '分享的筆記、對話和檔案會顯示在這裡。',
  ja: '共有したノート、チャット、ファイルがここに表示されます。',
  fr: 'Les notes, discussions et fichiers que vous partagez apparaissent ici.',
  es: 'Las notas, los chats y los archivos que compartas aparecen aquí.',
  pt: 'Notas, conversas e arquivos compartilhados aparecem aqui.',
  de: 'Notizen, Chats und Dateien, die du teilst, erscheinen hier.',
})

/**
 * Differs from the empty list: here the service has no publishing at all, so inviting the reader
 * to share something, as sharesEmptyMessage does, would mislead.
 */
export const sharesNotOffered = message({
  en: 'The service you are signed in to publishes nothing.',
  'zh-CN': '你登录的服务不提供发布功能。',
  'zh-TW': '你登入的服務不提供發佈功能。',
  ja: 'ログイン中のサービスでは公開できません。',
  fr: 'Le service auquel vous êtes connecté ne publie rien.',
  es: 'El servicio en el que has iniciado sesión no publica nada.',
  pt: 'O serviço em que você entrou não publica nada.',
  de: 'Der Dienst, bei dem du angemeldet bist, veröffentlicht nichts.',
})

export const sharesLoadFailedTitle = message({
  en: 'The list did not load',
  'zh-CN': '无法加载列表',
  'zh-TW': '無法載入清單',
  ja: 'リストを読み込めませんでした',
  fr: 'La liste ne s’est pas chargée',
  es: 'No se pudo cargar la lista',
  pt: 'A lista não carregou',
  de: 'Die Liste wurde nicht geladen',
})

/**
 * Reassures the reader that only the list failed to load and that the published items are still
 * online. Read it together with sharesLoadFailedTitle.
 */
export const sharesLoadFailedMessage = message({
  en: 'What you published stays online. Check the network.',
  'zh-CN': '已发布的内容不受影响，请检查网络。',
  'zh-TW': '已發佈的內容不受影響，請檢查網路。',
  ja: '公開中の内容に影響はありません。ネットワークを確認してください。',
  fr: 'Vos publications restent en ligne. Vérifiez le réseau.',
  es: 'Lo que publicaste sigue en línea. Revisa la red.',
  pt: 'O que você publicou continua no ar. Verifique a rede.',
  de: 'Was du veröffentlicht hast, bleibt online. Prüfe das Netzwerk.',
})

/**
 * Fills the place of a missing title, as shareNoDescription does for a missing description, so an
 * entry does not show a blank line.
 */
export const shareUntitled = message({
  en: 'Untitled',
  'zh-CN': '无标题',
  'zh-TW': '未命名',
  ja: '無題',
  fr: 'Sans titre',
  es: 'Sin título',
  pt: 'Sem título',
  de: 'Ohne Titel',
})

export const shareNoDescription = message({
  en: 'No description',
  'zh-CN': '没有说明',
  'zh-TW': '沒有說明',
  ja: '説明なし',
  fr: 'Aucune description',
  es: 'Sin descripción',
  pt: 'Sem descrição',
  de: 'Keine Beschreibung',
})

export const shareOpensInBrowser = message({
  en: 'Opens in the browser',
  'zh-CN': '在浏览器中打开',
  'zh-TW': '在瀏覽器中開啟',
  ja: 'ブラウザで開きます',
  fr: 'S’ouvre dans le navigateur',
  es: 'Se abre en el navegador',
  pt: 'Abre no navegador',
  de: 'Öffnet sich im Browser',
})

/**
 * Says "no longer", so it suits an item that was available once, not one that was never published.
 */
export const shareUnavailable = message({
  en: 'No longer available',
  'zh-CN': '已失效',
  'zh-TW': '已失效',
  ja: '現在は利用できません',
  fr: 'N’est plus disponible',
  es: 'Ya no está disponible',
  pt: 'Não está mais disponível',
  de: 'Nicht mehr verfügbar',
})
