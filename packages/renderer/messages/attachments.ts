import { message, plural } from './message'

export {
  commonContinue as boardsDropContinue,
  commonDelete as attachmentsDelete,
  commonDeleteFailed as attachmentsDeleteFailed,
  commonDiscard as boardsDropDiscard,
  commonDone as attachmentsDone,
  commonMapFailed as attachmentMapFailed,
  commonNoteCreated as boardsDropSucceeded,
  commonNotUploaded as uploadFailed,
  commonRecording as attachmentRecording,
  commonSelect as attachmentsSelect,
  commonSummary as attachmentSummary,
} from './common-words'

export const attachmentsAll = message({
  en: 'All attachments',
  'zh-CN': '全部附件',
  'zh-TW': '所有附件',
  ja: 'すべての添付ファイル',
  fr: 'Toutes les pièces jointes',
  es: 'Todos los adjuntos',
  pt: 'Todos os anexos',
  de: 'Alle Anhänge',
})

export const attachmentsNone = message({
  en: 'No attachments',
  'zh-CN': '暂无附件',
  'zh-TW': '沒有附件',
  ja: '添付ファイルはありません',
  fr: 'Aucune pièce jointe',
  es: 'No hay adjuntos',
  pt: 'Nenhum anexo',
  de: 'Keine Anhänge',
})

export const attachmentAdd = message({
  en: 'Add attachment',
  'zh-CN': '添加附件',
  'zh-TW': '加入附件',
  ja: 'ファイルを添付',
  fr: 'Ajouter une pièce jointe',
  es: 'Añadir adjunto',
  pt: 'Adicionar anexo',
  de: 'Anhang hinzufügen',
})

export const attachmentSelectNamed = message<{ name: string }>({
  en: ({ name }) => `Select ${name}`,
  'zh-CN': ({ name }) => `选择 ${name}`,
  'zh-TW': ({ name }) => `選擇 ${name}`,
  ja: ({ name }) => `${name}を選択`,
  fr: ({ name }) => `Sélectionner ${name}`,
  es: ({ name }) => `Seleccionar ${name}`,
  pt: ({ name }) => `Selecionar ${name}`,
  de: ({ name }) => `${name} auswählen`,
})

export const attachmentsSelectAll = message({
  en: 'Select all',
  'zh-CN': '全选',
  'zh-TW': '全選',
  ja: 'すべて選択',
  fr: 'Tout sélectionner',
  es: 'Seleccionar todo',
  pt: 'Selecionar tudo',
  de: 'Alle auswählen',
})

export const attachmentsSelected = message<{ count: number }>({
  en: ({ count }) => `${count} selected`,
  'zh-CN': ({ count }) => `已选择 ${count} 项`,
  'zh-TW': ({ count }) => `已選擇 ${count} 項`,
  ja: ({ count }) => `${count}件を選択中`,
  fr: ({ count }) => plural('fr', count, { one: `${count} sélectionnée`, other: `${count} sélectionnées` }),
  es: ({ count }) => plural('es', count, { one: `${count} seleccionado`, other: `${count} seleccionados` }),
  pt: ({ count }) => plural('pt', count, { one: `${count} selecionado`, other: `${count} selecionados` }),
  de: ({ count }) => `${count} ausgewählt`,
})

export const attachmentsDeleteTitle = message<{ count: number }>({
  en: ({ count }) => plural('en', count, { one: 'Delete this attachment?', other: `Delete ${count} attachments?` }),
  'zh-CN': ({ count }) => `删除 ${count} 个附件？`,
  'zh-TW': ({ count }) => `要刪除 ${count} 個附件嗎？`,
  ja: ({ count }) => `${count}件の添付ファイルを削除しますか？`,
  fr: ({ count }) =>
    plural('fr', count, { one: 'Supprimer cette pièce jointe ?', other: `Supprimer ${count} pièces jointes ?` }),
  es: ({ count }) => plural('es', count, { one: '¿Eliminar este adjunto?', other: `¿Eliminar ${count} adjuntos?` }),
  pt: ({ count }) => plural('pt', count, { one: 'Excluir este anexo?', other: `Excluir ${count} anexos?` }),
  de: ({ count }) => plural('de', count, { one: 'Diesen Anhang löschen?', other: `${count} Anhänge löschen?` }),
})

