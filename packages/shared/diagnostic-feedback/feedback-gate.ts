export const DEFAULT_DIAGNOSTIC_FEEDBACK_ENABLED = false

/** A test build defines this global before anything else runs. No setting does. */
const TEST_OVERRIDE = '__TESSALOOM_TEST_DIAGNOSTIC_FEEDBACK__'

interface DiagnosticFeedbackGate {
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

const diagnosticFeedbackGate = createDiagnosticFeedbackGate(DEFAULT_DIAGNOSTIC_FEEDBACK_ENABLED)
if (TEST_OVERRIDE in globalThis) diagnosticFeedbackGate.override(true)

/** Whether users can send diagnostic feedback; menu, bridge and pages ask here. */
export function isDiagnosticFeedbackEnabled(): boolean {
  return diagnosticFeedbackGate.isEnabled()
}
