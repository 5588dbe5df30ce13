import { Navigate } from '@tanstack/react-router'

/** An address that leads nowhere, like that of a page which a newer version no longer has. */
export function UnknownRoute() {
  return <Navigate to="/" replace />
}
