import { useId } from 'react'
import { connectorTools } from '#renderer/messages/connectors'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { Switch } from '#renderer/ui/switch'
import type { McpTool } from '#shared/backend-api/connectors'
import { type ToolAccess, toolAccessOf } from './tool-access'
import { ToolAccessSelect } from './tool-access-select'

interface McpToolRowProps {
  readonly tool: McpTool
  readonly disabled: boolean
  readonly onChange: (code: string, enabled: boolean) => void
}

function McpToolRow({ tool, disabled, onChange }: McpToolRowProps) {
  const { code, name, description, enabled } = tool
  const id = useId()
  return (
    <li className="flex items-start justify-between gap-4 border-border not-first:border-t py-2.5">
      <div className="min-w-0">
        <label htmlFor={id} className="font-medium wrap-anywhere">
          {name}
        </label>
        <p id={`${id}-about`} className="text-xs/4.25 text-muted-foreground">
          {description}
        </p>
      </div>
      <Switch
        id={id}
        aria-label={name}
        aria-describedby={`${id}-about`}
        className="my-0.5"
        checked={enabled}
        disabled={disabled}
        onCheckedChange={(next) => onChange(code, next)}
      />
    </li>
  )
}

interface McpToolsSectionProps {
  readonly tools: readonly McpTool[]
  readonly disabled: boolean
  readonly onToolChange: (code: string, enabled: boolean) => void
  readonly onGroupChange: (access: ToolAccess) => void
}

/** The tools of an app, each of which the user can keep from the agent. */
export function McpToolsSection({ tools, disabled, onToolChange, onGroupChange }: McpToolsSectionProps) {
  const headingId = useId()
  return (
    <section aria-labelledby={headingId} className={joinClassNames('text-row', disabled && 'opacity-60')}>
      <div className="flex items-center justify-between gap-4 border-b border-border pb-1">
        <h3 id={headingId} className="font-semibold">
          {connectorTools()}
        </h3>
        <ToolAccessSelect value={toolAccessOf(tools)} disabled={disabled} onSelect={onGroupChange} />
      </div>
      <ul>
        {tools.map((tool) => (
          <McpToolRow key={tool.code} tool={tool} disabled={disabled} onChange={onToolChange} />
        ))}
      </ul>
    </section>
  )
}
