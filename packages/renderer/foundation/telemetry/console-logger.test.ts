import { expect, onTestFinished, test, vi } from 'vitest'
import { type ConsoleLoggerOptions, createLogger } from './console-logger'

test.each<[isDevelopment: boolean, Partial<ConsoleLoggerOptions>, shown: string]>([
  [true, {}, 'debug log warn error'],
  [true, { enableInDev: false }, 'error'],
  [false, {}, 'error'],
  [false, { enableInProd: true, minLevel: 'warn' }, 'warn error'],
])('with development %s and %j, the console shows: %s', (isDevelopment, options, shown) => {
  const outputs = (['debug', 'log', 'warn', 'error'] as const).map((name) => vi.spyOn(console, name))
  onTestFinished(() => outputs.forEach((output) => void output.mockRestore()))
  const calls: string[] = []
  for (const output of outputs)
    output.mockImplementation((...args) => void calls.push(`${output.getMockName()} ${args.join(' ')}`))
  const { debug, info, warn, error } = createLogger({ prefix: 'Page', ...options }, isDevelopment)
  for (const print of [debug, info, warn, error]) print('said')
  expect(calls).toEqual(shown.split(' ').map((name) => `${name} [Page] said`))
})
