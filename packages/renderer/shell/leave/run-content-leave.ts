import { abortable } from '#shared/async/abortable'

const WAITING_PROMPT_DELAY_MS = 300
/** How long a change of page waits for a save of text that is kept anyway. */
const KEPT_SAVE_BUDGET_MS = 200
const SAVED_CHECK_MS = 500

export interface SaveGuard {
  /** True when everything was saved. */
  save(): boolean | Promise<boolean>
  /** Whether what `save` could not save is stored on this device and will be sent later. Leaving then loses nothing. */
  isKept?(): boolean
  /** Asked in place of "kept", where that does not tell what is kept. */
  readonly keptPrompt?: LeavePromptId
  /** Called when the user leaves although a save has failed. */
  discard?(): void
}

export interface DraftGuard {
  readonly dirty: boolean
  /** Whether all of it is stored on this device, and offered again when the page or the session has ended. */
  isKept?(): boolean
  discard(): void
}

export interface UploadGuard {
  readonly pending: boolean
  /** True when every upload finished well. */
  wait(signal: AbortSignal): Promise<boolean>
  cancel(): Promise<unknown>
}

export interface LeaveGuards {
  save: SaveGuard
  draft: DraftGuard
  upload: UploadGuard
}

export interface LeaveParticipant<Kind extends keyof LeaveGuards = keyof LeaveGuards> {
  readonly kind: Kind
  /** Always holds the latest guard of the component. */
  readonly guard: { readonly current: LeaveGuards[Kind] | null }
}

export type LeavePromptId =
  | 'waiting'
  | 'failed'
  | 'kept'
  | 'draft'
  | 'draft-kept'
  | 'upload'
  | 'upload-waiting'
  | 'upload-cancelling'
  | 'upload-failed'
  | 'recording'
  | 'recording-disk-full'

export type LeaveAction = 'discard' | 'keep' | 'retry' | 'cancel-upload' | 'wait' | 'end-recording'

export interface LeaveRunContext {
  /** Aborted when the user stays. */
  readonly signal: AbortSignal
  /** Only the area goes. The page lives on and sends in the background what is kept. */
  readonly isWithinPage: boolean
  /** The page or the session ends, which kept drafts outlive. */
  readonly keepsDrafts: boolean
  show(prompt: LeavePromptId): void
  ask(prompt: LeavePromptId): Promise<LeaveAction>
  /** Waits until text that is still being composed has reached its editor. */
  settle(): Promise<void>
  participants(): readonly LeaveParticipant[]
}

export function guardsOf<Kind extends keyof LeaveGuards>(
  participants: Iterable<LeaveParticipant>,
  kind: Kind,
): LeaveGuards[Kind][] {
  return [...participants]
    .filter((participant): participant is LeaveParticipant<Kind> => participant.kind === kind)
    .flatMap(({ guard }) => (guard.current === null ? [] : [guard.current]))
}

/** Runs the step for all guards at once. A step that throws has failed; its guard reports why. */
async function allSucceed<Guard>(
  guards: readonly Guard[],
  step: (guard: Guard) => boolean | Promise<boolean>,
): Promise<boolean> {
  const results = await Promise.allSettled(guards.map(async (guard) => step(guard)))
  return results.every((result) => result.status === 'fulfilled' && result.value)
}

/** Resolves after a moment when everything is kept, saved or not. Otherwise it never does. */
function whenKept(guards: readonly SaveGuard[]): Promise<boolean[]> {
  return new Promise((resolve) => {
    const check = () => guards.every((guard) => guard.isKept?.()) && resolve(guards.map(() => true))
    setTimeout(check, KEPT_SAVE_BUDGET_MS)
  })
}

