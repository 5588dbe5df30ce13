import { useState } from 'react'
import { type ChannelDescriptor, findChannel } from '#renderer/data/channels/channel-descriptors'
import * as m from '#renderer/messages/channels'
import { settingsChannels } from '#renderer/messages/settings'
import { SettingsLoadErrorRow } from '#renderer/shell/settings-parts/rows'
import { SettingsSectionBlock } from '#renderer/shell/settings-parts/section-block'
import { Button } from '#renderer/ui/button'
import { ConfirmDialog } from '#renderer/ui/confirm-dialog'
import { ResourceAvatar } from '#renderer/ui/resource-avatar'
import { Skeleton } from '#renderer/ui/skeleton'
import { Spinner } from '#renderer/ui/spinner'
import type { ChannelBinding } from '#shared/backend-api/channels'
import { ChannelBindDialog } from './channel-bind-dialog'
import { useChannelBindings, useChannelUnbind } from './use-channel-bindings'

export function ChannelSection() {
  const { rows, isLoading, isError, refetch } = useChannelBindings()
  const { unbind, isPending } = useChannelUnbind()
  const [connecting, setConnecting] = useState<string | null>(null)
  const [disconnecting, setDisconnecting] = useState('')
  const [isDisconnectAsked, setDisconnectAsked] = useState(false)
  if (!isLoading && !isError && rows.length === 0) return null

  function askToDisconnect(id: string): void {
    setDisconnecting(id)
    setDisconnectAsked(true)
  }

  function disconnect(): void {
    unbind(disconnecting)
    setDisconnectAsked(false)
  }

  return (
    <SettingsSectionBlock title={settingsChannels()}>
      <div className="pt-3.5 pb-2">
        <h2 className="text-row font-medium">{m.channelsHeading()}</h2>
        <p className="text-xs/4.25 text-muted-foreground">{m.channelsExplanation()}</p>
      </div>
      {isError && <SettingsLoadErrorRow onRetry={refetch} />}
      {isLoading && (
        <>
          <ChannelRowSkeleton />
          <ChannelRowSkeleton />
        </>
      )}
      {rows.map(({ descriptor, binding }) => (
        <ChannelRow
          key={descriptor.id}
          descriptor={descriptor}
          binding={binding}
          busy={isPending}
          onConnect={setConnecting}
          onDisconnect={askToDisconnect}
        />
      ))}
      <ChannelBindDialog channel={connecting} onClose={() => setConnecting(null)} />
      <ConfirmDialog
        open={isDisconnectAsked}
        title={m.channelDisconnectTitle()}
        description={m.channelDisconnectDescription({ name: findChannel(disconnecting)?.name() ?? '' })}
        confirmLabel={m.channelDisconnect()}
        isPending={isPending}
        onOpenChange={() => !isPending && setDisconnectAsked(false)}
        onConfirm={disconnect}
      />
    </SettingsSectionBlock>
  )
}

interface ChannelRowProps {
  readonly descriptor: ChannelDescriptor
  readonly binding: ChannelBinding
  readonly busy?: boolean
  readonly onConnect: (id: string) => void
  readonly onDisconnect: (id: string) => void
}

const ROW = 'flex min-h-14 items-center gap-3 border-t border-border py-2'

function ChannelRow({ descriptor, binding, busy = false, onConnect, onDisconnect }: ChannelRowProps) {
  const { id } = descriptor
  const name = descriptor.name()
  const isConnected = binding.status === 'bound'
  return (
    <div className={ROW}>
      <ResourceAvatar name={name} iconUrl={binding.iconUrl} size={32} className="rounded-md" />
      <p id={`channel-${id}`} title={name} className="min-w-0 flex-1 truncate text-row font-medium">
        {name}
      </p>
      <Button
        variant="outline"
        // Truly disabled, it would lose the focus that it gets back from the confirmation.
        aria-disabled={busy}
        aria-describedby={`channel-${id}`}
        onClick={() => !busy && (isConnected ? onDisconnect(id) : onConnect(id))}
      >
        {busy && <Spinner data-icon="inline-start" className="size-3.5" />}
        {isConnected ? m.channelDisconnect() : m.channelConnect()}
      </Button>
    </div>
  )
}

function ChannelRowSkeleton() {
  return (
    <div className={ROW}>
      <Skeleton className="size-8 rounded-md" />
      <div className="flex flex-1 flex-col gap-1.5">
        <Skeleton className="h-3 w-24" />
        <Skeleton className="h-2.5 w-36" />
      </div>
      <Skeleton className="h-7 w-20 rounded-md" />
    </div>
  )
}
