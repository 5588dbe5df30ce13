import { Transform } from 'node:stream'

interface BreakPoint {
  /** So many bytes pass, then `cut` is called. */
  readonly cutAt?: number | undefined
  /** So many bytes pass, then none. */
  readonly stallAt?: number | undefined
  readonly cut: () => void
}

/** Passes bytes on until the connection is to fail there. */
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
