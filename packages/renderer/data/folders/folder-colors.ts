import { z } from 'zod'
import { createStoredSetting } from '#renderer/foundation/stored-setting'
import type { Topic } from '#shared/backend-api/topics'

export const FOLDER_COLORS = [
  'text-memo-woad',
  'text-memo-moss',
  'text-memo-heather',
  'text-memo-walnut',
  'text-memo-verdigris',
  'text-memo-madder',
  'text-memo-weld',
  'text-memo-cochineal',
]

/** The index in `FOLDER_COLORS` by folder id. */
type FolderColors = Readonly<Record<string, number>>

const colorsSchema = z.record(z.string(), z.literal(FOLDER_COLORS.map((_, color) => color)))

/** A folder keeps its colour wherever it is moved and whatever it is called. */
export const folderColors = createStoredSetting<FolderColors>({
  key: 'tessaloom.folder-colors',
  parse: (stored) => colorsSchema.safeParse(stored).data,
  fallback: {},
})

/** Called with each list that the backend gives. */
export function colorFolders(topics: readonly Topic[]): void {
  const ids = topics.filter(({ type }) => type === 'normal').map(({ id }) => id)
  const colors = folderColors.get()
  if (ids.some((id) => colors[id] === undefined)) folderColors.set(assignFolderColors(colors, ids))
}

/** Gives each new folder a colour that the fewest others have. Devices that see the same folders agree on most. */
export function assignFolderColors(known: FolderColors, ids: readonly string[]): FolderColors {
  const colors = { ...known }
  const uses = FOLDER_COLORS.map((_, color) => ids.filter((id) => known[id] === color).length)
  for (const id of ids.filter((each) => known[each] === undefined).sort()) {
    const first = hashOf(id)
    const order = uses.map((_, step) => (first + step) % uses.length)
    const color = order.reduce((best, next) => ((uses[next] ?? 0) < (uses[best] ?? 0) ? next : best))
    uses[color] = (uses[color] ?? 0) + 1
    colors[id] = color
  }
  return colors
}

function hashOf(id: string): number {
  return [...id].reduce((total, character) => (total * 31 + character.charCodeAt(0)) % 9973, 0)
}
