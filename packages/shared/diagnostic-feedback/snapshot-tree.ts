import { describeUnserializable, isPlainRecord } from './plain-record'
import { createRepeatGuard, type RepeatGuard } from './repeat-guard'
import { MAX_DEPTH_MARKER } from './scrub-deep'

/** How deep the values of a diagnostic probe may be nested. */
export const PROBE_SCRUB_MAX_DEPTH = 12

export type JsonTree = null | string | number | boolean | JsonTree[] | { [key: string]: JsonTree }

interface TreeWalk {
  /** The lists and records between the root and the value that is being copied. */
  readonly path: Set<object>
  readonly mayCopy: RepeatGuard
}

const isAbsent = (value: unknown) => value === undefined || typeof value === 'symbol' || typeof value === 'function'

function cloneObject(value: object, depth: number, walk: TreeWalk): JsonTree {
  const isList = Array.isArray(value)
  if (!isList && !isPlainRecord(value)) return describeUnserializable(value)
  if (walk.path.has(value)) return '[Circular]'
  const keys = isList ? [] : Object.keys(value)
  if (!walk.mayCopy(value, isList ? value.length : keys.length)) return MAX_DEPTH_MARKER

  walk.path.add(value)
  const copy = isList
    ? Array.from(value, (member) => cloneValue(member, depth - 1, walk))
    : Object.fromEntries(
        keys
          .map((key): [string, unknown] => [key, value[key]])
          .filter(([, member]) => !isAbsent(member))
          .map(([key, member]) => [key, cloneValue(member, depth - 1, walk)]),
      )
  walk.path.delete(value)
  return copy
}

function cloneValue(value: unknown, depth: number, walk: TreeWalk): JsonTree {
  if (depth <= 0) return MAX_DEPTH_MARKER
  if (value === null || isAbsent(value)) return null
  if (typeof value === 'string' || typeof value === 'boolean') return value
  if (typeof value === 'number') return Number.isFinite(value) ? value : null
  if (typeof value === 'bigint') return value.toString()
  return cloneObject(value as object, depth, walk)
}

/** Copies any value into bounded, plain JSON data. It does not scrub. */
export function cloneDiagnosticSnapshotTree(value: unknown, maxDepth = PROBE_SCRUB_MAX_DEPTH): JsonTree {
  return cloneValue(value, maxDepth + 1, { path: new Set(), mayCopy: createRepeatGuard() })
}

/** For parts of a report that may be missing: they stay absent, where the other one writes null. */
export function cloneOptionalDiagnosticSnapshotTree(value: unknown, maxDepth?: number): JsonTree | undefined {
  return value === undefined ? undefined : cloneDiagnosticSnapshotTree(value, maxDepth)
}
