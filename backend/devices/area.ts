import { createHash } from 'node:crypto'
import { bindDevice, checkDeviceFirmware, getDeviceStatus, unbindDevice } from '#shared/backend-api/devices'
import type { BackendArea } from '../area'
import { ApiRefusal } from '../http/refusals'
import { buildFirmwarePackage, createFirmwareServer } from './firmware-server'

const FORBIDDEN = 403

declare module '../account/account-data' {
  interface AccountData {
    /** The serial numbers of the account's rings. A ring is bound to one account at most. */
    boundRings: string[]
    /** What the account's rings are offered when theirs is older. */
    latestRingFirmware: string
  }
}

export const devicesArea: BackendArea = {
  emptyData: () => ({ boundRings: [], latestRingFirmware: '1.2.0' }),
  start(services) {
    const { routes, store } = services
    const firmwareServer = createFirmwareServer(services)
    const findOwner = (sn: string) => [...store.all()].find(({ data }) => data.boundRings.includes(sn))

    function release(sn: string): void {
      const data = findOwner(sn)?.data
      if (data !== undefined) data.boundRings = data.boundRings.filter((bound) => bound !== sn)
    }

    routes.read(getDeviceStatus, ({ query: { sn } }) => {
      const user = findOwner(sn)?.data.user
      if (user === undefined) return { bound: false, sn, owner: null }
      return {
        bound: true,
        sn,
        owner: { uid: user.uid.slice(-12).toUpperCase(), loginType: 'email', displayName: user.name },
      }
    })

    routes.answer(bindDevice, ({ account, body: { sn } }) => {
      release(sn)
      account.data.boundRings.push(sn)
    })

    routes.answer(unbindDevice, ({ account, body: { sn } }) => {
      const ownerName = findOwner(sn)?.name ?? account.name
      if (ownerName !== account.name) throw new ApiRefusal(FORBIDDEN, 'The ring is bound to another account')
      release(sn)
    })

    routes.answer(checkDeviceFirmware, async ({ account, body }) => {
      const versionName = account.data.latestRingFirmware
      const isNewer = versionName.localeCompare(body.currentVersionName, 'en', { numeric: true }) > 0
      if (!isNewer) return { updateAvailable: false, versionName }
      const firmware = buildFirmwarePackage(versionName)
      return {
        updateAvailable: true,
        versionName,
        otaScheme: 'NORDIC',
        downloadUrl: await firmwareServer.urlOf(account.name, versionName),
        sha256: createHash('sha256').update(firmware).digest('hex'),
        fileSize: firmware.length,
        releaseNotes: 'A steadier connection and a longer battery life.',
        direction: 'upgrade',
      }
    })

    return { close: firmwareServer.close }
  },
}
