import type { AppLocale } from '#shared/identity/app-locale'

type BoxTexts = Readonly<Record<'message' | 'detail' | 'stay' | 'leave', string>>

/** The question before a quit that would cut a ring's firmware update. */
export const RING_FLASH_TEXTS: Readonly<Record<AppLocale, BoxTexts>> = {
  en: {
    message: 'A ring is being updated',
    detail: 'Quitting will interrupt the firmware update. The ring may not work until it is updated again.',
    stay: 'Keep updating',
    leave: 'Quit',
  },
  'zh-CN': {
    message: '戒指正在更新',
    detail: '退出会中断固件更新，重新更新前戒指可能无法使用。',
    stay: '继续更新',
    leave: '退出',
  },
  'zh-TW': {
    message: '戒指正在更新',
    detail: '結束會中斷韌體更新，重新更新前戒指可能無法使用。',
    stay: '繼續更新',
    leave: '結束',
  },
  de: {
    message: 'Ein Ring wird aktualisiert',
    detail:
      'Beim Beenden wird das Firmware-Update unterbrochen. Der Ring funktioniert dann womöglich erst nach einem neuen Update.',
    stay: 'Weiter aktualisieren',
    leave: 'Beenden',
  },
  es: {
    message: 'Se está actualizando un anillo',
    detail:
      'Salir interrumpirá la actualización del firmware. Puede que el anillo no funcione hasta que se actualice de nuevo.',
    stay: 'Seguir actualizando',
    leave: 'Salir',
  },
  fr: {
    message: 'Une bague est en cours de mise à jour',
    detail:
      'Quitter interrompra la mise à jour du micrologiciel. La bague risque de ne plus fonctionner avant une nouvelle mise à jour.',
    stay: 'Continuer la mise à jour',
    leave: 'Quitter',
  },
  ja: {
    message: 'リングをアップデートしています',
    detail:
      '終了するとファームウェアのアップデートが中断されます。もう一度アップデートするまでリングが動作しないことがあります。',
    stay: 'アップデートを続ける',
    leave: '終了',
  },
  pt: {
    message: 'Um anel está sendo atualizado',
    detail: 'Encerrar interromperá a atualização do firmware. O anel pode não funcionar até ser atualizado novamente.',
    stay: 'Continuar atualizando',
    leave: 'Encerrar',
  },
}
