import { message } from './message'

export { commonCopy as memoCopy, commonSaving as memoSaving } from './common-words'

export const noteTitleLabel = message({
  en: 'Title',
  'zh-CN': '标题',
  'zh-TW': '標題',
  ja: 'タイトル',
  fr: 'Titre',
  es: 'Título',
  pt: 'Título',
  de: 'Titel',
})

export const noteMenu = message({
  en: 'Note options',
  'zh-CN': '笔记选项',
  'zh-TW': '筆記選項',
  ja: 'ノートのオプション',
  fr: 'Options de la note',
  es: 'Opciones de la nota',
  pt: 'Opções da nota',
  de: 'Optionen der Notiz',
})

export const noteAskAi = message({
  en: 'Ask AI',
  'zh-CN': '问 AI',
  'zh-TW': '問 AI',
  ja: 'AIに質問',
  fr: 'Demander à l’IA',
  es: 'Preguntar a la IA',
  pt: 'Perguntar à IA',
  de: 'KI fragen',
})

export const noteAttachments = message({
  en: 'Attachments',
  'zh-CN': '附件',
  'zh-TW': '附件',
  ja: '添付ファイル',
  fr: 'Pièces jointes',
  es: 'Adjuntos',
  pt: 'Anexos',
  de: 'Anhänge',
})

export const noteAttachmentsViewAll = message<{ count: number }>({
  en: ({ count }) => `Show all (${count})`,
  'zh-CN': ({ count }) => `查看全部（${count}）`,
  'zh-TW': ({ count }) => `顯示全部（${count}）`,
  ja: ({ count }) => `すべて表示（${count}）`,
  fr: ({ count }) => `Tout afficher (${count})`,
  es: ({ count }) => `Ver todos (${count})`,
  pt: ({ count }) => `Ver todos (${count})`,
  de: ({ count }) => `Alle anzeigen (${count})`,
})

export const noteImageLabel = message<{ number: number }>({
  en: ({ number }) => `Image ${number}`,
  'zh-CN': ({ number }) => `图片 ${number}`,
  'zh-TW': ({ number }) => `圖片 ${number}`,
  ja: ({ number }) => `画像${number}`,
  fr: ({ number }) => `Image ${number}`,
  es: ({ number }) => `Imagen ${number}`,
  pt: ({ number }) => `Imagem ${number}`,
  de: ({ number }) => `Bild ${number}`,
})

export const noteLoadFailedTitle = message({
  en: 'The note did not load',
  'zh-CN': '无法加载笔记',
  'zh-TW': '無法載入筆記',
  ja: 'ノートを読み込めませんでした',
  fr: 'La note ne s’est pas chargée',
  es: 'No se pudo cargar la nota',
  pt: 'A nota não carregou',
  de: 'Die Notiz wurde nicht geladen',
})

export const noteLoadFailedMessage = message({
  en: 'Your text is safe. Check the network.',
  'zh-CN': '内容都还在，请检查网络。',
  'zh-TW': '內容都還在，請檢查網路。',
  ja: '内容は失われていません。ネットワークを確認してください。',
  fr: 'Votre texte est conservé. Vérifiez le réseau.',
  es: 'Tu texto está a salvo. Revisa la red.',
  pt: 'Seu texto está salvo. Verifique a rede.',
  de: 'Dein Text ist sicher. Prüfe das Netzwerk.',
})

export const noteGoneTitle = message({
  en: 'This note is not here',
  'zh-CN': '找不到这条笔记',
  'zh-TW': '找不到這則筆記',
  ja: 'ノートが見つかりません',
  fr: 'Cette note est introuvable',
  es: 'No se encontró la nota',
  pt: 'Nota não encontrada',
  de: 'Diese Notiz gibt es hier nicht',
})

export const noteGoneMessage = message({
  en: 'It was deleted, or it belongs to another account.',
  'zh-CN': '它可能已删除，或属于其他账号。',
  'zh-TW': '它可能已刪除，或屬於其他帳號。',
  ja: '削除されたか、別のアカウントのノートです。',
  fr: 'Elle a été supprimée ou appartient à un autre compte.',
  es: 'Se eliminó o pertenece a otra cuenta.',
  pt: 'Ela foi excluída ou pertence a outra conta.',
  de: 'Sie wurde gelöscht oder gehört zu einem anderen Konto.',
})

