import { useState } from 'react'
import { InterfaceIconArrowLeft } from '#renderer/icons/interface-icons'
import { useLocale } from '#renderer/messages/locale'
import * as m from '#renderer/messages/permission'
import { Button } from '#renderer/ui/button'
import type { PermissionAccessContext } from '#shared/permission-domain/access'
import { PERMISSION_FACTS } from '#shared/permission-domain/registry'
import type { PermissionSnapshot } from '#shared/permission-domain/snapshot'
import { listPermissionItems } from './permission-client'
import { permissionCopy } from './permission-copy'
import { type AccessStep, PermissionStep } from './permission-step'
import { TryStage } from './try-stage/try-stage'

interface PermissionAccessViewProps {
  readonly context: PermissionAccessContext
  readonly snapshot: PermissionSnapshot
  /** The user has what the feature needs, and goes on to it. */
  readonly onFinish: () => void
}

const TEXTS = {
  'voice-keyboard': {
    heading: m.permissionVoiceKeyboardHeading,
    hint: m.permissionVoiceKeyboardHint,
    start: m.permissionStartDictating,
  },
  recording: {
    heading: m.permissionRecordingHeading,
    hint: m.permissionRecordingHint,
    start: m.permissionStartRecording,
  },
} as const

// Every keyboard of a Mac prints it this way, whatever its language.
const DICTATION_KEY_NAME = 'fn'

function buildSteps(context: PermissionAccessContext, snapshot: PermissionSnapshot, appName: string): AccessStep[] {
  return listPermissionItems(context, snapshot).flatMap(({ key, action }) => {
    const copy = permissionCopy(context, key)
    if (copy === undefined) return []
    return { key, action, title: copy.title(), description: copy.description({ appName, keyName: DICTATION_KEY_NAME }) }
  })
}

interface PermissionStepsProps extends PermissionAccessViewProps {
  /** Out of view, so that nothing in it can be reached. */
  readonly isHidden: boolean
}

function PermissionSteps({ context, snapshot, isHidden, onFinish }: PermissionStepsProps) {
  const appName = useLocale().desktopAppNames.displayName
  const texts = TEXTS[context]
  const steps = buildSteps(context, snapshot, appName)
  const current = steps.find(({ action }) => action !== 'done')
  const required = steps.filter(({ key }) => PERMISSION_FACTS[key].accessRole === 'required')
  const isReady = required.length > 0 && required.every(({ action }) => action === 'done')

  return (
    <div inert={isHidden} className="flex w-1/2 shrink-0 flex-col items-center justify-center px-10 pb-10">
      <img src="/assets/permission/ime-hero.png" alt="" width="88" height="88" />
      <h1 className="mt-4 text-center font-serif text-2xl font-semibold whitespace-pre-line">
        {texts.heading({ appName })}
      </h1>
      <ol className="mt-8 w-full max-w-140 rounded-xl bg-card px-5 shadow-card">
        {steps.map((step, index) => (
          <PermissionStep key={step.key} step={step} number={index + 1} isCurrent={step === current} />
        ))}
      </ol>
      <footer className="mt-6 flex h-10 items-center">
        {isReady ? (
          <Button size="lg" className="px-4" onClick={onFinish}>
            {texts.start()}
            <InterfaceIconArrowLeft className="rotate-180" />
          </Button>
        ) : (
          <p className="text-row text-muted-foreground">{texts.hint()}</p>
        )}
      </footer>
    </div>
  )
}

/**
 * Leads through the permissions that a feature needs, one after the other. The core's snapshot moves the steps on. The
 * voice keyboard is then tried in a second pane.
 */
export function PermissionAccessView({ context, snapshot, onFinish }: PermissionAccessViewProps) {
  const [isTrying, setTrying] = useState(false)
  const hasTryStage = context === 'voice-keyboard'
  return (
    <div data-context={context} data-trying={isTrying || undefined} className="flex-1 overflow-clip">
      <div
        className={`flex h-full w-[200%] transition-transform duration-450 ease-panel motion-reduce:transition-none ${isTrying ? '-translate-x-1/2' : ''}`}
      >
        <PermissionSteps
          context={context}
          snapshot={snapshot}
          isHidden={isTrying}
          onFinish={hasTryStage ? () => setTrying(true) : onFinish}
        />
        {hasTryStage && <TryStage isOpen={isTrying} onBack={() => setTrying(false)} onFinish={onFinish} />}
      </div>
    </div>
  )
}
