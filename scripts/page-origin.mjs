/** What pages store belongs to their origin. It stays the same whatever port their server gets: the browser maps it. */
export function pageOriginOf(electron) {
  return electron === null ? 'http://localhost' : 'http://127.0.0.1:3000'
}

/** The environment that points the application at the server of its pages. */
export function pageSettings(electron, port) {
  return { TESSALOOM_PAGE_URL: pageOriginOf(electron), HOST_PAGE_PORT: String(port) }
}

/** Electron's switch for the same, which the stand-in does by itself. */
export function pageSwitches({ TESSALOOM_PAGE_URL: origin, HOST_PAGE_PORT: port }) {
  return port ? [`--host-resolver-rules=MAP ${new URL(origin).host} 127.0.0.1:${port}`] : []
}
