import { message } from './message'

export { commonCopy as ringCopy } from './common-words'

export const ringFirmware = message({
  en: 'Firmware',
  'zh-CN': '固件',
  'zh-TW': '韌體',
  ja: 'ファームウェア',
  fr: 'Micrologiciel',
  es: 'Firmware',
  pt: 'Firmware',
  de: 'Firmware',
})

/** Stands for a version or an address that the ring has not told. */
export const ringUnknown = message({
  en: 'Unknown',
  'zh-CN': '未知',
  'zh-TW': '未知',
  ja: '不明',
  fr: 'Inconnu',
  es: 'Desconocido',
  pt: 'Desconhecido',
  de: 'Unbekannt',
})

export const ringFirmwareCheck = message({
  en: 'Check for updates',
  'zh-CN': '检查更新',
  'zh-TW': '檢查更新',
  ja: 'アップデートを確認',
  fr: 'Rechercher une mise à jour',
  es: 'Buscar actualizaciones',
  pt: 'Buscar atualizações',
  de: 'Nach Updates suchen',
})

export const ringFirmwareChecking = message({
  en: 'Checking…',
  'zh-CN': '正在检查…',
  'zh-TW': '正在檢查…',
  ja: '確認中…',
  fr: 'Recherche…',
  es: 'Comprobando…',
  pt: 'Verificando…',
  de: 'Wird geprüft…',
})

export const ringFirmwareUpToDate = message({
  en: 'Up to date',
  'zh-CN': '已是最新',
  'zh-TW': '已是最新',
  ja: '最新です',
  fr: 'À jour',
  es: 'Al día',
  pt: 'Atualizado',
  de: 'Aktuell',
})

export const ringFirmwareAvailable = message<{ versionName: string }>({
  en: ({ versionName }) => `Version ${versionName} is available`,
  'zh-CN': ({ versionName }) => `有新版本 ${versionName}`,
  'zh-TW': ({ versionName }) => `有新版本 ${versionName}`,
  ja: ({ versionName }) => `バージョン${versionName}があります`,
  fr: ({ versionName }) => `Version ${versionName} disponible`,
  es: ({ versionName }) => `Versión ${versionName} disponible`,
  pt: ({ versionName }) => `Versão ${versionName} disponível`,
  de: ({ versionName }) => `Version ${versionName} ist verfügbar`,
})

export const ringFirmwareInstall = message({
  en: 'Install update',
  'zh-CN': '安装更新',
  'zh-TW': '安裝更新',
  ja: 'アップデート',
  fr: 'Installer',
  es: 'Instalar',
  pt: 'Instalar',
  de: 'Installieren',
})

export const ringFirmwareChargeFirst = message<{ percent: string }>({
  en: ({ percent }) => `Charge to ${percent}% first`,
  'zh-CN': ({ percent }) => `请先充到 ${percent}%`,
  'zh-TW': ({ percent }) => `請先充到 ${percent}%`,
  ja: ({ percent }) => `先に${percent}%まで充電`,
  fr: ({ percent }) => `Chargez d’abord à ${percent} %`,
  es: ({ percent }) => `Carga primero al ${percent} %`,
  pt: ({ percent }) => `Carregue até ${percent}% antes`,
  de: ({ percent }) => `Erst auf ${percent} % laden`,
})

export const ringFirmwareDownloading = message<{ percent: string }>({
  en: ({ percent }) => `Downloading, ${percent}%`,
  'zh-CN': ({ percent }) => `正在下载，${percent}%`,
  'zh-TW': ({ percent }) => `正在下載，${percent}%`,
  ja: ({ percent }) => `ダウンロード中、${percent}%`,
  fr: ({ percent }) => `Téléchargement, ${percent} %`,
  es: ({ percent }) => `Descargando, ${percent} %`,
  pt: ({ percent }) => `Baixando, ${percent}%`,
  de: ({ percent }) => `Wird heruntergeladen, ${percent} %`,
})

