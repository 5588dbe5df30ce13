/*
 * Holds fixed texts as exported constants, one `message` call for each, with the same eight
 * languages as keys: English, Simplified and Traditional Chinese, Japanese, French, Spanish,
 * Portuguese and German. The texts take no parameters, so a sentence that has to name something
 * belongs with the feature that says it. A feature module re-exports the ones it needs under its
 * own names, as connectors.ts does, so an edit here changes the wording in each of those features
 * at once. Short labels have no full stop, and texts for work in progress end with the single
 * character "…".
 */
import { message } from './message'

// Words and sentences that several features say in the same way. Each feature has them under its own names.

export const commonSelect = message({
  en: 'Select',
  'zh-CN': '选择',
  'zh-TW': '選擇',
  ja: '選択',
  fr: 'Sélectionner',
  es: 'Seleccionar',
  pt: 'Selecionar',
  de: 'Auswählen',
})

export const commonDone = message({
  en: 'Done',
  'zh-CN': '完成',
  'zh-TW': '完成',
  ja: '完了',
  fr: 'Terminé',
  es: 'Listo',
  pt: 'Concluído',
  de: 'Fertig',
})

/**
 * Stands for destroying something. Taking a connector off the list has its own word,
 * `ownConnectorRemove`, which differs in most languages (German "Löschen" here, "Entfernen"
 * there), while Japanese says "削除" for both.
 */
export const commonDelete = message({
  en: 'Delete',
  'zh-CN': '删除',
  'zh-TW': '刪除',
  ja: '削除',
  fr: 'Supprimer',
  es: 'Eliminar',
  pt: 'Excluir',
  de: 'Löschen',
})

/**
 * Claims that nothing at all was deleted, so it fits a deletion that failed as a whole. After a
 * partial deletion the sentence would be false.
 */
export const commonDeleteFailed = message({
  en: 'Nothing was deleted. Try again.',
  'zh-CN': '没能删除，请重试。',
  'zh-TW': '無法刪除，請再試一次。',
  ja: '削除できませんでした。もう一度お試しください。',
  fr: 'Rien n’a été supprimé. Réessayez.',
  es: 'No se eliminó nada. Inténtalo de nuevo.',
  pt: 'Nada foi excluído. Tente de novo.',
  de: 'Es wurde nichts gelöscht. Versuche es erneut.',
})

export const commonSummary = message({
  en: 'Summary',
  'zh-CN': '摘要',
  'zh-TW': '摘要',
  ja: '要約',
  fr: 'Résumé',
  es: 'Resumen',
  pt: 'Resumo',
  de: 'Zusammenfassung',
})

export const commonMapFailed = message({
  en: 'The map did not open. Try again.',
  'zh-CN': '无法打开地图，请重试。',
  'zh-TW': '無法開啟地圖，請重試。',
  ja: '地図を開けませんでした。もう一度お試しください。',
  fr: 'La carte ne s’est pas ouverte. Réessayez.',
  es: 'No se pudo abrir el mapa. Inténtalo de nuevo.',
  pt: 'Não foi possível abrir o mapa. Tente de novo.',
  de: 'Die Karte ließ sich nicht öffnen. Versuche es erneut.',
})

/**
 * A noun for the thing or the activity, as French "Enregistrement" and German "Aufnahme" show. The
 * action that begins one is `commonStartRecording`.
 */
export const commonRecording = message({
  en: 'Recording',
  'zh-CN': '录音',
  'zh-TW': '錄音',
  ja: '録音',
  fr: 'Enregistrement',
  es: 'Grabación',
  pt: 'Gravação',
  de: 'Aufnahme',
})

/**
 * Describes a state and gives no advice, so it does not say that an upload was tried and failed.
 */
export const commonNotUploaded = message({
  en: 'Not uploaded',
  'zh-CN': '未上传',
  'zh-TW': '未上傳',
  ja: '未アップロード',
  fr: 'Non envoyé',
  es: 'Sin cargar',
  pt: 'Não enviado',
  de: 'Nicht hochgeladen',
})

export const commonNoteCreated = message({
  en: 'Note created',
  'zh-CN': '已创建笔记',
  'zh-TW': '已建立筆記',
  ja: 'ノートを作成しました',
  fr: 'Note créée',
  es: 'Nota creada',
  pt: 'Nota criada',
  de: 'Notiz erstellt',
})

/**
 * Kept apart from `commonDelete` because the languages use another verb for giving something up:
 * French "Abandonner" against "Supprimer", German "Verwerfen" against "Löschen".
 */
