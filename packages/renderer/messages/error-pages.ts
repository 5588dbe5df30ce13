/*
 * Holds the texts of the pages shown in place of content that did not load or does not exist. Most
 * are titles for one kind of failure each, without a full stop; notFoundMessage is the one full
 * explanation among them. The label for going home and the app's tagline come from common-words
 * under names of their own, so their wording is shared with other places.
 */
import { message } from './message'

export { commonHome as errorHome, commonSlogan as appTagline } from './common-words'

export const errorNetworkTitle = message({
  en: 'No connection',
  'zh-CN': '无法连接',
  'zh-TW': '無法連線',
  ja: '接続できません',
  fr: 'Pas de connexion',
  es: 'Sin conexión',
  pt: 'Sem conexão',
  de: 'Keine Verbindung',
})

export const errorForbiddenTitle = message({
  en: 'No access',
  'zh-CN': '无权访问',
  'zh-TW': '沒有存取權限',
  ja: 'アクセスできません',
  fr: 'Accès refusé',
  es: 'Sin acceso',
  pt: 'Sem acesso',
  de: 'Kein Zugriff',
})

/**
 * Speaks of content that was not found, whereas notFoundTitle speaks of a page that does not exist
 * at this address.
 */
export const errorMissingTitle = message({
  en: 'Nothing found here',
  'zh-CN': '未找到内容',
  'zh-TW': '找不到內容',
  ja: '見つかりません',
  fr: 'Contenu introuvable',
  es: 'No se encontró nada',
  pt: 'Nada encontrado',
  de: 'Nichts gefunden',
})

export const errorServerTitle = message({
  en: 'The service is unavailable',
  'zh-CN': '服务暂不可用',
  'zh-TW': '服務暫時無法使用',
  ja: 'サービスを利用できません',
  fr: 'Le service est indisponible',
  es: 'El servicio no está disponible',
  pt: 'O serviço está indisponível',
  de: 'Der Dienst ist nicht verfügbar',
})

/**
 * Names no cause and states only that the page did not load, so it stays true when the kind of
 * failure cannot be told.
 */
export const errorUnknownTitle = message({
  en: 'This page did not load',
  'zh-CN': '页面未能加载',
  'zh-TW': '頁面未能載入',
  ja: 'ページを読み込めませんでした',
  fr: 'Cette page ne s’est pas chargée',
  es: 'No se cargó esta página',
  pt: 'Esta página não carregou',
  de: 'Diese Seite wurde nicht geladen',
})

export const errorDetails = message({
  en: 'Details',
  'zh-CN': '详情',
  'zh-TW': '詳細資訊',
  ja: '詳細',
  fr: 'Détails',
  es: 'Detalles',
  pt: 'Detalhes',
  de: 'Details',
})

export const notFoundTitle = message({
  en: 'Page not found',
  'zh-CN': '页面不存在',
  'zh-TW': '找不到頁面',
  ja: 'ページが見つかりません',
  fr: 'Page introuvable',
  es: 'Página no encontrada',
  pt: 'Página não encontrada',
  de: 'Seite nicht gefunden',
})

/**
 * Explains notFoundTitle. That the page has moved is only offered as a possibility, since the
 * address alone cannot show it.
 */
export const notFoundMessage = message({
  en: 'This address leads nowhere. The page may have moved.',
  'zh-CN': '此地址没有对应的页面，页面可能已移动。',
  'zh-TW': '這個位址沒有對應的頁面，頁面可能已移動。',
  ja: 'このアドレスにページはありません。移動した可能性があります。',
  fr: 'Cette adresse ne mène nulle part. La page a peut-être été déplacée.',
  es: 'Esta dirección no lleva a ningún sitio. Puede que la página se haya movido.',
  pt: 'Este endereço não leva a lugar nenhum. A página pode ter sido movida.',
  de: 'Diese Adresse führt nirgendwohin. Vielleicht wurde die Seite verschoben.',
})
