/*
 * Supplies the wording for previewing, downloading, writing and opening files, and for an image
 * viewer with zoom, in eight languages. Fixed texts are plain strings, while those that mention a
 * file name, slide or page are template functions whose parameter type is given to message(). Many
 * failures come as a pair, a title saying what went wrong and a hint saying what to do, and the
 * two are meant to be shown together. Two further texts are re-exported from the shared common
 * words under local names, so editing them there changes them here as well.
 */
import { message } from './message'

export { commonDone as fileWritten, commonDownloadFailed as downloadFailed } from './common-words'

/**
 * The type argument fixes the parameter object, so a translation that reads a field other than
 * name does not compile. The name is inserted unchanged: "plan.pdf" gives "Preview: plan.pdf". An
 * empty name would leave the bare prefix.
 */
export const previewLabel = message<{ name: string }>({
  en: ({ name }) => `Preview: ${name}`,
  'zh-CN': ({ name }) => `预览：${name}`,
  'zh-TW': ({ name }) => `預覽：${name}`,
  // Chinese and Japanese use the full-width colon with no space after it, because the character
  // already carries its own spacing.
  ja: ({ name }) => `プレビュー：${name}`,
  // French typography puts a space before the colon as well as after it.
  fr: ({ name }) => `Aperçu : ${name}`,
  es: ({ name }) => `Vista previa: ${name}`,
  pt: ({ name }) => `Prévia: ${name}`,
  de: ({ name }) => `Vorschau: ${name}`,
})

export const previewClose = message({
  en: 'Close preview',
  'zh-CN': '关闭预览',
  'zh-TW': '關閉預覽',
  ja: 'プレビューを閉じる',
  fr: 'Fermer l’aperçu',
  es: 'Cerrar vista previa',
  pt: 'Fechar prévia',
  de: 'Vorschau schließen',
})

/**
 * Loads the same preview again. It is worded differently from previewHtmlLoadAll, which offers
 * more of the page rather than a fresh copy.
 */
export const previewRefresh = message({
  en: 'Reload preview',
  'zh-CN': '刷新预览',
  'zh-TW': '重新載入預覽',
  ja: 'プレビューを再読み込み',
  fr: 'Actualiser l’aperçu',
  es: 'Actualizar vista previa',
  pt: 'Atualizar prévia',
  de: 'Vorschau neu laden',
})

/**
 * Names the file in the action, which tells downloads apart where a bare "Download" would be
 * ambiguous. The whole phrase is one template per language because the name does not sit in the
 * same place everywhere; joining a translated verb and a name in code would break Japanese and
 * German.
 */
export const previewDownloadNamed = message<{ name: string }>({
  en: ({ name }) => `Download ${name}`,
  'zh-CN': ({ name }) => `下载 ${name}`,
  'zh-TW': ({ name }) => `下載 ${name}`,
  // The name comes first, followed by the object particle: "plan.pdfをダウンロード".
  ja: ({ name }) => `${name}をダウンロード`,
  fr: ({ name }) => `Télécharger ${name}`,
  es: ({ name }) => `Descargar ${name}`,
  pt: ({ name }) => `Baixar ${name}`,
  // The German verb goes last: "plan.pdf herunterladen".
  de: ({ name }) => `${name} herunterladen`,
})

export const previewOpenInNewTab = message({
  en: 'Open in new tab',
  'zh-CN': '在新标签页中打开',
  'zh-TW': '在新分頁中開啟',
  ja: '新しいタブで開く',
  fr: 'Ouvrir dans un nouvel onglet',
  es: 'Abrir en una pestaña nueva',
  pt: 'Abrir em nova aba',
  de: 'In neuem Tab öffnen',
})

/**
 * The short form without a file name, for places where the file is already clear. Use
 * previewDownloadNamed where it is not.
 */
export const previewDownload = message({
  en: 'Download',
  'zh-CN': '下载',
  'zh-TW': '下載',
  ja: 'ダウンロード',
  fr: 'Télécharger',
  es: 'Descargar',
  pt: 'Baixar',
  de: 'Herunterladen',
})

