/*
 * Supplies the labels, empty states, hints and errors for live captions, microphone choice,
 * markers and the camera. Fixed texts are one string per language. Where a speaker number,
 * language, device name or time goes in, each language has a function of its own, so it can place
 * the value and the spaces by its own grammar. Values are inserted unchanged, so the caller has to
 * pass them ready for display. The not-connected and reconnect texts are shared common words, so
 * editing those words changes them here too.
 */
import { message } from './message'

export { commonNotConnected as microphoneUnavailable, commonReconnect as captionsReconnect } from './common-words'

export const captionsTitle = message({
  en: 'Live captions',
  'zh-CN': '实时字幕',
  'zh-TW': '即時字幕',
  ja: 'ライブ字幕',
  fr: 'Sous-titres en direct',
  es: 'Subtítulos en vivo',
  pt: 'Legendas ao vivo',
  de: 'Live-Untertitel',
})

/**
 * Promises captions still to come, so it suits a panel that is waiting for speech. Where no
 * captions will arrive it would mislead, and captionsNone is the plain statement for that.
 */
export const captionsEmpty = message({
  en: 'What is said appears here.',
  'zh-CN': '说的话会显示在这里。',
  'zh-TW': '說的話會顯示在這裡。',
  ja: '話した内容がここに表示されます。',
  fr: 'Ce qui est dit s’affiche ici.',
  es: 'Lo que se diga aparece aquí.',
  pt: 'O que for dito aparece aqui.',
  de: 'Was gesagt wird, erscheint hier.',
})

export const captionsNone = message({
  en: 'No live captions',
  'zh-CN': '没有实时字幕',
  'zh-TW': '沒有即時字幕',
  ja: 'ライブ字幕はありません',
  fr: 'Aucun sous-titre en direct',
  es: 'Sin subtítulos en vivo',
  pt: 'Sem legendas ao vivo',
  de: 'Keine Live-Untertitel',
})

export const captionsFollow = message({
  en: 'Go to latest',
  'zh-CN': '跳到最新',
  'zh-TW': '跳到最新',
  ja: '最新へ移動',
  fr: 'Aller au plus récent',
  es: 'Ir a lo último',
  pt: 'Ir para o mais recente',
  de: 'Zum Neuesten',
})

/**
 * With number '2', English gives "Speaker 2" and Japanese joins the two without a space. The
 * number is a string inserted as it stands, so whether counting starts at 0 or 1 is settled by the
 * caller: '0' would read "Speaker 0". For a speaker without a number use captionsSpeakerPending,
 * since an empty string would leave a trailing space in the English text.
 */
export const captionsSpeaker = message<{ number: string }>({
  en: ({ number }) => `Speaker ${number}`,
  'zh-CN': ({ number }) => `说话人 ${number}`,
  'zh-TW': ({ number }) => `發言者 ${number}`,
  ja: ({ number }) => `話者${number}`,
  fr: ({ number }) => `Intervenant ${number}`,
  es: ({ number }) => `Hablante ${number}`,
  pt: ({ number }) => `Falante ${number}`,
  de: ({ number }) => `Sprecher ${number}`,
})

/**
 * The same noun as in captionsSpeaker for each language, so a label can change from "Speaker" to
 * "Speaker 2" without its word changing. Edit both together.
 */
export const captionsSpeakerPending = message({
  en: 'Speaker',
  'zh-CN': '说话人',
  'zh-TW': '發言者',
  ja: '話者',
  fr: 'Intervenant',
  es: 'Hablante',
  pt: 'Falante',
  de: 'Sprecher',
})

/**
 * The language name is not translated here: passing 'German' to the French entry gives "Langue
 * détectée : German", so pass the name in the user's own language. Chinese and Japanese use a
 * full-width colon with no space after it, and French puts a space before its colon.
 */
export const captionsDetected = message<{ language: string }>({
  en: ({ language }) => `Detected: ${language}`,
  'zh-CN': ({ language }) => `识别为：${language}`,
  'zh-TW': ({ language }) => `偵測為：${language}`,
  ja: ({ language }) => `検出：${language}`,
  fr: ({ language }) => `Langue détectée : ${language}`,
  es: ({ language }) => `Detectado: ${language}`,
  pt: ({ language }) => `Detectado: ${language}`,
  de: ({ language }) => `Erkannt: ${language}`,
})

