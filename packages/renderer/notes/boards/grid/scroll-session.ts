import { createLaneLayout, type LaneLayout } from './lane-layout'

const MAX_LISTS = 12

/** In memory only, least recently opened first. */
const layouts = new Map<string, LaneLayout>()

/**
 * The layout in which a list was last shown, with its measured sizes and its scroll offset, so that it opens where the
 * user left it. The key names the view, the list and the account's digest.
 */
export function openScrollSession(key: string): LaneLayout {
  const layout = layouts.get(key) ?? createLaneLayout()
  layouts.delete(key)
  layouts.set(key, layout)
  for (const oldest of [...layouts.keys()].slice(0, -MAX_LISTS)) layouts.delete(oldest)
  return layout
}
