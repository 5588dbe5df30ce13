/*
 * Supplies the texts for a voice transcription that did not go through, in eight languages. Each
 * text pairs a cause or a remedy with the same closing sentence, that the recording is kept. That
 * promise is fixed wording, so a caller may show these texts only while the recording still
 * exists. The sentence is written out in every entry rather than shared, so a change to it has to
 * be made in all six messages.
 */
import { message } from './message'

export const voiceFailureNetwork = message({
  en: 'No connection. The recording is kept.',
  'zh-CN': '网络未连接。录音已保留。',
  'zh-TW': '網路未連線。錄音已保留。',
  ja: 'インターネットに接続していません。録音は残っています。',
  fr: 'Aucune connexion. L’enregistrement est conservé.',
  es: 'Sin conexión. La grabación se conserva.',
  pt: 'Sem conexão. A gravação foi mantida.',
  de: 'Keine Verbindung. Die Aufnahme bleibt erhalten.',
})

export const voiceFailureTimeout = message({
  en: 'The transcription took too long. The recording is kept.',
  'zh-CN': '转写超时。录音已保留。',
  'zh-TW': '轉錄逾時。錄音已保留。',
  ja: '文字起こしに時間がかかりすぎました。録音は残っています。',
  fr: 'La transcription a pris trop de temps. L’enregistrement est conservé.',
  es: 'La transcripción tardó demasiado. La grabación se conserva.',
  pt: 'A transcrição demorou demais. A gravação foi mantida.',
  de: 'Die Transkription hat zu lange gedauert. Die Aufnahme bleibt erhalten.',
})

/**
 * Leads with what to do, signing in, rather than with the error, since the kept recording can be
 * transcribed only after that.
 */
export const voiceFailureSignedOut = message({
  en: 'Sign in to transcribe. The recording is kept.',
  'zh-CN': '登录后才能转写。录音已保留。',
  'zh-TW': '登入後才能轉錄。錄音已保留。',
  ja: '文字起こしにはログインが必要です。録音は残っています。',
  fr: 'Connectez-vous pour transcrire. L’enregistrement est conservé.',
  es: 'Inicia sesión para transcribir. La grabación se conserva.',
  pt: 'Entre para transcrever. A gravação foi mantida.',
  de: 'Melde dich an, um zu transkribieren. Die Aufnahme bleibt erhalten.',
})

/**
 * Uses the same words for credits as the usage labels, such as Guthaben in German and 额度 in
 * simplified Chinese, so that both places speak of one thing.
 */
export const voiceFailureCredits = message({
  en: 'Your credits are used up. The recording is kept.',
  'zh-CN': '额度已用完。录音已保留。',
  'zh-TW': '額度已用完。錄音已保留。',
  ja: 'クレジットを使い切りました。録音は残っています。',
  fr: 'Vos crédits sont épuisés. L’enregistrement est conservé.',
  es: 'Se agotaron tus créditos. La grabación se conserva.',
  pt: 'Seus créditos acabaram. A gravação foi mantida.',
  de: 'Dein Guthaben ist aufgebraucht. Die Aufnahme bleibt erhalten.',
})

export const voiceFailureInterrupted = message({
  en: 'The transcription was interrupted. The recording is kept.',
  'zh-CN': '转写中断了。录音已保留。',
  'zh-TW': '轉錄中斷了。錄音已保留。',
  ja: '文字起こしが中断されました。録音は残っています。',
  fr: 'La transcription a été interrompue. L’enregistrement est conservé.',
  es: 'La transcripción se interrumpió. La grabación se conserva.',
  pt: 'A transcrição foi interrompida. A gravação foi mantida.',
  de: 'Die Transkription wurde unterbrochen. Die Aufnahme bleibt erhalten.',
})

/**
 * Names no cause, so it suits a failure that none of the more specific texts describes.
 */
export const voiceFailureOther = message({
  en: 'The transcription failed. The recording is kept.',
  'zh-CN': '转写失败。录音已保留。',
  'zh-TW': '轉錄失敗。錄音已保留。',
  ja: '文字起こしできませんでした。録音は残っています。',
  fr: 'La transcription a échoué. L’enregistrement est conservé.',
  es: 'La transcripción falló. La grabación se conserva.',
  pt: 'A transcrição falhou. A gravação foi mantida.',
  de: 'Die Transkription hat nicht geklappt. Die Aufnahme bleibt erhalten.',
})
