import type { AppLocale } from '#shared/identity/app-locale'

export const PENDING_UPLOADS_TEXTS: Record<AppLocale, Record<'message' | 'detail' | 'stay' | 'leave', string>> = {
  'zh-CN': {
    message: '仍有上传待完成',
    detail: '离开会中断未完成的上传，重新打开后需要重新选择文件。',
    stay: '继续上传',
    leave: '离开',
  },
  'zh-TW': {
    message: '仍有上傳待完成',
    detail: '離開會中斷未完成的上傳，重新開啟後需要重新選擇檔案。',
    stay: '繼續上傳',
    leave: '離開',
  },
  en: {
    message: 'Uploads are unfinished',
    detail: 'Leaving will interrupt unfinished uploads. You will need to select the files again when you return.',
    stay: 'Keep uploading',
    leave: 'Leave',
  },
  de: {
    message: 'Uploads sind noch offen',
    detail: 'Beim Verlassen werden offene Uploads unterbrochen. Danach musst du die Dateien erneut auswählen.',
    stay: 'Weiter hochladen',
    leave: 'Verlassen',
  },
  es: {
    message: 'Hay cargas pendientes',
    detail: 'Salir interrumpirá las cargas pendientes. Al volver tendrás que seleccionar los archivos de nuevo.',
    stay: 'Seguir cargando',
    leave: 'Salir',
  },
  fr: {
    message: 'Des envois sont en attente',
    detail: 'Quitter interrompra les envois inachevés. Vous devrez sélectionner à nouveau les fichiers à votre retour.',
    stay: 'Continuer les envois',
    leave: 'Quitter',
  },
  ja: {
    message: '未完了のアップロードがあります',
    detail: '離れると未完了のアップロードが中断されます。戻った際にファイルを再選択する必要があります。',
    stay: 'アップロードを続ける',
    leave: '離れる',
  },
  pt: {
    message: 'Há envios pendentes',
    detail: 'Sair interromperá os envios inacabados. Você precisará selecionar os arquivos novamente ao voltar.',
    stay: 'Continuar enviando',
    leave: 'Sair',
  },
}
