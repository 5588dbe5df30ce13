import { useIsDesktop } from '#renderer/foundation/platform/platform-env'
import { InterfaceIconArrowLeft } from '#renderer/icons/interface-icons'
import { browserMicrophoneBlocked } from '#renderer/messages/browser-form'
import { useLocale } from '#renderer/messages/locale'
import * as m from '#renderer/messages/permission'
import { Button } from '#renderer/ui/button'
import { PERMISSION_FACTS } from '#shared/permission-domain/registry'
import type { PermissionSnapshot } from '#shared/permission-domain/snapshot'
import { listPermissionItems } from './permission-client'
import { permissionCopy } from './permission-copy'
import { type AccessStep, PermissionStep } from './permission-step'

interface PermissionAccessViewProps {
  readonly snapshot: PermissionSnapshot
  /** The user has what a recording needs, and goes on to it. */
  readonly onFinish: () => void
}

function buildSteps(snapshot: PermissionSnapshot, appName: string): AccessStep[] {
  return listPermissionItems('recording', snapshot).flatMap(({ key, action }) => {
    const copy = permissionCopy('recording', key)
    if (copy === undefined) return []
    return { key, action, title: copy.title(), description: copy.description({ appName, keyName: '' }) }
  })
}

/**
 * Leads through the permissions that a recording needs, one after the other. The core's snapshot moves the steps on.
 * The voice keyboard asks for its permissions in its guide.
 */
export function PermissionAccessView({ snapshot, onFinish }: PermissionAccessViewProps) {
  const appName = useLocale().desktopAppNames.displayName
  const steps = buildSteps(snapshot, appName)
  const current = steps.find(({ action }) => action !== 'done')
  const required = steps.filter(({ key }) => PERMISSION_FACTS[key].accessRole === 'required')
  const isBlockedByBrowser = !useIsDesktop() && snapshot.entries.microphone.reading === 'denied'
  const isReady = required.length > 0 && required.every(({ action }) => action === 'done')

  return (
    <div className="flex flex-1 flex-col items-center justify-center px-4 pb-10 sm:px-10">
      <img src="/assets/permission/ime-hero.png" alt="" width="88" height="88" />
      <h1 className="mt-4 text-center font-serif text-2xl font-semibold whitespace-pre-line">
        {m.permissionRecordingHeading({ appName })}
      </h1>
      <ol className="mt-8 w-full max-w-140 rounded-xl bg-card px-5 shadow-card">
        {steps.map((step, index) => (
          <PermissionStep key={step.key} step={step} number={index + 1} isCurrent={step === current} />
        ))}
      </ol>
      <footer className="mt-6 flex h-10 items-center">
        {isReady ? (
          <Button size="lg" className="px-4" onClick={onFinish}>
            {m.permissionStartRecording()}
            <InterfaceIconArrowLeft className="rotate-180" />
          </Button>
        ) : (
          <p className="text-center text-row text-balance text-muted-foreground">
            {isBlockedByBrowser ? browserMicrophoneBlocked() : m.permissionRecordingHint()}
          </p>
        )}
      </footer>
    </div>
  )
}
