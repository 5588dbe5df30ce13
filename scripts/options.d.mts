import type { ParseArgsConfig, parseArgs } from 'node:util'

export function readOptions<const Options extends NonNullable<ParseArgsConfig['options']>>(
  options: Options,
  isArgument?: (argument: string) => boolean,
): ReturnType<typeof parseArgs<{ options: Options; allowPositionals: true }>>
