import { message } from './message'

export {
  commonCheckAgain as transcribeRefresh,
  commonDelete as markDelete,
  commonDownloadFailed as audioDownloadFailed,
  commonEdit as markEdit,
  commonPause as audioPause,
  commonSave as markSave,
  commonSummary as audioSummaryTab,
  commonTranscribing as transcribing,
} from './common-words'

export const audioSummaryEmpty = message({
  en: 'No summary yet. After changes to the transcript, the AI writes a new one.',
  'zh-CN': '还没有摘要。修改转写稿后，AI 会重新生成。',
  'zh-TW': '還沒有摘要。修改逐字稿後，AI 會重新產生。',
  ja: '要約はまだありません。文字起こしを変更すると、AIが新しく作成します。',
  fr: 'Pas encore de résumé. Quand la transcription change, l’IA en rédige un nouveau.',
  es: 'Aún no hay resumen. Cuando cambia la transcripción, la IA escribe uno nuevo.',
  pt: 'Ainda não há resumo. Quando a transcrição muda, a IA escreve um novo.',
  de: 'Noch keine Zusammenfassung. Nach Änderungen am Transkript schreibt die KI eine neue.',
})

export const audioWordCount = message({
  en: 'Word count',
  'zh-CN': '字数',
  'zh-TW': '字數',
  ja: '文字数',
  fr: 'Nombre de mots',
  es: 'Número de palabras',
  pt: 'Número de palavras',
  de: 'Wortanzahl',
})

export const audioPlayer = message({
  en: 'Player',
  'zh-CN': '播放器',
  'zh-TW': '播放器',
  ja: 'プレーヤー',
  fr: 'Lecteur',
  es: 'Reproductor',
  pt: 'Player',
  de: 'Wiedergabe',
})

export const audioPlay = message({
  en: 'Play',
  'zh-CN': '播放',
  'zh-TW': '播放',
  ja: '再生',
  fr: 'Lire',
  es: 'Reproducir',
  pt: 'Reproduzir',
  de: 'Abspielen',
})

export const audioPlayFrom = message<{ time: string }>({
  en: ({ time }) => `Play from ${time}`,
  'zh-CN': ({ time }) => `从 ${time} 开始播放`,
  'zh-TW': ({ time }) => `從 ${time} 開始播放`,
  ja: ({ time }) => `${time}から再生`,
  fr: ({ time }) => `Lire à partir de ${time}`,
  es: ({ time }) => `Reproducir desde ${time}`,
  pt: ({ time }) => `Reproduzir a partir de ${time}`,
  de: ({ time }) => `Ab ${time} abspielen`,
})

export const audioSeek = message({
  en: 'Playback position',
  'zh-CN': '播放位置',
  'zh-TW': '播放位置',
  ja: '再生位置',
  fr: 'Position de lecture',
  es: 'Posición de reproducción',
  pt: 'Posição da reprodução',
  de: 'Wiedergabeposition',
})

export const audioRate = message({
  en: 'Playback speed',
  'zh-CN': '播放速度',
  'zh-TW': '播放速度',
  ja: '再生速度',
  fr: 'Vitesse de lecture',
  es: 'Velocidad de reproducción',
  pt: 'Velocidade de reprodução',
  de: 'Wiedergabetempo',
})

export const audioRateTitle = message<{ speed: string }>({
  en: ({ speed }) => `Speed: ${speed}`,
  'zh-CN': ({ speed }) => `速度：${speed}`,
  'zh-TW': ({ speed }) => `速度：${speed}`,
  ja: ({ speed }) => `速度：${speed}`,
  fr: ({ speed }) => `Vitesse : ${speed}`,
  es: ({ speed }) => `Velocidad: ${speed}`,
  pt: ({ speed }) => `Velocidade: ${speed}`,
  de: ({ speed }) => `Tempo: ${speed}`,
})

export const audioFollow = message({
  en: 'Follow playback',
  'zh-CN': '跟随播放',
  'zh-TW': '跟隨播放',
  ja: '再生位置を追う',
  fr: 'Suivre la lecture',
  es: 'Seguir la reproducción',
  pt: 'Acompanhar a reprodução',
  de: 'Der Wiedergabe folgen',
})

export const audioPlaybackFailed = message({
  en: 'The audio could not be played. Check the network and try again.',
  'zh-CN': '无法播放音频。请检查网络后重试。',
  'zh-TW': '無法播放音訊。請檢查網路後重試。',
  ja: '音声を再生できませんでした。ネットワークを確認してもう一度お試しください。',
  fr: 'La lecture a échoué. Vérifiez le réseau et réessayez.',
  es: 'No se pudo reproducir el audio. Revisa la red y inténtalo de nuevo.',
  pt: 'Não foi possível reproduzir o áudio. Verifique a rede e tente de novo.',
  de: 'Die Aufnahme ließ sich nicht abspielen. Prüfe das Netzwerk und versuche es erneut.',
})

