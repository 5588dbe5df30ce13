let ready = false

export function markReady(): void {
  ready = true
}

export function isReady(): boolean {
  return ready
}

/** Most of Electron's modules throw until the application is ready. */
export function assertReady(name: string): void {
  if (!ready) throw new Error(`${name} can't be used before the app 'ready' event`)
}