/**
 * Means leaving the app, as the Spanish and Portuguese texts say outright; Traditional Chinese and
 * Japanese speak of opening with another app. That makes it different from previewOpenInNewTab.
 */
export const previewOpenExternally = message({
  en: 'Open externally',
  'zh-CN': '外部打开',
  'zh-TW': '用其他 App 開啟',
  ja: 'ほかのアプリで開く',
  fr: 'Ouvrir ailleurs',
  es: 'Abrir fuera de la app',
  pt: 'Abrir fora do app',
  de: 'Extern öffnen',
})

/**
 * Describes an error picture in words. The sentence that explains the failure to the reader is
 * previewFailed.
 */
export const previewErrorIcon = message({
  en: 'Preview error',
  'zh-CN': '预览错误',
  'zh-TW': '預覽錯誤',
  ja: 'プレビューエラー',
  fr: 'Erreur d’aperçu',
  es: 'Error de vista previa',
  pt: 'Erro na prévia',
  de: 'Vorschaufehler',
})

/**
 * Describes an icon by the name passed in, so "PDF" gives "PDF icon" in English and "Icône de PDF"
 * in French. The position of the name varies by language, hence a template for each.
 */
export const previewFileIcon = message<{ name: string }>({
  en: ({ name }) => `${name} icon`,
  'zh-CN': ({ name }) => `${name} 图标`,
  'zh-TW': ({ name }) => `${name} 圖示`,
  ja: ({ name }) => `${name}のアイコン`,
  fr: ({ name }) => `Icône de ${name}`,
  es: ({ name }) => `Icono de ${name}`,
  pt: ({ name }) => `Ícone de ${name}`,
  de: ({ name }) => `Symbol für ${name}`,
})

/**
 * Title for a preview that did not load. It names no cause, so prefer the more exact titles below
 * for a password, excessive length or an unsupported file.
 */
export const previewFailed = message({
  en: 'The preview did not load',
  'zh-CN': '预览加载失败',
  'zh-TW': '預覽載入失敗',
  ja: 'プレビューを読み込めませんでした',
  fr: 'L’aperçu n’a pas pu être chargé',
  es: 'No se pudo cargar la vista previa',
  pt: 'Não foi possível carregar a prévia',
  de: 'Die Vorschau wurde nicht geladen',
})

/**
 * Goes with previewFailed. It suggests trying later because a general loading failure may pass,
 * whereas the hints for protected and overlong files offer only the download.
 */
export const previewFailedHint = message({
  en: 'Try again later, or download the file.',
  'zh-CN': '请稍后重试，或下载查看。',
  'zh-TW': '請稍後再試，或下載後查看。',
  ja: 'あとでもう一度試すか、ダウンロードしてください。',
  fr: 'Réessayez plus tard ou téléchargez le fichier.',
  es: 'Inténtalo más tarde o descarga el archivo.',
  pt: 'Tente mais tarde ou baixe o arquivo.',
  de: 'Versuche es später noch einmal oder lade die Datei herunter.',
})

/**
 * Title for a file that needs a password. Retrying cannot help here, which is why it has its own
 * hint instead of sharing previewFailedHint.
 */
export const previewProtected = message({
  en: 'A password protects this file',
  'zh-CN': '此文件受密码保护',
  'zh-TW': '此檔案受密碼保護',
  ja: 'このファイルはパスワードで保護されています',
  fr: 'Ce fichier est protégé par un mot de passe',
  es: 'Este archivo está protegido con contraseña',
  pt: 'Este arquivo é protegido por senha',
  de: 'Diese Datei ist mit einem Passwort geschützt',
})

/**
 * Sends the reader to a program outside the preview: the password is to be entered after
 * downloading, not in the preview.
 */
export const previewProtectedHint = message({
  en: 'Download the file and open it with its password.',
  'zh-CN': '请下载后输入密码打开。',
  'zh-TW': '請下載後輸入密碼開啟。',
  ja: 'ダウンロードし、パスワードを入力して開いてください。',
  fr: 'Téléchargez le fichier et ouvrez-le avec son mot de passe.',
  es: 'Descarga el archivo y ábrelo con su contraseña.',
  pt: 'Baixe o arquivo e abra-o com a senha.',
  de: 'Lade die Datei herunter und öffne sie mit ihrem Passwort.',
})