export const attachmentsDeleteDescription = message({
  en: 'This cannot be undone. A recording is deleted with its transcript and its memo.',
  'zh-CN': '删除后无法恢复，录音的转写稿及其所在的随记也会一并删除。',
  'zh-TW': '刪除後無法復原，錄音的逐字稿及其所在的隨記也會一併刪除。',
  ja: 'この操作は取り消せません。録音は文字起こしとメモも一緒に削除されます。',
  fr: 'Cette action est définitive. Un enregistrement est supprimé avec sa transcription et son mémo.',
  es: 'No se puede deshacer. Una grabación se elimina con su transcripción y su apunte.',
  pt: 'Não é possível desfazer. Uma gravação é excluída com a transcrição e a anotação.',
  de: 'Das lässt sich nicht rückgängig machen. Eine Aufnahme wird samt Transkript und Memo gelöscht.',
})

export const attachmentLimitReached = message<{ limit: number }>({
  en: ({ limit }) => `A note holds at most ${limit} attachments.`,
  'zh-CN': ({ limit }) => `每条笔记最多 ${limit} 个附件。`,
  'zh-TW': ({ limit }) => `每則筆記最多 ${limit} 個附件。`,
  ja: ({ limit }) => `1つのノートに添付できるのは${limit}件までです。`,
  fr: ({ limit }) => `Une note contient au plus ${limit} pièces jointes.`,
  es: ({ limit }) => `Una nota admite hasta ${limit} adjuntos.`,
  pt: ({ limit }) => `Uma nota aceita até ${limit} anexos.`,
  de: ({ limit }) => `Eine Notiz fasst höchstens ${limit} Anhänge.`,
})

export const attachmentOpenLink = message<{ title: string }>({
  en: ({ title }) => `Open link: ${title}`,
  'zh-CN': ({ title }) => `打开链接：${title}`,
  'zh-TW': ({ title }) => `開啟連結：${title}`,
  ja: ({ title }) => `リンクを開く：${title}`,
  fr: ({ title }) => `Ouvrir le lien : ${title}`,
  es: ({ title }) => `Abrir enlace: ${title}`,
  pt: ({ title }) => `Abrir link: ${title}`,
  de: ({ title }) => `Link öffnen: ${title}`,
})

export const attachmentOpenInBrowser = message({
  en: 'Open in browser',
  'zh-CN': '在浏览器中打开',
  'zh-TW': '在瀏覽器中開啟',
  ja: 'ブラウザで開く',
  fr: 'Ouvrir dans le navigateur',
  es: 'Abrir en el navegador',
  pt: 'Abrir no navegador',
  de: 'Im Browser öffnen',
})

export const attachmentTranscribing = message({
  en: 'Transcribing…',
  'zh-CN': '正在转写…',
  'zh-TW': '正在轉錄…',
  ja: '文字起こし中…',
  fr: 'Transcription…',
  es: 'Transcribiendo…',
  pt: 'Transcrevendo…',
  de: 'Transkription…',
})

export const attachmentTranscriptionFailed = message({
  en: 'No transcript',
  'zh-CN': '没有转写',
  'zh-TW': '沒有逐字稿',
  ja: '文字起こしなし',
  fr: 'Non transcrit',
  es: 'Sin transcripción',
  pt: 'Sem transcrição',
  de: 'Kein Transkript',
})

export const uploadWaiting = message({
  en: 'Waiting',
  'zh-CN': '等待中',
  'zh-TW': '等待中',
  ja: '待機中',
  fr: 'En attente',
  es: 'En espera',
  pt: 'Aguardando',
  de: 'Wartet',
})

export const uploadConverting = message<{ percent: number }>({
  en: ({ percent }) => `Converting the audio, ${percent}%`,
  'zh-CN': ({ percent }) => `正在转换音频 ${percent}%`,
  'zh-TW': ({ percent }) => `正在轉換音訊 ${percent}%`,
  ja: ({ percent }) => `音声を変換中 ${percent}%`,
  fr: ({ percent }) => `Conversion du son, ${percent} %`,
  es: ({ percent }) => `Convirtiendo el audio, ${percent} %`,
  pt: ({ percent }) => `Convertendo o áudio, ${percent}%`,
  de: ({ percent }) => `Audio wird umgewandelt, ${percent} %`,
})

