const PUBLIC_ROUTES = [
  '/auth',
  '/mcp/result',
  '/custom-mcp/result',
  '/permission-access',
  '/voice-input-hud',
  '/voice-input-popup',
  '/recording-dock',
]

/** Whether a page works for somebody who is not signed in, and therefore never leads to the sign-in screen. */
export function isPublicRoute(pathname: string): boolean {
  return PUBLIC_ROUTES.some((route) => pathname === route || pathname.startsWith(`${route}/`))
}
