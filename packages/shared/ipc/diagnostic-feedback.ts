import type { platformChannels } from './channels'

export interface DiagnosticFeedbackPushes {
  [platformChannels.diagnostics.openFeedback]: { readonly scene: 'global'; readonly entryPoint: 'macos-help-menu' }
}
