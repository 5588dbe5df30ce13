import type { CredentialField, McpApp } from '#shared/backend-api/connectors'

type CatalogueApp = Pick<McpApp, 'provider' | 'name' | 'summary' | 'description' | 'icon'> & {
  readonly tools: readonly { readonly code: string; readonly name: string; readonly description: string }[]
  /** Asked for instead of an authorisation at the provider. */
  readonly credentialFields?: readonly CredentialField[]
}

/** A letter on its colour, since the apps are invented. */
function letterIcon(letter: string, color: string): string {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 32 32"><rect width="32" height="32" fill="${color}"/><text x="16" y="21.5" text-anchor="middle" font-family="sans-serif" font-size="16" font-weight="600" fill="#fff">${letter}</text></svg>`
  return `data:image/svg+xml,${encodeURIComponent(svg)}`
}

/** The outside services that are played. */
export const APP_CATALOGUE: readonly CatalogueApp[] = [
  {
    provider: 'northpost',
    name: 'Northpost',
    summary: 'Search your mail and prepare drafts for you to send.',
    description:
      'Finds messages by sender, subject or what they say, and writes answers as drafts. Nothing is sent before you have read it.',
    icon: letterIcon('N', '#1679b8'),
    tools: [
      { code: 'search_mail', name: 'Search mail', description: 'Finds messages by sender, date or words.' },
      { code: 'read_thread', name: 'Read a conversation', description: 'Opens a message with all its answers.' },
      { code: 'create_draft', name: 'Write a draft', description: 'Puts an answer into your drafts.' },
      { code: 'archive_mail', name: 'Archive messages', description: 'Moves messages out of the inbox.' },
    ],
  },
  {
    provider: 'shelfmark',
    name: 'Shelfmark',
    summary: 'Find and read documents in your shared folders.',
    description: 'Looks through the folders you share with others and quotes from the documents in them.',
    icon: letterIcon('S', '#12805a'),
    tools: [
      { code: 'find_document', name: 'Find documents', description: 'Searches names and contents.' },
      { code: 'read_document', name: 'Read a document', description: 'Returns the text of one document.' },
    ],
  },
  {
    provider: 'tallyboard',
    name: 'Tallyboard',
    summary: 'Read the team’s cards and add new ones from your notes.',
    description: 'Reads boards and cards, and adds a card for each task that a note mentions.',
    icon: letterIcon('T', '#c2561a'),
    tools: [
      { code: 'list_cards', name: 'List cards', description: 'Shows the cards of a board.' },
      { code: 'add_card', name: 'Add a card', description: 'Creates a card on a board.' },
      { code: 'move_card', name: 'Move a card', description: 'Puts a card into another column.' },
    ],
    credentialFields: [
      { key: 'workspace', label: 'Workspace', secret: false },
      { key: 'apiKey', label: 'API key', secret: true },
    ],
  },
  {
    provider: 'quayside',
    name: 'Quayside',
    summary: 'Catch up on group conversations and post a summary.',
    description: 'Reads the channels you choose and posts short summaries under your name.',
    icon: letterIcon('Q', '#7a54c7'),
    tools: [
      { code: 'read_channel', name: 'Read a channel', description: 'Returns what was written since you last looked.' },
      { code: 'post_message', name: 'Post a message', description: 'Writes to a channel under your name.' },
    ],
  },
]