/**
 * For a file that gets no preview at all because of its length. When the beginning is still
 * displayed, previewCut is the right text.
 */
export const previewTooLong = message({
  en: 'This file is too long for the preview',
  'zh-CN': '此文件过长，无法预览',
  'zh-TW': '此檔案過長，無法預覽',
  ja: 'このファイルは長すぎるためプレビューできません',
  fr: 'Ce fichier est trop long pour l’aperçu',
  es: 'Este archivo es demasiado largo para la vista previa',
  pt: 'Este arquivo é longo demais para a prévia',
  de: 'Diese Datei ist zu lang für die Vorschau',
})

/**
 * Goes with previewTooLong and gives the download as the way to read the file.
 */
export const previewTooLongHint = message({
  en: 'Download the file to read it.',
  'zh-CN': '请下载后阅读。',
  'zh-TW': '請下載後閱讀。',
  ja: 'ダウンロードしてお読みください。',
  fr: 'Téléchargez le fichier pour le lire.',
  es: 'Descarga el archivo para leerlo.',
  pt: 'Baixe o arquivo para lê-lo.',
  de: 'Lade die Datei herunter, um sie zu lesen.',
})

/**
 * Speaks of a single chart or diagram, so it fits the spot where one drawing is left out. The
 * general notice about charts, in the plural, is previewChartsMissing.
 */
export const previewDrawingMissing = message({
  en: 'Chart or diagram: not shown in the preview',
  'zh-CN': '图表或示意图：预览中不显示',
  'zh-TW': '圖表或示意圖：預覽中不顯示',
  ja: 'グラフまたは図：プレビューには表示されません',
  fr: 'Graphique ou schéma : absent de l’aperçu',
  es: 'Gráfico o diagrama: no aparece en la vista previa',
  pt: 'Gráfico ou diagrama: não aparece na prévia',
  de: 'Diagramm oder Schaubild: fehlt in der Vorschau',
})

/**
 * States that this kind of result is final: no retry is offered, unlike previewFailedHint.
 */
export const previewUnsupported = message({
  en: 'This file has no preview',
  'zh-CN': '暂不支持内联预览',
  'zh-TW': '此檔案無法預覽',
  ja: 'このファイルはプレビューできません',
  fr: 'Ce fichier n’a pas d’aperçu',
  es: 'Este archivo no tiene vista previa',
  pt: 'Este arquivo não tem prévia',
  de: 'Für diese Datei gibt es keine Vorschau',
})

/**
 * Combines the failure and the advice in one text, so it needs no separate hint. Showing
 * previewFailedHint beside it would repeat the advice to download.
 */
export const previewCrashed = message({
  en: 'The preview failed. Download the file to view it.',
  'zh-CN': '预览失败,请下载查看',
  'zh-TW': '預覽失敗，請下載後查看',
  ja: 'プレビューできませんでした。ダウンロードして確認してください。',
  fr: 'L’aperçu a échoué. Téléchargez le fichier pour le consulter.',
  es: 'La vista previa falló. Descarga el archivo para verlo.',
  pt: 'A prévia falhou. Baixe o arquivo para vê-lo.',
  de: 'Die Vorschau ist fehlgeschlagen. Lade die Datei herunter.',
})

/**
 * The refusal concerns the address, not the file's type or content, so it should not stand in for
 * previewUnsupported.
 */
export const previewAddressRefused = message({
  en: 'This address cannot be previewed',
  'zh-CN': '无法预览此文件地址',
  'zh-TW': '無法預覽此檔案網址',
  ja: 'このアドレスはプレビューできません',
  fr: 'Cette adresse n’a pas d’aperçu',
  es: 'Esta dirección no admite vista previa',
  pt: 'Este endereço não permite prévia',
  de: 'Für diese Adresse gibt es keine Vorschau',
})