export const uploadRunning = message<{ percent: number }>({
  en: ({ percent }) => `Uploading, ${percent}%`,
  'zh-CN': ({ percent }) => `正在上传 ${percent}%`,
  'zh-TW': ({ percent }) => `正在上傳 ${percent}%`,
  ja: ({ percent }) => `アップロード中 ${percent}%`,
  fr: ({ percent }) => `Envoi, ${percent} %`,
  es: ({ percent }) => `Cargando archivo, ${percent} %`,
  pt: ({ percent }) => `Enviando, ${percent}%`,
  de: ({ percent }) => `Upload, ${percent} %`,
})

export const uploadAttaching = message({
  en: 'Adding to the note',
  'zh-CN': '正在添加到笔记',
  'zh-TW': '正在加入筆記',
  ja: 'ノートに追加中',
  fr: 'Ajout à la note',
  es: 'Añadiendo a la nota',
  pt: 'Adicionando à nota',
  de: 'Wird zur Notiz hinzugefügt',
})

export const uploadComplete = message({
  en: 'Uploaded',
  'zh-CN': '已上传',
  'zh-TW': '已上傳',
  ja: 'アップロード済み',
  fr: 'Envoyé',
  es: 'Archivo cargado',
  pt: 'Enviado',
  de: 'Hochgeladen',
})

export const uploadRemoveNamed = message<{ name: string }>({
  en: ({ name }) => `Remove ${name}`,
  'zh-CN': ({ name }) => `移除 ${name}`,
  'zh-TW': ({ name }) => `移除 ${name}`,
  ja: ({ name }) => `${name}を外す`,
  fr: ({ name }) => `Retirer ${name}`,
  es: ({ name }) => `Quitar ${name}`,
  pt: ({ name }) => `Remover ${name}`,
  de: ({ name }) => `${name} entfernen`,
})

export const audioImportNoTrack = message({
  en: 'This file has no audio.',
  'zh-CN': '此文件没有音频。',
  'zh-TW': '此檔案沒有音訊。',
  ja: 'このファイルには音声がありません。',
  fr: 'Ce fichier ne contient pas de son.',
  es: 'Este archivo no tiene audio.',
  pt: 'Este arquivo não tem áudio.',
  de: 'Diese Datei enthält keinen Ton.',
})

export const audioImportChannels = message({
  en: 'Only mono and stereo audio can be imported.',
  'zh-CN': '只能导入单声道或立体声音频。',
  'zh-TW': '只能匯入單聲道或立體聲音訊。',
  ja: '読み込めるのはモノラルとステレオの音声だけです。',
  fr: 'Seul le son mono ou stéréo peut être importé.',
  es: 'Solo se puede importar audio mono o estéreo.',
  pt: 'Só é possível importar áudio mono ou estéreo.',
  de: 'Nur Mono und Stereo lassen sich importieren.',
})

export const audioImportFormat = message({
  en: 'This audio format cannot be imported.',
  'zh-CN': '无法导入此音频格式。',
  'zh-TW': '無法匯入此音訊格式。',
  ja: 'この音声形式は読み込めません。',
  fr: 'Ce format audio ne peut pas être importé.',
  es: 'No se puede importar este formato de audio.',
  pt: 'Não é possível importar este formato de áudio.',
  de: 'Dieses Audioformat lässt sich nicht importieren.',
})

export const audioImportStorage = message({
  en: 'There is no room on this device to convert the audio. Free some space, then try again.',
  'zh-CN': '此设备空间不足，无法转换音频。请释放空间后重试。',
  'zh-TW': '此裝置空間不足，無法轉換音訊。請釋出空間後重試。',
  ja: '音声を変換するための空き容量がありません。空き容量を増やして、もう一度お試しください。',
  fr: 'Il n’y a pas assez de place sur cet appareil pour convertir le son. Libérez de l’espace, puis réessayez.',
  es: 'No hay espacio en este dispositivo para convertir el audio. Libera espacio e inténtalo de nuevo.',
  pt: 'Não há espaço neste dispositivo para converter o áudio. Libere espaço e tente de novo.',
  de: 'Auf diesem Gerät fehlt der Platz zum Umwandeln. Gib Speicherplatz frei und versuche es erneut.',
})

