import { useAccessToken } from '#renderer/foundation/session/session'
import { useLocale } from '#renderer/messages/locale'
import { FavoritesSection } from './favorites/favorites-section'
import { TopicSections } from './folders/topic-sections'
import { LibraryActionsProvider } from './library-actions'
import { TagsSection } from './tags-section'

/** The user's collections, below the fixed rows of the library. */
export function LibrarySections({ onItemClick }: { onItemClick(): void }) {
  const token = useAccessToken()
  const { locale } = useLocale()
  if (token === '') return null
  return (
    // The rows are memoised, so a new language has to replace them.
    <LibraryActionsProvider key={`${locale} ${token}`} token={token} onItemClick={onItemClick}>
      <div className="pb-3">
        <FavoritesSection token={token} />
        <TopicSections token={token} />
        <TagsSection token={token} />
      </div>
    </LibraryActionsProvider>
  )
}
