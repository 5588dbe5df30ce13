import { z } from 'zod'
import type { DesktopDiagnosticsSlice } from '../diagnostic-feedback/desktop-slice'
import { platformChannels } from './channels'
import { request } from './contract'

const channels = platformChannels.diagnostics

/** Always answered with a slice, so it needs no envelope. */
export const diagnosticsRequests = {
  [channels.collect]: request({ args: [], reply: z.custom<DesktopDiagnosticsSlice>() }),
}

export interface DiagnosticFeedbackPushes {
  [channels.openFeedback]: { readonly scene: 'global'; readonly entryPoint: 'macos-help-menu' }
}
