// Loaded with `node --require`: resolves the module name "electron" to this runtime. The desktop runs it by itself to
// pass on a link.
import Module from 'node:module'
import path from 'node:path'
import { pathToFileURL } from 'node:url'
import { passOnLaunch } from './app/instance'

const runtime = path.join(__dirname, 'electron.cjs')

// Vitest passes an already resolved path, hence the second pattern.
const isElectron = (specifier: string): boolean =>
  /^electron(\/(main|common|renderer|utility))?$/.test(specifier) ||
  /[\\/]node_modules[\\/]electron[\\/]index\.js$/.test(specifier)

const loader = Module as unknown as { _resolveFilename(request: string, ...rest: unknown[]): string }
const resolveFilename = loader._resolveFilename
loader._resolveFilename = function (request, ...rest) {
  return isElectron(request) ? runtime : resolveFilename.call(this, request, ...rest)
}

// `import` statements are resolved in a separate thread, which gets this small module as source text.
const importHook = `
const isElectron = ${isElectron}
export function resolve(specifier, context, next) {
  if (!isElectron(specifier)) return next(specifier, context)
  return { url: ${JSON.stringify(pathToFileURL(runtime).href)}, format: 'commonjs', shortCircuit: true }
}`
Module.register(`data:text/javascript,${encodeURIComponent(importHook)}`, pathToFileURL(__filename))

const [program = '', script, instanceFolder, url] = process.argv
if (script === __filename && instanceFolder && url) {
  passOnLaunch(instanceFolder, { argv: [program, script, url], workingDirectory: process.cwd(), additionalData: null })
}