export const noteDelete = message({
  en: 'Delete note',
  'zh-CN': '删除笔记',
  'zh-TW': '刪除筆記',
  ja: 'ノートを削除',
  fr: 'Supprimer la note',
  es: 'Eliminar nota',
  pt: 'Excluir nota',
  de: 'Notiz löschen',
})

export const noteDeleteTitle = message({
  en: 'Delete this note?',
  'zh-CN': '删除这条笔记？',
  'zh-TW': '要刪除這則筆記嗎？',
  ja: 'このノートを削除しますか？',
  fr: 'Supprimer cette note ?',
  es: '¿Eliminar esta nota?',
  pt: 'Excluir esta nota?',
  de: 'Diese Notiz löschen?',
})

export const noteDeleteNamedTitle = message<{ name: string }>({
  en: ({ name }) => `Delete “${name}”?`,
  'zh-CN': ({ name }) => `删除「${name}」？`,
  'zh-TW': ({ name }) => `要刪除「${name}」嗎？`,
  ja: ({ name }) => `「${name}」を削除しますか？`,
  fr: ({ name }) => `Supprimer « ${name} » ?`,
  es: ({ name }) => `¿Eliminar “${name}”?`,
  pt: ({ name }) => `Excluir “${name}”?`,
  de: ({ name }) => `Notiz „${name}“ löschen?`,
})

export const noteDiscarded = message({
  en: 'Note deleted',
  'zh-CN': '已删除笔记',
  'zh-TW': '已刪除筆記',
  ja: 'ノートを削除しました',
  fr: 'Note supprimée',
  es: 'Se eliminó la nota',
  pt: 'Nota excluída',
  de: 'Notiz gelöscht',
})

export const memoLabel = message({
  en: 'Memo',
  'zh-CN': '随记',
  'zh-TW': '隨記',
  ja: 'メモ',
  fr: 'Mémo',
  es: 'Apunte',
  pt: 'Anotação',
  de: 'Memo',
})

export const memoAdd = message({
  en: 'Add memo',
  'zh-CN': '添加随记',
  'zh-TW': '新增隨記',
  ja: 'メモを追加',
  fr: 'Ajouter un mémo',
  es: 'Añadir apunte',
  pt: 'Adicionar anotação',
  de: 'Memo hinzufügen',
})

export const memoMenu = message({
  en: 'Memo options',
  'zh-CN': '随记选项',
  'zh-TW': '隨記選項',
  ja: 'メモのオプション',
  fr: 'Options du mémo',
  es: 'Opciones del apunte',
  pt: 'Opções da anotação',
  de: 'Optionen des Memos',
})

export const memoFinishHint = message({
  en: 'Finish editing',
  'zh-CN': '完成编辑',
  'zh-TW': '完成編輯',
  ja: '編集を終了',
  fr: 'Terminer la modification',
  es: 'Terminar de editar',
  pt: 'Concluir edição',
  de: 'Bearbeitung beenden',
})

export const memoSaved = message({
  en: 'Saved',
  'zh-CN': '已保存',
  'zh-TW': '已儲存',
  ja: '保存しました',
  fr: 'Sauvegardé',
  es: 'Guardado',
  pt: 'Salvo',
  de: 'Gespeichert',
})

export const memoNotSaved = message({
  en: 'Not saved yet. Keep this page open and try again.',
  'zh-CN': '尚未保存。请留在此页面并重试。',
  'zh-TW': '尚未儲存。請留在此頁面並重試。',
  ja: 'まだ保存されていません。このページを開いたままもう一度お試しください。',
  fr: 'Pas encore sauvegardé. Restez sur cette page et réessayez.',
  es: 'Aún no se guardó. Quédate en esta página y reinténtalo.',
  pt: 'Ainda não foi salvo. Fique nesta página e tente de novo.',
  de: 'Noch nicht gespeichert. Bleib auf dieser Seite und versuche es erneut.',
})

