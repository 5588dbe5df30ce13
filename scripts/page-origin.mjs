import { stop } from './project.mjs'

/** What pages store belongs to their origin, so Electron needs the same port at every start. */
const ELECTRON_PAGE_PORT = 3000

/** The stand-in shows any port as plain http://localhost. */
export function pageOriginOf(electron) {
  return electron === null ? 'http://localhost' : `http://127.0.0.1:${ELECTRON_PAGE_PORT}`
}

/**
 * Starts a server for the pages with `listen(port)`, which returns the port that it got. Returns the environment that
 * points the application at it.
 */
export async function listenForPages(electron, listen) {
  const port = await listen(electron === null ? 0 : ELECTRON_PAGE_PORT).catch((error) => {
    if (error.code !== 'EADDRINUSE' && !/already in use/.test(error.message)) throw error
    stop(`Port ${ELECTRON_PAGE_PORT} is taken. Quit the program that uses it (tessaLoom may be running) and try again.`)
  })
  return { TESSALOOM_PAGE_URL: pageOriginOf(electron), ...(electron === null && { HOST_PAGE_PORT: String(port) }) }
}
