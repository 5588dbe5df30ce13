/*
 * Words the course of an app update in eight languages: searching, downloading, ready, installing,
 * and the ways in which these can fail. Most entries are plain strings; those that show a version
 * number or a reason are functions that receive it by name. Downloading and ready each come in two
 * forms, one with the version and one without, so a caller that does not know the version still
 * has a complete sentence. Nothing here keeps track of the state; the code that shows a text has
 * to choose the one that fits.
 */
import { message } from './message'

export const updatesTitle = message({
  en: 'Updates',
  'zh-CN': '更新',
  'zh-TW': '更新',
  ja: 'アップデート',
  fr: 'Mises à jour',
  es: 'Actualizaciones',
  pt: 'Atualizações',
  de: 'Updates',
})

/**
 * Label for starting a search by hand; updatesChecking describes the search while it runs.
 */
export const updatesCheck = message({
  en: 'Check for updates',
  'zh-CN': '检查更新',
  'zh-TW': '檢查更新',
  ja: 'アップデートを確認',
  fr: 'Rechercher une mise à jour',
  es: 'Buscar actualizaciones',
  pt: 'Buscar atualizações',
  de: 'Nach Updates suchen',
})

/**
 * Names the restart first, so the user knows before choosing it that the app will close.
 */
export const updatesInstall = message({
  en: 'Restart and update',
  'zh-CN': '重启并更新',
  'zh-TW': '重新啟動並更新',
  ja: '再起動して更新',
  fr: 'Redémarrer et mettre à jour',
  es: 'Reiniciar y actualizar',
  pt: 'Reiniciar e atualizar',
  de: 'Neu starten und aktualisieren',
})

/**
 * Puts the update off without refusing it for good. Four of the languages, French and German among
 * them, say "later" outright, so the wording would not suit a permanent refusal.
 */
export const updatesLater = message({
  en: 'Not now',
  'zh-CN': '暂不',
  'zh-TW': '稍後',
  ja: 'あとで',
  fr: 'Plus tard',
  es: 'Ahora no',
  pt: 'Agora não',
  de: 'Später',
})

/**
 * Concerns a version that cannot update itself, not the lack of a newer one; updatesNewest covers
 * that case.
 */
export const updatesUnavailable = message({
  en: 'This version does not update itself.',
  'zh-CN': '这个版本不会自动更新。',
  'zh-TW': '這個版本不會自動更新。',
  ja: 'このバージョンは自動では更新されません。',
  fr: 'Cette version ne se met pas à jour elle-même.',
  es: 'Esta versión no se actualiza sola.',
  pt: 'Esta versão não se atualiza sozinha.',
  de: 'Diese Version aktualisiert sich nicht selbst.',
})

/**
 * For the app running as a web page, where reloading takes the place of downloading and
 * installing.
 */
export const updatesInBrowser = message({
  en: 'Reload the page to get the newest version.',
  'zh-CN': '重新加载页面即可获得最新版本。',
  'zh-TW': '重新載入頁面即可取得最新版本。',
  ja: 'ページを再読み込みすると最新バージョンになります。',
  fr: 'Rechargez la page pour obtenir la version la plus récente.',
  es: 'Recarga la página para obtener la versión más reciente.',
  pt: 'Recarregue a página para ter a versão mais recente.',
  de: 'Lade die Seite neu, um die neueste Version zu bekommen.',
})

/**
 * Describes what happens in general while nothing is under way, so it promises neither that a new
 * version exists nor that one is being fetched.
 */
export const updatesIdle = message({
  en: 'New versions are downloaded in the background.',
  'zh-CN': '新版本会在后台下载。',
  'zh-TW': '新版本會在背景下載。',
  ja: '新しいバージョンはバックグラウンドでダウンロードされます。',
  fr: 'Les nouvelles versions sont téléchargées en arrière-plan.',
  es: 'Las versiones nuevas se descargan en segundo plano.',
  pt: 'Novas versões são baixadas em segundo plano.',
  de: 'Neue Versionen werden im Hintergrund heruntergeladen.',
})

export const updatesChecking = message({
  en: 'Looking for a new version…',
  'zh-CN': '正在查找新版本…',
  'zh-TW': '正在尋找新版本…',
  ja: '新しいバージョンを確認中…',
  fr: 'Recherche d’une nouvelle version…',
  es: 'Buscando una versión nueva…',
  pt: 'Buscando uma nova versão…',
  de: 'Neue Version wird gesucht…',
})

/**
 * Form without a number, for when the version being fetched is not known;
 * updatesVersionDownloading is the fuller one.
 */