export const memoNotSavedKept = message({
  en: 'Not saved yet. Your text is kept on this device until it is.',
  'zh-CN': '尚未保存。保存成功前，内容会留在这台设备上。',
  'zh-TW': '尚未儲存。儲存成功前，內容會留在這部裝置上。',
  ja: 'まだ保存されていません。保存できるまでこのデバイスに残ります。',
  fr: 'Pas encore sauvegardé. En attendant, votre texte est conservé sur cet appareil.',
  es: 'Aún no se guardó. Mientras tanto, tu texto se conserva en este dispositivo.',
  pt: 'Ainda não foi salvo. Até lá, seu texto fica neste dispositivo.',
  de: 'Noch nicht gespeichert. Bis dahin bleibt dein Text auf diesem Gerät.',
})

export const memoDelete = message({
  en: 'Delete memo',
  'zh-CN': '删除随记',
  'zh-TW': '刪除隨記',
  ja: 'メモを削除',
  fr: 'Supprimer le mémo',
  es: 'Eliminar apunte',
  pt: 'Excluir anotação',
  de: 'Memo löschen',
})

export const memoDeleteTitle = message({
  en: 'Delete this memo?',
  'zh-CN': '删除这条随记？',
  'zh-TW': '要刪除這則隨記嗎？',
  ja: 'このメモを削除しますか？',
  fr: 'Supprimer ce mémo ?',
  es: '¿Eliminar este apunte?',
  pt: 'Excluir esta anotação?',
  de: 'Dieses Memo löschen?',
})

export const memoDeleteDescription = message({
  en: 'Its text will be deleted for good.',
  'zh-CN': '其中的文字将永久删除。',
  'zh-TW': '其中的文字將永久刪除。',
  ja: 'テキストは完全に削除されます。',
  fr: 'Son texte sera supprimé définitivement.',
  es: 'Su texto se eliminará para siempre.',
  pt: 'O texto será excluído para sempre.',
  de: 'Sein Text wird endgültig gelöscht.',
})

export const memoDeleteAudioDescription = message({
  en: 'Its text and its recording will be deleted for good.',
  'zh-CN': '其中的文字和录音将永久删除。',
  'zh-TW': '其中的文字和錄音將永久刪除。',
  ja: 'テキストと録音は完全に削除されます。',
  fr: 'Son texte et son enregistrement seront supprimés définitivement.',
  es: 'Su texto y su grabación se eliminarán para siempre.',
  pt: 'O texto e a gravação serão excluídos para sempre.',
  de: 'Sein Text und seine Aufnahme werden endgültig gelöscht.',
})

export const memoDeleteFailed = message({
  en: 'The memo was not deleted. Try again.',
  'zh-CN': '未能删除随记，请重试。',
  'zh-TW': '無法刪除隨記，請再試一次。',
  ja: 'メモを削除できませんでした。もう一度お試しください。',
  fr: 'Le mémo n’a pas été supprimé. Réessayez.',
  es: 'No se eliminó el apunte. Inténtalo de nuevo.',
  pt: 'A anotação não foi excluída. Tente de novo.',
  de: 'Das Memo wurde nicht gelöscht. Versuche es erneut.',
})

export const memoComplete = message({
  en: 'Complete with AI',
  'zh-CN': '用 AI 补全',
  'zh-TW': '用 AI 補全',
  ja: 'AIで仕上げる',
  fr: 'Compléter avec l’IA',
  es: 'Completar con IA',
  pt: 'Completar com IA',
  de: 'Mit KI vervollständigen',
})

export const memoCompleting = message({
  en: 'Completing…',
  'zh-CN': '正在补全…',
  'zh-TW': '正在補全…',
  ja: '仕上げ中…',
  fr: 'Rédaction…',
  es: 'Completando…',
  pt: 'Completando…',
  de: 'Wird vervollständigt…',
})

export const memoCompleteNotReady = message({
  en: 'This memo cannot be completed yet. Try again in a moment.',
  'zh-CN': '这条随记暂时无法补全，请稍后重试。',
  'zh-TW': '這則隨記暫時無法補全，請稍後重試。',
  ja: 'このメモはまだ仕上げられません。少し待ってもう一度お試しください。',
  fr: 'Ce mémo ne peut pas encore être complété. Réessayez dans un instant.',
  es: 'Este apunte aún no se puede completar. Reinténtalo en un momento.',
  pt: 'Esta anotação ainda não pode ser completada. Tente de novo em instantes.',
  de: 'Dieses Memo lässt sich noch nicht vervollständigen. Versuche es gleich noch einmal.',
})