export const transcribe = message({
  en: 'Transcribe',
  'zh-CN': '转写',
  'zh-TW': '轉錄',
  ja: '文字起こし',
  fr: 'Transcrire',
  es: 'Transcribir',
  pt: 'Transcrever',
  de: 'Transkribieren',
})

export const transcribeLanguage = message({
  en: 'Spoken language',
  'zh-CN': '录音语言',
  'zh-TW': '錄音語言',
  ja: '録音の言語',
  fr: 'Langue parlée',
  es: 'Idioma hablado',
  pt: 'Idioma falado',
  de: 'Gesprochene Sprache',
})

export const transcribeAutomatic = message({
  en: 'Automatic',
  'zh-CN': '自动',
  'zh-TW': '自動',
  ja: '自動',
  fr: 'Automatique',
  es: 'Automático',
  pt: 'Automático',
  de: 'Automatisch',
})

export const transcribeNotStarted = message({
  en: 'The transcription did not start. Try again.',
  'zh-CN': '转写未能开始，请重试。',
  'zh-TW': '轉錄未能開始，請再試一次。',
  ja: '文字起こしを開始できませんでした。もう一度お試しください。',
  fr: 'La transcription n’a pas démarré. Réessayez.',
  es: 'La transcripción no se inició. Inténtalo de nuevo.',
  pt: 'A transcrição não começou. Tente de novo.',
  de: 'Die Transkription hat nicht begonnen. Versuche es erneut.',
})

export const transcribeTooLongTitle = message({
  en: 'Too long to transcribe',
  'zh-CN': '录音过长，无法转写',
  'zh-TW': '錄音過長，無法轉錄',
  ja: '長すぎるため文字起こしできません',
  fr: 'Trop long pour être transcrit',
  es: 'Demasiado larga para transcribirla',
  pt: 'Longa demais para transcrever',
  de: 'Zu lang zum Transkribieren',
})

export const transcribeTooLong = message({
  en: 'This recording is over the length limit for transcripts. You can still play and download it.',
  'zh-CN': '这段录音超过了转写时长上限，仍可播放和下载。',
  'zh-TW': '這段錄音超過轉錄長度上限，仍可播放和下載。',
  ja: 'この録音は文字起こしの上限を超えています。再生とダウンロードはできます。',
  fr: 'Cet enregistrement dépasse la durée maximale de transcription. Vous pouvez toujours l’écouter et le télécharger.',
  es: 'Esta grabación supera el límite de duración. Aún puedes reproducirla y descargarla.',
  pt: 'Esta gravação passa do limite de duração. Você ainda pode ouvi-la e baixá-la.',
  de: 'Diese Aufnahme überschreitet die Höchstlänge für Transkripte. Du kannst sie weiter abspielen und herunterladen.',
})

export const transcriptPending = message({
  en: 'No transcript yet',
  'zh-CN': '还没有转写稿',
  'zh-TW': '還沒有逐字稿',
  ja: '文字起こしはまだありません',
  fr: 'Pas encore de transcription',
  es: 'Aún no hay transcripción',
  pt: 'Ainda sem transcrição',
  de: 'Noch kein Transkript',
})

export const transcriptPendingHint = message({
  en: 'Choose a language, then transcribe.',
  'zh-CN': '选择语言后开始转写。',
  'zh-TW': '選擇語言後開始轉錄。',
  ja: '言語を選んで文字起こしを始めてください。',
  fr: 'Choisissez une langue, puis lancez la transcription.',
  es: 'Elige un idioma y transcribe.',
  pt: 'Escolha um idioma e transcreva.',
  de: 'Wähle eine Sprache und starte die Transkription.',
})

export const transcriptRunningHint = message({
  en: 'The transcript appears here when it is ready. You can listen meanwhile.',
  'zh-CN': '完成后转写稿会显示在这里，现在可以先听录音。',
  'zh-TW': '完成後逐字稿會顯示在這裡，現在可以先聽錄音。',
  ja: '完了するとここに表示されます。その間も再生できます。',
  fr: 'La transcription apparaîtra ici. Vous pouvez écouter en attendant.',
  es: 'La transcripción aparecerá aquí. Mientras tanto puedes escuchar.',
  pt: 'A transcrição aparecerá aqui. Enquanto isso, você pode ouvir.',
  de: 'Das Transkript erscheint hier, sobald es fertig ist. Du kannst schon zuhören.',
})

export const transcriptSyncing = message({
  en: 'Loading the transcript…',
  'zh-CN': '正在加载转写稿…',
  'zh-TW': '正在載入逐字稿…',
  ja: '文字起こしを読み込み中…',
  fr: 'Chargement de la transcription…',
  es: 'Cargando la transcripción…',
  pt: 'Carregando a transcrição…',
  de: 'Transkript wird geladen…',
})