export const ringFirmwareFlashing = message<{ percent: string }>({
  en: ({ percent }) => `Installing, ${percent}%. Keep the ring nearby.`,
  'zh-CN': ({ percent }) => `正在安装，${percent}%。请把戒指放在附近。`,
  'zh-TW': ({ percent }) => `正在安裝，${percent}%。請把戒指放在附近。`,
  ja: ({ percent }) => `インストール中、${percent}%。リングを近くに置いてください。`,
  fr: ({ percent }) => `Installation, ${percent} %. Gardez la bague à proximité.`,
  es: ({ percent }) => `Instalando, ${percent} %. Mantén el anillo cerca.`,
  pt: ({ percent }) => `Instalando, ${percent}%. Mantenha o anel por perto.`,
  de: ({ percent }) => `Wird installiert, ${percent} %. Lass den Ring in der Nähe.`,
})

export const ringFirmwareUpdated = message<{ version: string }>({
  en: ({ version }) => `Updated to ${version}`,
  'zh-CN': ({ version }) => `已更新到 ${version}`,
  'zh-TW': ({ version }) => `已更新到 ${version}`,
  ja: ({ version }) => `${version}に更新しました`,
  fr: ({ version }) => `Version ${version} installée`,
  es: ({ version }) => `Actualizado a ${version}`,
  pt: ({ version }) => `Atualizado para ${version}`,
  de: ({ version }) => `Auf ${version} aktualisiert`,
})

export const ringFirmwareCheckFailed = message({
  en: 'The search for updates failed.',
  'zh-CN': '检查更新失败。',
  'zh-TW': '檢查更新失敗。',
  ja: 'アップデートを確認できませんでした。',
  fr: 'La recherche de mise à jour a échoué.',
  es: 'No se pudieron buscar actualizaciones.',
  pt: 'A busca por atualizações falhou.',
  de: 'Die Suche nach Updates ist fehlgeschlagen.',
})

export const ringFirmwareDownloadFailed = message({
  en: 'The firmware was not downloaded. The ring is unchanged. Try again.',
  'zh-CN': '固件没有下载成功，戒指不受影响。请重试。',
  'zh-TW': '韌體未下載成功，戒指不受影響。請再試一次。',
  ja: 'ファームウェアをダウンロードできませんでした。リングはそのままです。もう一度お試しください。',
  fr: 'Le micrologiciel n’a pas été téléchargé. La bague est inchangée. Réessayez.',
  es: 'No se descargó el firmware. El anillo sigue igual. Inténtalo de nuevo.',
  pt: 'O firmware não foi baixado. O anel continua igual. Tente de novo.',
  de: 'Die Firmware wurde nicht heruntergeladen. Der Ring ist unverändert. Versuche es erneut.',
})

export const ringFirmwareIntegrityFailed = message({
  en: 'The firmware package is damaged and was not installed. The ring is unchanged.',
  'zh-CN': '固件包已损坏，没有安装。戒指不受影响。',
  'zh-TW': '韌體套件已損壞，未安裝。戒指不受影響。',
  ja: 'ファームウェアのパッケージが壊れているため、インストールしませんでした。リングはそのままです。',
  fr: 'Le paquet du micrologiciel est endommagé et n’a pas été installé. La bague est inchangée.',
  es: 'El paquete de firmware está dañado y no se instaló. El anillo sigue igual.',
  pt: 'O pacote de firmware está danificado e não foi instalado. O anel continua igual.',
  de: 'Das Firmware-Paket ist beschädigt und wurde nicht installiert. Der Ring ist unverändert.',
})

export const ringFirmwareSchemeUnsupported = message({
  en: 'This firmware package does not fit the ring. The ring is unchanged.',
  'zh-CN': '这个固件包不适用于这枚戒指。戒指不受影响。',
  'zh-TW': '這個韌體套件不適用於這枚戒指。戒指不受影響。',
  ja: 'このファームウェアのパッケージはリングに対応していません。リングはそのままです。',
  fr: 'Ce paquet n’est pas compatible avec la bague. Elle est inchangée.',
  es: 'Este paquete de firmware no sirve para el anillo. El anillo sigue igual.',
  pt: 'Este pacote de firmware não serve para o anel. O anel continua igual.',
  de: 'Dieses Firmware-Paket passt nicht zum Ring. Der Ring ist unverändert.',
})

