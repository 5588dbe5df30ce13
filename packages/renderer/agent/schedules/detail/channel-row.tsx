import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { channelBindingsQuery } from '#renderer/data/channels/channel-queries'
import { useAccessToken } from '#renderer/foundation/session/session'
import { useLocale } from '#renderer/messages/locale'
import * as m from '#renderer/messages/schedules'
import type { ScheduledTask } from '#shared/backend-api/agent-schedules'
import { deliveryOptions } from '../delivery-options'
import { DETAIL_ROWS, ScheduleDetailRow } from './detail-row'
import { ScheduleChannelList } from './schedule-channel-list'
import type { UpdateTask } from './task-detail'

interface ChannelRowProps {
  readonly task: ScheduledTask
  readonly canEdit: boolean
  readonly onUpdate: UpdateTask
}

export function ChannelRow({ task, canEdit, onUpdate }: ChannelRowProps) {
  const appName = useLocale().desktopAppNames.displayName
  // Channels are connected in another window.
  const bindings = useQuery({ ...channelBindingsQuery(useAccessToken()), staleTime: 0 }).data ?? {}
  const [open, setOpen] = useState(false)
  const options = deliveryOptions(task, bindings, appName)
  const current = options.find(({ isCurrent }) => isCurrent)
  return (
    <div className={DETAIL_ROWS}>
      <ScheduleDetailRow
        label={m.scheduleSendTo()}
        value={current?.name ?? appName}
        frozen={!canEdit}
        popover={
          canEdit
            ? {
                open,
                onOpenChange: setOpen,
                className: 'w-60 p-1',
                content: (
                  <ScheduleChannelList
                    options={options}
                    canConnect={Object.keys(bindings).length > 0}
                    onSelect={(target) => {
                      setOpen(false)
                      onUpdate(task, target).catch(() => {})
                    }}
                  />
                ),
              }
            : undefined
        }
      />
    </div>
  )
}