export const commonDiscard = message({
  en: 'Discard',
  'zh-CN': '放弃',
  'zh-TW': '捨棄',
  ja: '破棄',
  fr: 'Abandonner',
  es: 'Descartar',
  pt: 'Descartar',
  de: 'Verwerfen',
})

/**
 * Means going on to what comes next. Both Chinese texts are the same as in `commonResume`, but
 * Japanese, French, Spanish, Portuguese and German differ, for example "Weiter" here and
 * "Fortsetzen" there, so the two cannot be merged.
 */
export const commonContinue = message({
  en: 'Continue',
  'zh-CN': '继续',
  'zh-TW': '繼續',
  ja: '続ける',
  fr: 'Continuer',
  es: 'Continuar',
  pt: 'Continuar',
  de: 'Weiter',
})

/**
 * An action and not a state: French "Mettre en pause" and German "Pausieren" are verbs. It would
 * read wrongly as a sign that something is paused.
 */
export const commonPause = message({
  en: 'Pause',
  'zh-CN': '暂停',
  'zh-TW': '暫停',
  ja: '一時停止',
  fr: 'Mettre en pause',
  es: 'Pausar',
  pt: 'Pausar',
  de: 'Pausieren',
})

export const commonTranscribing = message({
  en: 'Transcribing…',
  'zh-CN': '正在转写…',
  'zh-TW': '正在轉錄…',
  ja: '文字起こし中…',
  fr: 'Transcription…',
  es: 'Transcribiendo…',
  pt: 'Transcrevendo…',
  de: 'Wird transkribiert…',
})

export const commonCheckAgain = message({
  en: 'Check again',
  'zh-CN': '重新检查',
  'zh-TW': '重新檢查',
  ja: 'もう一度確認',
  fr: 'Vérifier à nouveau',
  es: 'Comprobar de nuevo',
  pt: 'Verificar de novo',
  de: 'Erneut prüfen',
})

/**
 * The verb alone, for places where the object is clear. The connector texts re-export it as
 * `ownConnectorEditAction`, since `ownConnectorEdit` is already the longer "Edit connector".
 */
export const commonEdit = message({
  en: 'Edit',
  'zh-CN': '编辑',
  'zh-TW': '編輯',
  ja: '編集',
  fr: 'Modifier',
  es: 'Editar',
  pt: 'Editar',
  de: 'Bearbeiten',
})

/**
 * French uses "Sauvegarder" here, "Sauvegarde…" in `commonSaving` and "sauvegardée" in
 * `commonChangeFailed`. Change the verb in all three together, or one action gets two names.
 */
export const commonSave = message({
  en: 'Save',
  'zh-CN': '保存',
  'zh-TW': '儲存',
  ja: '保存',
  fr: 'Sauvegarder',
  es: 'Guardar',
  pt: 'Salvar',
  de: 'Speichern',
})

export const commonDownloadFailed = message({
  en: 'The file was not downloaded. Try again.',
  'zh-CN': '下载失败，请重试。',
  'zh-TW': '下載失敗，請再試一次。',
  ja: 'ダウンロードできませんでした。もう一度お試しください。',
  fr: 'Le fichier n’a pas été téléchargé. Réessayez.',
  es: 'No se pudo descargar el archivo. Inténtalo de nuevo.',
  pt: 'Não foi possível baixar o arquivo. Tente de novo.',
  de: 'Die Datei wurde nicht heruntergeladen. Versuche es erneut.',
})

export const commonCopy = message({
  en: 'Copy',
  'zh-CN': '复制',
  'zh-TW': '複製',
  ja: 'コピー',
  fr: 'Copier',
  es: 'Copiar',
  pt: 'Copiar',
  de: 'Kopieren',
})

export const commonToday = message({
  en: 'Today',
  'zh-CN': '今天',
  'zh-TW': '今天',
  ja: '今日',
  fr: 'Aujourd’hui',
  es: 'Hoy',
  pt: 'Hoje',
  de: 'Heute',
})

export const commonYesterday = message({
  en: 'Yesterday',
  'zh-CN': '昨天',
  'zh-TW': '昨天',
  ja: '昨日',
  fr: 'Hier',
  es: 'Ayer',
  pt: 'Ontem',
  de: 'Gestern',
})

export const commonAdd = message({
  en: 'Add',
  'zh-CN': '添加',
  'zh-TW': '新增',
  ja: '追加',
  fr: 'Ajouter',
  es: 'Añadir',
  pt: 'Adicionar',
  de: 'Hinzufügen',
})

