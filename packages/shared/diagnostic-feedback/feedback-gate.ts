export const DEFAULT_DIAGNOSTIC_FEEDBACK_ENABLED = false

export interface DiagnosticFeedbackGate {
  isEnabled(): boolean
  /** Overrides the default until it is reset with null. */
  override(enabled: boolean | null): void
}

export function createDiagnosticFeedbackGate(defaultEnabled: boolean): DiagnosticFeedbackGate {
  let overridden: boolean | null = null
  return {
    isEnabled: () => overridden ?? defaultEnabled,
    override(enabled) {
      overridden = enabled
    },
  }
}

export const diagnosticFeedbackGate = createDiagnosticFeedbackGate(DEFAULT_DIAGNOSTIC_FEEDBACK_ENABLED)

/** Whether users can send diagnostic feedback; menu, bridge and pages ask here. */
export function isDiagnosticFeedbackEnabled(): boolean {
  return diagnosticFeedbackGate.isEnabled()
}
