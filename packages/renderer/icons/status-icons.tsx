/*
 * Draws four icons from strokes 1.4 wide, three of them around the same ring.
 */
import { interfaceIcon } from './interface-icon'
import { circle, stroke } from './pen'

const ring = () => stroke(circle(9, 9, 6.5), 1.4)

/** The status icons of toasts, notices and banners. */
export const StatusIconSuccess = interfaceIcon(() => [...ring(), ...stroke('M6.2 9.2l2 2 3.7-4.2', 1.4)])
export const StatusIconInfo = interfaceIcon(() => [...ring(), ...stroke('M9 8.5v3.7M9 5.9v.1', 1.4)])
export const StatusIconError = interfaceIcon(() => [...ring(), ...stroke('M9 5.8v3.7M9 12v.1', 1.4)])
export const StatusIconWarning = interfaceIcon(() =>
  stroke(
    'M7.7 3.4L2.4 12.7a1.5 1.5 0 0 0 1.3 2.25h10.6a1.5 1.5 0 0 0 1.3-2.25L10.3 3.4a1.5 1.5 0 0 0-2.6 0ZM9 7v3M9 12.4v.1',
    1.4,
  ),
)
