export type Report = ReturnType<typeof createReport>

/** Collects failures by kind. */
export function createReport() {
  const failures = new Map<string, string[]>()

  return {
    fail(kind: string, detail: string): void {
      failures.set(kind, [...(failures.get(kind) ?? []), detail])
      console.log(`   FAILED: ${kind}: ${detail}`)
    },
    /** Prints a line for each kind of failure. Returns whether there was none. */
    print(): boolean {
      for (const [kind, details] of failures) console.log(`${String(details.length).padStart(4)} x ${kind}`)
      if (failures.size === 0) console.log('Nothing was lost, doubled or revealed.')
      return failures.size === 0
    },
  }
}
