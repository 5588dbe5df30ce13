import { useRouter, useRouterState } from '@tanstack/react-router'
import { createContext, type ReactNode, useContext } from 'react'
import { ErrorBoundary, type ErrorFallbackProps } from '#renderer/foundation/errors/error-boundary'
import { InterfaceIconOpenExternal } from '#renderer/icons/interface-icons'
import { StatusIconWarning } from '#renderer/icons/status-icons'
import * as m from '#renderer/messages/content-windows'
import { useLocale } from '#renderer/messages/locale'
import { uiClose } from '#renderer/messages/ui'
import { Button } from '#renderer/ui/button'
import { PageEmptyState } from '#renderer/ui/page-empty-state'
import { SurfaceHeader } from '#renderer/ui/surface-header'
import { targetKey } from '#shared/ipc/content-target'
import type { ContentWindowTarget } from '#shared/ipc/content-windows'
import { ContentLeaveScope, useOwnedLeaveScope } from '../leave/leave-scope-provider'
import {
  closeOwnWindow,
  isContentWindowPage,
  isContentWindowSupported,
  openContentWindow,
  useContentLocation,
} from './content-window-store'

export interface ContentLocationBoundaryProps {
  readonly target?: ContentWindowTarget | null
  /** Content of one account is never kept for the next. */
  readonly token: string
  /** The start of the header that the content would draw, for the panels that take its place. */
  readonly headerLeading?: ReactNode
  readonly children: ReactNode
}

const CloseContentContext = createContext(() => {})

/** What a note or chat calls when it no longer exists. Closes a content window, and does nothing elsewhere. */
export function useCloseContent(): () => void {
  return useContext(CloseContentContext)
}

function closeContent(): void {
  if (isContentWindowPage()) closeOwnWindow()
}

/**
 * Guards a piece of content: gives it a leave scope and, where content can have a window of its own, catches its failures
 * and hides it while another window has it.
 */
export function ContentLocationBoundary(props: ContentLocationBoundaryProps) {
  return isContentWindowSupported() ? <GuardedContent key={props.token} {...props} /> : <ScopedContent {...props} />
}

function ScopedContent({ children }: ContentLocationBoundaryProps) {
  return <ContentLeaveScope scope={useOwnedLeaveScope(null)}>{children}</ContentLeaveScope>
}

function GuardedContent({ target = null, headerLeading, children }: ContentLocationBoundaryProps) {
  const scope = useOwnedLeaveScope(target)
  const location = useContentLocation(target)
  const pathname = useRouterState({ select: (state) => state.location.pathname })

  if (target !== null && location === 'elsewhere')
    return <ElsewherePanel target={target} headerLeading={headerLeading} />
  return (
    <ErrorBoundary
      resetKey={target === null ? pathname : targetKey(target)}
      fallback={(props) => <FailurePanel {...props} headerLeading={headerLeading} />}
    >
      <CloseContentContext value={closeContent}>
        <ContentLeaveScope scope={scope}>{children}</ContentLeaveScope>
      </CloseContentContext>
    </ErrorBoundary>
  )
}

type PanelProps = Pick<ContentLocationBoundaryProps, 'headerLeading'>

function Panel({ role, headerLeading, children }: PanelProps & { role: 'alert' | 'status'; children: ReactNode }) {
  return (
    <div className="flex size-full min-h-0 flex-1 flex-col">
      <SurfaceHeader className="ps-3">{headerLeading}</SurfaceHeader>
      <div role={role} className="flex flex-1 items-center justify-center pb-12">
        {children}
      </div>
    </div>
  )
}

function ElsewherePanel({ target, headerLeading }: PanelProps & { target: ContentWindowTarget }) {
  useLocale()
  const action = (
    <Button variant="outline" onClick={() => void openContentWindow(target)}>
      {m.contentShowWindow()}
    </Button>
  )
  return (
    <Panel role="status" headerLeading={headerLeading}>
      <PageEmptyState icon={<InterfaceIconOpenExternal />} title={m.contentElsewhereTitle()} action={action} />
    </Panel>
  )
}

function FailurePanel({ resetError, headerLeading }: PanelProps & ErrorFallbackProps) {
  const router = useRouter()
  useLocale()

  async function dismiss(): Promise<void> {
    if (isContentWindowPage() || router.state.location.pathname === '/settings') {
      closeOwnWindow()
      return
    }
    await router.navigate({ to: '/' })
    resetError()
  }

  const action = (
    <Button autoFocus variant="outline" onClick={() => void dismiss()}>
      {uiClose()}
    </Button>
  )
  return (
    <Panel role="alert" headerLeading={headerLeading}>
      <PageEmptyState
        icon={<StatusIconWarning />}
        title={m.contentFailedTitle()}
        message={m.contentFailedMessage()}
        action={action}
      />
    </Panel>
  )
}
