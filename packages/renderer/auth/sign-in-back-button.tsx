import { ControlIconChevronRight } from '#renderer/icons/control-icons'
import { uiBack } from '#renderer/messages/ui'
import { Button } from '#renderer/ui/button'

export function SignInBackButton({ onClick }: { onClick: () => void }) {
  return (
    <Button variant="ghost" className="mt-4" onClick={onClick}>
      <ControlIconChevronRight className="rotate-180" />
      {uiBack()}
    </Button>
  )
}
