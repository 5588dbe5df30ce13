import { createContext, useContext } from 'react'
import { copyWithToast } from '#renderer/foundation/browser/clipboard'
import type { RingCommandResult } from '#shared/ring-domain/ring-command'
import type { RingErrorCode } from '#shared/ring-domain/ring-errors'
import type { RingFleetSnapshot, RingView } from '#shared/ring-domain/ring-snapshot'
import type { RingBluetoothAccess } from '../bluetooth-access'
import type { RingActions } from '../device-controller'
import type { RingDialogState } from '../dialog-state'
import type { RingActionScope, RingSectionCommands } from '../section-commands'

interface RingDetailsOptions {
  readonly disabled: boolean
  readonly current: RingView
  readonly snapshot: RingFleetSnapshot
  readonly access: RingBluetoothAccess
  /** The code of the shown ring's last failed action. */
  readonly actionErrorCode: RingErrorCode | null
  readonly dialogs: RingDialogState
  readonly dictationBusy: boolean
  readonly actions: RingActions
  readonly commands: RingSectionCommands
  readonly setViewRingId: (ringId: string) => void
}

/** What the rows of one ring show and do. */
export function createRingDetailsModel(options: RingDetailsOptions) {
  const { disabled, current, snapshot, access, dialogs, actions, commands } = options
  const ringId = current.id
  const whileEnabled = (act: () => void) => () => {
    if (!disabled) act()
  }
  function track(run: () => Promise<RingCommandResult>, scope: Partial<RingActionScope> = {}): void {
    // Another ring may become the one in use meanwhile; this one stays in view.
    options.setViewRingId(ringId)
    void commands.runTrackedCommand({ ringId, connectionScoped: false, ...scope }, run)
  }
  const disconnect = whileEnabled(() => track(() => actions.disconnect(ringId)))

  return {
    state: {
      entry: current,
      rings: snapshot.rings,
      primaryRingId: snapshot.primaryRingId,
      radioCode: access.radioCode,
      granting: access.granting,
      actionErrorCode: options.actionErrorCode,
      menuOpen: dialogs.menuOpen,
      moreOpen: dialogs.moreOpen,
      dictationBusy: options.dictationBusy,
    },
    actions: {
      setMenuOpen: dialogs.setMenuOpen,
      pickRing: (ring: RingView) => void commands.pickRing(ring),
      addRing: () => void commands.startAdd(),
      connect: whileEnabled(() => track(() => actions.reconnect(ringId), { connectionScoped: true })),
      disconnect,
      cancelConnect: disconnect,
      openBluetooth: access.openBluetooth,
      grantBluetooth: access.grantBluetooth,
      rename: (name: string) =>
        whileEnabled(() => track(() => actions.rename(ringId, name), { expectedName: name.trim() }))(),
      checkFirmware: whileEnabled(() => track(() => actions.checkFirmware(ringId))),
      installFirmware: whileEnabled(() => track(() => actions.startCloudFirmwareUpgrade(ringId))),
      openLocalFirmware: whileEnabled(() => dialogs.setLocalFirmwareTarget(current)),
      openHowto: whileEnabled(() => dialogs.setHowtoOpen(true)),
      toggleMore: whileEnabled(() => dialogs.setMoreOpen(!dialogs.moreOpen)),
      copyMac: (macAddress: string) => void copyWithToast(macAddress),
      promptUnbind: whileEnabled(() => dialogs.promptUnbind(current)),
    },
  }
}

export type RingDetailsModel = ReturnType<typeof createRingDetailsModel>

export const RingDetailsContext = createContext<RingDetailsModel | null>(null)

export function useRingDetails(): RingDetailsModel {
  const model = useContext(RingDetailsContext)
  if (model === null) throw new Error('There is no ring to show')
  return model
}
