import { useState } from 'react'
import { appEnv } from '#renderer/foundation/env/app-env'
import { ResourceAvatar } from '#renderer/ui/resource-avatar'

const SIZE = 48
const REQUESTED_SIZE = 64

/** The icon of a program's web site, from the favicon service of the build; without one, the initial of its name. */
export function McpClientFavicon({ name, host }: { name: string; host: string }) {
  const [hasFailed, setHasFailed] = useState(false)
  if (host === '' || hasFailed || appEnv.faviconServiceUrl === undefined) {
    return <ResourceAvatar name={name} size={SIZE} className="rounded-xl bg-foreground/6" />
  }
  return (
    <img
      src={`${appEnv.faviconServiceUrl}?domain=${encodeURIComponent(host)}&sz=${REQUESTED_SIZE}`}
      alt=""
      width={SIZE}
      height={SIZE}
      className="rounded-xl"
      onError={() => setHasFailed(true)}
    />
  )
}
