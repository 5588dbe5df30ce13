import { message } from './message'

export const voiceToastAskInChat = message({
  en: 'Ask in chat',
  'zh-CN': '到对话里问',
  'zh-TW': '到對話中問',
  ja: 'チャットで質問する',
  fr: 'Demander dans la discussion',
  es: 'Preguntar en el chat',
  pt: 'Perguntar na conversa',
  de: 'Im Chat fragen',
})

export const voiceToastNoInstruction = message({
  en: 'No instruction was heard',
  'zh-CN': '没听到指令',
  'zh-TW': '沒聽到指令',
  ja: '指示が聞き取れませんでした',
  fr: 'Aucune consigne entendue',
  es: 'No se oyó ninguna instrucción',
  pt: 'Nenhuma instrução ouvida',
  de: 'Keine Anweisung gehört',
})

export const voiceToastNothingToChange = message({
  en: 'Nothing found to change',
  'zh-CN': '没找到要改的内容',
  'zh-TW': '沒找到要改的內容',
  ja: '変更する箇所が見つかりません',
  fr: 'Rien à modifier',
  es: 'No hay nada que cambiar',
  pt: 'Nada para alterar',
  de: 'Nichts zum Ändern gefunden',
})

export const voiceToastNoSpeech = message({
  en: 'No speech was heard',
  'zh-CN': '没听到说话声',
  'zh-TW': '沒聽到說話聲',
  ja: '声が聞き取れませんでした',
  fr: 'Aucune parole entendue',
  es: 'No se oyó ninguna voz',
  pt: 'Nenhuma fala ouvida',
  de: 'Nichts gehört',
})

export const voiceToastRecordingTooLong = message({
  en: 'The recording is too long',
  'zh-CN': '录音太长',
  'zh-TW': '錄音太長',
  ja: '録音が長すぎます',
  fr: 'L’enregistrement est trop long',
  es: 'La grabación es demasiado larga',
  pt: 'A gravação é longa demais',
  de: 'Die Aufnahme ist zu lang',
})

export const voiceToastNoCredits = message({
  en: 'Your credits are used up',
  'zh-CN': '额度已用完',
  'zh-TW': '額度已用完',
  ja: 'クレジットを使い切りました',
  fr: 'Vos crédits sont épuisés',
  es: 'Se agotaron tus créditos',
  pt: 'Seus créditos acabaram',
  de: 'Dein Guthaben ist aufgebraucht',
})

export const voiceToastSignInAgain = message({
  en: 'Sign in again to dictate',
  'zh-CN': '重新登录后才能听写',
  'zh-TW': '重新登入後才能聽寫',
  ja: 'ディクテーションには再ログインが必要です',
  fr: 'Reconnectez-vous pour dicter',
  es: 'Inicia sesión de nuevo para dictar',
  pt: 'Entre de novo para ditar',
  de: 'Melde dich neu an, um zu diktieren',
})

export const voiceToastHandsFree = message<{ keys: string }>({
  en: ({ keys }) => `Hands-free: press ${keys} to finish`,
  'zh-CN': ({ keys }) => `免按住录音，按 ${keys} 结束`,
  'zh-TW': ({ keys }) => `免按住錄音，按 ${keys} 結束`,
  ja: ({ keys }) => `ハンズフリー：${keys}で終了`,
  fr: ({ keys }) => `Mains libres : ${keys} pour terminer`,
  es: ({ keys }) => `Manos libres: pulsa ${keys} para finalizar`,
  pt: ({ keys }) => `Mãos livres: pressione ${keys} para concluir`,
  de: ({ keys }) => `Freihändig: mit ${keys} beenden`,
})

export const voiceToastStopsIn = message<{ seconds: number }>({
  en: ({ seconds }) => `Stops in ${seconds} s`,
  'zh-CN': ({ seconds }) => `${seconds} 秒后停止`,
  'zh-TW': ({ seconds }) => `${seconds} 秒後停止`,
  ja: ({ seconds }) => `あと${seconds}秒で停止`,
  fr: ({ seconds }) => `Arrêt dans ${seconds} s`,
  es: ({ seconds }) => `Se detiene en ${seconds} s`,
  pt: ({ seconds }) => `Para em ${seconds} s`,
  de: ({ seconds }) => `Stoppt in ${seconds} s`,
})

