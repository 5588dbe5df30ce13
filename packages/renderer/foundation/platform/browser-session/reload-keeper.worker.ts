import type { KeeperMessage } from './reload-keeper'
import { holdToken } from './token-holder'

/** Each tab's token, kept in memory while the tab loads its next page. */
const kept = new Map<string, { readonly token: string; readonly letGo: () => void }>()

function forget(isOver: (tab: string, token: string) => boolean): void {
  for (const [tab, { token, letGo }] of kept) {
    if (!isOver(tab, token)) continue
    letGo()
    kept.delete(tab)
  }
}

addEventListener('connect', (event) => {
  const [port] = (event as MessageEvent).ports
  if (port === undefined) return
  port.onmessage = ({ data }: MessageEvent<KeeperMessage>) => {
    if ('ended' in data) {
      forget((_, token) => token === data.ended)
    } else {
      forget((tab) => tab === data.tab)
      kept.set(data.tab, { token: data.token, letGo: holdToken(data.token, data.tab) })
    }
  }
})
