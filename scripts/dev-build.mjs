// Imported before everything else, which takes the build's folder from here.
import { mkdirSync } from 'node:fs'
import { fileURLToPath } from 'node:url'

const folder = fileURLToPath(new URL('../out-dev', import.meta.url))
process.env.TESSALOOM_BUILD = folder
mkdirSync(folder, { recursive: true })
// The application looks there for its helper programs.
process.chdir(folder)
