import { accessTokenDigest } from '#shared/account/access-token-digest'

const NAME = 'tessaloom.session'
const ANSWER_TIMEOUT_MS = 3000
const POLL_MS = 10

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
  // Refused where the browser stores nothing for the page. New tabs then have to sign in.
  navigator.locks?.request(lockName(digest, onlyFor), { mode: 'shared' }, () => released).catch(() => {})
  return () => {
    channel.close()
    release()
  }
}

/** Null when nobody has the token any more. */
export async function askForToken(digest: string, tab: string): Promise<string | null> {
  const names = [lockName(digest), lockName(digest, tab)]
  async function canBeAnswered(): Promise<boolean> {
    const locks = await navigator.locks?.query()
    return locks?.held?.some(({ name = '' }) => names.includes(name)) ?? false
  }

  const channel = openChannel()
  let token: string | null = null
  channel.onmessage = ({ data }: MessageEvent<TokenQuestion | TokenAnswer>) => {
    if ('token' in data && accessTokenDigest(data.token) === digest) token = data.token
  }
  channel.postMessage({ digest, tab } satisfies TokenQuestion)
  const deadline = Date.now() + ANSWER_TIMEOUT_MS
  // A tab that closes in the middle of this answers no more.
  while (token === null && Date.now() < deadline && (await canBeAnswered())) {
    await new Promise((resolve) => setTimeout(resolve, POLL_MS))
  }
  channel.close()
  return token
}
