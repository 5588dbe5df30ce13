import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useState, useSyncExternalStore } from 'react'
import { getPlatform } from '#renderer/foundation/platform/platform'
import { oauthWaiting } from '#renderer/messages/oauth'
import { isTargetConnected } from './is-target-connected'
import { isMcpOAuthResult, openOAuthResultChannel } from './mcp-oauth-channel'
import { createExternalOAuthBrowser, createPopupOAuthBrowser } from './oauth-browser'
import { createConnectorOAuthFlowStore, type OAuthFlowOptions, type OAuthFlowState } from './oauth-flow-store'

export interface ConnectorOAuthFlow {
  readonly state: OAuthFlowState
  start(options: OAuthFlowOptions): void
  cancel(): void
  reopen(): Promise<void>
  recheck(): Promise<void>
  currentTarget(): OAuthFlowState['target']
}

/** The page's authorisation flow. `onLateHint` runs when something may have been connected while no flow is running. */
export function useConnectorOAuthFlow(accountKey: string, onLateHint: () => void): ConnectorOAuthFlow {
  const client = useQueryClient()
  const [store] = useState(() => {
    const { env, system } = getPlatform()
    return createConnectorOAuthFlowStore({
      browser:
        env.target === 'desktop'
          ? createExternalOAuthBrowser(system.openExternal)
          : createPopupOAuthBrowser(oauthWaiting),
      isConnected: (target) => isTargetConnected(client, target),
    })
  })
  const state = useSyncExternalStore(store.subscribe, store.getState)

  const onHint = useEffectEvent(() => {
    if (store.getState().phase === 'idle') onLateHint()
    else void store.recheck()
  })
  useEffect(() => {
    const channel = openOAuthResultChannel()
    const onFocus = () => onHint()
    const onMessage = ({ data }: MessageEvent) => isMcpOAuthResult(data) && onHint()
    window.addEventListener('focus', onFocus)
    channel?.addEventListener('message', onMessage)
    return () => {
      window.removeEventListener('focus', onFocus)
      channel?.close()
    }
  }, [])

  // biome-ignore lint/correctness/useExhaustiveDependencies: a flow belongs to the account that started it
  useEffect(() => store.dispose, [store, accountKey])

  return { ...store, state, start: (options) => store.start(withWindowFocus(options)) }
}

/** After a connection in the system browser, the application comes back to the front. */
function withWindowFocus(options: OAuthFlowOptions): OAuthFlowOptions {
  return {
    ...options,
    onEnd(end, browserKind) {
      options.onEnd?.(end, browserKind)
      if (end.reason !== 'connected' || browserKind !== 'external') return
      // A window that stays behind only costs the user a click.
      getPlatform()
        .windows.focus()
        .catch(() => {})
    },
  }
}
