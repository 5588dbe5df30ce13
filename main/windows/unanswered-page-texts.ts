import type { AppLocale } from '#shared/identity/app-locale'

type UnansweredPageText = 'quit' | 'close' | 'detail' | 'wait' | 'quitButton' | 'closeButton'

export const UNANSWERED_PAGE_TEXTS: Record<AppLocale, Record<UnansweredPageText, string>> = {
  en: {
    quit: 'A window does not answer. Quit anyway?',
    close: 'A window does not answer. Close it anyway?',
    detail: 'What was typed in it last may be lost.',
    wait: 'Wait',
    quitButton: 'Quit',
    closeButton: 'Close',
  },
  'zh-CN': {
    quit: '有窗口没有响应。仍要退出吗？',
    close: '有窗口没有响应。仍要关闭它吗？',
    detail: '最后在其中输入的内容可能会丢失。',
    wait: '等待',
    quitButton: '退出',
    closeButton: '关闭',
  },
  'zh-TW': {
    quit: '有視窗沒有回應。仍要結束嗎？',
    close: '有視窗沒有回應。仍要關閉它嗎？',
    detail: '最後在其中輸入的內容可能會遺失。',
    wait: '等待',
    quitButton: '結束',
    closeButton: '關閉',
  },
  ja: {
    quit: '応答しないウインドウがあります。このまま終了しますか？',
    close: '応答しないウインドウがあります。このまま閉じますか？',
    detail: '最後に入力した内容が失われることがあります。',
    wait: '待つ',
    quitButton: '終了',
    closeButton: '閉じる',
  },
  fr: {
    quit: 'Une fenêtre ne répond pas. Quitter quand même ?',
    close: 'Une fenêtre ne répond pas. La fermer quand même ?',
    detail: 'Les derniers mots que vous y avez tapés risquent d’être perdus.',
    wait: 'Attendre',
    quitButton: 'Quitter',
    closeButton: 'Fermer',
  },
  es: {
    quit: 'Una ventana no responde. ¿Salir de todos modos?',
    close: 'Una ventana no responde. ¿Cerrarla de todos modos?',
    detail: 'Puede perderse lo último que escribiste en ella.',
    wait: 'Esperar',
    quitButton: 'Salir',
    closeButton: 'Cerrar',
  },
  pt: {
    quit: 'Uma janela não responde. Encerrar mesmo assim?',
    close: 'Uma janela não responde. Fechar mesmo assim?',
    detail: 'O que você digitou nela por último pode se perder.',
    wait: 'Esperar',
    quitButton: 'Encerrar',
    closeButton: 'Fechar',
  },
  de: {
    quit: 'Ein Fenster antwortet nicht. Trotzdem beenden?',
    close: 'Ein Fenster antwortet nicht. Trotzdem schließen?',
    detail: 'Was du darin zuletzt getippt hast, kann verloren gehen.',
    wait: 'Warten',
    quitButton: 'Beenden',
    closeButton: 'Schließen',
  },
}
