export interface RimFrame {
  readonly angle: number
  readonly spinFilter: string
  readonly haloOpacity: string
}

/** The next frame of the ring's rim. It turns counter-clockwise, and faster and brighter the louder one speaks. */
export function nextRimFrame(angle: number, energy: number, elapsedSeconds: number): RimFrame {
  const share = Number.isFinite(energy) ? Math.min(1, Math.max(0, energy)) : 0
  const degreesPerSecond = -(175 + 165 * share)
  return {
    angle: (angle + degreesPerSecond * elapsedSeconds) % 360,
    spinFilter: `brightness(${(1 + 0.18 * share).toFixed(3)}) saturate(${(1.02 + 0.2 * share).toFixed(3)})`,
    haloOpacity: (0.14 + 0.28 * share).toFixed(3),
  }
}