export const memoCompleteFailed = message({
  en: 'The memo was not completed. Try again.',
  'zh-CN': '未能补全随记，请重试。',
  'zh-TW': '無法補全隨記，請再試一次。',
  ja: 'メモを仕上げられませんでした。もう一度お試しください。',
  fr: 'Le mémo n’a pas été complété. Réessayez.',
  es: 'No se completó el apunte. Inténtalo de nuevo.',
  pt: 'A anotação não foi completada. Tente de novo.',
  de: 'Das Memo wurde nicht vervollständigt. Versuche es erneut.',
})

export const memoColor = message({
  en: 'Memo color',
  'zh-CN': '随记颜色',
  'zh-TW': '隨記顏色',
  ja: 'メモの色',
  fr: 'Couleur du mémo',
  es: 'Color del apunte',
  pt: 'Cor da anotação',
  de: 'Farbe des Memos',
})

export const transcriptLabel = message({
  en: 'Transcript',
  'zh-CN': '转写稿',
  'zh-TW': '逐字稿',
  ja: '文字起こし',
  fr: 'Transcription',
  es: 'Transcripción',
  pt: 'Transcrição',
  de: 'Transkript',
})

export const transcriptNoSpeech = message<{ duration: string }>({
  en: ({ duration }) => `No speech was heard (${duration})`,
  'zh-CN': ({ duration }) => `没听到说话声（${duration}）`,
  'zh-TW': ({ duration }) => `沒聽到說話聲（${duration}）`,
  ja: ({ duration }) => `音声が聞き取れませんでした（${duration}）`,
  fr: ({ duration }) => `Aucune parole détectée (${duration})`,
  es: ({ duration }) => `No se oyó ninguna voz (${duration})`,
  pt: ({ duration }) => `Nenhuma fala detectada (${duration})`,
  de: ({ duration }) => `Keine Stimme zu hören (${duration})`,
})

export const draftNotStored = message({
  en: 'This text could not be stored on this device. Keep the note open until it is saved.',
  'zh-CN': '无法在这台设备上暂存内容。保存成功前请不要关闭笔记。',
  'zh-TW': '無法在這部裝置上暫存內容。儲存成功前請勿關閉筆記。',
  ja: 'このデバイスに下書きを残せません。保存されるまでノートを開いておいてください。',
  fr: 'Ce texte n’a pas pu être conservé sur cet appareil. Gardez la note ouverte jusqu’à sa sauvegarde.',
  es: 'No se pudo conservar este texto en el dispositivo. Deja la nota abierta hasta que se guarde.',
  pt: 'Não foi possível manter este texto no dispositivo. Deixe a nota aberta até ser salva.',
  de: 'Dieser Text ließ sich nicht auf dem Gerät ablegen. Lass die Notiz offen, bis sie gespeichert ist.',
})

export const draftBlocked = message({
  en: 'This text cannot be saved here anymore. Copy what you want to keep.',
  'zh-CN': '内容已无法保存到这里，请复制需要保留的部分。',
  'zh-TW': '內容已無法儲存到這裡，請複製要保留的部分。',
  ja: 'このテキストはここに保存できなくなりました。必要な部分をコピーしてください。',
  fr: 'Ce texte ne peut plus être sauvegardé ici. Copiez ce que vous voulez conserver.',
  es: 'Este texto ya no se puede guardar aquí. Copia lo que quieras conservar.',
  pt: 'Este texto não pode mais ser salvo aqui. Copie o que quiser manter.',
  de: 'Dieser Text lässt sich hier nicht mehr speichern. Kopiere, was du behalten willst.',
})

