import { useId } from 'react'
import { ControlIconCheck } from '#renderer/icons/control-icons'
import { useLocale } from '#renderer/messages/locale'
import { permissionAllowed } from '#renderer/messages/permission'
import * as m from '#renderer/messages/voice-input-guide'
import { PermissionActionButton } from '#renderer/permission/permission-action-button'
import { listPermissionItems, type PermissionItem } from '#renderer/permission/permission-client'
import { permissionCopy } from '#renderer/permission/permission-copy'
import { joinClassNames } from '#renderer/ui/join-class-names'
import type { PermissionSnapshot } from '#shared/permission-domain/snapshot'
import type { VoiceInputActivationShortcut } from '#shared/voice-input-domain/shortcut-chord'
import { withChord } from './chord-text'
import type { VoiceGuideState } from './guide-state'

interface PermissionRowProps {
  readonly item: PermissionItem
  readonly number: number
  readonly isCurrent: boolean
  readonly chord: VoiceInputActivationShortcut
}

function PermissionRow({ item: { key, action }, number, isCurrent, chord }: PermissionRowProps) {
  const appName = useLocale().desktopAppNames.displayName
  const titleId = useId()
  const copy = permissionCopy('voice-keyboard', key)
  const isDone = action === 'done'
  if (copy === undefined) return null
  return (
    <li
      aria-current={isCurrent ? 'step' : undefined}
      className={joinClassNames(
        'flex flex-wrap items-start gap-x-3 rounded-lg p-3',
        isCurrent ? 'bg-foreground/4' : !isDone && 'opacity-65',
      )}
    >
      <span
        className={`grid size-5.5 shrink-0 place-items-center rounded-full text-xs font-medium ${isDone ? 'bg-success/12 text-success' : 'bg-secondary'}`}
      >
        {isDone ? <ControlIconCheck className="size-3.5" /> : number}
      </span>
      <div className="min-w-0 flex-1">
        <h2 id={titleId} className="text-row/5.5 font-medium">
          {copy.title()}
        </h2>
        <p className="text-xs/5 text-muted-foreground">
          {withChord(({ keys }) => copy.description({ appName, keyName: keys }), chord)}
        </p>
      </div>
      <div aria-live="polite" className="w-full ps-8.5">
        {isDone && (
          <span className="mt-1 flex items-center gap-1 text-xs font-medium text-success">
            <ControlIconCheck className="size-3.5" />
            {permissionAllowed()}
          </span>
        )}
        {!isDone && isCurrent && (
          <PermissionActionButton className="mt-2 px-3" permission={key} action={action} titleId={titleId} />
        )}
      </div>
    </li>
  )
}

function headerText({ permOnly, phase }: VoiceGuideState): string {
  if (phase === 'done') return permOnly ? m.guidePermOnlyDone() : m.guidePermDone()
  return permOnly ? m.guidePermOnlyPending() : m.guidePermPending()
}

interface PermissionStepProps {
  readonly state: VoiceGuideState
  readonly snapshot: PermissionSnapshot
  readonly chord: VoiceInputActivationShortcut
}

export function PermissionStep({ state, snapshot, chord }: PermissionStepProps) {
  const items = listPermissionItems('voice-keyboard', snapshot)
  const current = items.find(({ action }) => action !== 'done')
  return (
    <>
      <p className="text-sm text-muted-foreground">{headerText(state)}</p>
      <ol className="-mx-3 flex flex-col gap-1">
        {items.map((item, index) => (
          <PermissionRow key={item.key} item={item} number={index + 1} isCurrent={item === current} chord={chord} />
        ))}
      </ol>
    </>
  )
}
