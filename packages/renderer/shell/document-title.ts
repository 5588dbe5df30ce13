import { settingsTitle } from '#renderer/messages/settings'
import * as sidebar from '#renderer/messages/sidebar'
import { aiChatSection, recordingSection, untitledNote } from '#renderer/messages/workspace'
import { isFlagSet, noteIdFromRoute, type RouteSearch, sessionIdFromRoute, trimmedText } from './route-targets'

export { noteIdFromRoute, sessionIdFromRoute }

export interface DocumentTitleInput {
  readonly pathname: string
  readonly search: RouteSearch
  /** The application's name in the user's language. */
  readonly appName?: string
  readonly noteTitle?: string | null
  readonly topicName?: string | null
  readonly sessionTitle?: string | null
}

const PAGE_LABELS: readonly (readonly [RegExp, () => string])[] = [
  [/^\/ai\/?$/, aiChatSection],
  [/^\/ai\/scheduled$/, sidebar.sidebarScheduled],
  [/^\/ai\/skills$/, sidebar.sidebarSkills],
  [/^\/ai\/connectors$/, sidebar.sidebarConnectors],
  [/^\/calendar/, sidebar.sidebarCalendar],
  [/^\/published\/?$/, sidebar.sidebarPublished],
  [/^\/recording$/, recordingSection],
  [/^\/voice-keyboard\/?$/, sidebar.sidebarVoiceKeyboard],
  [/^\/settings$/, settingsTitle],
]

/** The name of the filter that the notes list is shown with. */
export function notesListTitle(search: RouteSearch, topicName?: string | null): string {
  if (isFlagSet(search.deleted)) return sidebar.sidebarTrash()
  if (isFlagSet(search.unfiled)) return sidebar.sidebarUnfiled()
  if (isFlagSet(search.archived)) return sidebar.sidebarArchived()
  const tag = trimmedText(search.tag)
  return tag === undefined ? (trimmedText(topicName) ?? sidebar.sidebarNotes()) : `#${tag}`
}

/** The title of a browser tab or of a detached window. */
export function resolveDocumentTitle(input: DocumentTitleInput): string {
  if (noteIdFromRoute(input.pathname, input.search) !== undefined) return trimmedText(input.noteTitle) ?? untitledNote()
  const appName = input.appName || 'tessaLoom'
  const label = pageLabel(input)
  return label === undefined ? appName : `${label} - ${appName}`
}

function pageLabel({ pathname, search, topicName, sessionTitle }: DocumentTitleInput): string | undefined {
  if (pathname === '/boards' || pathname === '/boards/') return notesListTitle(search, topicName)
  if (sessionIdFromRoute(pathname) !== undefined) return trimmedText(sessionTitle) ?? sidebar.sidebarNewChat()
  return PAGE_LABELS.find(([pattern]) => pattern.test(pathname))?.[1]()
}