/** Saves are repeated in the background. Once one succeeds, its guard goes, and there is nothing left to ask. */
async function askUntilSaved(
  { ask, participants }: LeaveRunContext,
  prompt: LeavePromptId,
  unsaved: readonly LeaveParticipant[],
): Promise<LeaveAction | null> {
  let timer: ReturnType<typeof setInterval> | undefined
  const saved = new Promise<null>((resolve) => {
    timer = setInterval(() => {
      const current = participants()
      if (!unsaved.some((participant) => current.includes(participant))) resolve(null)
    }, SAVED_CHECK_MS)
  })
  try {
    return await Promise.race([ask(prompt), saved])
  } finally {
    clearInterval(timer)
  }
}

async function settleLeaveSaves(
  context: LeaveRunContext,
  settled: Set<LeaveParticipant>,
): Promise<'saved' | 'discard'> {
  const unsettled = () => context.participants().filter((each) => each.kind === 'save' && !settled.has(each))
  for (let batch = unsettled(); batch.length > 0; batch = unsettled()) {
    const guards = guardsOf(batch, 'save')
    const saving = Promise.all(guards.map((guard) => allSucceed([guard], () => guard.save())))
    const settling = context.isWithinPage ? Promise.race([saving, whenKept(guards)]) : saving
    const results = await abortable(settling, context.signal)
    const failed = guards.filter((_, index) => !results[index])
    const keptPrompt = failed.find((guard) => guard.keptPrompt)?.keptPrompt ?? 'kept'
    const prompt = failed.every((guard) => guard.isKept?.()) ? keptPrompt : 'failed'
    const choice = failed.length === 0 ? null : await askUntilSaved(context, prompt, batch)
    if (choice === 'discard') {
      for (const participant of unsettled()) settled.add(participant)
      return 'discard'
    }
    if (choice === null || choice === 'keep') for (const participant of batch) settled.add(participant)
    else context.show('waiting')
  }
  return 'saved'
}

async function settleLeaveUploads({ signal, show, ask, participants }: LeaveRunContext): Promise<void> {
  const uploads = guardsOf(participants(), 'upload').filter((guard) => guard.pending)
  if (uploads.length === 0) return

  function follow(choice: LeaveAction): Promise<LeaveAction | boolean> {
    if (choice === 'wait')
      return Promise.race([ask('upload-waiting'), allSucceed(uploads, (guard) => guard.wait(signal))])
    show('upload-cancelling')
    return allSucceed(uploads, (guard) => guard.cancel().then(() => true))
  }

  let outcome: LeaveAction | boolean = await ask('upload')
  while (outcome !== true) {
    outcome = outcome === false ? await ask('upload-failed') : await abortable(follow(outcome), signal)
  }
}

async function settleLeaveDrafts({ ask, participants, keepsDrafts }: LeaveRunContext): Promise<void> {
  const dirtyDrafts = () => guardsOf(participants(), 'draft').filter((guard) => guard.dirty)
  if (dirtyDrafts().length === 0) return
  const areKept = keepsDrafts && dirtyDrafts().every((draft) => draft.isKept?.())
  if ((await ask(areKept ? 'draft-kept' : 'draft')) === 'keep') return
  for (const draft of dirtyDrafts()) draft.discard()
}

/** Saves what can be saved and asks the user about the rest. Rejects with the signal's reason when the user stays. */
export async function runContentLeave(outer: LeaveRunContext): Promise<'saved' | 'discard'> {
  const { signal } = outer
  const waitingTimer = setTimeout(() => outer.show('waiting'), WAITING_PROMPT_DELAY_MS)
  const context: LeaveRunContext = {
    ...outer,
    ask(prompt) {
      clearTimeout(waitingTimer)
      return abortable(outer.ask(prompt), signal)
    },
  }
  const settled = new Set<LeaveParticipant>()
  let outcome: 'saved' | 'discard'
  try {
    await abortable(context.settle(), signal)
    outcome = await settleLeaveSaves(context, settled)
  } finally {
    clearTimeout(waitingTimer)
  }

  for (;;) {
    const known = new Set(context.participants())
    await settleLeaveUploads(context)
    await settleLeaveDrafts(context)
    if (context.participants().every((participant) => known.has(participant))) return outcome
    if ((await settleLeaveSaves(context, settled)) === 'discard') outcome = 'discard'
  }
}
