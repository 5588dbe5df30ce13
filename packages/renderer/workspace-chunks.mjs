import path from 'node:path'
import { fileURLToPath } from 'node:url'

const here = path.dirname(fileURLToPath(import.meta.url))

/** What a signed-in main window loads before its first frame. */
const WORKSPACE = ['shell/signed-in/authenticated-layout.tsx', 'chat/surface/chat-page.tsx', 'account/load-account.ts']

/** What other windows load. Each takes only the workspace's modules that it imports. */
const OTHER_PAGES = {
  hud: ['voice-input/hud/voice-input-hud-page.tsx'],
  popup: ['voice-input/popup/voice-input-popup-page.tsx'],
  dock: ['recording/dock/recording-dock-page.tsx'],
  crash: ['app/crash-reporting.ts'],
  auth: [
    'auth/sign-in-page.tsx',
    'permission/permission-access-route-page.tsx',
    'settings/settings-window-page.tsx',
    'app/page-toasts.tsx',
    'app/native-menus.tsx',
  ],
}

function collectImports(graph, files) {
  const ids = new Set(files.map((file) => path.join(here, file)))
  for (const id of ids) {
    const module = graph.getModuleInfo(id)
    if (module === null) throw new Error(`${id} is listed in workspace-chunks.mjs, but no page imports it`)
    for (const imported of module.importedIds) ids.add(imported)
  }
  return ids
}

/**
 * By default every module that lazy screens share becomes a file of its own, and the workspace would start with some
 * 170 requests. This joins its modules, and splits them only where another window needs some of them.
 */
export function workspaceChunks() {
  let workspace = new Set()
  let others = []

  function chunkOf(id) {
    const sharers = others.filter(({ ids }) => ids.has(id))
    return ['workspace', ...sharers.map(({ name }) => name)].join('-')
  }

  return {
    name: 'workspace-chunks',
    buildEnd(error) {
      if (error) return
      workspace = collectImports(this, WORKSPACE)
      others = Object.entries(OTHER_PAGES).map(([name, files]) => ({ name, ids: collectImports(this, files) }))
    },
    outputOptions(options) {
      const groups = [
        { name: 'start', tags: ['$initial'], priority: 1 },
        { name: chunkOf, debugName: 'workspace', test: (id) => workspace.has(id), includeDependenciesRecursively: false },
      ]
      return { ...options, codeSplitting: { groups } }
    },
  }
}