export const previewHtmlFrame = message({
  en: 'HTML preview',
  'zh-CN': 'HTML 预览',
  'zh-TW': 'HTML 預覽',
  ja: 'HTMLプレビュー',
  fr: 'Aperçu HTML',
  es: 'Vista previa HTML',
  pt: 'Prévia de HTML',
  de: 'HTML-Vorschau',
})

/**
 * Tells the reader why a page may look incomplete. It is true only while scripts and content from
 * other sites really are blocked in the frame, so any change to those limits has to be matched
 * here.
 */
export const previewHtmlCut = message({
  en: 'Scripts and content from other sites are off.',
  'zh-CN': '脚本和其他网站的内容已关闭。',
  'zh-TW': '指令碼和其他網站的內容已關閉。',
  ja: 'スクリプトと他サイトの内容はオフになっています。',
  fr: 'Les scripts et les contenus d’autres sites sont désactivés.',
  es: 'Los scripts y el contenido de otros sitios están desactivados.',
  pt: 'Scripts e conteúdos de outros sites estão desativados.',
  de: 'Skripte und Inhalte anderer Websites sind ausgeschaltet.',
})

/**
 * The counterpart to previewHtmlCut: it offers the whole page after that text has said what is
 * switched off. Spanish and Portuguese say "show" instead of "load".
 */
export const previewHtmlLoadAll = message({
  en: 'Load whole page',
  'zh-CN': '加载完整网页',
  'zh-TW': '載入完整網頁',
  ja: 'ページ全体を読み込む',
  fr: 'Charger toute la page',
  es: 'Mostrar la página completa',
  pt: 'Mostrar a página inteira',
  de: 'Ganze Seite laden',
})

/**
 * The number is printed exactly as given, with no offset added. A caller counting from zero has to
 * add one first, or the first slide reads "Slide 0".
 */
export const previewSlide = message<{ number: number }>({
  en: ({ number }) => `Slide ${number}`,
  'zh-CN': ({ number }) => `幻灯片 ${number}`,
  'zh-TW': ({ number }) => `投影片 ${number}`,
  ja: ({ number }) => `スライド ${number}`,
  fr: ({ number }) => `Diapositive ${number}`,
  es: ({ number }) => `Diapositiva ${number}`,
  pt: ({ number }) => `Slide ${number}`,
  de: ({ number }) => `Folie ${number}`,
})

/**
 * Takes the page number and the total, both printed as given without digit grouping: number 3 and
 * count 12 give "Page 3 of 12". A single page reads "Page 1 of 1", so no plural form is needed in
 * English.
 */
export const previewPage = message<{ number: number; count: number }>({
  en: ({ number, count }) => `Page ${number} of ${count}`,
  'zh-CN': ({ number, count }) => `第 ${number} 页，共 ${count} 页`,
  'zh-TW': ({ number, count }) => `第 ${number} 頁，共 ${count} 頁`,
  // Japanese uses a slash and places the counter once at the end: "3 / 12ページ".
  ja: ({ number, count }) => `${number} / ${count}ページ`,
  fr: ({ number, count }) => `Page ${number} sur ${count}`,
  es: ({ number, count }) => `Página ${number} de ${count}`,
  pt: ({ number, count }) => `Página ${number} de ${count}`,
  de: ({ number, count }) => `Seite ${number} von ${count}`,
})

export const previewSheets = message({
  en: 'Sheets',
  'zh-CN': '工作表',
  'zh-TW': '工作表',
  ja: 'シート',
  fr: 'Feuilles',
  es: 'Hojas',
  pt: 'Planilhas',
  de: 'Tabellenblätter',
})

/**
 * Concerns the file as a whole. For one blank sheet in a workbook that has content elsewhere, use
 * previewSheetEmpty.
 */
export const previewFileEmpty = message({
  en: 'This file is empty',
  'zh-CN': '此文件为空',
  'zh-TW': '此檔案沒有內容',
  ja: 'このファイルは空です',
  fr: 'Ce fichier est vide',
  es: 'Este archivo está vacío',
  pt: 'Este arquivo está vazio',
  de: 'Diese Datei ist leer',
})

/**
 * Concerns only the sheet being viewed; other sheets may still hold data.
 */