export const transcriptUnconfirmed = message({
  en: 'Transcript status unknown',
  'zh-CN': '转写状态未知',
  'zh-TW': '轉錄狀態不明',
  ja: '文字起こしの状況が不明です',
  fr: 'État de la transcription inconnu',
  es: 'Estado de la transcripción desconocido',
  pt: 'Estado da transcrição desconhecido',
  de: 'Stand des Transkripts unbekannt',
})

export const transcriptUnconfirmedHint = message({
  en: 'The recording is safe. Check again in a moment.',
  'zh-CN': '录音已保存，请稍后重新检查。',
  'zh-TW': '錄音已儲存，請稍後重新檢查。',
  ja: '録音は保存されています。しばらくしてから再確認してください。',
  fr: 'L’enregistrement est conservé. Revérifiez dans un instant.',
  es: 'La grabación está a salvo. Vuelve a comprobar en un momento.',
  pt: 'A gravação está segura. Verifique de novo em instantes.',
  de: 'Die Aufnahme ist sicher. Prüfe es gleich noch einmal.',
})

export const transcriptSilent = message({
  en: 'No speech was heard',
  'zh-CN': '没听到说话声',
  'zh-TW': '沒聽到說話聲',
  ja: '音声が聞き取れませんでした',
  fr: 'Aucune parole détectée',
  es: 'No se oyó ninguna voz',
  pt: 'Nenhuma fala foi ouvida',
  de: 'Keine Stimme zu hören',
})

export const transcriptFailed = message({
  en: 'The transcription failed',
  'zh-CN': '转写失败',
  'zh-TW': '轉錄失敗',
  ja: '文字起こしに失敗しました',
  fr: 'La transcription a échoué',
  es: 'La transcripción falló',
  pt: 'A transcrição falhou',
  de: 'Die Transkription ist fehlgeschlagen',
})

export const transcriptFailedHint = message({
  en: 'The recording is safe. Try again.',
  'zh-CN': '录音已保存，请重试。',
  'zh-TW': '錄音已儲存，請再試一次。',
  ja: '録音は保存されています。もう一度お試しください。',
  fr: 'L’enregistrement est conservé. Réessayez.',
  es: 'La grabación está a salvo. Inténtalo de nuevo.',
  pt: 'A gravação está segura. Tente de novo.',
  de: 'Die Aufnahme ist sicher. Versuche es erneut.',
})

export const transcriptEmpty = message({
  en: 'The transcript is empty',
  'zh-CN': '转写稿为空',
  'zh-TW': '逐字稿是空的',
  ja: '文字起こしは空です',
  fr: 'La transcription est vide',
  es: 'La transcripción está vacía',
  pt: 'A transcrição está vazia',
  de: 'Das Transkript ist leer',
})

export const sentenceLabel = message({
  en: 'Sentence',
  'zh-CN': '句子',
  'zh-TW': '句子',
  ja: '文',
  fr: 'Phrase',
  es: 'Frase',
  pt: 'Frase',
  de: 'Satz',
})

export const sentenceTranslationLabel = message({
  en: 'Translation',
  'zh-CN': '译文',
  'zh-TW': '譯文',
  ja: '訳文',
  fr: 'Traduction',
  es: 'Traducción',
  pt: 'Tradução',
  de: 'Übersetzung',
})

export const correctionFailed = message({
  en: 'The correction was not saved.',
  'zh-CN': '没能保存修改。',
  'zh-TW': '無法儲存修改。',
  ja: '修正を保存できませんでした。',
  fr: 'La correction n’a pas été sauvegardée.',
  es: 'No se guardó la corrección.',
  pt: 'A correção não foi salva.',
  de: 'Die Korrektur wurde nicht gespeichert.',
})

export const translationCorrectionFailed = message({
  en: 'The corrected translation was not saved.',
  'zh-CN': '没能保存对译文的修改。',
  'zh-TW': '無法儲存對譯文的修改。',
  ja: '訳文の修正を保存できませんでした。',
  fr: 'La traduction corrigée n’a pas été sauvegardée.',
  es: 'No se guardó la traducción corregida.',
  pt: 'A tradução corrigida não foi salva.',
  de: 'Die korrigierte Übersetzung wurde nicht gespeichert.',
})

export const correctionsFailed = message<{ count: number }>({
  en: ({ count }) => `${count} corrections were not saved.`,
  'zh-CN': ({ count }) => `${count} 处修改没能保存。`,
  'zh-TW': ({ count }) => `有 ${count} 處修改無法儲存。`,
  ja: ({ count }) => `${count}件の修正を保存できませんでした。`,
  fr: ({ count }) => `${count} corrections n’ont pas été sauvegardées.`,
  es: ({ count }) => `No se guardaron ${count} correcciones.`,
  pt: ({ count }) => `${count} correções não foram salvas.`,
  de: ({ count }) => `${count} Korrekturen wurden nicht gespeichert.`,
})

