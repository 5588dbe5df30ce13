import { Link, useRouter } from '@tanstack/react-router'
import { InterfaceIconHome } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/error-pages'
import { useLocale } from '#renderer/messages/locale'
import { uiBack } from '#renderer/messages/ui'
import { Button, buttonClassNames } from '#renderer/ui/button'
import { DarkCanvasLayout } from './dark-canvas-layout'
import { ErrorCard, PILL } from './error-card'

export function NotFoundPage() {
  const { history } = useRouter()
  useLocale()
  return (
    <DarkCanvasLayout>
      <ErrorCard
        icon={<img src="/assets/images/spaceship.png" alt={m.notFoundTitle()} className="size-32" />}
        title={m.notFoundTitle()}
        message={m.notFoundMessage()}
        action={
          <>
            <Link to="/" className={buttonClassNames({ size: 'lg', className: PILL })}>
              <InterfaceIconHome />
              {m.errorHome()}
            </Link>
            <Button variant="outline" size="lg" className={PILL} onClick={() => history.back()}>
              {uiBack()}
            </Button>
          </>
        }
      />
    </DarkCanvasLayout>
  )
}
