import { message } from './message'

export { commonDone as ringDone } from './common-words'

export const ringScanning = message({
  en: 'Searching for rings…',
  'zh-CN': '正在搜索戒指…',
  'zh-TW': '正在搜尋戒指…',
  ja: 'リングを検索中…',
  fr: 'Recherche de bagues…',
  es: 'Buscando anillos…',
  pt: 'Procurando anéis…',
  de: 'Ringe werden gesucht…',
})

export const ringScanningDetail = message({
  en: 'Hold the ring close to this computer.',
  'zh-CN': '请把戒指靠近这台电脑。',
  'zh-TW': '請把戒指靠近這台電腦。',
  ja: 'リングをこのコンピュータに近づけてください。',
  fr: 'Approchez la bague de cet ordinateur.',
  es: 'Acerca el anillo a este equipo.',
  pt: 'Aproxime o anel deste computador.',
  de: 'Halte den Ring nah an diesen Computer.',
})

export const ringFound = message({
  en: 'Ring found',
  'zh-CN': '找到戒指',
  'zh-TW': '找到戒指',
  ja: 'リングが見つかりました',
  fr: 'Bague trouvée',
  es: 'Anillo encontrado',
  pt: 'Anel encontrado',
  de: 'Ring gefunden',
})

export const ringShowAll = message({
  en: 'Show all rings nearby',
  'zh-CN': '显示附近的所有戒指',
  'zh-TW': '顯示附近的所有戒指',
  ja: '近くのリングをすべて表示',
  fr: 'Afficher toutes les bagues à proximité',
  es: 'Mostrar todos los anillos cercanos',
  pt: 'Mostrar todos os anéis por perto',
  de: 'Alle Ringe in der Nähe anzeigen',
})

export const ringsNearby = message({
  en: 'Rings nearby',
  'zh-CN': '附近的戒指',
  'zh-TW': '附近的戒指',
  ja: '近くのリング',
  fr: 'Bagues à proximité',
  es: 'Anillos cercanos',
  pt: 'Anéis por perto',
  de: 'Ringe in der Nähe',
})

/** Shown for two rings or more. */
export const ringsFound = message<{ count: string }>({
  en: ({ count }) => `${count} rings found. Select yours.`,
  'zh-CN': ({ count }) => `找到 ${count} 枚戒指，请选择你的。`,
  'zh-TW': ({ count }) => `找到 ${count} 枚戒指，請選擇你的。`,
  ja: ({ count }) => `${count}個見つかりました。自分のリングを選択してください。`,
  fr: ({ count }) => `${count} bagues trouvées. Sélectionnez la vôtre.`,
  es: ({ count }) => `${count} anillos encontrados. Selecciona el tuyo.`,
  pt: ({ count }) => `${count} anéis encontrados. Selecione o seu.`,
  de: ({ count }) => `${count} Ringe gefunden. Wähle deinen aus.`,
})

export const ringSearchAgain = message({
  en: 'Search again',
  'zh-CN': '重新搜索',
  'zh-TW': '重新搜尋',
  ja: '再検索',
  fr: 'Relancer la recherche',
  es: 'Buscar de nuevo',
  pt: 'Buscar de novo',
  de: 'Erneut suchen',
})

export const ringSignalIsGood = message({
  en: 'Signal good',
  'zh-CN': '信号良好',
  'zh-TW': '訊號良好',
  ja: '電波：良好',
  fr: 'Signal bon',
  es: 'Señal buena',
  pt: 'Sinal bom',
  de: 'Signal gut',
})

export const ringSignalIsFair = message({
  en: 'Signal fair',
  'zh-CN': '信号一般',
  'zh-TW': '訊號普通',
  ja: '電波：普通',
  fr: 'Signal moyen',
  es: 'Señal regular',
  pt: 'Sinal regular',
  de: 'Signal mittel',
})

export const ringSignalIsWeak = message({
  en: 'Signal weak',
  'zh-CN': '信号较弱',
  'zh-TW': '訊號微弱',
  ja: '電波：弱い',
  fr: 'Signal faible',
  es: 'Señal débil',
  pt: 'Sinal fraco',
  de: 'Signal schwach',
})