/**
 * Covers the time between choosing `commonConnect` and the result, so it has to give way to a
 * connected or failed text.
 */
export const commonConnecting = message({
  en: 'Connecting…',
  'zh-CN': '正在连接…',
  'zh-TW': '正在連線…',
  ja: '接続中…',
  fr: 'Connexion…',
  es: 'Conectando…',
  pt: 'Conectando…',
  de: 'Wird verbunden…',
})

export const commonDisconnect = message({
  en: 'Disconnect',
  'zh-CN': '断开连接',
  'zh-TW': '中斷連線',
  ja: '接続解除',
  fr: 'Déconnecter',
  es: 'Desconectar',
  pt: 'Desconectar',
  de: 'Trennen',
})

export const commonReconnect = message({
  en: 'Reconnect',
  'zh-CN': '重新连接',
  'zh-TW': '重新連線',
  ja: '再接続',
  fr: 'Reconnecter',
  es: 'Reconectar',
  pt: 'Reconectar',
  de: 'Neu verbinden',
})

/**
 * Says that the change was not kept, so the screen should show the earlier value again next to it.
 */
export const commonChangeFailed = message({
  en: 'The change was not saved. Try again.',
  'zh-CN': '更改没有保存，请重试。',
  'zh-TW': '變更沒有儲存，請再試一次。',
  ja: '変更を保存できませんでした。もう一度お試しください。',
  fr: 'La modification n’a pas été sauvegardée. Réessayez.',
  es: 'No se guardó el cambio. Inténtalo de nuevo.',
  pt: 'A alteração não foi salva. Tente de novo.',
  de: 'Die Änderung wurde nicht gespeichert. Versuche es erneut.',
})

/**
 * Singular. Chinese and Japanese have the same text as the plural `commonTodos`, but the other
 * five languages differ, for example German "To-do" and "To-dos".
 */
export const commonTodo = message({
  en: 'Todo',
  'zh-CN': '待办',
  'zh-TW': '待辦事項',
  ja: 'ToDo',
  fr: 'Tâche',
  es: 'Tarea',
  pt: 'Tarefa',
  de: 'To-do',
})

export const commonConnect = message({
  en: 'Connect',
  'zh-CN': '连接',
  'zh-TW': '連線',
  ja: '接続',
  fr: 'Connecter',
  es: 'Conectar',
  pt: 'Conectar',
  de: 'Verbinden',
})

export const commonSkip = message({
  en: 'Skip',
  'zh-CN': '跳过',
  'zh-TW': '略過',
  ja: 'スキップ',
  fr: 'Passer',
  es: 'Omitir',
  pt: 'Pular',
  de: 'Überspringen',
})

export const commonPin = message({
  en: 'Pin',
  'zh-CN': '置顶',
  'zh-TW': '釘選',
  ja: 'ピン留め',
  fr: 'Épingler',
  es: 'Fijar',
  pt: 'Fixar',
  de: 'Anheften',
})

/**
 * The opposite of `commonPin`. German "Lösen" is a general word for loosening, so it needs the
 * pinned item beside it to be clear.
 */
export const commonUnpin = message({
  en: 'Unpin',
  'zh-CN': '取消置顶',
  'zh-TW': '取消釘選',
  ja: 'ピン留めを外す',
  fr: 'Désépingler',
  es: 'Dejar de fijar',
  pt: 'Desafixar',
  de: 'Lösen',
})

/**
 * Simplified Chinese uses the bare verb "收藏", and `commonRemoveFavorite` puts "取消" before it. The
 * two texts name opposite actions, so choose by the current state of the item.
 */
export const commonAddFavorite = message({
  en: 'Add to favorites',
  'zh-CN': '收藏',
  'zh-TW': '加入收藏',
  ja: 'お気に入りに追加',
  fr: 'Ajouter aux favoris',
  es: 'Añadir a favoritos',
  pt: 'Adicionar aos favoritos',
  de: 'Zu Favoriten hinzufügen',
})

export const commonRemoveFavorite = message({
  en: 'Remove from favorites',
  'zh-CN': '取消收藏',
  'zh-TW': '取消收藏',
  ja: 'お気に入りから外す',
  fr: 'Retirer des favoris',
  es: 'Quitar de favoritos',
  pt: 'Remover dos favoritos',
  de: 'Aus Favoriten entfernen',
})

export const commonRename = message({
  en: 'Rename',
  'zh-CN': '重命名',
  'zh-TW': '重新命名',
  ja: '名前を変更',
  fr: 'Renommer',
  es: 'Cambiar nombre',
  pt: 'Renomear',
  de: 'Umbenennen',
})

