import { accessTokenDigest } from '#shared/account/access-token-digest'

const NAME = 'tessaloom.session'
const ANSWER_TIMEOUT_MS = 3000
const POLL_MS = 10

interface TokenQuestion {
  readonly digest: string
}

interface TokenAnswer {
  readonly token: string
}

// Only pages of our own origin hear the channel.
const openChannel = () => new BroadcastChannel(NAME)
const lockName = (digest: string) => `${NAME}.${digest}`

export interface HeldToken {
  readonly token: string
  /** Resolves when other tabs can know that this one answers. */
  readonly isKnown: Promise<void>
  letGo(): void
}

/** Tells the token to the other tabs, which know its digest. */
export function holdToken(token: string): HeldToken {
  const digest = accessTokenDigest(token)
  const channel = openChannel()
  channel.onmessage = ({ data }: MessageEvent<TokenQuestion | TokenAnswer>) => {
    if ('digest' in data && data.digest === digest) channel.postMessage({ token } satisfies TokenAnswer)
  }
  // The lock says that somebody can answer, so that a new tab does not wait in vain.
  let release = () => {}
  const released = new Promise<void>((resolve) => {
    release = resolve
  })
  const isKnown = new Promise<void>((resolve) => {
    if (navigator.locks === undefined) return resolve()
    const hold = () => {
      resolve()
      return released
    }
    // Refused where the browser stores nothing for the page. New tabs then have to sign in.
    navigator.locks.request(lockName(digest), { mode: 'shared' }, hold).catch(() => resolve())
  })
  return {
    token,
    isKnown,
    letGo() {
      channel.close()
      release()
    },
  }
}

/** Null when no open tab has the token. */
export async function askForToken(digest: string): Promise<string | null> {
  async function canBeAnswered(): Promise<boolean> {
    const locks = await navigator.locks?.query()
    return locks?.held?.some(({ name }) => name === lockName(digest)) ?? false
  }

  const channel = openChannel()
  let token: string | null = null
  channel.onmessage = ({ data }: MessageEvent<TokenQuestion | TokenAnswer>) => {
    if ('token' in data && accessTokenDigest(data.token) === digest) token = data.token
  }
  channel.postMessage({ digest } satisfies TokenQuestion)
  const deadline = Date.now() + ANSWER_TIMEOUT_MS
  // A tab that closes in the middle of this answers no more.
  while (token === null && Date.now() < deadline && (await canBeAnswered())) {
    await new Promise((resolve) => setTimeout(resolve, POLL_MS))
  }
  channel.close()
  return token
}
