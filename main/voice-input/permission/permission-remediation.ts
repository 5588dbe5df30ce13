import type { PermissionCenter } from '#main/permission/center'
import { PERMISSION_ADAPTERS, type VoiceInputHelperName } from '#main/permission/registry'
import { byPermissionKey, PERMISSION_KEYS } from '#shared/permission-domain/registry'
import type { Off } from '#shared/state/disposables'

export interface PermissionRemediationOptions {
  readonly permission: Pick<PermissionCenter, 'getSnapshot' | 'subscribe'>
  restartHelpers(names: readonly VoiceInputHelperName[], options: { readonly keepListener: boolean }): void
  isListenerHealthyOrStarting(): boolean
}

/** Restarts the helpers that see a permission only in a new process, as soon as it is granted. */
export function watchPermissionGrants(options: PermissionRemediationOptions): Off {
  const { permission } = options
  const read = () => {
    const { entries } = permission.getSnapshot()
    return byPermissionKey((key) => entries[key].reading)
  }
  let readings = read()

  return permission.subscribe(() => {
    const before = readings
    readings = read()
    const granted = PERMISSION_KEYS.filter((key) => readings[key] === 'granted' && before[key] !== 'granted')
    const names = new Set(granted.flatMap((key) => PERMISSION_ADAPTERS[key].restartOnGrant(before[key])))
    if (names.size > 0) options.restartHelpers([...names], { keepListener: options.isListenerHealthyOrStarting() })
  })
}
