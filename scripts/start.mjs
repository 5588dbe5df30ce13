// One command for a newcomer: installs what is missing, builds, starts the development backend and the application.
import { printInstructions, QUIT_SIGNALS, startApplication, startBackend } from './launcher.mjs'
import { stop } from './project.mjs'
import { setUp } from './setup.mjs'

setUp()
console.error('Building…')
// Imported late: it needs the packages that were just installed.
const { build } = await import('./build.mjs')
await build()

const backend = process.env.TESSALOOM_API_URL ? null : await startBackend().catch((error) => stop(error.message))
const webUrl = backend && `http://127.0.0.1:${backend.port}`
const application = startApplication(backend?.env, () => printInstructions({ hasOwnBackend: backend !== null, webUrl }))
for (const signal of QUIT_SIGNALS) process.on(signal, () => application.kill(signal))

const exitCode = await application.exited
backend?.kill('SIGTERM')
await backend?.exited
process.exit(exitCode)