export const ringSignalIsUnknown = message({
  en: 'Signal unknown',
  'zh-CN': '信号未知',
  'zh-TW': '訊號未知',
  ja: '電波：不明',
  fr: 'Signal inconnu',
  es: 'Señal desconocida',
  pt: 'Sinal desconhecido',
  de: 'Signal unbekannt',
})

/** After pairing a ring beside others. */
export const ringNowInUse = message({
  en: 'Dictation now uses this ring.',
  'zh-CN': '听写现在使用这枚戒指。',
  'zh-TW': '聽寫現在使用這枚戒指。',
  ja: 'ディクテーションにはこのリングを使います。',
  fr: 'La dictée utilise désormais cette bague.',
  es: 'El dictado usa ahora este anillo.',
  pt: 'O ditado agora usa este anel.',
  de: 'Das Diktat nutzt jetzt diesen Ring.',
})

export const ringPairingFailed = message({
  en: 'The ring was not connected',
  'zh-CN': '戒指没有连接上',
  'zh-TW': '戒指未連線',
  ja: 'リングに接続できませんでした',
  fr: 'La bague n’a pas été connectée',
  es: 'El anillo no se conectó',
  pt: 'O anel não foi conectado',
  de: 'Der Ring wurde nicht verbunden',
})

export const ringNoneFound = message({
  en: 'No ring was found',
  'zh-CN': '没找到戒指',
  'zh-TW': '找不到戒指',
  ja: 'リングが見つかりません',
  fr: 'Aucune bague trouvée',
  es: 'No se encontró ningún anillo',
  pt: 'Nenhum anel foi encontrado',
  de: 'Kein Ring gefunden',
})

export const ringTipCharge = message({
  en: 'Charge the ring for a few minutes.',
  'zh-CN': '给戒指充几分钟电。',
  'zh-TW': '為戒指充電幾分鐘。',
  ja: 'リングを数分間充電してください。',
  fr: 'Chargez la bague quelques minutes.',
  es: 'Carga el anillo unos minutos.',
  pt: 'Carregue o anel por alguns minutos.',
  de: 'Lade den Ring ein paar Minuten.',
})

export const ringTipClose = message({
  en: 'Hold it close to this computer.',
  'zh-CN': '把它靠近这台电脑。',
  'zh-TW': '把它靠近這台電腦。',
  ja: 'このコンピュータに近づけてください。',
  fr: 'Approchez-la de cet ordinateur.',
  es: 'Acércalo a este equipo.',
  pt: 'Aproxime-o deste computador.',
  de: 'Halte ihn nah an diesen Computer.',
})

export const ringTipOther = message({
  en: 'Disconnect it from phones and other computers.',
  'zh-CN': '断开它与手机和其他电脑的连接。',
  'zh-TW': '中斷它與手機和其他電腦的連線。',
  ja: 'スマートフォンやほかのコンピュータとの接続を解除してください。',
  fr: 'Déconnectez-la des téléphones et des autres ordinateurs.',
  es: 'Desconéctalo de teléfonos y otros equipos.',
  pt: 'Desconecte-o de celulares e outros computadores.',
  de: 'Trenne ihn von Telefonen und anderen Computern.',
})

export const ringTakeTitle = message({
  en: 'This ring belongs to another account',
  'zh-CN': '这枚戒指属于另一个账号',
  'zh-TW': '這枚戒指屬於另一個帳號',
  ja: 'このリングは別のアカウントのものです',
  fr: 'Cette bague appartient à un autre compte',
  es: 'Este anillo es de otra cuenta',
  pt: 'Este anel é de outra conta',
  de: 'Dieser Ring gehört zu einem anderen Konto',
})