export const previewSheetEmpty = message({
  en: 'This sheet is empty',
  'zh-CN': '此工作表为空',
  'zh-TW': '此工作表沒有內容',
  ja: 'このシートは空です',
  fr: 'Cette feuille est vide',
  es: 'Esta hoja está vacía',
  pt: 'Esta planilha está vazia',
  de: 'Dieses Tabellenblatt ist leer',
})

/**
 * A general notice in the plural. It prevents the reader from taking missing charts for missing
 * data.
 */
export const previewChartsMissing = message({
  en: 'Charts are not shown in the preview',
  'zh-CN': '预览中不显示图表',
  'zh-TW': '預覽中不顯示圖表',
  ja: 'グラフはプレビューに表示されません',
  fr: 'Les graphiques n’apparaissent pas dans l’aperçu',
  es: 'Los gráficos no aparecen en la vista previa',
  pt: 'Os gráficos não aparecem na prévia',
  de: 'Diagramme fehlen in der Vorschau',
})

/**
 * Explains why a cell may show something like "=A1+B1" where a result is expected: the formula has
 * no calculated value yet. It is a notice, not an error, and the rest of the sheet stays readable.
 */
export const previewFormulasOpen = message({
  en: 'Formulas that have not been calculated yet are shown as formulas',
  'zh-CN': '尚未计算的公式按原样显示',
  'zh-TW': '尚未計算的公式按原樣顯示',
  ja: 'まだ計算されていない数式は、数式のまま表示しています',
  fr: 'Les formules qui n’ont pas encore été calculées apparaissent telles quelles',
  es: 'Las fórmulas que aún no se han calculado se muestran tal cual',
  pt: 'As fórmulas que ainda não foram calculadas aparecem como fórmulas',
  de: 'Formeln, die noch nicht berechnet wurden, stehen als Formeln da',
})

/**
 * Says that the display stops early. Without it a shortened preview would look like the complete
 * file. It differs from previewTooLong, where nothing is displayed.
 */
export const previewCut = message({
  en: 'Only the beginning is shown. Download the file to see all of it.',
  'zh-CN': '仅显示开头部分，下载文件可查看全部内容。',
  'zh-TW': '僅顯示開頭部分，下載檔案即可查看全部內容。',
  ja: '先頭部分のみ表示しています。すべて見るにはダウンロードしてください。',
  fr: 'Seul le début est affiché. Téléchargez le fichier pour tout voir.',
  es: 'Solo se muestra el principio. Descarga el archivo para verlo completo.',
  pt: 'Só o início é exibido. Baixe o arquivo para ver tudo.',
  de: 'Nur der Anfang wird angezeigt. Lade die Datei herunter, um alles zu sehen.',
})

/**
 * Covers the time while a file is being written. The finished state is fileWritten, re-exported
 * above from the common words.
 */
export const fileWriting = message({
  en: 'Writing file',
  'zh-CN': '正在写入文件',
  'zh-TW': '正在寫入檔案',
  ja: 'ファイルを作成中',
  fr: 'Écriture du fichier',
  es: 'Escribiendo el archivo',
  pt: 'Escrevendo o arquivo',
  de: 'Datei wird geschrieben',
})

/**
 * A one-word status. The full sentence for the same kind of failure is fileWriteFailed.
 */
export const fileWriteError = message({
  en: 'Error',
  'zh-CN': '错误',
  'zh-TW': '錯誤',
  ja: 'エラー',
  fr: 'Erreur',
  es: 'Error',
  pt: 'Erro',
  de: 'Fehler',
})

export const fileWriteFailed = message({
  en: 'File creation failed.',
  'zh-CN': '文件创建失败。',
  'zh-TW': '檔案建立失敗。',
  ja: 'ファイルを作成できませんでした。',
  fr: 'La création du fichier a échoué.',
  es: 'No se pudo crear el archivo.',
  pt: 'Não foi possível criar o arquivo.',
  de: 'Die Datei konnte nicht erstellt werden.',
})

/**
 * The ellipsis marks an action still going on; fileWriting expresses the same without one.
 */
