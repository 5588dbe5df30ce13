import { spawnSync } from 'node:child_process'
import { expect, test } from 'vitest'

const COMMANDS = [
  'scripts/start.mjs',
  'scripts/dev.mjs',
  'scripts/app.mjs',
  'out/backend/server.js',
  'out/fake-cloud/main.js',
]

test.each([
  { args: ['--dta=/notes'], says: /Unknown option '--dta'.* --/, commands: [...COMMANDS, 'out/tools/dictate.js'] },
  { args: ['/notes'], says: /Unexpected argument "\/notes"/ },
  { args: ['--data='], says: /--data needs a value/, commands: ['scripts/start.mjs', 'out/backend/server.js'] },
  { args: [], env: { npm_config_data: '/notes' }, says: /npm took --data/, commands: ['scripts/start.mjs'] },
])('starts nothing, and says why: $args $env', ({ args, env, says, commands = COMMANDS }) => {
  for (const command of commands) {
    const options = { env: { ...process.env, ...env }, encoding: 'utf8', timeout: 20_000 } as const
    const { status, stderr } = spawnSync(process.execPath, [command, ...args], options)
    expect([command, status, stderr]).toEqual([command, 1, expect.stringMatching(says)])
    expect(stderr.trim()).not.toContain('\n')
  }
})
