// Each of them would run or show what the outside program chose, as a page of ours or from this machine.
const UNSAFE_SCHEMES = ['javascript:', 'data:', 'vbscript:', 'blob:', 'file:']

/** Whether the browser may go to the address of an outside program. Many programs have schemes of their own. */
export function isSafeClientRedirect(address: string): boolean {
  return URL.canParse(address) && !UNSAFE_SCHEMES.includes(new URL(address).protocol)
}