export const captionsLarger = message({
  en: 'Larger text',
  'zh-CN': '放大文字',
  'zh-TW': '放大文字',
  ja: '文字を大きくする',
  fr: 'Texte plus grand',
  es: 'Texto más grande',
  pt: 'Texto maior',
  de: 'Größere Schrift',
})

/**
 * Names the action on offer and not the current state, so it has to give way to
 * captionsExitFullscreen once full screen is on.
 */
export const captionsFullscreen = message({
  en: 'Full screen',
  'zh-CN': '全屏',
  'zh-TW': '全螢幕',
  ja: 'フルスクリーン',
  fr: 'Plein écran',
  es: 'Pantalla completa',
  pt: 'Tela cheia',
  de: 'Vollbild',
})

export const captionsExitFullscreen = message({
  en: 'Exit full screen',
  'zh-CN': '退出全屏',
  'zh-TW': '結束全螢幕',
  ja: 'フルスクリーンを解除',
  fr: 'Quitter le plein écran',
  es: 'Salir de pantalla completa',
  pt: 'Sair da tela cheia',
  de: 'Vollbild beenden',
})

export const captionsTranslate = message({
  en: 'Translate',
  'zh-CN': '翻译',
  'zh-TW': '翻譯',
  ja: '翻訳',
  fr: 'Traduire',
  es: 'Traducir',
  pt: 'Traduzir',
  de: 'Übersetzen',
})

export const captionsTranslateOff = message({
  en: 'Off',
  'zh-CN': '关闭',
  'zh-TW': '關閉',
  ja: 'オフ',
  fr: 'Désactivé',
  es: 'Desactivado',
  pt: 'Desativado',
  de: 'Aus',
})

/**
 * "Right now" marks a passing condition. captionsTranslateOff says that translation is switched
 * off, which is not a fault, so the two should not stand in for each other.
 */
export const captionsTranslateUnavailable = message({
  en: 'Translation is not available right now',
  'zh-CN': '暂时无法翻译',
  'zh-TW': '暫時無法翻譯',
  ja: '現在は翻訳できません',
  fr: 'Traduction indisponible pour le moment',
  es: 'La traducción no está disponible ahora',
  pt: 'Tradução indisponível no momento',
  de: 'Übersetzen ist gerade nicht möglich',
})

export const microphoneTitle = message({
  en: 'Microphone',
  'zh-CN': '麦克风',
  'zh-TW': '麥克風',
  ja: 'マイク',
  fr: 'Micro',
  es: 'Micrófono',
  pt: 'Microfone',
  de: 'Mikrofon',
})

export const microphoneDefault = message({
  en: 'System default',
  'zh-CN': '系统默认',
  'zh-TW': '系統預設',
  ja: 'システムのデフォルト',
  fr: 'Réglage du système',
  es: 'Predeterminado del sistema',
  pt: 'Padrão do sistema',
  de: 'Systemstandard',
})

/**
 * Explains what microphoneDefault means in practice: the device is not fixed but changes with the
 * system's sound settings. Beside a specific device this would be false.
 */
export const microphoneDefaultNote = message({
  en: 'Follows the sound settings',
  'zh-CN': '跟随声音设置',
  'zh-TW': '跟隨聲音設定',
  ja: 'サウンド設定に従います',
  fr: 'Suit les réglages du son',
  es: 'Sigue los ajustes de sonido',
  pt: 'Segue os ajustes de som',
  de: 'Folgt den Toneinstellungen',
})

/**
 * With name 'USB Mic', English gives "Uses USB Mic", while Japanese puts the name first and the
 * verb after it. The device name stays as the caller passes it, in whatever language it has.
 */
export const microphoneUses = message<{ name: string }>({
  en: ({ name }) => `Uses ${name}`,
  'zh-CN': ({ name }) => `使用 ${name}`,
  'zh-TW': ({ name }) => `使用 ${name}`,
  ja: ({ name }) => `${name}を使用`,
  fr: ({ name }) => `Utilise ${name}`,
  es: ({ name }) => `Usa ${name}`,
  pt: ({ name }) => `Usa ${name}`,
  de: ({ name }) => `Verwendet ${name}`,
})

/**
 * Stands in for a missing device name. Passing an empty name to microphoneUses would give a verb
 * with nothing after it.
 */
