import { useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import { reportRendererError } from '#renderer/foundation/telemetry/renderer-reporter'

/** Keeps this window's queries up to date with changes made elsewhere. Mount it once per signed-in window. */
export function SyncSocketProvider({ token }: { token: string }) {
  const client = useQueryClient()

  useEffect(() => {
    if (token === '') return
    let isMounted = true
    let stop: (() => void) | undefined
    // The first frame does not wait for the socket's code.
    import('./start-sync')
      .then(({ startSync }) => {
        if (isMounted) stop = startSync(client, token)
      })
      .catch((error) => reportRendererError(error, 'sync', { scope: 'start' }))
    return () => {
      isMounted = false
      stop?.()
    }
  }, [client, token])

  return null
}