export const speakerNumbered = message<{ id: string }>({
  en: ({ id }) => `Speaker ${id}`,
  'zh-CN': ({ id }) => `说话人 ${id}`,
  'zh-TW': ({ id }) => `發言者 ${id}`,
  ja: ({ id }) => `話者${id}`,
  fr: ({ id }) => `Intervenant ${id}`,
  es: ({ id }) => `Hablante ${id}`,
  pt: ({ id }) => `Falante ${id}`,
  de: ({ id }) => `Sprecher ${id}`,
})

export const speakerUnknown = message({
  en: 'Speaker',
  'zh-CN': '说话人',
  'zh-TW': '發言者',
  ja: '話者',
  fr: 'Intervenant',
  es: 'Hablante',
  pt: 'Falante',
  de: 'Sprecher',
})

export const speakerSelf = message<{ name: string }>({
  en: ({ name }) => `${name} (you)`,
  'zh-CN': ({ name }) => `${name}（我）`,
  'zh-TW': ({ name }) => `${name}（我）`,
  ja: ({ name }) => `${name}（自分）`,
  fr: ({ name }) => `${name} (vous)`,
  es: ({ name }) => `${name} (tú)`,
  pt: ({ name }) => `${name} (você)`,
  de: ({ name }) => `${name} (du)`,
})

export const speakerMenu = message({
  en: 'Name the speaker',
  'zh-CN': '指定说话人',
  'zh-TW': '指定發言者',
  ja: '話者を指定',
  fr: 'Nommer l’intervenant',
  es: 'Nombrar al hablante',
  pt: 'Nomear o falante',
  de: 'Sprecher benennen',
})

export const speakerSearch = message({
  en: 'Search contacts',
  'zh-CN': '搜索联系人',
  'zh-TW': '搜尋聯絡人',
  ja: '連絡先を検索',
  fr: 'Rechercher un contact',
  es: 'Buscar contactos',
  pt: 'Buscar contatos',
  de: 'Kontakte suchen',
})

export const speakerNoMatch = message({
  en: 'No contacts found',
  'zh-CN': '没有找到联系人',
  'zh-TW': '找不到聯絡人',
  ja: '連絡先が見つかりません',
  fr: 'Aucun contact trouvé',
  es: 'No se encontraron contactos',
  pt: 'Nenhum contato encontrado',
  de: 'Keine Kontakte gefunden',
})

export const speakerContactsFailed = message({
  en: 'Contacts could not be loaded.',
  'zh-CN': '无法加载联系人。',
  'zh-TW': '無法載入聯絡人。',
  ja: '連絡先を読み込めませんでした。',
  fr: 'Impossible de charger les contacts.',
  es: 'No se pudieron cargar los contactos.',
  pt: 'Não foi possível carregar os contatos.',
  de: 'Kontakte ließen sich nicht laden.',
})

export const speakerNew = message({
  en: 'New speaker',
  'zh-CN': '新建说话人',
  'zh-TW': '新增發言者',
  ja: '新しい話者',
  fr: 'Nouvel intervenant',
  es: 'Nuevo hablante',
  pt: 'Novo falante',
  de: 'Neuer Sprecher',
})

export const speakerUnlink = message({
  en: 'Remove name',
  'zh-CN': '移除姓名',
  'zh-TW': '移除姓名',
  ja: '名前を外す',
  fr: 'Retirer le nom',
  es: 'Quitar nombre',
  pt: 'Remover nome',
  de: 'Namen entfernen',
})

export const speakerManageContacts = message({
  en: 'Manage contacts',
  'zh-CN': '管理联系人',
  'zh-TW': '管理聯絡人',
  ja: '連絡先を管理',
  fr: 'Gérer les contacts',
  es: 'Gestionar contactos',
  pt: 'Gerenciar contatos',
  de: 'Kontakte verwalten',
})

export const speakerName = message({
  en: 'Name',
  'zh-CN': '姓名',
  'zh-TW': '姓名',
  ja: '名前',
  fr: 'Nom',
  es: 'Nombre',
  pt: 'Nome',
  de: 'Name',
})

export const speakerNotes = message({
  en: 'Notes',
  'zh-CN': '备注',
  'zh-TW': '備註',
  ja: '備考',
  fr: 'Remarques',
  es: 'Observaciones',
  pt: 'Observações',
  de: 'Anmerkungen',
})

export const speakerNotesPlaceholder = message({
  en: 'Role, company, where you met',
  'zh-CN': '职位、公司、认识的场合',
  'zh-TW': '職稱、公司、認識的場合',
  ja: '役職、会社、知り合った場所',
  fr: 'Rôle, entreprise, lieu de rencontre',
  es: 'Cargo, empresa, dónde se conocieron',
  pt: 'Cargo, empresa, onde se conheceram',
  de: 'Rolle, Firma, woher ihr euch kennt',
})

