/*
 * Shows the report form while a session is open, and on mount connects uncaught faults, page
 * probes and the platform's request to open the form.
 */
import { useEffect } from 'react'
import { useStore } from '#renderer/foundation/browser/use-store'
import { getPlatform } from '#renderer/foundation/platform/platform'
import { recordUncaughtFaults } from '#renderer/foundation/telemetry/renderer-reporter'
import { useLocale } from '#renderer/messages/locale'
import { FeedbackDialog } from './feedback-dialog'
import { pageFeedback } from './page-feedback'
import { registerPageProbes } from './page-probes'

export function DiagnosticFeedbackHost() {
  useLocale()
  const session = useStore(pageFeedback.current)
  useEffect(() => recordUncaughtFaults(window), [])
  useEffect(registerPageProbes, [])
  useEffect(() => getPlatform().diagnostics.onOpenDiagnosticFeedback(pageFeedback.openDiagnosticFeedback), [])
  // A new session id remounts the dialog, so nothing typed into a replaced form carries over.
  return session && <FeedbackDialog key={session.sessionId} session={session} />
}
