import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useRef, useState } from 'react'
import { uploadFile } from '#renderer/data/notes/upload-file'
import { formatBytes } from '#renderer/foundation/browser/format'
import { isAbortError } from '#renderer/foundation/errors/classify-request-error'
import { currentAccessToken, useAccessToken } from '#renderer/foundation/session/session'
import * as m from '#renderer/messages/connectors'

export const ICON_TYPES = ['image/png', 'image/jpeg', 'image/webp', 'image/gif']
export const MAX_ICON_BYTES = 5 * 1024 ** 2

/** An uploaded picture, or an empty id for a removed icon. */
export interface IconValue {
  readonly fileId: string
  readonly file?: File
}

type IconUploadStatus = { readonly kind: 'idle' | 'uploading' } | { readonly kind: 'error'; readonly message: string }

interface UploadSession {
  readonly token: string
  readonly abort: AbortController
  isPending: boolean
}

const IDLE: IconUploadStatus = { kind: 'idle' }

/** Uploads a connector's icon as soon as it is chosen. What ends after the form or the account is gone is dropped. */
export function useConnectorIconUpload(onChange: (icon: IconValue) => void) {
  const client = useQueryClient()
  const token = useAccessToken()
  const session = useRef<UploadSession | null>(null)
  const [status, setStatus] = useState(IDLE)

  useEffect(() => {
    const current: UploadSession = { token, abort: new AbortController(), isPending: false }
    session.current = current
    return () => {
      current.abort.abort()
      session.current = null
      setStatus(IDLE)
    }
  }, [token])

  async function selectFile(file: File): Promise<void> {
    const current = session.current
    if (current === null || current.isPending || current.token !== currentAccessToken()) return
    const refusal = refuse(file)
    if (refusal !== null) {
      setStatus({ kind: 'error', message: refusal })
      return
    }
    current.isPending = true
    setStatus({ kind: 'uploading' })
    const isCurrent = () => session.current === current && currentAccessToken() === current.token
    try {
      const { signal } = current.abort
      const { fileId } = await uploadFile(current.token, file, 'image', undefined, { queryClient: client, signal })
      if (!isCurrent()) return
      setStatus(IDLE)
      onChange({ fileId, file })
    } catch (error) {
      if (isCurrent() && !isAbortError(error)) setStatus({ kind: 'error', message: m.connectorIconFailed() })
    } finally {
      current.isPending = false
    }
  }

  function clear(): void {
    if (session.current?.isPending !== false) return
    setStatus(IDLE)
    onChange({ fileId: '' })
  }

  return { status, selectFile, clear }
}

function refuse({ type, size }: File): string | null {
  if (size > MAX_ICON_BYTES) return m.connectorIconTooLarge({ size: formatBytes(MAX_ICON_BYTES) })
  return ICON_TYPES.includes(type) ? null : m.connectorIconRefused()
}