/**
 * French "Récentes" is feminine plural and Spanish and Portuguese are plural too. It suits a
 * heading over notes or discussions; over masculine nouns such as "dossiers", French would need
 * "Récents".
 */
export const commonRecent = message({
  en: 'Recent',
  'zh-CN': '最近',
  'zh-TW': '最近',
  ja: '最近',
  fr: 'Récentes',
  es: 'Recientes',
  pt: 'Recentes',
  de: 'Zuletzt',
})

/**
 * Takes up again something that was stopped, as the counterpart of `commonPause`.
 */
export const commonResume = message({
  en: 'Resume',
  'zh-CN': '继续',
  'zh-TW': '繼續',
  ja: '再開',
  fr: 'Reprendre',
  es: 'Reanudar',
  pt: 'Retomar',
  de: 'Fortsetzen',
})

/**
 * French "Discussion" and Portuguese "Conversa" come back in `commonNewChat`, so a new word here
 * has to be carried over there.
 */
export const commonChat = message({
  en: 'Chat',
  'zh-CN': '对话',
  'zh-TW': '對話',
  ja: 'チャット',
  fr: 'Discussion',
  es: 'Chat',
  pt: 'Conversa',
  de: 'Chat',
})

/**
 * The verb, not the state of being open: German has "Öffnen" and not "Offen".
 */
export const commonOpen = message({
  en: 'Open',
  'zh-CN': '打开',
  'zh-TW': '開啟',
  ja: '開く',
  fr: 'Ouvrir',
  es: 'Abrir',
  pt: 'Abrir',
  de: 'Öffnen',
})

/**
 * Takes no count, so it is a heading for the list and not the noun after a number, where one item
 * would need `commonTodo`.
 */
export const commonTodos = message({
  en: 'Todos',
  'zh-CN': '待办',
  'zh-TW': '待辦事項',
  ja: 'ToDo',
  fr: 'Tâches',
  es: 'Tareas',
  pt: 'Tarefas',
  de: 'To-dos',
})

export const commonTodoFailed = message({
  en: 'The todo was not changed. Try again.',
  'zh-CN': '没能修改待办，请重试。',
  'zh-TW': '無法變更待辦事項，請再試一次。',
  ja: 'ToDoを変更できませんでした。もう一度お試しください。',
  fr: 'La tâche n’a pas été modifiée. Réessayez.',
  es: 'No se cambió la tarea. Inténtalo de nuevo.',
  pt: 'A tarefa não foi alterada. Tente de novo.',
  de: 'Das To-do wurde nicht geändert. Versuche es erneut.',
})

/**
 * The state that stands against `connectorConnected`. French, Spanish and Portuguese use the
 * masculine form, which agrees with their words for a connector.
 */
export const commonNotConnected = message({
  en: 'Not connected',
  'zh-CN': '未连接',
  'zh-TW': '未連線',
  ja: '未接続',
  fr: 'Non connecté',
  es: 'No conectado',
  pt: 'Não conectado',
  de: 'Nicht verbunden',
})

export const commonName = message({
  en: 'Name',
  'zh-CN': '名称',
  'zh-TW': '名稱',
  ja: '名前',
  fr: 'Nom',
  es: 'Nombre',
  pt: 'Nome',
  de: 'Name',
})

export const commonBold = message({
  en: 'Bold',
  'zh-CN': '加粗',
  'zh-TW': '粗體',
  ja: '太字',
  fr: 'Gras',
  es: 'Negrita',
  pt: 'Negrito',
  de: 'Fett',
})

export const commonItalic = message({
  en: 'Italic',
  'zh-CN': '斜体',
  'zh-TW': '斜體',
  ja: '斜体',
  fr: 'Italique',
  es: 'Cursiva',
  pt: 'Itálico',
  de: 'Kursiv',
})

export const commonNoEmoji = message({
  en: 'No emoji found',
  'zh-CN': '没有找到表情',
  'zh-TW': '找不到表情符號',
  ja: '絵文字が見つかりません',
  fr: 'Aucun emoji trouvé',
  es: 'No se encontró ningún emoji',
  pt: 'Nenhum emoji encontrado',
  de: 'Kein Emoji gefunden',
})

/**
 * Means the start page and not a house, which is why German has "Startseite" and French "Accueil".
 */
export const commonHome = message({
  en: 'Home',
  'zh-CN': '首页',
  'zh-TW': '首頁',
  ja: 'ホーム',
  fr: 'Accueil',
  es: 'Inicio',
  pt: 'Início',
  de: 'Startseite',
})

