/** Whether the runtime has the members that Electron has on a Mac only. */
export const isMac = process.env.HOST_MAC === '1'

/** Takes such methods away where Electron lacks them, so that a call fails here, too. */
export function keepOnMac(type: { prototype: object }, names: readonly string[]): void {
  if (!isMac) for (const name of names) Object.defineProperty(type.prototype, name, { value: undefined })
}