export const speakerNameTaken = message({
  en: 'A contact with this name already exists.',
  'zh-CN': '已有同名联系人。',
  'zh-TW': '已有同名的聯絡人。',
  ja: '同じ名前の連絡先がすでにあります。',
  fr: 'Un contact porte déjà ce nom.',
  es: 'Ya existe un contacto con este nombre.',
  pt: 'Já existe um contato com este nome.',
  de: 'Es gibt schon einen Kontakt mit diesem Namen.',
})

export const speakerAdd = message({
  en: 'Add speaker',
  'zh-CN': '添加说话人',
  'zh-TW': '新增發言者',
  ja: '話者を追加',
  fr: 'Ajouter l’intervenant',
  es: 'Añadir hablante',
  pt: 'Adicionar falante',
  de: 'Sprecher hinzufügen',
})

export const speakerNotSaved = message({
  en: 'The speaker was not saved. Try again.',
  'zh-CN': '没能保存说话人，请重试。',
  'zh-TW': '無法儲存發言者，請再試一次。',
  ja: '話者を保存できませんでした。もう一度お試しください。',
  fr: 'L’intervenant n’a pas été sauvegardé. Réessayez.',
  es: 'No se guardó el hablante. Inténtalo de nuevo.',
  pt: 'O falante não foi salvo. Tente de novo.',
  de: 'Der Sprecher wurde nicht gespeichert. Versuche es erneut.',
})

export const marks = message({
  en: 'Markers',
  'zh-CN': '标记',
  'zh-TW': '標記',
  ja: 'マーカー',
  fr: 'Repères',
  es: 'Marcadores',
  pt: 'Marcadores',
  de: 'Markierungen',
})

export const marksEmpty = message({
  en: 'Markers of this recording appear here.',
  'zh-CN': '这段录音的标记会显示在这里。',
  'zh-TW': '這段錄音的標記會顯示在這裡。',
  ja: 'この録音のマーカーがここに表示されます。',
  fr: 'Les repères de cet enregistrement apparaissent ici.',
  es: 'Los marcadores de esta grabación aparecen aquí.',
  pt: 'Os marcadores desta gravação aparecem aqui.',
  de: 'Hier erscheinen die Markierungen dieser Aufnahme.',
})

export const markAdd = message({
  en: 'Add marker',
  'zh-CN': '添加标记',
  'zh-TW': '新增標記',
  ja: 'マーカーを追加',
  fr: 'Ajouter un repère',
  es: 'Añadir marcador',
  pt: 'Adicionar marcador',
  de: 'Markierung hinzufügen',
})

export const markShow = message({
  en: 'Show marker',
  'zh-CN': '查看标记',
  'zh-TW': '查看標記',
  ja: 'マーカーを表示',
  fr: 'Afficher le repère',
  es: 'Mostrar marcador',
  pt: 'Mostrar marcador',
  de: 'Markierung anzeigen',
})

export const markUntitled = message({
  en: 'Marker',
  'zh-CN': '标记',
  'zh-TW': '標記',
  ja: 'マーカー',
  fr: 'Repère',
  es: 'Marcador',
  pt: 'Marcador',
  de: 'Markierung',
})

export const markText = message({
  en: 'Marker text',
  'zh-CN': '标记内容',
  'zh-TW': '標記內容',
  ja: 'マーカーのテキスト',
  fr: 'Texte du repère',
  es: 'Texto del marcador',
  pt: 'Texto do marcador',
  de: 'Text der Markierung',
})

export const markMenu = message({
  en: 'Marker options',
  'zh-CN': '标记选项',
  'zh-TW': '標記選項',
  ja: 'マーカーのオプション',
  fr: 'Options du repère',
  es: 'Opciones del marcador',
  pt: 'Opções do marcador',
  de: 'Optionen der Markierung',
})

export const markImage = message({
  en: 'Marker image',
  'zh-CN': '标记图片',
  'zh-TW': '標記圖片',
  ja: 'マーカーの画像',
  fr: 'Image du repère',
  es: 'Imagen del marcador',
  pt: 'Imagem do marcador',
  de: 'Bild der Markierung',
})

export const markAddImage = message({
  en: 'Add image',
  'zh-CN': '添加图片',
  'zh-TW': '新增圖片',
  ja: '画像を追加',
  fr: 'Ajouter une image',
  es: 'Añadir imagen',
  pt: 'Adicionar imagem',
  de: 'Bild hinzufügen',
})

export const markPasteImage = message({
  en: 'Paste image',
  'zh-CN': '粘贴图片',
  'zh-TW': '貼上圖片',
  ja: '画像をペースト',
  fr: 'Coller l’image',
  es: 'Pegar imagen',
  pt: 'Colar imagem',
  de: 'Bild einfügen',
})

