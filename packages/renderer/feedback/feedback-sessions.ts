import { createExternalStore, type ExternalStore } from '#renderer/foundation/browser/external-store'
import type { DiagnosticFeedback, SubmittedFeedback } from '#renderer/foundation/telemetry/submit-diagnostic-feedback'
import { withinBudget } from '#shared/async/within-budget'
import {
  type DesktopDiagnosticsSlice,
  EMPTY_DESKTOP_DIAGNOSTICS_SLICE,
} from '#shared/diagnostic-feedback/desktop-slice'
import {
  type FeedbackIssueTag,
  type FeedbackScene,
  type FeedbackTrigger,
  parseIssueTag,
  resolveFeedbackScene,
} from '#shared/diagnostic-feedback/feedback-terms'
import type { RecentFaultEntry } from '#shared/diagnostic-feedback/recent-fault-ring'
import { scrubDeep } from '#shared/diagnostic-feedback/scrub-deep'
import { cloneDiagnosticSnapshotTree, type JsonTree } from '#shared/diagnostic-feedback/snapshot-tree'
import {
  buildDiagnosticPayload,
  type DiagnosticPayload,
  type PayloadFile,
  type PayloadInput,
  resolveIssueTag,
} from './feedback-payload'

/** For the probes and the core together. Meanwhile the user writes. */
const COLLECT_TIMEOUT_MS = 3000

/** The form that is open. There is at most one in a page. */
export interface FeedbackSession {
  readonly sessionId: number
  readonly frozenAtMs: number
  readonly frozenUid: string | null
  readonly trigger: FeedbackTrigger
  readonly scene: FeedbackScene
  readonly initialTag: FeedbackIssueTag | null
  /** What the user wrote into an earlier form and did not send. */
  readonly initialNote: string
  readonly isSubmitting: boolean
  readonly isExporting: boolean
  readonly notice: 'submit-failed' | 'export-failed' | 'exported' | null
}

/** What the page is like at the moment when the form opens. */
export interface PageMoment {
  readonly uid: string | null
  /** The route without ids or names. */
  readonly route: string
  readonly faults: readonly RecentFaultEntry[]
  readonly runtimeMeta: PayloadInput['runtimeMeta']
}

export interface PayloadCompiler {
  compileDiagnosticPayload(input: PayloadInput): DiagnosticPayload
  encodeDiagnosticZip(files: readonly PayloadFile[], options: { modifiedAtMs: number }): Uint8Array<ArrayBuffer>
}

/** What a user wrote and did not send. */
export interface UnsentNote {
  readonly uid: string | null
  readonly note: string
}

export const NO_UNSENT_NOTE: UnsentNote = { uid: null, note: '' }

export interface FeedbackServices {
  /** Outlives the page, since a reload is what many failures call for. */
  readonly unsent: Pick<ExternalStore<UnsentNote>, 'get' | 'set'>
  nowMs(): number
  readMoment(): PageMoment
  collectProbes(options: { timeoutMs: number; scene: FeedbackScene }): Promise<Record<string, JsonTree>>
  collectDesktopDiagnostics(): Promise<DesktopDiagnosticsSlice>
  loadCompiler(): Promise<PayloadCompiler>
  submit(feedback: DiagnosticFeedback): Promise<SubmittedFeedback>
  /** Resolves with false when the user cancels. */
  saveFile(archive: Uint8Array<ArrayBuffer>, fileName: string): Promise<boolean>
  /** Tells what became of a report whose form is closed. */
  onOutcome(isSent: boolean): void
}

/** What the user has entered. */
export interface FeedbackAnswer {
  readonly sessionId: number
  readonly selectedTag: FeedbackIssueTag | null
  readonly note: string
}

interface FrozenSession {
  readonly moment: PageMoment
  readonly probes: Promise<Record<string, JsonTree>>
  readonly slice: Promise<DesktopDiagnosticsSlice>
}

/** Such as "tessaloom-report-2026-12-26-22-30-05.zip". */
function nameArchive(frozenAtMs: number): string {
  return `tessaloom-report-${new Date(frozenAtMs).toISOString().slice(0, 19).replace(/[T:]/g, '-')}.zip`
}

/** For a report whose compiler cannot be loaded, as after an update has replaced the page's files. */
function compileFallbackDiagnosticPayload(input: PayloadInput): DiagnosticPayload {
  const runtime = cloneDiagnosticSnapshotTree(scrubDeep(input.runtimeMeta, 3, input.identityHints), 3)
  const defaultMessage = `[${resolveFeedbackScene(input.trigger.scene)}:${resolveIssueTag(input)}]`
  return buildDiagnosticPayload(input, { runtime, defaultMessage, isFallback: true })
}