export const ringFirmwareUpdateFailed = message({
  en: 'The update was not installed. Charge the ring, keep it nearby and try again.',
  'zh-CN': '更新没有安装成功。请给戒指充电并放在附近，然后重试。',
  'zh-TW': '更新未安裝成功。請為戒指充電並放在附近，然後再試一次。',
  ja: 'アップデートをインストールできませんでした。リングを充電して近くに置き、もう一度お試しください。',
  fr: 'La mise à jour n’a pas été installée. Chargez la bague, gardez-la à proximité et réessayez.',
  es: 'No se instaló la actualización. Carga el anillo, mantenlo cerca e inténtalo de nuevo.',
  pt: 'A atualização não foi instalada. Carregue o anel, mantenha-o por perto e tente de novo.',
  de: 'Das Update wurde nicht installiert. Lade den Ring, lass ihn in der Nähe und versuche es erneut.',
})

export const ringFirmwareBatteryTooLow = message<{ percent: string }>({
  en: ({ percent }) => `The battery is too low for an update. Charge the ring to ${percent}% first.`,
  'zh-CN': ({ percent }) => `电量太低，无法更新。请先把戒指充到 ${percent}%。`,
  'zh-TW': ({ percent }) => `電量太低，無法更新。請先將戒指充到 ${percent}%。`,
  ja: ({ percent }) => `バッテリー残量が足りず、アップデートできません。先にリングを${percent}%まで充電してください。`,
  fr: ({ percent }) => `La batterie est trop faible. Chargez d’abord la bague à ${percent} %.`,
  es: ({ percent }) => `Falta batería para actualizar. Carga primero el anillo al ${percent} %.`,
  pt: ({ percent }) => `Falta bateria para atualizar. Carregue o anel até ${percent}% antes.`,
  de: ({ percent }) => `Der Akku ist zu schwach für ein Update. Lade den Ring erst auf ${percent} %.`,
})

export const ringHardwareVersion = message({
  en: 'Hardware version',
  'zh-CN': '硬件版本',
  'zh-TW': '硬體版本',
  ja: 'ハードウェアのバージョン',
  fr: 'Version matérielle',
  es: 'Versión de hardware',
  pt: 'Versão do hardware',
  de: 'Hardwareversion',
})

export const ringSignal = message({
  en: 'Signal',
  'zh-CN': '信号',
  'zh-TW': '訊號',
  ja: '電波',
  fr: 'Signal',
  es: 'Señal',
  pt: 'Sinal',
  de: 'Signal',
})

export const ringSignalGood = message({
  en: 'Good',
  'zh-CN': '良好',
  'zh-TW': '良好',
  ja: '良好',
  fr: 'Bon',
  es: 'Buena',
  pt: 'Bom',
  de: 'Gut',
})

export const ringSignalFair = message({
  en: 'Fair',
  'zh-CN': '一般',
  'zh-TW': '普通',
  ja: '普通',
  fr: 'Moyen',
  es: 'Regular',
  pt: 'Regular',
  de: 'Mittel',
})

export const ringSignalWeak = message({
  en: 'Weak',
  'zh-CN': '较弱',
  'zh-TW': '微弱',
  ja: '弱い',
  fr: 'Faible',
  es: 'Débil',
  pt: 'Fraco',
  de: 'Schwach',
})

export const ringMacAddress = message({
  en: 'MAC address',
  'zh-CN': 'MAC 地址',
  'zh-TW': 'MAC 位址',
  ja: 'MACアドレス',
  fr: 'Adresse MAC',
  es: 'Dirección MAC',
  pt: 'Endereço MAC',
  de: 'MAC-Adresse',
})

export const ringProtocol = message({
  en: 'Protocol',
  'zh-CN': '协议',
  'zh-TW': '通訊協定',
  ja: 'プロトコル',
  fr: 'Protocole',
  es: 'Protocolo',
  pt: 'Protocolo',
  de: 'Protokoll',
})