export const microphoneUnnamed = message({
  en: 'Unnamed microphone',
  'zh-CN': '未命名的麦克风',
  'zh-TW': '未命名的麥克風',
  ja: '名称未設定のマイク',
  fr: 'Micro sans nom',
  es: 'Micrófono sin nombre',
  pt: 'Microfone sem nome',
  de: 'Unbenanntes Mikrofon',
})

/**
 * Many Bluetooth headsets drop to a lower-quality call mode while their microphone is in use. Not
 * all do, so the wording stays at "may".
 */
export const microphoneBluetooth = message({
  en: 'Bluetooth may lower the sound quality',
  'zh-CN': '蓝牙可能降低音质',
  'zh-TW': '藍牙可能降低音質',
  ja: 'Bluetoothでは音質が下がることがあります',
  fr: 'Le Bluetooth peut réduire la qualité du son',
  es: 'Bluetooth puede reducir la calidad del sonido',
  pt: 'O Bluetooth pode reduzir a qualidade do som',
  de: 'Bluetooth kann die Tonqualität mindern',
})

export const microphoneSwitching = message({
  en: 'Switching…',
  'zh-CN': '正在切换…',
  'zh-TW': '正在切換…',
  ja: '切り替え中…',
  fr: 'Changement…',
  es: 'Cambiando…',
  pt: 'Trocando…',
  de: 'Wird gewechselt…',
})

/**
 * Describes getting a lost device back, whereas microphoneSwitching describes moving to another
 * one. The ellipsis in both marks a step that is still running.
 */
export const microphoneReconnecting = message({
  en: 'Reconnecting…',
  'zh-CN': '正在重新连接…',
  'zh-TW': '正在重新連線…',
  ja: '再接続中…',
  fr: 'Reconnexion…',
  es: 'Reconectando…',
  pt: 'Reconectando…',
  de: 'Wird neu verbunden…',
})

/**
 * Still means that some sound arrives. For complete silence, noticeNoInputTitle is the matching
 * text.
 */
export const microphoneQuiet = message({
  en: 'Very quiet',
  'zh-CN': '声音很小',
  'zh-TW': '聲音很小',
  ja: '音がとても小さいです',
  fr: 'Très faible',
  es: 'Muy bajo',
  pt: 'Muito baixo',
  de: 'Sehr leise',
})

/**
 * Claims that the microphone is taking in sound, not that anything is being recorded or saved.
 */
export const microphoneListening = message({
  en: 'Listening',
  'zh-CN': '正在收音',
  'zh-TW': '正在收音',
  ja: '入力中',
  fr: 'À l’écoute',
  es: 'Escuchando',
  pt: 'Ouvindo',
  de: 'Hört zu',
})

export const markersTitle = message({
  en: 'Markers',
  'zh-CN': '标记',
  'zh-TW': '標記',
  ja: 'マーカー',
  fr: 'Repères',
  es: 'Marcadores',
  pt: 'Marcadores',
  de: 'Markierungen',
})

export const markersEmpty = message({
  en: 'Moments you mark appear here.',
  'zh-CN': '标记的时刻会显示在这里。',
  'zh-TW': '標記的時刻會顯示在這裡。',
  ja: 'マーカーを付けた場面がここに表示されます。',
  fr: 'Les moments que vous marquez s’affichent ici.',
  es: 'Los momentos que marques aparecen aquí.',
  pt: 'Os momentos que você marcar aparecem aqui.',
  de: 'Momente, die du markierst, erscheinen hier.',
})

export const markerShow = message({
  en: 'Show marker',
  'zh-CN': '查看标记',
  'zh-TW': '查看標記',
  ja: 'マーカーを表示',
  fr: 'Afficher le repère',
  es: 'Mostrar marcador',
  pt: 'Mostrar marcador',
  de: 'Markierung anzeigen',
})

/**
 * Offers to create a marker, so it belongs where none exists yet; markerShow refers to one that is
 * already there.
 */
export const markerCandidate = message({
  en: 'Mark this moment',
  'zh-CN': '标记此刻',
  'zh-TW': '標記此刻',
  ja: 'この場面にマーカーを付ける',
  fr: 'Marquer ce moment',
  es: 'Marcar este momento',
  pt: 'Marcar este momento',
  de: 'Diesen Moment markieren',
})

export const markerText = message({
  en: 'Marker text',
  'zh-CN': '标记内容',
  'zh-TW': '標記內容',
  ja: 'マーカーのテキスト',
  fr: 'Texte du repère',
  es: 'Texto del marcador',
  pt: 'Texto do marcador',
  de: 'Text der Markierung',
})

