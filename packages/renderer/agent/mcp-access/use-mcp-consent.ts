import { useMutation, useQuery } from '@tanstack/react-query'
import { useAccessToken } from '#renderer/foundation/session/session'
import { accessTokenDigest } from '#shared/account/access-token-digest'
import { isSafeClientRedirect } from './client-redirect'
import { McpAccessError, type McpAccessErrorKind } from './mcp-access-error'
import { mcpAccessRepo } from './mcp-access-repo'

class UnsafeRedirectError extends Error {}

const kindOf = (error: unknown): McpAccessErrorKind => (error instanceof McpAccessError ? error.kind : 'unknown')

/** Why an answer did not lead back to the program. */
export type ConsentDecideError = McpAccessErrorKind | 'unsafe'

function decideErrorOf(error: Error | null): ConsentDecideError | null {
  if (error === null) return null
  return error instanceof UnsafeRedirectError ? 'unsafe' : kindOf(error)
}

/** An outside program's request for access, and the user's answer to it. */
export function useMcpConsent(requestId: string | undefined) {
  const token = useAccessToken()
  const info = useQuery({
    queryKey: ['mcp-access', 'consent', accessTokenDigest(token), requestId],
    queryFn: () => mcpAccessRepo.fetchConsentInfo(token, requestId ?? ''),
    enabled: token !== '' && Boolean(requestId),
    retry: false,
    staleTime: 0,
    gcTime: 0,
    // The answer to a request ends it, so reading it again would only fail.
    refetchOnWindowFocus: false,
    refetchOnReconnect: false,
  })
  const decision = useMutation({
    async mutationFn(approve: boolean) {
      const redirectUri = await mcpAccessRepo.submitConsent(token, requestId ?? '', approve)
      if (!isSafeClientRedirect(redirectUri)) throw new UnsafeRedirectError()
      location.assign(redirectUri)
      return redirectUri
    },
  })

  return {
    info: info.data,
    isLoading: info.isLoading,
    loadError: info.error && kindOf(info.error),
    decide: (approve: boolean) => decision.mutate(approve),
    /** The answer that is being sent, until the program's page replaces this one. */
    decidingApprove: decision.isPending || decision.isSuccess ? decision.variables : null,
    decideError: decideErrorOf(decision.error),
    /** Where the page is going now. It stays if the address opens an application. */
    redirectUri: decision.data,
  }
}
