/** Chromium's code for a load that was given up for another one. */
const LOAD_ABORTED = -3

/** Whether a "did-fail-load" event means that the window has no document. */
export function isLoadFailure(errorCode: number, isMainFrame: boolean): boolean {
  return isMainFrame && errorCode !== LOAD_ABORTED
}

/** Whether `loadURL` rejected only because another load, such as a reload, took the place of this one. */
export function isReplacedLoad(error: unknown): boolean {
  return error instanceof Error && 'code' in error && error.code === 'ERR_ABORTED'
}