export const audioImportUnavailable = message({
  en: 'Audio cannot be imported on this device.',
  'zh-CN': '此设备无法导入音频。',
  'zh-TW': '此裝置無法匯入音訊。',
  ja: 'このデバイスでは音声を読み込めません。',
  fr: 'Le son ne peut pas être importé sur cet appareil.',
  es: 'No se puede importar audio en este dispositivo.',
  pt: 'Não é possível importar áudio neste dispositivo.',
  de: 'Auf diesem Gerät lässt sich kein Audio importieren.',
})

export const audioImportFailed = message({
  en: 'The audio could not be read. It may be damaged.',
  'zh-CN': '无法读取音频，文件可能已损坏。',
  'zh-TW': '無法讀取音訊，檔案可能已損毀。',
  ja: '音声を読み取れません。破損している可能性があります。',
  fr: 'Le son est illisible. Il est peut-être endommagé.',
  es: 'No se pudo leer el audio. Puede estar dañado.',
  pt: 'Não foi possível ler o áudio. Ele pode estar danificado.',
  de: 'Die Audiodatei ist nicht lesbar. Vielleicht ist sie beschädigt.',
})

export const uploadsLost = message<{ names: string }>({
  en: ({ names }) => `Not attached before the app closed: ${names}`,
  'zh-CN': ({ names }) => `应用关闭前未能添加：${names}`,
  'zh-TW': ({ names }) => `App 關閉前未能附加：${names}`,
  ja: ({ names }) => `アプリの終了前に添付できなかったファイル：${names}`,
  fr: ({ names }) => `Non joints avant la fermeture de l’app : ${names}`,
  es: ({ names }) => `Sin adjuntar al cerrarse la app: ${names}`,
  pt: ({ names }) => `Não anexados antes de o app fechar: ${names}`,
  de: ({ names }) => `Vor dem Beenden der App nicht angehängt: ${names}`,
})

export const uploadsChooseAgain = message({
  en: 'Choose again',
  'zh-CN': '重新选择',
  'zh-TW': '重新選擇',
  ja: '選び直す',
  fr: 'Choisir à nouveau',
  es: 'Elegir otra vez',
  pt: 'Escolher de novo',
  de: 'Erneut auswählen',
})

export const dropInvitation = message({
  en: 'Drop files to attach them',
  'zh-CN': '松开即可添加附件',
  'zh-TW': '放開即可加入附件',
  ja: 'ドロップして添付',
  fr: 'Déposez des fichiers pour les joindre',
  es: 'Suelta archivos para adjuntarlos',
  pt: 'Solte arquivos para anexar',
  de: 'Dateien zum Anhängen ablegen',
})

export const dropRefused = message({
  en: 'These files cannot be dropped here',
  'zh-CN': '这些文件无法添加到这里',
  'zh-TW': '這些檔案無法放到這裡',
  ja: 'これらのファイルはここに追加できません',
  fr: 'Ces fichiers ne peuvent pas être déposés ici',
  es: 'Estos archivos no se pueden soltar aquí',
  pt: 'Estes arquivos não podem ser soltos aqui',
  de: 'Diese Dateien lassen sich hier nicht ablegen',
})

export const dropTooEarly = message({
  en: 'These files were not added. Drop them again when the others are done.',
  'zh-CN': '这些文件未添加。请等其他文件处理完后再拖入。',
  'zh-TW': '這些檔案未加入。請等其他檔案處理完後再拖入。',
  ja: 'これらのファイルは追加されていません。ほかのファイルの処理が終わってから、もう一度ドロップしてください。',
  fr: 'Ces fichiers n’ont pas été ajoutés. Déposez-les de nouveau une fois les autres traités.',
  es: 'Estos archivos no se han añadido. Suéltalos de nuevo cuando terminen los demás.',
  pt: 'Estes arquivos não foram adicionados. Solte-os de novo quando os outros terminarem.',
  de: 'Diese Dateien wurden nicht hinzugefügt. Zieh sie noch einmal herein, wenn die anderen fertig sind.',
})

export const boardsDropTitle = message({
  en: 'New note from files',
  'zh-CN': '从文件新建笔记',
  'zh-TW': '從檔案新增筆記',
  ja: 'ファイルから新規ノート',
  fr: 'Nouvelle note à partir de fichiers',
  es: 'Nueva nota a partir de archivos',
  pt: 'Nova nota a partir de arquivos',
  de: 'Neue Notiz aus Dateien',
})