export const noteTrashedElsewhere = message({
  en: 'This note was moved to the trash elsewhere. What you write is still saved in it.',
  'zh-CN': '这条笔记已在别处移到回收站。你写的内容仍会保存在其中。',
  'zh-TW': '這則筆記已在別處移到垃圾桶。你寫的內容仍會儲存在其中。',
  ja: 'このノートは別の場所でゴミ箱に入れられました。書いた内容は引き続き保存されます。',
  fr: 'Cette note a été mise à la corbeille ailleurs. Ce que vous écrivez y est toujours sauvegardé.',
  es: 'Esta nota se movió a la papelera en otro lugar. Lo que escribas se sigue guardando en ella.',
  pt: 'Esta nota foi movida para a lixeira em outro lugar. O que você escreve continua sendo salvo nela.',
  de: 'Diese Notiz wurde woanders in den Papierkorb gelegt. Was du schreibst, wird weiter darin gespeichert.',
})

export const draftConflictTitle = message({
  en: 'This text was also changed elsewhere. Choose the version to keep.',
  'zh-CN': '这段内容在别处也有改动，请选择要保留的版本。',
  'zh-TW': '這段內容在別處也有變更，請選擇要保留的版本。',
  ja: 'このテキストは別の場所でも変更されました。残すバージョンを選んでください。',
  fr: 'Ce texte a aussi été modifié ailleurs. Choisissez la version à conserver.',
  es: 'Este texto también cambió en otro lugar. Elige qué versión conservar.',
  pt: 'Este texto também foi alterado em outro lugar. Escolha a versão a manter.',
  de: 'Dieser Text wurde auch woanders geändert. Wähle, welche Version bleibt.',
})

export const draftVersionsTitle = message({
  en: 'Other versions',
  'zh-CN': '其他版本',
  'zh-TW': '其他版本',
  ja: 'ほかのバージョン',
  fr: 'Autres versions',
  es: 'Otras versiones',
  pt: 'Outras versões',
  de: 'Andere Versionen',
})

export const draftVersionYours = message({
  en: 'Written here',
  'zh-CN': '在这里写的',
  'zh-TW': '在這裡寫的',
  ja: 'ここで書いた内容',
  fr: 'Écrite ici',
  es: 'Escrita aquí',
  pt: 'Escrita aqui',
  de: 'Hier geschrieben',
})

export const draftVersionElsewhere = message({
  en: 'Changed elsewhere',
  'zh-CN': '在别处改的',
  'zh-TW': '在別處改的',
  ja: '別の場所での変更',
  fr: 'Modifiée ailleurs',
  es: 'Cambiada en otro lugar',
  pt: 'Alterada em outro lugar',
  de: 'Woanders geändert',
})

export const draftVersionCurrent = message({
  en: 'Current version',
  'zh-CN': '当前版本',
  'zh-TW': '目前版本',
  ja: '現在のバージョン',
  fr: 'Version actuelle',
  es: 'Versión actual',
  pt: 'Versão atual',
  de: 'Aktuelle Version',
})

export const draftVersionOther = message({
  en: 'Other version',
  'zh-CN': '其他版本',
  'zh-TW': '其他版本',
  ja: '別のバージョン',
  fr: 'Autre version',
  es: 'Otra versión',
  pt: 'Outra versão',
  de: 'Andere Version',
})

export const draftEmptyText = message({
  en: 'No text',
  'zh-CN': '没有文字',
  'zh-TW': '沒有文字',
  ja: 'テキストなし',
  fr: 'Aucun texte',
  es: 'Sin texto',
  pt: 'Sem texto',
  de: 'Kein Text',
})

export const draftUseVersion = message({
  en: 'Use this version',
  'zh-CN': '使用此版本',
  'zh-TW': '使用此版本',
  ja: 'これを使う',
  fr: 'Utiliser cette version',
  es: 'Usar esta versión',
  pt: 'Usar esta versão',
  de: 'Diese Version verwenden',
})

export const draftDismissVersions = message({
  en: 'Discard other versions',
  'zh-CN': '放弃其他版本',
  'zh-TW': '捨棄其他版本',
  ja: 'ほかのバージョンを破棄',
  fr: 'Abandonner les autres',
  es: 'Descartar las demás',
  pt: 'Descartar as outras',
  de: 'Andere Versionen verwerfen',
})

