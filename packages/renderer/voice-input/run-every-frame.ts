const MAX_STEP_SECONDS = 0.05

/** Calls `draw` before each frame with the time since the last one, cut short so that a stalled page does not jump. */
export function runEveryFrame(draw: (elapsedSeconds: number) => void): () => void {
  let lastMs = performance.now()
  let handle = requestAnimationFrame(function drawFrame(nowMs) {
    handle = requestAnimationFrame(drawFrame)
    draw(Math.min(MAX_STEP_SECONDS, Math.max(0, nowMs - lastMs) / 1000))
    lastMs = nowMs
  })
  return () => cancelAnimationFrame(handle)
}

/** One step of a value that follows another: after `settleSeconds` about two thirds of the way are done. */
export function approach(value: number, target: number, elapsedSeconds: number, settleSeconds: number): number {
  return value + (target - value) * (1 - Math.exp(-elapsedSeconds / settleSeconds))
}