export const boardsDropUploading = message({
  en: 'Adding files…',
  'zh-CN': '正在添加文件…',
  'zh-TW': '正在加入檔案…',
  ja: 'ファイルを追加中…',
  fr: 'Ajout des fichiers…',
  es: 'Añadiendo archivos…',
  pt: 'Adicionando arquivos…',
  de: 'Dateien werden hinzugefügt…',
})

export const boardsDropCreating = message({
  en: 'Creating the note…',
  'zh-CN': '正在创建笔记…',
  'zh-TW': '正在建立筆記…',
  ja: 'ノートを作成中…',
  fr: 'Création de la note…',
  es: 'Creando la nota…',
  pt: 'Criando a nota…',
  de: 'Notiz wird erstellt…',
})

export const boardsDropStopping = message({
  en: 'Stopping…',
  'zh-CN': '正在停止…',
  'zh-TW': '正在停止…',
  ja: '停止中…',
  fr: 'Arrêt…',
  es: 'Deteniendo…',
  pt: 'Parando…',
  de: 'Wird angehalten…',
})

export const boardsDropCancelled = message({
  en: 'Stopped. The remaining files were not added.',
  'zh-CN': '已停止，其余文件未添加。',
  'zh-TW': '已停止，其餘檔案未加入。',
  ja: '停止しました。残りのファイルは追加されていません。',
  fr: 'Arrêté. Les fichiers restants n’ont pas été ajoutés.',
  es: 'Detenido. No se añadieron los archivos restantes.',
  pt: 'Interrompido. Os arquivos restantes não foram adicionados.',
  de: 'Angehalten. Die übrigen Dateien wurden nicht hinzugefügt.',
})

export const boardsDropPerAudio = message<{ completed: number; failed: number }>({
  en: ({ completed, failed }) => `Notes created: ${completed}. Failed: ${failed}.`,
  'zh-CN': ({ completed, failed }) => `已创建 ${completed} 条笔记，${failed} 个失败。`,
  'zh-TW': ({ completed, failed }) => `已建立 ${completed} 則筆記，${failed} 個失敗。`,
  ja: ({ completed, failed }) => `作成したノート：${completed}件、失敗：${failed}件`,
  fr: ({ completed, failed }) => `Notes créées : ${completed}. Échecs : ${failed}.`,
  es: ({ completed, failed }) => `Notas creadas: ${completed}. Con error: ${failed}.`,
  pt: ({ completed, failed }) => `Notas criadas: ${completed}. Com falha: ${failed}.`,
  de: ({ completed, failed }) => `Erstellte Notizen: ${completed}. Fehlgeschlagen: ${failed}.`,
})

export const boardsDropSomeFailed = message<{ completed: number; failed: number }>({
  en: ({ completed, failed }) => `Uploaded: ${completed}. Failed: ${failed}.`,
  'zh-CN': ({ completed, failed }) => `已上传 ${completed} 个，${failed} 个失败。`,
  'zh-TW': ({ completed, failed }) => `已上傳 ${completed} 個，${failed} 個失敗。`,
  ja: ({ completed, failed }) => `アップロード済み：${completed}件、失敗：${failed}件`,
  fr: ({ completed, failed }) => `Envoyés : ${completed}. Échecs : ${failed}.`,
  es: ({ completed, failed }) => `Cargados: ${completed}. Con error: ${failed}.`,
  pt: ({ completed, failed }) => `Enviados: ${completed}. Com falha: ${failed}.`,
  de: ({ completed, failed }) => `Hochgeladen: ${completed}. Fehlgeschlagen: ${failed}.`,
})

export const boardsDropReady = message({
  en: 'The files are uploaded. Choose “Continue” to create the note.',
  'zh-CN': '文件已上传，继续即可创建笔记。',
  'zh-TW': '檔案已上傳，繼續即可建立筆記。',
  ja: 'アップロードが完了しました。続けるとノートを作成します。',
  fr: 'Les fichiers sont envoyés. Continuez pour créer la note.',
  es: 'Los archivos están cargados. Continúa para crear la nota.',
  pt: 'Os arquivos foram enviados. Continue para criar a nota.',
  de: 'Die Dateien sind hochgeladen. Wähle „Weiter“, um die Notiz zu erstellen.',
})