export const updatesDownloading = message({
  en: 'Downloading the new version…',
  'zh-CN': '正在下载新版本…',
  'zh-TW': '正在下載新版本…',
  ja: '新しいバージョンをダウンロード中…',
  fr: 'Téléchargement de la nouvelle version…',
  es: 'Descargando la versión nueva…',
  pt: 'Baixando a nova versão…',
  de: 'Neue Version wird heruntergeladen…',
})

/**
 * Needs a real version: "2.1.0" gives "Downloading version 2.1.0…", but an empty string would
 * leave a gap before the ellipsis. Use updatesDownloading when there is none.
 */
export const updatesVersionDownloading = message<{ version: string }>({
  en: ({ version }) => `Downloading version ${version}…`,
  'zh-CN': ({ version }) => `正在下载版本 ${version}…`,
  'zh-TW': ({ version }) => `正在下載版本 ${version}…`,
  // Japanese sets the number against the words without spaces, so the missing spaces are
  // deliberate.
  ja: ({ version }) => `バージョン${version}をダウンロード中…`,
  fr: ({ version }) => `Téléchargement de la version ${version}…`,
  es: ({ version }) => `Descargando la versión ${version}…`,
  pt: ({ version }) => `Baixando a versão ${version}…`,
  de: ({ version }) => `Version ${version} wird heruntergeladen…`,
})

/**
 * Says that the update can be installed, not that it has been. The form with a number is
 * updatesVersionReady.
 */
export const updatesReady = message({
  en: 'A new version is ready to install.',
  'zh-CN': '新版本已可安装。',
  'zh-TW': '新版本已可安裝。',
  ja: '新しいバージョンをインストールできます。',
  fr: 'Une nouvelle version est prête à être installée.',
  es: 'Hay una versión nueva lista para instalar.',
  pt: 'Uma nova versão está pronta para instalar.',
  de: 'Eine neue Version kann installiert werden.',
})

/**
 * The version is inserted as passed, with the word for "version" already in the text: "2.1.0"
 * gives "Version 2.1.0 is ready to install.", while "v2.1.0" would read "Version v2.1.0".
 */
export const updatesVersionReady = message<{ version: string }>({
  en: ({ version }) => `Version ${version} is ready to install.`,
  'zh-CN': ({ version }) => `版本 ${version} 已可安装。`,
  'zh-TW': ({ version }) => `版本 ${version} 已可安裝。`,
  ja: ({ version }) => `バージョン${version}をインストールできます。`,
  fr: ({ version }) => `La version ${version} est prête à être installée.`,
  es: ({ version }) => `La versión ${version} está lista para instalar.`,
  pt: ({ version }) => `A versão ${version} está pronta para instalar.`,
  de: ({ version }) => `Version ${version} kann installiert werden.`,
})

export const updatesInstalling = message({
  en: 'Installing the update…',
  'zh-CN': '正在安装更新…',
  'zh-TW': '正在安裝更新…',
  ja: 'アップデートをインストール中…',
  fr: 'Installation de la mise à jour…',
  es: 'Instalando la actualización…',
  pt: 'Instalando a atualização…',
  de: 'Update wird installiert…',
})

/**
 * The good outcome of a search that found nothing newer, as opposed to updatesTimedOut and
 * updatesUnreachable, where the search gave no answer.
 */
export const updatesNewest = message({
  en: 'This is the newest version.',
  'zh-CN': '已是最新版本。',
  'zh-TW': '已是最新版本。',
  ja: '最新のバージョンです。',
  fr: 'C’est la version la plus récente.',
  es: 'Esta es la versión más reciente.',
  pt: 'Esta é a versão mais recente.',
  de: 'Das ist die neueste Version.',
})

/**
 * Shares its advice with updatesUnreachable and differs only in the cause. French, Spanish,
 * Portuguese and German say just "the search", so the text relies on appearing where updates are
 * the subject.
 */
export const updatesTimedOut = message({
  en: 'The search for updates took too long. Check the network and try again.',
  'zh-CN': '检查更新超时。请检查网络后重试。',
  'zh-TW': '檢查更新逾時。請檢查網路後重試。',
  ja: 'アップデートの確認に時間がかかりすぎました。ネットワークを確認して、もう一度お試しください。',
  fr: 'La recherche a pris trop de temps. Vérifiez le réseau et réessayez.',
  es: 'La búsqueda tardó demasiado. Comprueba la red e inténtalo de nuevo.',
  pt: 'A busca demorou demais. Verifique a rede e tente de novo.',
  de: 'Die Suche hat zu lange gedauert. Prüfe das Netzwerk und versuche es erneut.',
})

/**
 * For a search that failed outright instead of running out of time. Nothing has been downloaded or
 * installed at this point, so the text speaks only of the search.
 */
