import { desktopIdentity } from './desktop-identity'

/** The application's own scheme, under which a packaged build has its pages. */
export const APP_PROTOCOL = desktopIdentity.protocol
export const APP_PROTOCOL_HOST = 'app'
export const APP_PROTOCOL_ORIGIN = `${APP_PROTOCOL}://${APP_PROTOCOL_HOST}`

/** The host that serves recorded sound by byte ranges. */
export const RECORDING_MEDIA_HOST = 'recording-media'