export const markRemoveImage = message({
  en: 'Remove image',
  'zh-CN': '移除图片',
  'zh-TW': '移除圖片',
  ja: '画像を外す',
  fr: 'Retirer l’image',
  es: 'Quitar imagen',
  pt: 'Remover imagem',
  de: 'Bild entfernen',
})

export const markNoImageToPaste = message({
  en: 'There is no image on the clipboard.',
  'zh-CN': '剪贴板里没有图片。',
  'zh-TW': '剪貼簿裡沒有圖片。',
  ja: 'クリップボードに画像がありません。',
  fr: 'Le presse-papiers ne contient pas d’image.',
  es: 'No hay ninguna imagen en el portapapeles.',
  pt: 'Não há imagem na área de transferência.',
  de: 'In der Zwischenablage ist kein Bild.',
})

export const markImageFailed = message({
  en: 'The image was not added. Try again.',
  'zh-CN': '没能添加图片，请重试。',
  'zh-TW': '無法新增圖片，請再試一次。',
  ja: '画像を追加できませんでした。もう一度お試しください。',
  fr: 'L’image n’a pas été ajoutée. Réessayez.',
  es: 'No se añadió la imagen. Inténtalo de nuevo.',
  pt: 'A imagem não foi adicionada. Tente de novo.',
  de: 'Das Bild wurde nicht hinzugefügt. Versuche es erneut.',
})

export const markNotSaved = message({
  en: 'The marker was not saved.',
  'zh-CN': '标记未保存。',
  'zh-TW': '標記未儲存。',
  ja: 'マーカーを保存できませんでした。',
  fr: 'Le repère n’a pas été sauvegardé.',
  es: 'No se guardó el marcador.',
  pt: 'O marcador não foi salvo.',
  de: 'Die Markierung wurde nicht gespeichert.',
})

export const markNotDeleted = message({
  en: 'The marker was not deleted. Try again.',
  'zh-CN': '没能删除标记，请重试。',
  'zh-TW': '無法刪除標記，請再試一次。',
  ja: 'マーカーを削除できませんでした。もう一度お試しください。',
  fr: 'Le repère n’a pas été supprimé. Réessayez.',
  es: 'No se eliminó el marcador. Inténtalo de nuevo.',
  pt: 'O marcador não foi excluído. Tente de novo.',
  de: 'Die Markierung wurde nicht gelöscht. Versuche es erneut.',
})

export const translate = message({
  en: 'Translate',
  'zh-CN': '翻译',
  'zh-TW': '翻譯',
  ja: '翻訳',
  fr: 'Traduire',
  es: 'Traducir',
  pt: 'Traduzir',
  de: 'Übersetzen',
})

export const translationOff = message({
  en: 'Original only',
  'zh-CN': '仅原文',
  'zh-TW': '僅原文',
  ja: '原文のみ',
  fr: 'Original seul',
  es: 'Solo el original',
  pt: 'Só o original',
  de: 'Nur Original',
})

export const translationProgress = message<{ translated: number; total: number }>({
  en: ({ translated, total }) => `Translating… ${translated} of ${total}`,
  'zh-CN': ({ translated, total }) => `正在翻译… ${translated}/${total}`,
  'zh-TW': ({ translated, total }) => `正在翻譯… ${translated}/${total}`,
  ja: ({ translated, total }) => `翻訳中… ${translated}/${total}`,
  fr: ({ translated, total }) => `Traduction… ${translated} sur ${total}`,
  es: ({ translated, total }) => `Traduciendo… ${translated} de ${total}`,
  pt: ({ translated, total }) => `Traduzindo… ${translated} de ${total}`,
  de: ({ translated, total }) => `Wird übersetzt… ${translated} von ${total}`,
})

export const translationConfirming = message({
  en: 'Checking the translation…',
  'zh-CN': '正在确认译文…',
  'zh-TW': '正在確認譯文…',
  ja: '翻訳を確認中…',
  fr: 'Vérification de la traduction…',
  es: 'Comprobando la traducción…',
  pt: 'Verificando a tradução…',
  de: 'Übersetzung wird geprüft…',
})

export const translationUnconfirmed = message({
  en: 'Translation not confirmed',
  'zh-CN': '译文未确认',
  'zh-TW': '譯文未確認',
  ja: '翻訳を確認できませんでした',
  fr: 'Traduction non confirmée',
  es: 'Traducción sin confirmar',
  pt: 'Tradução não confirmada',
  de: 'Übersetzung nicht bestätigt',
})

export const translationInterrupted = message({
  en: 'Translation interrupted',
  'zh-CN': '翻译已中断',
  'zh-TW': '翻譯已中斷',
  ja: '翻訳が中断されました',
  fr: 'Traduction interrompue',
  es: 'Traducción interrumpida',
  pt: 'Tradução interrompida',
  de: 'Übersetzung unterbrochen',
})

