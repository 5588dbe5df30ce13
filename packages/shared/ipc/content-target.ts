import type { ContentWindowTarget } from './content-windows'

/** Two targets are the same content when their keys are equal. */
export function targetKey({ kind, id }: ContentWindowTarget): string {
  return JSON.stringify([kind, id])
}

export function isSameTarget(a: ContentWindowTarget | null | undefined, b: ContentWindowTarget): boolean {
  return a?.kind === b.kind && a.id === b.id
}
