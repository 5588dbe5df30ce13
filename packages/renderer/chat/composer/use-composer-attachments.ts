import { type QueryClient, useQueryClient } from '@tanstack/react-query'
import { useEffect, useState } from 'react'
import type { AgentApiAttachment } from '#renderer/data/agent/agent-chat-request'
import { UserFacingError } from '#renderer/data/notes/note-errors'
import { createSpaceCheck } from '#renderer/data/notes/storage-space'
import { classifyUploadError } from '#renderer/data/notes/upload-errors'
import { uploadFile } from '#renderer/data/notes/upload-file'
import { useStore } from '#renderer/foundation/browser/use-store'
import { errorUserText } from '#renderer/foundation/errors/api-error-toast'
import { addRendererBreadcrumb, reportRendererError } from '#renderer/foundation/telemetry/renderer-reporter'
import { MissingFileError, resolveAccountFileUrl } from '#renderer/markdown/file-urls/account-file-urls'
import * as m from '#renderer/messages/chat-composer'
import { useUploadLeaveGuard } from '#renderer/shell/leave/leave-participants'
import { holdPendingUpload } from '#renderer/shell/leave/pending-uploads'
import { toastApi } from '#renderer/ui/toast-api'
import { fileExtensionOf, fileKindOf } from '#shared/files/file-kind'
import { createComposerAttachments, type UploadFile } from './composer-attachments'

const REFUSALS = {
  'audio-unsupported': m.composerAudioRefused,
  'video-unsupported': m.composerVideoRefused,
  'empty-file': m.composerEmptyRefused,
}

/** For one account: key the caller by the token. */
export function useComposerAttachments(token: string, uploaded?: readonly AgentApiAttachment[]) {
  const client = useQueryClient()
  const [service] = useState(() =>
    createComposerAttachments({
      uploaded,
      startBatch: () => startBatch(client, token),
      onRefused: (reason) => toastApi.error(REFUSALS[reason](), { id: `ai-attachment:${reason}` }),
      onFailed: presentFailure,
    }),
  )
  const list = useStore(service.store)
  const isUploading = list.some(({ status }) => status === 'uploading')
  const hasFailed = list.some(({ status }) => status === 'error')

  useEffect(() => service.dispose, [service])
  useEffect(() => {
    for (const { localId, fileId, previewUrl } of list) {
      if (fileId === undefined || previewUrl !== '') continue
      resolveAccountFileUrl(token, fileId).then(
        (url) => service.setUrl(localId, url),
        (error) => {
          // After any other failure the file is sent without its picture.
          if (error instanceof MissingFileError) service.setMissing(localId, m.composerUploadFailed())
        },
      )
    }
  }, [token, service, list])
  useEffect(() => (isUploading ? holdPendingUpload() : undefined), [isUploading])
  useUploadLeaveGuard({ pending: isUploading, wait: service.wait, cancel: service.cancel })
  return { ...service, list, isUploading, hasFailed }
}

function startBatch(queryClient: QueryClient, token: string): UploadFile {
  const checkSpace = createSpaceCheck(queryClient, token)
  return (file, signal, onProgress) => {
    const type = fileKindOf(file.name, file.type) === 'image' ? 'image' : 'document'
    return uploadFile(token, file, type, onProgress, { signal, queryClient, checkSpace })
  }
}

function presentFailure(error: unknown, file: File): string {
  const report = classifyUploadError(error)
  if (report.kind === 'report') {
    const extra = { fileExt: fileExtensionOf(file.name), fileSizeBytes: file.size }
    reportRendererError(error, 'ai', {
      scope: 'useAiImageAttachments',
      level: report.level,
      fingerprint: report.fingerprint,
      extra,
    })
  } else if (report.kind === 'breadcrumb') {
    addRendererBreadcrumb('http', 'expected business state', {
      method: 'POST',
      path: report.path,
      code: report.code,
      reason: report.reason,
    })
  }
  const message = error instanceof UserFacingError ? error.userMessage : errorUserText(error, m.composerUploadFailed)
  toastApi.error(message, { id: `ai-attachment:${message}` })
  return message
}