export const draftLeftover = message({
  en: 'Unsaved text is kept on this device',
  'zh-CN': '这台设备上有未保存的内容',
  'zh-TW': '這部裝置上有未儲存的內容',
  ja: '未保存のテキストがこのデバイスにあります',
  fr: 'Un texte non sauvegardé est conservé sur cet appareil',
  es: 'Hay texto sin guardar en este dispositivo',
  pt: 'Há texto não salvo neste dispositivo',
  de: 'Auf diesem Gerät liegt ungespeicherter Text',
})

export const draftLeftoverBlocked = message({
  en: 'A memo was deleted elsewhere. Your unsaved text is kept here.',
  'zh-CN': '有一条随记已在别处删除，未保存的内容留在这里。',
  'zh-TW': '有一則隨記已在別處刪除，未儲存的內容留在這裡。',
  ja: 'メモが別の場所で削除されました。未保存のテキストはここに残っています。',
  fr: 'Un mémo a été supprimé ailleurs. Votre texte non sauvegardé est conservé ici.',
  es: 'Se eliminó un apunte en otro lugar. Tu texto sin guardar se conserva aquí.',
  pt: 'Uma anotação foi excluída em outro lugar. Seu texto não salvo está aqui.',
  de: 'Ein Memo wurde woanders gelöscht. Dein ungespeicherter Text steht hier.',
})

export const draftDiscard = message({
  en: 'Discard draft',
  'zh-CN': '放弃草稿',
  'zh-TW': '捨棄草稿',
  ja: '下書きを破棄',
  fr: 'Abandonner le brouillon',
  es: 'Descartar borrador',
  pt: 'Descartar rascunho',
  de: 'Entwurf verwerfen',
})

export const draftDiscardTitle = message({
  en: 'Discard this draft?',
  'zh-CN': '放弃这份草稿？',
  'zh-TW': '要捨棄這份草稿嗎？',
  ja: 'この下書きを破棄しますか？',
  fr: 'Abandonner ce brouillon ?',
  es: '¿Descartar este borrador?',
  pt: 'Descartar este rascunho?',
  de: 'Diesen Entwurf verwerfen?',
})

export const draftDiscardDescription = message({
  en: 'Its text exists only on this device and will be deleted for good.',
  'zh-CN': '内容只存在于这台设备上，将永久删除。',
  'zh-TW': '內容只存在於這部裝置上，將永久刪除。',
  ja: 'テキストはこのデバイスにしかなく、完全に削除されます。',
  fr: 'Son texte n’existe que sur cet appareil et sera supprimé définitivement.',
  es: 'Su texto solo está en este dispositivo y se eliminará para siempre.',
  pt: 'O texto só existe neste dispositivo e será excluído para sempre.',
  de: 'Sein Text liegt nur auf diesem Gerät und wird endgültig gelöscht.',
})

export const draftDiscardFailed = message({
  en: 'The draft was not discarded. Try again.',
  'zh-CN': '未能放弃草稿，请重试。',
  'zh-TW': '無法捨棄草稿，請再試一次。',
  ja: '下書きを破棄できませんでした。もう一度お試しください。',
  fr: 'Le brouillon n’a pas été abandonné. Réessayez.',
  es: 'No se descartó el borrador. Inténtalo de nuevo.',
  pt: 'O rascunho não foi descartado. Tente de novo.',
  de: 'Der Entwurf wurde nicht verworfen. Versuche es erneut.',
})

