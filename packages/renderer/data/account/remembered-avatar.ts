import { readLocalPreference, writeLocalPreference } from '#renderer/foundation/browser/local-preference'
import { currentAccessToken, subscribeAuthChange } from '#renderer/foundation/session/session'
import { accessTokenDigest } from '#shared/account/access-token-digest'

/** "<token digest> <picture's path> <small copy as a data URL>". The picture's signed address must not be stored. */
const STORAGE_KEY = 'tessaloom.avatar'
/** Twice the largest size at which headers and menus show it. */
const SIZE_PX = 112

const read = () => readLocalPreference(STORAGE_KEY)?.split(' ') ?? []

subscribeAuthChange(({ isAuthenticated }) => {
  if (!isAuthenticated) writeLocalPreference(STORAGE_KEY, null)
})

/** The signed-in user's picture as a start without a connection can show it. */
export function readRememberedAvatar(token: string): string | undefined {
  const [digest, , picture] = read()
  return digest === accessTokenDigest(token) ? picture : undefined
}

/** Keeps a small copy of the picture at this address, or none when the user has no picture. */
export async function rememberAccountAvatar(token: string, address: string | undefined): Promise<void> {
  const digest = accessTokenDigest(token)
  if (!address) {
    if (read()[0] === digest) writeLocalPreference(STORAGE_KEY, null)
    return
  }
  const path = encodeURI(new URL(address, location.href).pathname)
  const [storedDigest, storedPath] = read()
  if (storedDigest === digest && storedPath === path) return
  try {
    const copy = await drawSmallCopy(await (await fetch(address)).blob())
    if (token === currentAccessToken()) writeLocalPreference(STORAGE_KEY, [digest, path, copy].join(' '))
  } catch {
    // The next start without a connection shows the initial.
  }
}

async function drawSmallCopy(image: Blob): Promise<string> {
  const bitmap = await createImageBitmap(image)
  const side = Math.min(bitmap.width, bitmap.height)
  const canvas = document.createElement('canvas')
  canvas.width = canvas.height = SIZE_PX
  const [left, top] = [(bitmap.width - side) / 2, (bitmap.height - side) / 2]
  canvas.getContext('2d')?.drawImage(bitmap, left, top, side, side, 0, 0, SIZE_PX, SIZE_PX)
  bitmap.close()
  return canvas.toDataURL('image/webp', 0.8)
}