export const ringTakeDetail = message<{ name: string }>({
  en: ({ name }) => `“${name}” is in use by another account. That account loses the ring if you connect it here.`,
  'zh-CN': ({ name }) => `「${name}」正由另一个账号使用。在这里连接后，那个账号就不能再用它。`,
  'zh-TW': ({ name }) => `「${name}」正由另一個帳號使用。在這裡連線後，那個帳號就不能再用它。`,
  ja: ({ name }) =>
    `「${name}」は別のアカウントで使われています。ここで接続すると、そのアカウントでは使えなくなります。`,
  fr: ({ name }) => `« ${name} » est utilisée par un autre compte, qui la perdra si vous la connectez ici.`,
  es: ({ name }) => `“${name}” está en uso en otra cuenta. Esa cuenta lo pierde si lo conectas aquí.`,
  pt: ({ name }) => `“${name}” está em uso em outra conta. Ela perde o anel se você o conectar aqui.`,
  de: ({ name }) =>
    `Der Ring „${name}“ wird von einem anderen Konto genutzt. Es verliert ihn, wenn du ihn hier verbindest.`,
})

export const ringTakeOwnerDetail = message<{ name: string; owner: string }>({
  en: ({ name, owner }) => `“${name}” is in use by ${owner}. That account loses the ring if you connect it here.`,
  'zh-CN': ({ name, owner }) => `「${name}」正由 ${owner} 使用。在这里连接后，那个账号就不能再用它。`,
  'zh-TW': ({ name, owner }) => `「${name}」正由 ${owner} 使用。在這裡連線後，那個帳號就不能再用它。`,
  ja: ({ name, owner }) =>
    `「${name}」は${owner}が使っています。ここで接続すると、そのアカウントでは使えなくなります。`,
  fr: ({ name, owner }) => `« ${name} » est utilisée par ${owner}, dont le compte la perdra si vous la connectez ici.`,
  es: ({ name, owner }) => `${owner} usa “${name}”. Esa cuenta lo pierde si lo conectas aquí.`,
  pt: ({ name, owner }) => `${owner} usa “${name}”. A conta perde o anel se você o conectar aqui.`,
  de: ({ name, owner }) =>
    `Der Ring „${name}“ wird von ${owner} genutzt. Das Konto verliert ihn, wenn du ihn hier verbindest.`,
})

export const ringTakeConfirmTitle = message<{ name: string }>({
  en: ({ name }) => `Take over and erase “${name}”?`,
  'zh-CN': ({ name }) => `要接管并清空「${name}」吗？`,
  'zh-TW': ({ name }) => `要接管並清空「${name}」嗎？`,
  ja: ({ name }) => `「${name}」の内容を消去して、このアカウントで使いますか？`,
  fr: ({ name }) => `Reprendre et effacer « ${name} » ?`,
  es: ({ name }) => `¿Borrar “${name}” y vincularlo a tu cuenta?`,
  pt: ({ name }) => `Assumir e apagar “${name}”?`,
  de: ({ name }) => `Ring „${name}“ übernehmen und zurücksetzen?`,
})

export const ringTakeConfirmDetail = message({
  en: 'Everything the other account has left on the ring is erased for good.',
  'zh-CN': '另一个账号留在戒指上的所有内容都会永久清除。',
  'zh-TW': '另一個帳號留在戒指上的所有內容都會永久清除。',
  ja: '別のアカウントがリングに残したものは、すべて完全に消去されます。',
  fr: 'Tout ce que l’autre compte a laissé sur la bague est effacé définitivement.',
  es: 'Todo lo que la otra cuenta dejó en el anillo se borra para siempre.',
  pt: 'Tudo o que a outra conta deixou no anel é apagado para sempre.',
  de: 'Alles, was das andere Konto auf dem Ring hinterlassen hat, wird endgültig gelöscht.',
})

export const ringTakeConfirm = message({
  en: 'Take over and erase',
  'zh-CN': '接管并清空',
  'zh-TW': '接管並清空',
  ja: '消去して使う',
  fr: 'Reprendre et effacer',
  es: 'Borrar y vincular',
  pt: 'Assumir e apagar',
  de: 'Übernehmen und zurücksetzen',
})
