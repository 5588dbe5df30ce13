// Installs the dependencies that are missing on this machine. Returns quickly when there are none.
import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import path from 'node:path'
import { pathToFileURL } from 'node:url'
import { root, stop } from './project.mjs'

const DEBIAN_PACKAGES = [
  'chromium',
  'chromium-sandbox',
  'dbus',
  'ffmpeg',
  'fonts-noto-cjk',
  'fonts-noto-color-emoji',
  'fonts-urw-base35',
  'gnome-keyring',
  'gxmessage',
  'mousepad',
  'openbox',
  'pocketsphinx',
  'pocketsphinx-en-us',
  'pulseaudio',
  'pulseaudio-utils',
  'xauth',
  'xclip',
  'xdg-utils',
  'xdotool',
  'xterm',
  'xvfb',
]

/** Speech that only tests need. */
const TEST_PACKAGES = ['asterisk-core-sounds-fr-gsm', 'pocketsphinx-testdata']

function run(command, args, env = {}) {
  const { status, error } = spawnSync(command, args, {
    cwd: root,
    stdio: ['ignore', 2, 2],
    env: { ...process.env, ...env },
  })
  if (error !== undefined || status !== 0) stop(`The installation failed at: ${command} ${args.join(' ')}`)
}

function readJson(file) {
  return JSON.parse(readFileSync(path.join(root, file), 'utf8'))
}

function checkNode() {
  const wanted = readJson('package.json').engines.node.replace('>=', '')
  const { node } = process.versions
  if (node.localeCompare(wanted, 'en', { numeric: true }) >= 0) return
  stop(`tessaLoom needs Node ${wanted} or later, and this is ${node}. There is a newer one at https://nodejs.org.`)
}

/** Compares what npm says it has installed with what it should install. */
function hasNodePackages() {
  const record = 'node_modules/.package-lock.json'
  if (!existsSync(path.join(root, record))) return false
  const installed = readJson(record).packages
  const { '': _project, ...wanted } = readJson('package-lock.json').packages
  return Object.entries(wanted).every(([folder, { optional, version, integrity }]) => {
    const found = installed[folder]
    // Those for other systems are optional, and left out.
    return found === undefined ? optional : found.version === version && found.integrity === integrity
  })
}

function installNodePackages() {
  if (hasNodePackages()) return
  console.error('Installing npm packages…')
  run('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'])
}

// biome-ignore lint/suspicious/noTemplateCurlyInString: the placeholders are for dpkg-query
const DPKG_FORMAT = '${Package} ${db:Status-Status}\n'

function findMissingDebianPackages(wanted) {
  const query = spawnSync('dpkg-query', ['-W', '--showformat', DPKG_FORMAT, ...wanted], {
    encoding: 'utf8',
  })
  if (query.error !== undefined) return null
  const installed = new Set(
    query.stdout.split('\n').flatMap((line) => (line.endsWith(' installed') ? [line.split(' ')[0]] : [])),
  )
  return wanted.filter((name) => !installed.has(name))
}

/** Lets sudo ask for the password where somebody can type it. */
function maySudo() {
  const args = process.stdin.isTTY ? ['-v'] : ['-n', 'true']
  return spawnSync('sudo', args, { stdio: ['inherit', 2, process.stdin.isTTY ? 2 : 'ignore'] }).status === 0
}

function installSystemPackages(forTests) {
  // A Mac can have Debian's tools, too.
  if (process.platform !== 'linux') return
  // Only the stand-in, the helper programs and their tests need these, and only Debian's names are known.
  const missing = findMissingDebianPackages([...DEBIAN_PACKAGES, ...(forTests ? TEST_PACKAGES : [])])
  if (missing === null || missing.length === 0) return
  const names = missing.join(' ')
  console.error(`Installing system packages, which can take a few minutes: ${names}`)
  const isRoot = process.getuid?.() === 0
  if (!isRoot && !maySudo()) {
    const message = `They could not be installed. Run as root: apt-get install ${names}`
    // No window opens without it. Without the others, some things do not work.
    if (missing.includes('chromium')) stop(message)
    console.error(message)
    return
  }
  const apt = (...args) =>
    isRoot
      ? run('apt-get', args, { DEBIAN_FRONTEND: 'noninteractive' })
      : run('sudo', ['DEBIAN_FRONTEND=noninteractive', 'apt-get', ...args])
  apt('update', '-qq')
  apt('install', '-y', '-qq', '--no-install-recommends', ...missing)
}

export function setUp({ forTests = false } = {}) {
  checkNode()
  installNodePackages()
  installSystemPackages(forTests)
}

// Benchmarks run this file by itself, and use the tests' speech.
if (import.meta.url === pathToFileURL(process.argv[1] ?? '').href) setUp({ forTests: true })
