import { useStore } from '#renderer/foundation/browser/use-store'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { FOLDER_COLORS, folderColors } from './folder-colors'

/** The folder in its own colour, by which it is found again wherever it is shown. */
export function FolderIcon({ id, className }: { id: string; className?: string }) {
  const color = useStore(folderColors)[id]
  return <FolderGlyph className={joinClassNames(color !== undefined && FOLDER_COLORS[color], className)} />
}

function FolderGlyph({ className }: { className?: string }) {
  return (
    <svg aria-hidden="true" width="15" height="12" viewBox="0 0 15 12" fill="currentColor" className={className}>
      <path d="M0 2a2 2 0 0 1 2-2h3.2a2 2 0 0 1 1.5.7L7.8 2H13a2 2 0 0 1 2 2v6a2 2 0 0 1-2 2H2a2 2 0 0 1-2-2Z" />
    </svg>
  )
}
