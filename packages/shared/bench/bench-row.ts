/**
 * One line of `npm run bench`. A benchmark is a file `<name>.bench.ts` that exports
 * `measure(): BenchRow[] | Promise<BenchRow[]>`; it runs in Node, from the project's root, after a build.
 */
export interface BenchRow {
  readonly what: string
  readonly value: string
  readonly aim: string
}