/**
 * A prompt for a marker without text. It is a translated hint, so it should not be stored as the
 * marker's content.
 */
export const markerBlank = message({
  en: 'Add a few words',
  'zh-CN': '添加几句说明',
  'zh-TW': '新增幾句說明',
  ja: 'ひとこと追加',
  fr: 'Ajouter quelques mots',
  es: 'Añadir unas palabras',
  pt: 'Adicionar algumas palavras',
  de: 'Ein paar Worte hinzufügen',
})

export const markerDelete = message({
  en: 'Delete marker',
  'zh-CN': '删除标记',
  'zh-TW': '刪除標記',
  ja: 'マーカーを削除',
  fr: 'Supprimer le repère',
  es: 'Eliminar marcador',
  pt: 'Excluir marcador',
  de: 'Markierung löschen',
})

export const markerDeleteTitle = message({
  en: 'Delete this marker?',
  'zh-CN': '删除这个标记？',
  'zh-TW': '要刪除這個標記嗎？',
  ja: 'このマーカーを削除しますか？',
  fr: 'Supprimer ce repère ?',
  es: '¿Eliminar este marcador?',
  pt: 'Excluir este marcador?',
  de: 'Diese Markierung löschen?',
})

/**
 * States that the deletion is permanent, so the text would become false if an undo were added.
 * "There" refers to the marker asked about in markerDeleteTitle.
 */
export const markerDeleteDescription = message({
  en: 'What you noted there will be deleted for good.',
  'zh-CN': '你在这里记下的内容将永久删除。',
  'zh-TW': '你在這裡記下的內容將永久刪除。',
  ja: 'そこに残した内容は完全に削除されます。',
  fr: 'Ce que vous y avez noté sera supprimé définitivement.',
  es: 'Lo que anotaste ahí se eliminará para siempre.',
  pt: 'O que você anotou ali será excluído para sempre.',
  de: 'Was du dort notiert hast, wird endgültig gelöscht.',
})

/**
 * Adds the time to the action of markerDelete, which tells several markers apart: '12:05' gives
 * "Delete the marker at 12:05". Japanese starts with the time and Chinese sets it between verb and
 * noun, so the sentence cannot be built by appending the time to a fixed label.
 */
export const markerDeleteAt = message<{ time: string }>({
  en: ({ time }) => `Delete the marker at ${time}`,
  'zh-CN': ({ time }) => `删除 ${time} 的标记`,
  'zh-TW': ({ time }) => `刪除 ${time} 的標記`,
  ja: ({ time }) => `${time}のマーカーを削除`,
  fr: ({ time }) => `Supprimer le repère à ${time}`,
  es: ({ time }) => `Eliminar el marcador de ${time}`,
  pt: ({ time }) => `Excluir o marcador de ${time}`,
  de: ({ time }) => `Markierung bei ${time} löschen`,
})

export const markerImage = message({
  en: 'Marker image',
  'zh-CN': '标记图片',
  'zh-TW': '標記圖片',
  ja: 'マーカーの画像',
  fr: 'Image du repère',
  es: 'Imagen del marcador',
  pt: 'Imagem do marcador',
  de: 'Bild der Markierung',
})

/**
 * Says that the image cannot be shown, not that it is lost, so it stays true when the picture
 * exists but fails to load.
 */
export const markerImageUnavailable = message({
  en: 'The image cannot be shown',
  'zh-CN': '无法显示图片',
  'zh-TW': '無法顯示圖片',
  ja: '画像を表示できません',
  fr: 'Impossible d’afficher l’image',
  es: 'No se puede mostrar la imagen',
  pt: 'Não é possível mostrar a imagem',
  de: 'Das Bild lässt sich nicht anzeigen',
})

/**
 * The general wording for adding a picture; markerTakePhoto and markerChoosePicture name the two
 * ways, a new photo or an existing image.
 */
export const markerAddPhoto = message({
  en: 'Add image',
  'zh-CN': '添加图片',
  'zh-TW': '新增圖片',
  ja: '画像を追加',
  fr: 'Ajouter une image',
  es: 'Añadir imagen',
  pt: 'Adicionar imagem',
  de: 'Bild hinzufügen',
})

export const markerTakePhoto = message({
  en: 'Take photo',
  'zh-CN': '拍照',
  'zh-TW': '拍照',
  ja: '写真を撮る',
  fr: 'Prendre une photo',
  es: 'Tomar foto',
  pt: 'Tirar foto',
  de: 'Foto aufnehmen',
})

