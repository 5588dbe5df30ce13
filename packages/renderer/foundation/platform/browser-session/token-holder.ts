import { accessTokenDigest } from '#shared/account/access-token-digest'

const NAME = 'tessaloom.session'
const ANSWER_TIMEOUT_MS = 3000

interface TokenQuestion {
  readonly digest: string
  readonly tab: string
}

interface TokenAnswer {
  readonly token: string
}

// Only pages and workers of our own origin hear the channel.
const openChannel = () => new BroadcastChannel(NAME)
const lockName = (digest: string, tab = 'all') => `${NAME}.${digest}.${tab}`

/** Tells the token to whoever knows its digest, or only to the given tab. Returns what ends this. */
export function holdToken(token: string, onlyFor?: string): () => void {
  const digest = accessTokenDigest(token)
  const channel = openChannel()
  channel.onmessage = ({ data }: MessageEvent<TokenQuestion | TokenAnswer>) => {
    if (!('digest' in data) || data.digest !== digest) return
    if (onlyFor === undefined || onlyFor === data.tab) channel.postMessage({ token } satisfies TokenAnswer)
  }
  // The lock says that somebody can answer, so that a new tab does not wait in vain.
  let release = () => {}
  const released = new Promise<void>((resolve) => {
    release = resolve
  })
  void navigator.locks?.request(lockName(digest, onlyFor), { mode: 'shared' }, () => released)
  return () => {
    channel.close()
    release()
  }
}

/** Null when nobody has the token any more. */
export async function askForToken(digest: string, tab: string): Promise<string | null> {
  const { held = [] } = (await navigator.locks?.query()) ?? {}
  if (!held.some(({ name }) => name === lockName(digest) || name === lockName(digest, tab))) return null
  const channel = openChannel()
  const answer = new Promise<string | null>((resolve) => {
    channel.onmessage = ({ data }: MessageEvent<TokenQuestion | TokenAnswer>) => {
      if ('token' in data && accessTokenDigest(data.token) === digest) resolve(data.token)
    }
    setTimeout(resolve, ANSWER_TIMEOUT_MS, null)
  })
  channel.postMessage({ digest, tab } satisfies TokenQuestion)
  return answer.finally(() => channel.close())
}
