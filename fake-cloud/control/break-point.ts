import { Transform } from 'node:stream'

interface BreakPoint {
  /** Calls `cut` after this many bytes. */
  readonly cutAt?: number | undefined
  /** Stalls after this many bytes. */
  readonly stallAt?: number | undefined
  readonly cut: () => void
}

/** Passes bytes through up to the point where the connection should fail. */
export function createBreakPoint({ cutAt, stallAt, cut }: BreakPoint): Transform {
  let left = cutAt ?? stallAt ?? Number.POSITIVE_INFINITY
  return new Transform({
    transform(chunk: Buffer, _encoding, done) {
      const passing = chunk.subarray(0, left)
      left -= passing.length
      this.push(passing)
      if (left > 0) done()
      // The bytes that passed go out before the connection ends.
      else if (cutAt !== undefined) setImmediate(cut)
    },
  })
}