/** Problem reports: each freezes the moment in which its form opened, and a newer one replaces it. */
export function createFeedbackSessions(services: FeedbackServices) {
  const { unsent } = services
  const current = createExternalStore<FeedbackSession | null>(null)
  let frozen: FrozenSession | null = null
  let lastSessionId = 0

  async function collectSlice(): Promise<DesktopDiagnosticsSlice> {
    const outcome = await withinBudget(services.collectDesktopDiagnostics(), COLLECT_TIMEOUT_MS)
    return outcome.kind === 'completed' ? outcome.value : EMPTY_DESKTOP_DIAGNOSTICS_SLICE
  }

  function openDiagnosticFeedback(trigger: FeedbackTrigger): void {
    const scene = resolveFeedbackScene(trigger.scene)
    const moment = services.readMoment()
    const { uid, note } = unsent.get()
    frozen = {
      moment,
      probes: services.collectProbes({ timeoutMs: COLLECT_TIMEOUT_MS, scene }),
      slice: collectSlice(),
    }
    lastSessionId += 1
    current.set({
      sessionId: lastSessionId,
      frozenAtMs: services.nowMs(),
      frozenUid: moment.uid,
      trigger,
      scene,
      initialTag: parseIssueTag(trigger.defaultTag),
      initialNote: uid === moment.uid ? note : '',
      isSubmitting: false,
      isExporting: false,
      notice: null,
    })
  }

  function isOpen({ sessionId }: { readonly sessionId: number }): boolean {
    return current.get()?.sessionId === sessionId
  }

  /** Another form has opened since, so nobody waits for this one's outcome. */
  const isReplaced = ({ sessionId }: FeedbackSession) => sessionId !== lastSessionId

  function update(session: FeedbackSession, changes: Partial<FeedbackSession>): void {
    const open = current.get()
    if (open !== null && isOpen(session)) current.set({ ...open, ...changes })
  }

  function closeFeedbackSession(session: { readonly sessionId: number }): void {
    if (!isOpen(session)) return
    frozen = null
    current.set(null)
  }

  /** The open session, unless it is busy or the answer belongs to an earlier one. */
  function findIdle(answer: FeedbackAnswer): { session: FeedbackSession; moment: FrozenSession } | null {
    const session = current.get()
    const isIdle = session !== null && isOpen(answer) && !session.isSubmitting && !session.isExporting
    return isIdle && frozen !== null ? { session, moment: frozen } : null
  }

  async function gather(session: FeedbackSession, moment: FrozenSession, answer: FeedbackAnswer) {
    const [probes, slice] = await Promise.all([moment.probes, moment.slice])
    const { desktopHost, vaultLocks, redactionHints } = slice
    const input: PayloadInput = {
      frozenAtMs: session.frozenAtMs,
      trigger: session.trigger,
      selectedTag: answer.selectedTag,
      note: answer.note,
      probes: {
        ...probes,
        ...(desktopHost !== null && { 'desktop-host': cloneDiagnosticSnapshotTree(desktopHost) }),
        ...(vaultLocks !== null && { 'vault-locks': cloneDiagnosticSnapshotTree(vaultLocks) }),
      },
      rendererFaults: moment.moment.faults,
      mainFaults: slice.recentMainFaults,
      desktopMainLog: slice.desktopMainLog,
      runtimeMeta: moment.moment.runtimeMeta,
      identityHints: redactionHints ?? undefined,
    }
    return { input, slice }
  }

  function compile(compiler: PayloadCompiler | null, input: PayloadInput): DiagnosticPayload {
    try {
      if (compiler !== null) return compiler.compileDiagnosticPayload(input)
    } catch {
      // The fallback below keeps the user's words from being lost.
    }
    return compileFallbackDiagnosticPayload(input)
  }

  /** Goes on when the user closes the form meanwhile. */
  async function submitFeedbackSession(answer: FeedbackAnswer): Promise<void> {
    const found = findIdle(answer)
    if (found === null) return
    const { session, moment } = found
    update(session, { isSubmitting: true, notice: null })
    try {
      const [compiler, { input, slice }] = await Promise.all([
        services.loadCompiler().catch(() => null),
        gather(session, moment, answer),
      ])
      if (isReplaced(session)) return
      const payload = compile(compiler, input)
      const { telemetryEnabled: isSent } = await services.submit({
        payload,
        user: session.frozenUid === null ? null : { id: session.frozenUid },
        url: moment.moment.route,
        source: payload.tags.feedback_entry,
        desktopSentryActive: slice.sentryActive,
      })
      if (isSent && unsent.get().note === answer.note) unsent.set(NO_UNSENT_NOTE)
      if (!isSent) throw new Error('The report was not sent')
      closeFeedbackSession(session)
      if (!isReplaced(session)) services.onOutcome(true)
    } catch {
      if (isOpen(session)) update(session, { isSubmitting: false, notice: 'submit-failed' })
      else if (!isReplaced(session)) services.onOutcome(false)
    }
  }

  /** Saves the report's files as an archive, and returns it unless the user cancels. */
  async function exportFeedbackSession(answer: FeedbackAnswer): Promise<Uint8Array | undefined> {
    const found = findIdle(answer)
    if (found === null) return undefined
    const { session, moment } = found
    update(session, { isExporting: true, notice: null })
    try {
      const [compiler, { input }] = await Promise.all([services.loadCompiler(), gather(session, moment, answer)])
      if (!isOpen(session)) return undefined
      const { files } = compiler.compileDiagnosticPayload(input)
      const archive = compiler.encodeDiagnosticZip(files, { modifiedAtMs: session.frozenAtMs })
      const isSaved = await services.saveFile(archive, nameArchive(session.frozenAtMs))
      update(session, { isExporting: false, notice: isSaved ? 'exported' : null })
      return isSaved ? archive : undefined
    } catch {
      update(session, { isExporting: false, notice: 'export-failed' })
      return undefined
    }
  }

  /** The files as they would be sent. */
  async function previewFeedbackSession(answer: FeedbackAnswer): Promise<readonly PayloadFile[]> {
    const session = current.get()
    if (session === null || frozen === null || !isOpen(answer)) return []
    const [compiler, { input }] = await Promise.all([services.loadCompiler(), gather(session, frozen, answer)])
    return compiler.compileDiagnosticPayload(input).files
  }

  return {
    current,
    openDiagnosticFeedback,
    closeFeedbackSession,
    submitFeedbackSession,
    exportFeedbackSession,
    previewFeedbackSession,
    /** Keeps what the user writes until a report is sent, whatever closes the form. */
    keepNote(session: FeedbackSession, note: string): void {
      unsent.set({ uid: session.frozenUid, note })
    },
  }
}
