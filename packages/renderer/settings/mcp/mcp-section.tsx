import * as m from '#renderer/messages/mcp-access'
import { settingsMcp } from '#renderer/messages/settings'
import { SettingsSectionBlock, SettingsSectionBody } from '#renderer/shell/settings-parts/section-block'
import { McpAccessKeyPanel } from './access-key-panel'
import { MCP_CAPABILITIES } from './client-catalogue'
import { McpClientGroups } from './client-groups'

/** Explains the protocol that the server speaks. */
const ABOUT_URL = 'https://modelcontextprotocol.io/'

function McpHeaderLink() {
  return (
    <a
      href={ABOUT_URL}
      target="_blank"
      rel="noreferrer"
      className="rounded-sm text-xs text-muted-foreground outline-ring hover:text-foreground focus-visible:outline-2"
    >
      {m.mcpAboutLink()} <span aria-hidden="true">↗</span>
    </a>
  )
}

function McpIntro() {
  return (
    <div>
      <h2 className="font-serif text-lg font-semibold text-balance">{m.mcpIntroTitle()}</h2>
      <p className="mt-1 text-row text-pretty text-muted-foreground">{m.mcpIntro()}</p>
      <ul className="mt-3 grid gap-2 @md:grid-cols-2">
        {MCP_CAPABILITIES.map(({ id, title, desc }) => (
          <li key={id} className="min-w-0 rounded-md bg-foreground/4 px-3 py-2">
            <p className="text-row font-medium">{title()}</p>
            <p className="truncate text-xs text-muted-foreground" title={desc()}>
              {desc()}
            </p>
          </li>
        ))}
      </ul>
    </div>
  )
}

/** How other AI programs get at the user's notes. */
export function McpSection() {
  return (
    <SettingsSectionBody loading={false}>
      <SettingsSectionBlock title={settingsMcp()} action={<McpHeaderLink />}>
        <div className="@container flex flex-col gap-6 py-4">
          <McpIntro />
          <McpClientGroups />
        </div>
      </SettingsSectionBlock>
      <SettingsSectionBlock title={m.mcpAccessKey()} preserveCase>
        <McpAccessKeyPanel />
      </SettingsSectionBlock>
    </SettingsSectionBody>
  )
}
