import { queryOptions, useQuery, useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'
import { downloadFile } from '#renderer/attachments/download-file'
import { ControlIconDownload } from '#renderer/icons/control-icons'
import { InterfaceIconTextLines } from '#renderer/icons/interface-icons'
import { resolveAccountFileUrl } from '#renderer/markdown/file-urls/account-file-urls'
import { fetchWithUrlRefresh, readText } from '#renderer/markdown/file-urls/use-file-content'
import * as m from '#renderer/messages/chat'
import { Dialog, DialogContent, DialogTitle } from '#renderer/ui/dialog'
import { Spinner } from '#renderer/ui/spinner'
import { ActionPill } from '../cards/card-parts'
import type { ToolResultReference } from '../engine/agent-blocks'
import { useChatActions } from '../messages/chat-actions'
import { ToolbarButton } from '../messages/message-toolbar'

const refresherOf = (token: string, fileId: string) => (signal: AbortSignal, force: boolean) =>
  resolveAccountFileUrl(token, fileId, signal, force)

/** A text that was loaded is kept. A failure is not: opening the result again loads it again. */
function toolResultQuery(token: string, fileId: string) {
  return queryOptions({
    queryKey: ['agent', 'toolResult', fileId],
    async queryFn({ signal }) {
      const refresh = refresherOf(token, fileId)
      const url = await refresh(signal, false)
      const response = await fetchWithUrlRefresh(url, signal, refresh)
      if (!response.ok) throw new Error(`Tool result answered ${response.status}`)
      return { url, text: await readText(response) }
    },
    staleTime: Number.POSITIVE_INFINITY,
    retry: false,
  })
}

export function ToolResultButton({ result: { fileId, filename } }: { result: ToolResultReference }) {
  const { token } = useChatActions()
  const client = useQueryClient()
  const [isWanted, setWanted] = useState(false)
  const { data, isFetching } = useQuery({ ...toolResultQuery(token, fileId), enabled: isWanted })
  const isPreparing = isWanted && isFetching

  return (
    <>
      <ActionPill
        icon={isPreparing ? <Spinner /> : <InterfaceIconTextLines />}
        label={m.chatShowResult()}
        onPointerEnter={() => void client.prefetchQuery(toolResultQuery(token, fileId))}
        onClick={() => setWanted(true)}
      />
      <Dialog open={isWanted && !isFetching} onOpenChange={(open) => setWanted(open)}>
        <DialogContent className="scale-100! gap-2 sm:max-w-4xl">
          <div className="-mt-2 flex h-7 items-center gap-2 pe-5">
            <DialogTitle className="min-w-0 flex-1 truncate pe-0">{filename}</DialogTitle>
            {data && (
              <ToolbarButton
                label={m.chatDownloadFile({ name: filename })}
                onClick={() => downloadFile({ url: data.url, name: filename, refreshUrl: refresherOf(token, fileId) })}
              >
                <ControlIconDownload />
              </ToolbarButton>
            )}
          </div>
          {data?.text ? (
            <pre
              data-selectable="true"
              className="max-h-[min(42rem,80vh)] overflow-y-auto font-mono text-row wrap-anywhere whitespace-pre-wrap"
            >
              {data.text}
            </pre>
          ) : (
            <p className="text-row text-muted-foreground">{data ? m.chatResultEmpty() : m.chatResultFailed()}</p>
          )}
        </DialogContent>
      </Dialog>
    </>
  )
}
