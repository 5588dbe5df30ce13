import { readFileSync } from 'node:fs'
import { runtime } from '../browser/runtime'
import type { PageConfig } from '../ipc/page-messages'
import type { PageSetup } from './page-setup'

/** The script that runs in the top frame of each new document, before the document's own scripts. */
export function preloadScript({ secret, preferences, isFrameless }: PageSetup): string {
  const { preload, additionalArguments = [] } = preferences
  const { pageConfig, preloadRuntime } = runtime()
  const config: PageConfig = {
    ...pageConfig,
    secret,
    isFrameless,
    process: {
      argv: [process.execPath, ...additionalArguments],
      platform: process.platform,
      arch: process.arch,
      versions: process.versions,
    },
  }
  return `(() => {
if (window !== window.top || !/^(https?|file):$/.test(location.protocol)) return
const { hostReportUnload } = window
delete window.hostReportUnload
const hostConfig = ${JSON.stringify(config)}
const runPreloadScript = (require, process, window, location) => {
const module = { exports: {} }, exports = module.exports
${preload === undefined ? '' : readFileSync(preload, 'utf8')}
}
${preloadRuntime}
})()`
}
