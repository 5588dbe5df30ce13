import { useEffect, useMemo } from 'react'

/** Reports each change of a flag once, and resets it to false when `report` is replaced or on unmount. */
export function createFlagReport(report: (flag: boolean) => void) {
  let reported = false
  function set(flag: boolean): void {
    if (flag === reported) return
    reported = flag
    report(flag)
  }
  return { set, release: () => set(false) }
}

export function useFlagReport(report: (flag: boolean) => void): (flag: boolean) => void {
  const flagReport = useMemo(() => createFlagReport(report), [report])
  useEffect(() => flagReport.release, [flagReport])
  return flagReport.set
}
