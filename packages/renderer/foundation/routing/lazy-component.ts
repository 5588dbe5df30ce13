import { lazyRouteComponent } from '@tanstack/react-router'
import { isCodeLoadError } from '../errors/describe-error'
import { canReloadPage } from '../errors/reload-page'

/**
 * The router's lazy component. That one reloads the page when a file is missing, since a newer version has other files.
 * Without a connection a reload would only lose the page, so the error is shown instead.
 */
export const lazyComponent: typeof lazyRouteComponent = (load, name) => {
  async function loadOrExplain() {
    try {
      return await load()
    } catch (error) {
      if (!isCodeLoadError(error)) throw error
      // The router reloads for an error whose message begins like the browser's own.
      const problem = (await canReloadPage()) ? 'Failed to fetch dynamically imported module' : 'No network'
      throw new TypeError(`${problem}: ${error.message}`, { cause: error })
    }
  }
  return lazyRouteComponent(loadOrExplain, name)
}
