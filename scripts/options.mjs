import { parseArgs } from 'node:util'

/** What the application itself reads from its arguments. */
const APPLICATION_OPTIONS = {
  'backend-env': { type: 'string' },
  'enable-ring': { type: 'boolean' },
  'enable-direct-output': { type: 'boolean' },
}

/** Reads a command's options, and ends it at an unknown one: notes could land in another folder than was meant. */
export function readOptions(options, isArgument = () => false) {
  const names = Object.keys(options)
  function refuse(reason) {
    console.error(`${reason}. The options are: ${names.map((name) => `--${name}`).join(', ')}`)
    process.exit(1)
  }
  function parse() {
    try {
      return parseArgs({ options, allowPositionals: true })
    } catch (error) {
      return refuse(error.message.split(/\.\s/)[0])
    }
  }

  const { values, positionals } = parse()
  for (const name of names) {
    if (values[name] === '') refuse(`--${name} needs a value`)
    const isKeptByNpm = values[name] === undefined && process.env[`npm_config_${name.replaceAll('-', '_')}`]
    if (isKeptByNpm) refuse(`npm took --${name} for itself: put a lone -- before it`)
  }
  const unknown = positionals.find((argument) => !isArgument(argument))
  if (unknown !== undefined) refuse(`Unexpected argument "${unknown}"`)
  return { values, positionals }
}

/** A link that the application should open, or a switch for Electron, which another "--" lets through. */
const isForApplication = (argument) => /^-|:\/\//.test(argument)

/** Reads a launcher's options, and those that it passes on to the application. */
export function readLauncherOptions(ownOptions = {}) {
  const { values, positionals } = readOptions({ ...ownOptions, ...APPLICATION_OPTIONS }, isForApplication)
  const passed = Object.keys(APPLICATION_OPTIONS).filter((name) => values[name] !== undefined)
  const options = passed.map((name) => (values[name] === true ? `--${name}` : `--${name}=${values[name]}`))
  return { values, args: [...options, '--', ...positionals] }
}
