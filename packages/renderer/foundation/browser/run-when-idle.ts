export function runWhenIdle(callback: () => void, fallbackDelayMs = 100): void {
  if (typeof window.requestIdleCallback === 'function') window.requestIdleCallback(() => callback())
  else setTimeout(callback, fallbackDelayMs)
}
