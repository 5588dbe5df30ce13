export const APPLICATION_INSET = 12

const TRAFFIC_LIGHTS = { left: 8, top: 6, width: 52, gapAfter: 8 }
// macOS draws the window controls one pixel further in than it is told.
const HOST_OFFSET = 1

/** Where the core puts the macOS window controls, and how much room the page's header leaves for them. */
export function deriveGlassGeometry(inset: number) {
  const { left, top, width, gapAfter } = TRAFFIC_LIGHTS
  return {
    trafficLightPosition: { x: inset + left - HOST_OFFSET, y: inset + top - HOST_OFFSET },
    titlebarInsetLeft: inset + left + width + gapAfter,
  }
}