export const boardsDropPartial = message<{ count: number }>({
  en: ({ count }) =>
    plural('en', count, { one: `Note created with ${count} file`, other: `Note created with ${count} files` }),
  'zh-CN': ({ count }) => `已创建笔记，包含 ${count} 个文件`,
  'zh-TW': ({ count }) => `已建立筆記，包含 ${count} 個檔案`,
  ja: ({ count }) => `${count}件のファイルでノートを作成しました`,
  fr: ({ count }) =>
    plural('fr', count, { one: `Note créée avec ${count} fichier`, other: `Note créée avec ${count} fichiers` }),
  es: ({ count }) =>
    plural('es', count, { one: `Nota creada con ${count} archivo`, other: `Nota creada con ${count} archivos` }),
  pt: ({ count }) =>
    plural('pt', count, { one: `Nota criada com ${count} arquivo`, other: `Nota criada com ${count} arquivos` }),
  de: ({ count }) =>
    plural('de', count, { one: `Notiz mit ${count} Datei erstellt`, other: `Notiz mit ${count} Dateien erstellt` }),
})

export const boardsDropFailed = message({
  en: 'The note was not completed',
  'zh-CN': '笔记未能创建完成',
  'zh-TW': '筆記未能建立完成',
  ja: 'ノートを作成できませんでした',
  fr: 'La note n’a pas été terminée',
  es: 'No se completó la nota',
  pt: 'A nota não foi concluída',
  de: 'Die Notiz wurde nicht fertiggestellt',
})

export const boardsDropUnconfirmed = message({
  en: 'The note may have been created. Check your notes.',
  'zh-CN': '笔记可能已创建，请查看笔记列表。',
  'zh-TW': '筆記可能已建立，請查看筆記清單。',
  ja: 'ノートが作成された可能性があります。一覧を確認してください。',
  fr: 'La note a peut-être été créée. Vérifiez vos notes.',
  es: 'Puede que la nota se haya creado. Revisa tus notas.',
  pt: 'Talvez a nota tenha sido criada. Confira suas notas.',
  de: 'Die Notiz wurde vielleicht erstellt. Sieh in deinen Notizen nach.',
})

export const boardsDropLeftOut = message<{ count: number }>({
  en: ({ count }) =>
    plural('en', count, { one: `${count} file was left out.`, other: `${count} files were left out.` }),
  'zh-CN': ({ count }) => `${count} 个文件未添加。`,
  'zh-TW': ({ count }) => `${count} 個檔案未加入。`,
  ja: ({ count }) => `${count}件のファイルは追加されませんでした。`,
  fr: ({ count }) =>
    plural('fr', count, { one: `${count} fichier a été écarté.`, other: `${count} fichiers ont été écartés.` }),
  es: ({ count }) =>
    plural('es', count, { one: `Se omitió ${count} archivo.`, other: `Se omitieron ${count} archivos.` }),
  pt: ({ count }) =>
    plural('pt', count, { one: `${count} arquivo ficou de fora.`, other: `${count} arquivos ficaram de fora.` }),
  de: ({ count }) =>
    plural('de', count, { one: `${count} Datei wurde ausgelassen.`, other: `${count} Dateien wurden ausgelassen.` }),
})

export const boardsDropNotUploaded = message<{ count: number }>({
  en: ({ count }) =>
    plural('en', count, { one: `${count} file was not uploaded.`, other: `${count} files were not uploaded.` }),
  'zh-CN': ({ count }) => `${count} 个文件未上传。`,
  'zh-TW': ({ count }) => `${count} 個檔案未上傳。`,
  ja: ({ count }) => `${count}件のファイルをアップロードできませんでした。`,
  fr: ({ count }) =>
    plural('fr', count, {
      one: `${count} fichier n’a pas été envoyé.`,
      other: `${count} fichiers n’ont pas été envoyés.`,
    }),
  es: ({ count }) =>
    plural('es', count, { one: `No se cargó ${count} archivo.`, other: `No se cargaron ${count} archivos.` }),
  pt: ({ count }) =>
    plural('pt', count, { one: `${count} arquivo não foi enviado.`, other: `${count} arquivos não foram enviados.` }),
  de: ({ count }) =>
    plural('de', count, {
      one: `${count} Datei wurde nicht hochgeladen.`,
      other: `${count} Dateien wurden nicht hochgeladen.`,
    }),
})
