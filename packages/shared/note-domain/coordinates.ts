/**
 * Narrows unknown values to a position or to the name of a coordinate system, with null for
 * whatever does not fit.
 */
export type CoordinateSystem = 'wgs84' | 'gcj02'

export interface Coordinates {
  readonly latitude: number
  readonly longitude: number
}

/** Null unless both are numbers within their ranges. */
export function readCoordinates(latitude: unknown, longitude: unknown): Coordinates | null {
  if (typeof latitude !== 'number' || typeof longitude !== 'number') return null
  // The limits themselves pass, while NaN fails the comparison and gives null.
  return Math.abs(latitude) <= 90 && Math.abs(longitude) <= 180 ? { latitude, longitude } : null
}

export function readCoordinateSystem(value: unknown): CoordinateSystem | null {
  return value === 'wgs84' || value === 'gcj02' ? value : null
}
