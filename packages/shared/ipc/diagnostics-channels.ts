import { nameChannels } from './channel-kinds'

export const desktopDiagnosticsKinds = { collect: 'request', openFeedback: 'push' } as const

export const desktopDiagnosticsChannels = nameChannels('diagnostics', desktopDiagnosticsKinds)