export const ringProtocolVersion = message<{ version: string }>({
  en: ({ version }) => `Version ${version}`,
  'zh-CN': ({ version }) => `版本 ${version}`,
  'zh-TW': ({ version }) => `版本 ${version}`,
  ja: ({ version }) => `バージョン${version}`,
  fr: ({ version }) => `Version ${version}`,
  es: ({ version }) => `Versión ${version}`,
  pt: ({ version }) => `Versão ${version}`,
  de: ({ version }) => `Version ${version}`,
})

export const ringLocalFirmware = message({
  en: 'Firmware from a file',
  'zh-CN': '从文件安装固件',
  'zh-TW': '從檔案安裝韌體',
  ja: 'ファイルからファームウェアを更新',
  fr: 'Micrologiciel depuis un fichier',
  es: 'Firmware desde un archivo',
  pt: 'Firmware de um arquivo',
  de: 'Firmware aus einer Datei',
})

export const ringChoosePackage = message({
  en: 'Choose package…',
  'zh-CN': '选择固件包…',
  'zh-TW': '選擇韌體套件…',
  ja: 'パッケージを選択…',
  fr: 'Choisir un paquet…',
  es: 'Elegir paquete…',
  pt: 'Escolher pacote…',
  de: 'Paket wählen…',
})

export const ringLocalFirmwareTitle = message<{ name: string }>({
  en: ({ name }) => `Install firmware from a file on “${name}”?`,
  'zh-CN': ({ name }) => `要把文件中的固件安装到「${name}」吗？`,
  'zh-TW': ({ name }) => `要將檔案中的韌體安裝到「${name}」嗎？`,
  ja: ({ name }) => `「${name}」にファイルからファームウェアをインストールしますか？`,
  fr: ({ name }) => `Installer le micrologiciel d’un fichier sur « ${name} » ?`,
  es: ({ name }) => `¿Instalar firmware desde un archivo en “${name}”?`,
  pt: ({ name }) => `Instalar firmware de um arquivo em “${name}”?`,
  de: ({ name }) => `Firmware aus einer Datei auf „${name}“ installieren?`,
})

export const ringLocalFirmwareDetail = message({
  en: 'You choose a zip package next. The ring cannot be used until the installation has ended.',
  'zh-CN': '下一步请选择 zip 固件包。安装结束前，戒指无法使用。',
  'zh-TW': '下一步請選擇 zip 韌體套件。安裝結束前，戒指無法使用。',
  ja: '次にzipパッケージを選びます。インストールが終わるまでリングは使えません。',
  fr: 'Vous choisirez ensuite un paquet zip. La bague est inutilisable pendant l’installation.',
  es: 'Después eliges un paquete zip. El anillo no se puede usar hasta que termine la instalación.',
  pt: 'Em seguida você escolhe um pacote zip. O anel não pode ser usado até a instalação terminar.',
  de: 'Als Nächstes wählst du ein Zip-Paket. Der Ring ist erst nach der Installation wieder nutzbar.',
})

export const ringLocalFirmwareWarning = message({
  en: 'Use only a package made for this ring. Another one can make it unusable.',
  'zh-CN': '只能使用为这枚戒指制作的固件包，其他的可能会让它无法使用。',
  'zh-TW': '只能使用為這枚戒指製作的韌體套件，其他的可能使它無法使用。',
  ja: 'このリング専用のパッケージだけを使ってください。ほかのものでは使えなくなることがあります。',
  fr: 'N’utilisez qu’un paquet conçu pour cette bague. Un autre peut la rendre inutilisable.',
  es: 'Usa solo un paquete hecho para este anillo. Otro puede dejarlo inservible.',
  pt: 'Use só um pacote feito para este anel. Outro pode inutilizá-lo.',
  de: 'Nimm nur ein Paket, das für diesen Ring gemacht ist. Ein anderes kann ihn unbrauchbar machen.',
})