export const translationFailed = message({
  en: 'Translation failed',
  'zh-CN': '翻译失败',
  'zh-TW': '翻譯失敗',
  ja: '翻訳に失敗しました',
  fr: 'Échec de la traduction',
  es: 'La traducción falló',
  pt: 'A tradução falhou',
  de: 'Übersetzung fehlgeschlagen',
})

export const translationFailedAfter = message<{ translated: number; total: number }>({
  en: ({ translated, total }) => `Failed after ${translated} of ${total}`,
  'zh-CN': ({ translated, total }) => `翻译到 ${translated}/${total} 时失败`,
  'zh-TW': ({ translated, total }) => `翻譯到 ${translated}/${total} 時失敗`,
  ja: ({ translated, total }) => `${translated}/${total}で失敗しました`,
  fr: ({ translated, total }) => `Échec après ${translated} sur ${total}`,
  es: ({ translated, total }) => `Falló tras ${translated} de ${total}`,
  pt: ({ translated, total }) => `Falhou após ${translated} de ${total}`,
  de: ({ translated, total }) => `Nach ${translated} von ${total} fehlgeschlagen`,
})

export const translationPartial = message<{ translated: number; total: number }>({
  en: ({ translated, total }) => `Translated ${translated} of ${total}`,
  'zh-CN': ({ translated, total }) => `已翻译 ${translated}/${total}`,
  'zh-TW': ({ translated, total }) => `已翻譯 ${translated}/${total}`,
  ja: ({ translated, total }) => `${translated}/${total}を翻訳しました`,
  fr: ({ translated, total }) => `Traduit : ${translated} sur ${total}`,
  es: ({ translated, total }) => `Traducido: ${translated} de ${total}`,
  pt: ({ translated, total }) => `Traduzido: ${translated} de ${total}`,
  de: ({ translated, total }) => `${translated} von ${total} übersetzt`,
})

export const translationContinue = message({
  en: 'Translate the rest',
  'zh-CN': '翻译剩余部分',
  'zh-TW': '翻譯其餘部分',
  ja: '残りを翻訳',
  fr: 'Traduire le reste',
  es: 'Traducir el resto',
  pt: 'Traduzir o restante',
  de: 'Rest übersetzen',
})

export const audioMenu = message({
  en: 'Recording options',
  'zh-CN': '录音选项',
  'zh-TW': '錄音選項',
  ja: '録音のオプション',
  fr: 'Options de l’enregistrement',
  es: 'Opciones de la grabación',
  pt: 'Opções da gravação',
  de: 'Optionen der Aufnahme',
})

export const audioExportText = message({
  en: 'Export transcript',
  'zh-CN': '导出转写稿',
  'zh-TW': '匯出逐字稿',
  ja: '文字起こしを書き出す',
  fr: 'Exporter la transcription',
  es: 'Exportar transcripción',
  pt: 'Exportar transcrição',
  de: 'Transkript exportieren',
})

export const audioCopyText = message({
  en: 'Copy transcript',
  'zh-CN': '复制转写稿',
  'zh-TW': '複製逐字稿',
  ja: '文字起こしをコピー',
  fr: 'Copier la transcription',
  es: 'Copiar transcripción',
  pt: 'Copiar transcrição',
  de: 'Transkript kopieren',
})

export const audioDownload = message({
  en: 'Download audio',
  'zh-CN': '下载音频',
  'zh-TW': '下載音訊',
  ja: '音声をダウンロード',
  fr: 'Télécharger l’audio',
  es: 'Descargar audio',
  pt: 'Baixar áudio',
  de: 'Audio herunterladen',
})

export const audioReveal = message({
  en: 'Show in folder',
  'zh-CN': '在文件夹中显示',
  'zh-TW': '在資料夾中顯示',
  ja: 'フォルダに表示',
  fr: 'Afficher dans le dossier',
  es: 'Mostrar en la carpeta',
  pt: 'Mostrar na pasta',
  de: 'Im Ordner zeigen',
})

export const audioRevealFailed = message({
  en: 'The file was moved or deleted.',
  'zh-CN': '文件已移动或删除。',
  'zh-TW': '檔案已移動或刪除。',
  ja: 'ファイルは移動または削除されています。',
  fr: 'Le fichier a été déplacé ou supprimé.',
  es: 'El archivo se movió o se eliminó.',
  pt: 'O arquivo foi movido ou excluído.',
  de: 'Die Datei wurde verschoben oder gelöscht.',
})

export const audioDelete = message({
  en: 'Delete recording',
  'zh-CN': '删除录音',
  'zh-TW': '刪除錄音',
  ja: '録音を削除',
  fr: 'Supprimer l’enregistrement',
  es: 'Eliminar grabación',
  pt: 'Excluir gravação',
  de: 'Aufnahme löschen',
})