export const MEMO_COLOR_NAMES = {
  undyed: message({
    en: 'No color',
    'zh-CN': '无颜色',
    'zh-TW': '無顏色',
    ja: '色なし',
    fr: 'Sans couleur',
    es: 'Sin color',
    pt: 'Sem cor',
    de: 'Keine Farbe',
  }),
  madder: message({
    en: 'Red',
    'zh-CN': '红色',
    'zh-TW': '紅色',
    ja: '赤',
    fr: 'Rouge',
    es: 'Rojo',
    pt: 'Vermelho',
    de: 'Rot',
  }),
  weld: message({
    en: 'Yellow',
    'zh-CN': '黄色',
    'zh-TW': '黃色',
    ja: '黄',
    fr: 'Jaune',
    es: 'Amarillo',
    pt: 'Amarelo',
    de: 'Gelb',
  }),
  moss: message({
    en: 'Green',
    'zh-CN': '绿色',
    'zh-TW': '綠色',
    ja: '緑',
    fr: 'Vert',
    es: 'Verde',
    pt: 'Verde',
    de: 'Grün',
  }),
  verdigris: message({
    en: 'Teal',
    'zh-CN': '青色',
    'zh-TW': '藍綠色',
    ja: '青緑',
    fr: 'Turquoise',
    es: 'Turquesa',
    pt: 'Turquesa',
    de: 'Türkis',
  }),
  woad: message({
    en: 'Blue',
    'zh-CN': '蓝色',
    'zh-TW': '藍色',
    ja: '青',
    fr: 'Bleu',
    es: 'Azul',
    pt: 'Azul',
    de: 'Blau',
  }),
  heather: message({
    en: 'Purple',
    'zh-CN': '紫色',
    'zh-TW': '紫色',
    ja: '紫',
    fr: 'Violet',
    es: 'Morado',
    pt: 'Roxo',
    de: 'Violett',
  }),
  cochineal: message({
    en: 'Pink',
    'zh-CN': '粉色',
    'zh-TW': '粉紅色',
    ja: 'ピンク',
    fr: 'Rose',
    es: 'Rosa',
    pt: 'Rosa',
    de: 'Pink',
  }),
  walnut: message({
    en: 'Brown',
    'zh-CN': '棕色',
    'zh-TW': '棕色',
    ja: '茶',
    fr: 'Marron',
    es: 'Marrón',
    pt: 'Marrom',
    de: 'Braun',
  }),
}

export const draftOfDeletedNote = message({
  en: 'A note was deleted elsewhere, but text written here was not saved yet.',
  'zh-CN': '有一条笔记已在别处删除，但在这里写的内容尚未保存。',
  'zh-TW': '有一則筆記已在別處刪除，但在這裡寫的內容尚未儲存。',
  ja: 'ノートが別の場所で削除されましたが、ここで書いたテキストはまだ保存されていません。',
  fr: 'Une note a été supprimée ailleurs, mais du texte écrit ici n’était pas encore sauvegardé.',
  es: 'Se eliminó una nota en otro lugar, pero había texto escrito aquí sin guardar.',
  pt: 'Uma nota foi excluída em outro lugar, mas havia texto escrito aqui ainda não salvo.',
  de: 'Eine Notiz wurde woanders gelöscht, aber hier geschriebener Text war noch nicht gespeichert.',
})

export const draftShow = message({
  en: 'Show text',
  'zh-CN': '显示内容',
  'zh-TW': '顯示內容',
  ja: 'テキストを表示',
  fr: 'Afficher le texte',
  es: 'Mostrar texto',
  pt: 'Mostrar texto',
  de: 'Text anzeigen',
})

export const draftNeedsChoice = message({
  en: 'A note was also changed elsewhere. Open it to see the text written here.',
  'zh-CN': '有一条笔记在别处也有改动。打开它即可查看在这里写的内容。',
  'zh-TW': '有一則筆記在別處也有變更。開啟它即可查看在這裡寫的內容。',
  ja: 'ノートが別の場所でも変更されました。開くと、ここで書いたテキストを確認できます。',
  fr: 'Une note a aussi été modifiée ailleurs. Ouvrez-la pour voir le texte écrit ici.',
  es: 'Una nota también cambió en otro lugar. Ábrela para ver el texto escrito aquí.',
  pt: 'Uma nota também foi alterada em outro lugar. Abra-a para ver o texto escrito aqui.',
  de: 'Eine Notiz wurde auch woanders geändert. Öffne sie, um den hier geschriebenen Text zu sehen.',
})

export const noteFileAttached = message<{ name: string }>({
  en: ({ name }) => `Attached “${name}”`,
  'zh-CN': ({ name }) => `已添加附件「${name}」`,
  'zh-TW': ({ name }) => `已加入附件「${name}」`,
  ja: ({ name }) => `「${name}」を添付しました`,
  fr: ({ name }) => `« ${name} » est joint`,
  es: ({ name }) => `Se adjuntó “${name}”`,
  pt: ({ name }) => `“${name}” anexado`,
  de: ({ name }) => `„${name}“ angehängt`,
})