export const voiceToastRewritten = message({
  en: 'Selection rewritten',
  'zh-CN': '已改写所选文字',
  'zh-TW': '已改寫所選文字',
  ja: '選択したテキストを書き直しました',
  fr: 'Sélection réécrite',
  es: 'Selección reescrita',
  pt: 'Seleção reescrita',
  de: 'Auswahl umformuliert',
})

/** Follows the key caps. */
export const voiceToastUndo = message({
  en: 'undo',
  'zh-CN': '撤销',
  'zh-TW': '復原',
  ja: '元に戻す',
  fr: 'annuler',
  es: 'deshacer',
  pt: 'desfazer',
  de: 'rückgängig',
})

export const voiceToastLimitReached = message({
  en: 'Time limit reached',
  'zh-CN': '已到时长上限',
  'zh-TW': '已達時間上限',
  ja: '時間の上限に達しました',
  fr: 'Durée maximale atteinte',
  es: 'Límite de tiempo alcanzado',
  pt: 'Limite de tempo atingido',
  de: 'Zeitlimit erreicht',
})

export const voiceToastTextInserted = message({
  en: 'Text inserted',
  'zh-CN': '文字已输入',
  'zh-TW': '文字已輸入',
  ja: 'テキストを入力しました',
  fr: 'Texte inséré',
  es: 'Texto insertado',
  pt: 'Texto inserido',
  de: 'Text eingefügt',
})

export const voiceToastSentToChat = message({
  en: 'Sent to your chat',
  'zh-CN': '已发到对话',
  'zh-TW': '已傳到對話',
  ja: 'チャットに送りました',
  fr: 'Envoyé dans la discussion',
  es: 'Enviado a tu chat',
  pt: 'Enviado para a conversa',
  de: 'An deinen Chat gesendet',
})

export const voiceToastChatUnconfirmed = message({
  en: 'Delivery not confirmed',
  'zh-CN': '未确认送达',
  'zh-TW': '未確認送達',
  ja: '送信を確認できません',
  fr: 'Envoi non confirmé',
  es: 'Envío sin confirmar',
  pt: 'Envio não confirmado',
  de: 'Empfang nicht bestätigt',
})

export const voiceToastOpenChat = message({
  en: 'Open chat',
  'zh-CN': '打开对话',
  'zh-TW': '開啟對話',
  ja: 'チャットを開く',
  fr: 'Ouvrir la discussion',
  es: 'Abrir chat',
  pt: 'Abrir conversa',
  de: 'Chat öffnen',
})

export const voiceToastSelectionTooLong = message({
  en: 'The selection is too long',
  'zh-CN': '所选文字太长',
  'zh-TW': '所選文字太長',
  ja: '選択したテキストが長すぎます',
  fr: 'La sélection est trop longue',
  es: 'La selección es demasiado larga',
  pt: 'A seleção é longa demais',
  de: 'Die Auswahl ist zu lang',
})

export const voiceToastSignInForAi = message({
  en: 'Sign in again to use AI',
  'zh-CN': '重新登录后才能使用 AI',
  'zh-TW': '重新登入後才能使用 AI',
  ja: 'AIを使うには再ログインが必要です',
  fr: 'Reconnectez-vous pour utiliser l’IA',
  es: 'Inicia sesión de nuevo para usar la IA',
  pt: 'Entre de novo para usar a IA',
  de: 'Melde dich neu an, um KI zu nutzen',
})

export const voiceToastAiUnavailable = message({
  en: 'AI is not available right now',
  'zh-CN': 'AI 暂时无法使用',
  'zh-TW': 'AI 暫時無法使用',
  ja: 'AIは現在利用できません',
  fr: 'L’IA est indisponible pour le moment',
  es: 'La IA no está disponible ahora',
  pt: 'A IA não está disponível agora',
  de: 'KI ist gerade nicht verfügbar',
})

