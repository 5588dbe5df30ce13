import { useStore } from '#renderer/foundation/browser/use-store'
import { FolderGlyph } from '#renderer/shell/sidebar/sidebar-rows'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { FOLDER_COLORS, folderColors } from './folder-colors'

/** The folder in its own colour, by which it is found again wherever it is shown. */
export function FolderIcon({ id, className }: { id: string; className?: string }) {
  const color = useStore(folderColors)[id]
  return <FolderGlyph className={joinClassNames(color !== undefined && FOLDER_COLORS[color], className)} />
}
