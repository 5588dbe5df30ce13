import { useState } from 'react'
import { lazyPiece } from '#renderer/foundation/errors/lazy-piece'
import * as m from '#renderer/messages/mcp-access'
import { SETTINGS_ROW_BUTTON, SettingsChevron } from '#renderer/shell/settings-parts/rows'
import { MCP_CLIENT_GROUPS, type McpClient, type McpClientGroup } from './client-catalogue'

const TutorialDialog = lazyPiece(async () => (await import('./tutorials/tutorial-dialog')).TutorialDialog)

function McpClientLogo({ client: { logo } }: { client: McpClient }) {
  return (
    <span
      aria-hidden="true"
      className="grid size-7 shrink-0 place-items-center rounded-md text-row font-bold"
      style={{ background: logo.background, color: logo.foreground }}
    >
      {logo.char}
    </span>
  )
}

function McpClientGroupCard({
  title,
  description,
  badge,
  clients,
  onTutorial,
}: Omit<McpClientGroup, 'id'> & { onTutorial: (client: McpClient) => void }) {
  return (
    <section aria-label={title()}>
      <div className="flex items-center gap-2">
        <h3 className="text-row font-semibold">{title()}</h3>
        {badge && <span className="rounded-full bg-foreground/6 px-1.5 text-2xs text-muted-foreground">{badge()}</span>}
      </div>
      <p className="text-xs/4.25 text-pretty text-muted-foreground">{description()}</p>
      <ul className="mt-2 divide-y divide-border rounded-lg border border-border">
        {clients.map((client) => (
          <li key={client.id}>
            <button
              type="button"
              aria-haspopup="dialog"
              className={`${SETTINGS_ROW_BUTTON} min-h-11 gap-3 px-3 -outline-offset-2`}
              onClick={() => onTutorial(client)}
            >
              <McpClientLogo client={client} />
              <span className="min-w-0 flex-1 truncate text-row font-medium">{client.name}</span>
              <span className="text-xs text-muted-foreground">{m.mcpShowTutorial()}</span>
              <SettingsChevron />
            </button>
          </li>
        ))}
      </ul>
    </section>
  )
}

/** The programs that can be connected, each with its instructions. */
export function McpClientGroups() {
  const [client, setClient] = useState<McpClient | null>(null)
  const [isOpen, setIsOpen] = useState(false)

  function showTutorial(chosen: McpClient): void {
    setClient(chosen)
    setIsOpen(true)
  }

  return (
    <>
      {MCP_CLIENT_GROUPS.map(({ id, ...group }) => (
        <McpClientGroupCard key={id} {...group} onTutorial={showTutorial} />
      ))}
      {client && <TutorialDialog open={isOpen} onOpenChange={setIsOpen} client={client} />}
    </>
  )
}
