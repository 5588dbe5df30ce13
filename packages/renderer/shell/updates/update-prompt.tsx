/*
 * Floats a small panel that offers an update. The updater's snapshot, the platform and the current
 * path feed the shared rules, which decide whether the panel appears and whether its buttons do.
 * One button records the dismissal and the other starts the install, after which the panel follows
 * the phase that the updater reports.
 */
import { useLocation } from '@tanstack/react-router'
import { useReducer } from 'react'
import { usePlatformEnv } from '#renderer/foundation/platform/platform-env'
import {
  canInstallUpdate,
  markUpdatePromptDismissed,
  shouldShowUpdatePrompt,
} from '#renderer/foundation/updater/updater-rules'
import { useDesktopUpdater } from '#renderer/foundation/updater/updater-store'
import { InterfaceIconDesktopDownload } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/updates'
import { Button } from '#renderer/ui/button'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { Spinner } from '#renderer/ui/spinner'
import { installUpdate } from './install-update'
import { readyText } from './update-texts'

/** Offers a downloaded update once. It stays until the user has answered, and covers no control. */
export function UpdatePrompt() {
  const environment = usePlatformEnv()
  const pathname = useLocation({ select: (location) => location.pathname })
  const snapshot = useDesktopUpdater()
  // The dismissals are kept outside React.
  const [, rerender] = useReducer((count: number) => count + 1, 0)
  // Has to follow the hooks above: React needs the same hooks in the same order on each render.
  if (!shouldShowUpdatePrompt({ environment, snapshot, pathname })) return null

  const isInstalling = snapshot.phase === 'installing'

  function dismiss(): void {
    markUpdatePromptDismissed(snapshot)
    // React does not notice the mark by itself. This render asks the rule again, now with the
    // dismissal recorded.
    rerender()
  }

  // While installing, a spinner appears and the version line goes; the `status` role lets screen
  // readers announce the change. The promise of `installUpdate` needs no handling here, because
  // that function shows its own error toast.
  return (
    <section
      aria-label={m.updatesPromptTitle()}
      data-slot="update-prompt"
      className="app-no-drag fixed top-14 right-4 z-navigation w-[min(20rem,100vw-2rem)] rounded-xl bg-popover p-4 text-popover-foreground shadow-popover transition-opacity duration-popup starting:opacity-0"
    >
      <div className={joinClassNames('flex gap-3', isInstalling ? 'items-center' : 'items-start')}>
        <span className="grid size-8 shrink-0 place-items-center rounded-lg bg-foreground/6 text-muted-foreground">
          <InterfaceIconDesktopDownload className="size-4" />
        </span>
        <div role="status" className="min-w-0 flex-1 text-row">
          <p className="font-semibold">{isInstalling ? m.updatesInstalling() : m.updatesPromptTitle()}</p>
          {!isInstalling && <p className="text-muted-foreground">{readyText(snapshot)}</p>}
        </div>
        {isInstalling && <Spinner role="presentation" className="text-muted-foreground" />}
      </div>
      {canInstallUpdate(environment, snapshot) && (
        <div className="mt-3 flex flex-wrap justify-end gap-2">
          <Button variant="ghost" onClick={dismiss}>
            {m.updatesLater()}
          </Button>
          <Button variant="secondary" onClick={() => void installUpdate()}>
            {m.updatesInstall()}
          </Button>
        </div>
      )}
    </section>
  )
}