export const markerChoosePicture = message({
  en: 'Choose image…',
  'zh-CN': '选择图片…',
  'zh-TW': '選擇圖片…',
  ja: '画像を選択…',
  fr: 'Choisir une image…',
  es: 'Elegir imagen…',
  pt: 'Escolher imagem…',
  de: 'Bild auswählen…',
})

/**
 * States that nothing was added, so it is true only if the whole selection was refused. Example:
 * with three images and a PDF, accepting the images and dropping the PDF would make it false. It
 * names both rules, file type and attachment limit, because it takes no parameter saying which one
 * was broken.
 */
export const markerPhotoRefused = message({
  en: 'Nothing was added. Only images can be added here, up to the attachment limit.',
  'zh-CN': '没有添加任何内容。只能添加图片，且不能超过附件数量上限。',
  'zh-TW': '沒有新增任何內容。只能新增圖片，且不能超過附件數量上限。',
  ja: '何も追加されていません。追加できるのは画像のみで、添付ファイルの上限までです。',
  fr: 'Rien n’a été ajouté. Seules les images sont acceptées, dans la limite des pièces jointes.',
  es: 'No se añadió nada. Solo se admiten imágenes, hasta el límite de adjuntos.',
  pt: 'Nada foi adicionado. Só imagens são aceitas, até o limite de anexos.',
  de: 'Es wurde nichts hinzugefügt. Möglich sind nur Bilder, bis zur Höchstzahl an Anhängen.',
})

export const cameraTitle = message({
  en: 'Camera',
  'zh-CN': '摄像头',
  'zh-TW': '相機',
  ja: 'カメラ',
  fr: 'Caméra',
  es: 'Cámara',
  pt: 'Câmera',
  de: 'Kamera',
})

/**
 * Has a remedy of its own, the privacy settings. cameraMissing asks for a device to be connected
 * instead, so a refusal reported as a missing camera would send the user looking for a cable.
 */
export const cameraDenied = message({
  en: 'The camera is not allowed. Allow it in the privacy settings, then retry.',
  'zh-CN': '未允许使用摄像头。请在隐私设置中允许后重试。',
  'zh-TW': '未允許使用相機。請在隱私權設定中允許後重試。',
  ja: 'カメラが許可されていません。プライバシー設定で許可してから、もう一度お試しください。',
  fr: 'La caméra n’est pas autorisée. Autorisez-la dans les réglages de confidentialité, puis réessayez.',
  es: 'La cámara no está permitida. Permítela en los ajustes de privacidad y reintenta.',
  pt: 'A câmera não foi permitida. Permita-a nos ajustes de privacidade e tente de novo.',
  de: 'Die Kamera ist nicht erlaubt. Erlaube sie in den Datenschutzeinstellungen und versuche es erneut.',
})

export const cameraMissing = message({
  en: 'No camera was found. Connect one, then retry.',
  'zh-CN': '未找到摄像头。请连接后重试。',
  'zh-TW': '找不到相機。請連接後重試。',
  ja: 'カメラが見つかりません。接続してもう一度お試しください。',
  fr: 'Aucune caméra trouvée. Branchez-en une, puis réessayez.',
  es: 'No se encontró ninguna cámara. Conecta una y reintenta.',
  pt: 'Nenhuma câmera encontrada. Conecte uma e tente de novo.',
  de: 'Keine Kamera gefunden. Schließe eine an und versuche es erneut.',
})

/**
 * Gives another app as a possibility, not as the cause, since a failed start does not by itself
 * show why. Keep the hedge in translations.
 */
export const cameraFailed = message({
  en: 'The camera could not be started. Another app may be using it.',
  'zh-CN': '无法启动摄像头，其他应用可能正在使用它。',
  'zh-TW': '無法啟動相機，其他 App 可能正在使用它。',
  ja: 'カメラを起動できませんでした。ほかのアプリが使用している可能性があります。',
  fr: 'Impossible de démarrer la caméra. Une autre app l’utilise peut-être.',
  es: 'No se pudo iniciar la cámara. Puede que otra app la esté usando.',
  pt: 'Não foi possível iniciar a câmera. Talvez outro app a esteja usando.',
  de: 'Die Kamera ließ sich nicht starten. Vielleicht verwendet sie eine andere App.',
})
