export type Report = ReturnType<typeof createReport>

/** Prints each failure once, when it is found. */
export function createReport() {
  const failures = new Set<string>()

  return {
    has: (failure: string) => failures.has(failure),
    fail(failure: string): void {
      if (!failures.has(failure)) console.log(`      FAILED: ${failure}`)
      failures.add(failure)
    },
    count: () => failures.size,
  }
}
