import { abortable } from '#shared/async/abortable'
import { createDisposables } from '#shared/state/disposables'
import type { CapturedDevice } from '../microphone-status'
import { createNamedError, errorConstraintOf, errorNameOf } from '../recording-failure'
import { isAliasDeviceId } from './devices'

export interface MicrophoneRequest {
  readonly constraints: MediaTrackConstraints
  /** An id from this page's device list. */
  readonly device: { readonly id: string; readonly match: 'exact' | 'ideal' } | null
}

export interface FrameMicrophone {
  readonly stream: MediaStream
  readonly device: Omit<CapturedDevice, 'label'>
  /** Stops the tracks and removes the frame. */
  release(): void
}

type DeviceList = readonly MediaDeviceInfo[]

/** Device ids may differ between the page and the frame; the label then tells the same device. */
function findSameDevice(list: DeviceList, deviceId: string | undefined, label: string | undefined) {
  const namesakes = list.filter((device) => label && device.label === label)
  return list.find((device) => device.deviceId === deviceId) ?? (namesakes.length === 1 ? namesakes[0] : undefined)
}

function listBoth(frameMedia: MediaDevices): Promise<[DeviceList, DeviceList]> {
  const list = async (media: MediaDevices) =>
    (await media.enumerateDevices()).filter(({ kind }) => kind === 'audioinput')
  return Promise.all([list(navigator.mediaDevices), list(frameMedia)])
}

function toFrameConstraints({ constraints, device }: MicrophoneRequest, inPage: DeviceList, inFrame: DeviceList) {
  if (device === null) return constraints
  const label = inPage.find(({ deviceId }) => deviceId === device.id)?.label
  const frameId = isAliasDeviceId(device.id) ? device.id : findSameDevice(inFrame, device.id, label)?.deviceId
  if (frameId === undefined && device.match === 'exact') {
    const error = createNamedError('OverconstrainedError', 'Microphone identity unavailable in capture context')
    throw Object.assign(error, { constraint: 'deviceId' })
  }
  return { ...constraints, deviceId: { [device.match]: frameId ?? device.id } }
}

function createHiddenFrame(): HTMLIFrameElement {
  const frame = document.createElement('iframe')
  // Firefox refuses the microphone to a frame that has a "src", even an empty page.
  Object.assign(frame, { hidden: true, tabIndex: -1, allow: 'microphone' })
  frame.setAttribute('aria-hidden', 'true')
  return frame
}

function stopTracks(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop()
}

/** A request cannot be withdrawn, but it ends with its frame. That is why each request gets a frame of its own. */
export async function requestMicrophoneInHiddenFrame(
  request: MicrophoneRequest,
  signal: AbortSignal,
): Promise<FrameMicrophone> {
  const frame = createHiddenFrame()
  const owned = createDisposables(() => frame.remove())
  try {
    const loaded = new Promise((resolve) => frame.addEventListener('load', resolve, { once: true }))
    document.body.append(frame)
    await abortable(loaded, signal)
    const media = frame.contentWindow?.navigator.mediaDevices
    if (!media) throw createNamedError('NotSupportedError', 'Microphone capture context unavailable')

    const before = await abortable(listBoth(media), signal)
    const audio = toFrameConstraints(request, ...before)
    const stream = await abortable(media.getUserMedia({ audio }), signal, stopTracks)
    owned.add(() => stopTracks(stream))

    // Labels appear only once access is granted.
    const hadLabels = before.every((list) => list.some(({ label }) => label !== ''))
    const [inPage] = hadLabels ? before : await abortable(listBoth(media), signal)
    const [track] = stream.getAudioTracks()
    const device = findSameDevice(inPage, track?.getSettings().deviceId, track?.label)
    return { stream, device: { deviceId: device?.deviceId ?? null, groupId: device?.groupId }, release: owned.dispose }
  } catch (error) {
    owned.dispose()
    signal.throwIfAborted()
    const constraint = errorConstraintOf(error)
    const message = `Microphone device request failed${constraint ? ` (${constraint})` : ''}`
    throw Object.assign(createNamedError(errorNameOf(error, 'NotReadableError'), message), { constraint, cause: error })
  }
}
