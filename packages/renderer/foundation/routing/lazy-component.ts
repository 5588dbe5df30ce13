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
      if (!isCodeLoadError(error) || (await canReloadPage())) throw error
      // The router knows the browser's error by how its message begins.
      throw new TypeError(`No network: ${error.message}`, { cause: error })
    }
  }
  return lazyRouteComponent(loadOrExplain, name)
}
