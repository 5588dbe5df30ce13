/** The part of the package that is used here; it has no types of its own. */
declare module 'fourier-transform' {
  /** One more than half as many frequencies as there are samples. */
  export type Spectrum = [real: Float64Array, imaginary: Float64Array]

  /** Takes a power of two of samples. */
  export function fft(samples: Float64Array, output: Spectrum): Spectrum
  export function ifft(real: Float64Array, imaginary: Float64Array, output: Float64Array): Float64Array
}