export const audioDeleteTitle = message({
  en: 'Delete this recording?',
  'zh-CN': '删除这段录音？',
  'zh-TW': '刪除這段錄音？',
  ja: 'この録音を削除しますか？',
  fr: 'Supprimer cet enregistrement ?',
  es: '¿Eliminar esta grabación?',
  pt: 'Excluir esta gravação?',
  de: 'Diese Aufnahme löschen?',
})

export const audioDeleteDescription = message({
  en: 'The audio, its transcript and its markers will be deleted for good.',
  'zh-CN': '音频、转写稿和标记将永久删除。',
  'zh-TW': '音訊、逐字稿和標記將永久刪除。',
  ja: '音声、文字起こし、マーカーが完全に削除されます。',
  fr: 'L’audio, sa transcription et ses repères seront supprimés définitivement.',
  es: 'El audio, su transcripción y sus marcadores se eliminarán para siempre.',
  pt: 'O áudio, a transcrição e os marcadores serão excluídos para sempre.',
  de: 'Audio, Transkript und Markierungen werden endgültig gelöscht.',
})

export const audioDeleteMemoDescription = message({
  en: 'The audio, its transcript, its markers and the memo that holds it will be deleted for good.',
  'zh-CN': '音频、转写稿、标记及其所在的随记将永久删除。',
  'zh-TW': '音訊、逐字稿、標記及其所在的隨記將永久刪除。',
  ja: '音声、文字起こし、マーカーと、この録音を含むメモが完全に削除されます。',
  fr: 'L’audio, sa transcription, ses repères et le mémo qui le contient seront supprimés définitivement.',
  es: 'El audio, su transcripción, sus marcadores y el apunte que lo contiene se eliminarán para siempre.',
  pt: 'O áudio, a transcrição, os marcadores e a anotação em que estão serão excluídos para sempre.',
  de: 'Audio, Transkript, Markierungen und das zugehörige Memo werden endgültig gelöscht.',
})

export const audioDeleteFailed = message({
  en: 'The recording was not deleted. Try again.',
  'zh-CN': '没能删除录音，请重试。',
  'zh-TW': '無法刪除錄音，請再試一次。',
  ja: '録音を削除できませんでした。もう一度お試しください。',
  fr: 'L’enregistrement n’a pas été supprimé. Réessayez.',
  es: 'No se eliminó la grabación. Inténtalo de nuevo.',
  pt: 'A gravação não foi excluída. Tente de novo.',
  de: 'Die Aufnahme wurde nicht gelöscht. Versuche es erneut.',
})

export const translationReplaceTitle = message({
  en: 'Replace the translation?',
  'zh-CN': '替换现有翻译？',
  'zh-TW': '取代現有翻譯？',
  ja: '翻訳を置き換えますか？',
  fr: 'Remplacer la traduction ?',
  es: '¿Reemplazar la traducción?',
  pt: 'Substituir a tradução?',
  de: 'Übersetzung ersetzen?',
})

export const translationReplaceDescription = message({
  en: 'A recording keeps one translation. The current one will be lost, with any corrections you made to it.',
  'zh-CN': '每段录音只保留一份翻译。现有翻译及你对它的修改都会丢失。',
  'zh-TW': '每段錄音只保留一份翻譯。現有翻譯及你對它的修改都會遺失。',
  ja: '録音に保存できる翻訳は1つです。現在の翻訳と、それに加えた修正は失われます。',
  fr: 'Un enregistrement ne garde qu’une traduction. L’actuelle sera perdue, avec les corrections que vous y avez faites.',
  es: 'Cada grabación guarda una sola traducción. La actual se perderá, junto con las correcciones que le hayas hecho.',
  pt: 'Cada gravação guarda só uma tradução. A atual será perdida, junto com as correções que você fez nela.',
  de: 'Eine Aufnahme behält nur eine Übersetzung. Die jetzige geht verloren, samt deinen Korrekturen daran.',
})

export const translationReplace = message({
  en: 'Replace translation',
  'zh-CN': '替换翻译',
  'zh-TW': '取代翻譯',
  ja: '翻訳を置き換える',
  fr: 'Remplacer la traduction',
  es: 'Reemplazar traducción',
  pt: 'Substituir tradução',
  de: 'Übersetzung ersetzen',
})

export const translationNeedsSaves = message({
  en: 'Some corrections are not saved yet. Save them, then translate.',
  'zh-CN': '还有修改未保存，请先保存再翻译。',
  'zh-TW': '還有修改未儲存，請先儲存再翻譯。',
  ja: '未保存の修正があります。保存してから翻訳してください。',
  fr: 'Des corrections ne sont pas sauvegardées. Sauvegardez-les, puis traduisez.',
  es: 'Hay correcciones sin guardar. Guárdalas y luego traduce.',
  pt: 'Há correções não salvas. Salve-as e depois traduza.',
  de: 'Einige Korrekturen sind noch nicht gespeichert. Speichere sie und übersetze dann.',
})