export const updatesUnreachable = message({
  en: 'The search for updates failed. Check the network and try again.',
  'zh-CN': '检查更新失败。请检查网络后重试。',
  'zh-TW': '檢查更新失敗。請檢查網路後重試。',
  ja: 'アップデートを確認できませんでした。ネットワークを確認して、もう一度お試しください。',
  fr: 'La recherche a échoué. Vérifiez le réseau et réessayez.',
  es: 'La búsqueda falló. Comprueba la red e inténtalo de nuevo.',
  pt: 'A busca falhou. Verifique a rede e tente de novo.',
  de: 'Die Suche ist fehlgeschlagen. Prüfe das Netzwerk und versuche es erneut.',
})

/**
 * Names the exact obstacle and how to remove it, so it helps more than updatesInstallFailed when
 * an open window is known to be the cause.
 */
export const updatesWindowsOpen = message({
  en: 'The update was not installed, because a window stayed open. Close all windows and try again.',
  'zh-CN': '有窗口未能关闭，更新未安装。请关闭所有窗口后重试。',
  'zh-TW': '有視窗未能關閉，更新未安裝。請關閉所有視窗後重試。',
  ja: '閉じられないウインドウがあったため、アップデートをインストールできませんでした。すべてのウインドウを閉じて、もう一度お試しください。',
  fr: 'La mise à jour n’a pas été installée, car une fenêtre est restée ouverte. Fermez toutes les fenêtres et réessayez.',
  es: 'La actualización no se instaló porque quedó una ventana abierta. Cierra todas las ventanas e inténtalo de nuevo.',
  pt: 'A atualização não foi instalada porque uma janela ficou aberta. Feche todas as janelas e tente de novo.',
  de: 'Das Update wurde nicht installiert, weil ein Fenster offen blieb. Schließe alle Fenster und versuche es erneut.',
})

/**
 * The reason is added word for word and is not translated here, so a reason in English appears in
 * English inside every language's sentence.
 */
export const updatesFailed = message<{ reason: string }>({
  // The reason stands in brackets after two complete sentences, so its grammar cannot disturb
  // them. An empty reason would still leave "()" at the end.
  en: ({ reason }) => `The update failed. This version keeps working. (${reason})`,
  'zh-CN': ({ reason }) => `更新失败。当前版本可继续使用。（${reason}）`,
  'zh-TW': ({ reason }) => `更新失敗。目前版本可繼續使用。（${reason}）`,
  // Japanese, like both Chinese texts, uses full-width brackets around the reason, which bring
  // their own spacing.
  ja: ({ reason }) => `アップデートできませんでした。現在のバージョンは引き続き使えます。（${reason}）`,
  fr: ({ reason }) => `La mise à jour a échoué. La version actuelle reste utilisable. (${reason})`,
  es: ({ reason }) => `La actualización falló. Esta versión sigue funcionando. (${reason})`,
  pt: ({ reason }) => `A atualização falhou. Esta versão continua funcionando. (${reason})`,
  de: ({ reason }) => `Das Update ist fehlgeschlagen. Diese Version funktioniert weiter. (${reason})`,
})

/**
 * Takes no reason, so it fits a failed installation whose cause is unknown; updatesFailed is the
 * one that can show a cause.
 */
export const updatesInstallFailed = message({
  en: 'The update was not installed. Try again.',
  'zh-CN': '没能安装更新，请重试。',
  'zh-TW': '無法安裝更新，請再試一次。',
  ja: 'アップデートをインストールできませんでした。もう一度お試しください。',
  fr: 'La mise à jour n’a pas été installée. Réessayez.',
  es: 'La actualización no se instaló. Inténtalo de nuevo.',
  pt: 'A atualização não foi instalada. Tente de novo.',
  de: 'Das Update wurde nicht installiert. Versuche es erneut.',
})

/**
 * A noun for a kind of build, not the command to preview something; the Chinese and Japanese texts
 * make this explicit with their word for "edition".
 */
export const updatesPreviewBuild = message({
  en: 'Preview',
  'zh-CN': '预览版',
  'zh-TW': '預覽版',
  ja: 'プレビュー版',
  fr: 'Préversion',
  es: 'Versión preliminar',
  pt: 'Versão prévia',
  de: 'Vorschau',
})

/**
 * A heading, so it has no full stop and leaves the version to other texts such as
 * updatesVersionReady.
 */
export const updatesPromptTitle = message({
  en: 'Update ready',
  'zh-CN': '更新已就绪',
  'zh-TW': '更新已就緒',
  ja: 'アップデートの準備ができました',
  fr: 'Mise à jour prête',
  es: 'Actualización lista',
  pt: 'Atualização pronta',
  de: 'Update bereit',
})