export const downloadRunning = message({
  en: 'Downloading…',
  'zh-CN': '正在下载…',
  'zh-TW': '正在下載…',
  ja: 'ダウンロード中…',
  fr: 'Téléchargement…',
  es: 'Descargando…',
  pt: 'Baixando…',
  de: 'Wird heruntergeladen…',
})

/**
 * Confirms only that the download began. It does not say the file has arrived, so it should not be
 * used as a completion message.
 */
export const downloadStarted = message({
  en: 'Download started',
  'zh-CN': '已开始下载',
  'zh-TW': '已開始下載',
  ja: 'ダウンロードを開始しました',
  fr: 'Téléchargement lancé',
  es: 'Descarga iniciada',
  pt: 'Download iniciado',
  de: 'Download gestartet',
})

/**
 * About opening a file, not previewing it. It suggests another try and does not mention
 * downloading.
 */
export const fileOpenFailed = message({
  en: 'The file did not open. Try again.',
  'zh-CN': '文件打开失败，请重试。',
  'zh-TW': '無法開啟檔案，請再試一次。',
  ja: 'ファイルを開けませんでした。もう一度お試しください。',
  fr: 'Le fichier ne s’est pas ouvert. Réessayez.',
  es: 'No se pudo abrir el archivo. Inténtalo de nuevo.',
  pt: 'Não foi possível abrir o arquivo. Tente de novo.',
  de: 'Die Datei ließ sich nicht öffnen. Versuche es erneut.',
})

export const imageViewer = message({
  en: 'Image preview',
  'zh-CN': '图片预览',
  'zh-TW': '圖片預覽',
  ja: '画像プレビュー',
  fr: 'Aperçu de l’image',
  es: 'Vista previa de la imagen',
  pt: 'Prévia da imagem',
  de: 'Bildvorschau',
})

export const imagePrevious = message({
  en: 'Previous image',
  'zh-CN': '上一张图片',
  'zh-TW': '上一張圖片',
  ja: '前の画像',
  fr: 'Image précédente',
  es: 'Imagen anterior',
  pt: 'Imagem anterior',
  de: 'Vorheriges Bild',
})

export const imageNext = message({
  en: 'Next image',
  'zh-CN': '下一张图片',
  'zh-TW': '下一張圖片',
  ja: '次の画像',
  fr: 'Image suivante',
  es: 'Imagen siguiente',
  pt: 'Próxima imagem',
  de: 'Nächstes Bild',
})

/**
 * Explains a sudden change in the viewer. It refers to the image on display, so it does not fit
 * the removal of some other image in the set.
 */
export const imageRemoved = message({
  en: 'The image you were viewing was removed',
  'zh-CN': '你正在查看的图片已移除',
  'zh-TW': '你正在查看的圖片已移除',
  ja: '表示中の画像は削除されました',
  fr: 'L’image affichée a été retirée',
  es: 'Se quitó la imagen que estabas viendo',
  pt: 'A imagem que você estava vendo foi removida',
  de: 'Das angezeigte Bild wurde entfernt',
})

export const zoomIn = message({
  en: 'Zoom in',
  'zh-CN': '放大',
  'zh-TW': '放大',
  ja: '拡大',
  fr: 'Zoom avant',
  es: 'Acercar',
  pt: 'Ampliar',
  de: 'Vergrößern',
})

export const zoomOut = message({
  en: 'Zoom out',
  'zh-CN': '缩小',
  'zh-TW': '縮小',
  ja: '縮小',
  fr: 'Zoom arrière',
  es: 'Alejar',
  pt: 'Reduzir',
  de: 'Verkleinern',
})

/**
 * Sizes the image to the window, in contrast to zoomIn and zoomOut, which change the size in a
 * direction.
 */
export const zoomToFit = message({
  en: 'Fit to window',
  'zh-CN': '适应窗口',
  'zh-TW': '符合視窗大小',
  ja: 'ウインドウに合わせる',
  fr: 'Ajuster à la fenêtre',
  es: 'Ajustar a la ventana',
  pt: 'Ajustar à janela',
  de: 'An Fenster anpassen',
})
