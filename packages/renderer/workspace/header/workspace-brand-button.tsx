import { useNavigate } from '@tanstack/react-router'
import { useIsMacDesktop } from '#renderer/foundation/platform/platform-env'
import { brandHome } from '#renderer/messages/workspace'
import { HEADER } from '#renderer/shell/columns/column-sizes'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { TessaLoomMark, TessaLoomWordmarkLogo } from '#renderer/ui/wordmark'
import { NEW_CHAT_DESTINATION } from '../sidebar/destinations'

interface WorkspaceBrandButtonProps {
  compact?: boolean
  className?: string
  onItemClick?(): void
}

/** The wordmark, which starts a chat. On macOS the window's own controls are in its place. */
export function WorkspaceBrandButton({ compact = false, className, onItemClick }: WorkspaceBrandButtonProps) {
  const navigate = useNavigate()
  if (useIsMacDesktop()) {
    return <span aria-hidden="true" className="h-6 shrink-0" style={{ width: HEADER.NATIVE_CONTROLS_WIDTH }} />
  }

  function goHome(): void {
    const { to, search } = NEW_CHAT_DESTINATION
    void navigate({ to, search })
    onItemClick?.()
  }

  return (
    <button
      type="button"
      aria-label={brandHome()}
      data-workspace-brand=""
      data-compact={compact ? '' : undefined}
      style={{ width: compact ? HEADER.BRAND_COMPACT_WIDTH : HEADER.BRAND_FULL_WIDTH }}
      className={joinClassNames(
        'app-no-drag flex h-6 shrink-0 items-center overflow-clip rounded-md outline-ring -outline-offset-2 focus-visible:outline-2',
        className,
      )}
      onClick={goHome}
    >
      {compact ? <TessaLoomMark className="mx-auto size-5" /> : <TessaLoomWordmarkLogo className="shrink-0" />}
    </button>
  )
}
