/*
 * Checks the order in which a switch, a stored override and the release's own values decide the
 * backend. Each result is flattened into one sentence, so a table row can state cell, source and
 * number of options together.
 */
import { expect, test } from 'vitest'
import { releaseMetadata } from '#shared/identity/release-metadata'
import { resolveBackendCell } from './backend-cell'

const resolve = (flag: string | null, file: string | null, switchable = true) => {
  // A null flag leaves just the program name. The override goes in as text, so no case touches the
  // disk.
  const argv = flag === null ? ['app'] : ['app', flag]
  const { cellId, source, options } = resolveBackendCell(argv, () => file, releaseMetadata, switchable)
  return `${cellId} from ${source}, ${options.length} to choose from`
}

test.each([
  { flag: '--backend-env= cn-test ', file: '{"cellId":"cn-prod"}', cell: 'cn-test from cli, 1 to choose from' },
  { flag: '--backend-env=mars', file: '{"cellId":"cn-prod"}', cell: 'cn-prod from override, 1 to choose from' },
  { flag: null, file: '{"cellId":7}', cell: 'us-prod from default, 1 to choose from' },
  { flag: null, file: 'damaged', cell: 'us-prod from default, 1 to choose from' },
])('an internal build with $flag and $file: $cell', ({ flag, file, cell }) => {
  expect(resolve(flag, file)).toBe(cell)
})

test('neither a flag nor a file moves a public build to another backend', () => {
  const cell = resolve('--backend-env=cn-test', '{"cellId":"cn-prod"}', false)
  expect(cell).toBe('us-prod from default, 0 to choose from')
})
