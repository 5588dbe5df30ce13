import { ControlIconChevronRight } from '../../icons/control-icons'
import { uiBack } from '../../messages/ui'
import { Button } from '../../ui/button'

export function SignInBackButton({ onClick }: { onClick: () => void }) {
  return (
    <Button variant="ghost" className="mt-4" onClick={onClick}>
      <ControlIconChevronRight className="rotate-180" />
      {uiBack()}
    </Button>
  )
}
