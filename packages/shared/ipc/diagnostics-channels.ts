import { nameChannels } from './channel-kinds'

export const desktopDiagnosticsKinds = { collect: 'request', openFeedback: 'push' } as const

/** For code that needs these channels alone. */
export const desktopDiagnosticsChannels = nameChannels('diagnostics', desktopDiagnosticsKinds)