export const voiceToastNoConnection = message({
  en: 'No connection',
  'zh-CN': '网络未连接',
  'zh-TW': '網路未連線',
  ja: 'インターネットに接続していません',
  fr: 'Aucune connexion',
  es: 'Sin conexión',
  pt: 'Sem conexão',
  de: 'Keine Verbindung',
})

export const voiceToastTypingNotAllowed = message({
  en: 'Allow Accessibility to insert text',
  'zh-CN': '允许「辅助功能」后才能输入文字',
  'zh-TW': '允許「輔助使用」後才能輸入文字',
  ja: 'テキストの入力には「アクセシビリティ」の許可が必要です',
  fr: 'Autorisez Accessibilité pour insérer du texte',
  es: 'Permite Accesibilidad para insertar texto',
  pt: 'Permita Acessibilidade para inserir texto',
  de: 'Erlaube Bedienungshilfen, um Text einzufügen',
})

export const voiceToastInterrupted = message({
  en: 'The voice keyboard was interrupted',
  'zh-CN': '语音键盘中断了',
  'zh-TW': '語音鍵盤中斷了',
  ja: '音声キーボードが中断しました',
  fr: 'Le clavier vocal a été interrompu',
  es: 'Se interrumpió el teclado de voz',
  pt: 'O teclado de voz foi interrompido',
  de: 'Die Sprachtastatur wurde unterbrochen',
})

export const voiceToastClipboardNotRestored = message({
  en: 'Clipboard not restored',
  'zh-CN': '剪贴板未能恢复',
  'zh-TW': '剪貼簿未能還原',
  ja: 'クリップボードを元に戻せませんでした',
  fr: 'Presse-papiers non restauré',
  es: 'Portapapeles no restaurado',
  pt: 'Área de transferência não restaurada',
  de: 'Zwischenablage nicht wiederhergestellt',
})

/** Shown beside the retry button. */
export const voiceToastCopyFailed = message({
  en: 'Could not copy',
  'zh-CN': '没能复制',
  'zh-TW': '無法複製',
  ja: 'コピーできませんでした',
  fr: 'Copie impossible',
  es: 'No se pudo copiar',
  pt: 'Não foi possível copiar',
  de: 'Nicht kopiert',
})

export const voiceToastHistoryNotSaved = message({
  en: 'History not saved',
  'zh-CN': '历史记录未保存',
  'zh-TW': '歷史記錄未儲存',
  ja: '履歴を保存できませんでした',
  fr: 'Historique non sauvegardé',
  es: 'Historial no guardado',
  pt: 'Histórico não salvo',
  de: 'Verlauf nicht gespeichert',
})

export const voiceToastHistoryNotRead = message({
  en: 'History could not be read',
  'zh-CN': '无法读取历史记录',
  'zh-TW': '無法讀取歷史記錄',
  ja: '履歴を読み込めませんでした',
  fr: 'L’historique n’a pas pu être lu',
  es: 'No se pudo leer el historial',
  pt: 'Não foi possível ler o histórico',
  de: 'Verlauf konnte nicht gelesen werden',
})

export const voiceToastAssistantOn = message({
  en: 'Assistant mode is on',
  'zh-CN': '助手模式已开启',
  'zh-TW': '助理模式已開啟',
  ja: 'アシスタントモードをオンにしました',
  fr: 'Mode assistant activé',
  es: 'Modo asistente activado',
  pt: 'Modo assistente ativado',
  de: 'Assistenzmodus ist an',
})

export const voiceToastAssistantOff = message({
  en: 'Assistant mode is off',
  'zh-CN': '助手模式已关闭',
  'zh-TW': '助理模式已關閉',
  ja: 'アシスタントモードをオフにしました',
  fr: 'Mode assistant désactivé',
  es: 'Modo asistente desactivado',
  pt: 'Modo assistente desativado',
  de: 'Assistenzmodus ist aus',
})