/**
 * Three short parts in each language, ended by a full stop. A translation should keep the three
 * steps and their order: speak, think, write down.
 */
export const commonSlogan = message({
  en: 'Speak, think, note.',
  'zh-CN': '说出来，想清楚，记下来。',
  'zh-TW': '說出來，想清楚，記下來。',
  ja: '話す、考える、書きとめる。',
  fr: 'Parler, penser, noter.',
  es: 'Habla, piensa, anota.',
  pt: 'Fale, pense, anote.',
  de: 'Sprechen, denken, notieren.',
})

export const commonSaving = message({
  en: 'Saving…',
  'zh-CN': '正在保存…',
  'zh-TW': '正在儲存…',
  ja: '保存中…',
  fr: 'Sauvegarde…',
  es: 'Guardando…',
  pt: 'Salvando…',
  de: 'Wird gespeichert…',
})

export const commonFolders = message({
  en: 'Folders',
  'zh-CN': '文件夹',
  'zh-TW': '資料夾',
  ja: 'フォルダ',
  fr: 'Dossiers',
  es: 'Carpetas',
  pt: 'Pastas',
  de: 'Ordner',
})

/**
 * `credentialsHint` uses the same noun for the account of an outside service, so this word alone
 * does not tell which account is meant.
 */
export const commonAccount = message({
  en: 'Account',
  'zh-CN': '账号',
  'zh-TW': '帳號',
  ja: 'アカウント',
  fr: 'Compte',
  es: 'Cuenta',
  pt: 'Conta',
  de: 'Konto',
})

/**
 * French "Se connecter" shares its verb with "Connecter" in `commonConnect`. Signing in to an
 * account and connecting a service are different actions, so keep the two constants apart.
 */
export const commonSignIn = message({
  en: 'Sign in',
  'zh-CN': '登录',
  'zh-TW': '登入',
  ja: 'ログイン',
  fr: 'Se connecter',
  es: 'Iniciar sesión',
  pt: 'Entrar',
  de: 'Anmelden',
})

export const commonSearch = message({
  en: 'Search',
  'zh-CN': '搜索',
  'zh-TW': '搜尋',
  ja: '検索',
  fr: 'Rechercher',
  es: 'Buscar',
  pt: 'Buscar',
  de: 'Suchen',
})

/**
 * The adjective agrees with the noun, as in French "Nouvelle discussion" and Portuguese "Nova
 * conversa". Replacing the noun can therefore change the first word as well.
 */
export const commonNewChat = message({
  en: 'New Chat',
  'zh-CN': '新对话',
  'zh-TW': '新對話',
  ja: '新規チャット',
  fr: 'Nouvelle discussion',
  es: 'Nuevo chat',
  pt: 'Nova conversa',
  de: 'Neuer Chat',
})

export const commonNewNote = message({
  en: 'New Note',
  'zh-CN': '新笔记',
  'zh-TW': '新筆記',
  ja: '新規ノート',
  fr: 'Nouvelle note',
  es: 'Nueva nota',
  pt: 'Nova nota',
  de: 'Neue Notiz',
})

/**
 * A full phrase for the action, since `commonRecording` alone would read as a state or a heading.
 */
export const commonStartRecording = message({
  en: 'Start recording',
  'zh-CN': '开始录音',
  'zh-TW': '開始錄音',
  ja: '録音を開始',
  fr: 'Démarrer un enregistrement',
  es: 'Empezar a grabar',
  pt: 'Começar a gravar',
  de: 'Aufnahme starten',
})

export const commonPermissions = message({
  en: 'Permissions',
  'zh-CN': '权限',
  'zh-TW': '權限',
  ja: 'アクセス許可',
  fr: 'Autorisations',
  es: 'Permisos',
  pt: 'Permissões',
  de: 'Berechtigungen',
})

export const commonVoiceKeyboard = message({
  en: 'Voice keyboard',
  'zh-CN': '语音键盘',
  'zh-TW': '語音鍵盤',
  ja: '音声キーボード',
  fr: 'Clavier vocal',
  es: 'Teclado de voz',
  pt: 'Teclado de voz',
  de: 'Sprachtastatur',
})

/**
 * Spanish and Portuguese happen to have the same word here. Each keeps its own entry, as the table
 * is filled in for each language separately.
 */
export const commonLanguage = message({
  en: 'Language',
  'zh-CN': '语言',
  'zh-TW': '語言',
  ja: '言語',
  fr: 'Langue',
  es: 'Idioma',
  pt: 'Idioma',
  de: 'Sprache',
})
