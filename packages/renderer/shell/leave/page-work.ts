import type { Off } from '#shared/state/disposables'
import { createContentLeaveScope } from './content-leave-scope'
import { leaveRegistry } from './leave-registry'

/** Work that belongs to the page and to none of its screens, such as a running recording. */
export interface PageWork {
  /** Whether a reload would lose something now. */
  holdsWork(): boolean
  /** Brings the work to a safe end. On false the user chooses between trying again, leaving anyway and staying. */
  save(): Promise<boolean>
  /** The page goes on after `save` was called: the user stayed, or only the language or the account changed. */
  resume(): void
}

/**
 * Joins work to the window's leave protocol. Its `save` waits for the release, when every window has agreed, so that a
 * recording is not stopped for a quit that the user then calls off over an unsaved note.
 */
export function registerPageWork(work: PageWork): Off {
  const scope = createContentLeaveScope({ getTarget: () => null })
  scope.register({ kind: 'save', guard: { current: { save: () => work.save() } } })
  let owesResume = false

  return leaveRegistry.registerObserver({
    holdsWork: () => work.holdsWork(),
    async handleRequest({ action, target }) {
      if (target !== undefined || action === 'prepare') return true
      if (action === 'release') {
        owesResume = true
        return scope.prepare()
      }
      scope.resume()
      if (owesResume) work.resume()
      owesResume = false
      return true
    },
  })
}
