import { createDeferred } from '#shared/async/deferred'
import type { Off } from '#shared/state/disposables'
import { createContentLeaveScope } from './content-leave-scope'
import { leaveRegistry } from './leave-registry'
import { createRunPrompts } from './open-prompts'
import type { LeavePromptId } from './run-content-leave'

/** Work that belongs to the page and to none of its screens, such as a running recording. */
export interface PageWork {
  /** Whether a reload would lose something now. */
  holdsWork(): boolean
  /** What to ask before `save` ends something that the user may want to go on; null when nothing would end. */
  question(): LeavePromptId | null
  /** Brings the work to a safe end. On false the user chooses between trying again, leaving anyway and staying. */
  save(): Promise<boolean>
  /** Whether `save` has failed for want of space on the disk, which loses nothing that was recorded. */
  isDiskFull?(): boolean
  /** The page goes on after `save` was called: the user stayed, or only the account changed. */
  resume(): void
}

/**
 * Joins work to the window's leave protocol. Its `save` waits for the release, when every window has agreed, so that a
 * recording is not stopped for a quit that the user then calls off over an unsaved note.
 */
export function registerPageWork(work: PageWork): Off {
  const scope = createContentLeaveScope({ getTarget: () => null })
  scope.register({
    kind: 'save',
    guard: {
      current: {
        save: () => work.save(),
        isKept: () => work.isDiskFull?.() === true,
        keptPrompt: 'recording-disk-full',
      },
    },
  })
  let owesResume = false
  let withdrawQuestion: Off | undefined

  async function confirmEnd(): Promise<boolean> {
    const question = work.question()
    if (question === null) return true
    const stayed = createDeferred<false>()
    withdrawQuestion = () => stayed.resolve(false)
    const { ask, close } = createRunPrompts(withdrawQuestion)
    return Promise.race([stayed.promise, ask(question).then(() => true)]).finally(close)
  }

  return leaveRegistry.registerObserver({
    holdsWork: () => work.holdsWork(),
    async handleRequest({ action, target }) {
      if (target !== undefined) return true
      if (action === 'prepare') return confirmEnd()
      if (action === 'release') {
        owesResume = true
        return scope.prepare()
      }
      withdrawQuestion?.()
      scope.resume()
      if (owesResume) work.resume()
      owesResume = false
      return true
    },
  })
}
