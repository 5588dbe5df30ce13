import { once } from 'node:events'
import { readFilePaths } from '../page/page-questions'
import type { WebContents } from '../page/web-contents'

export interface OpenDialogOptions {
  filters?: { extensions: string[] }[]
  properties?: string[]
}

const LIST = 'hostChosenFiles'

/** Runs in the page. Resolves to the number of chosen files, which it leaves in a global. */
function chooseFiles(list: string, accept: string, multiple: boolean): Promise<number> {
  const input = Object.assign(document.createElement('input'), { type: 'file', accept, multiple })
  return new Promise((resolve) => {
    input.oncancel = () => resolve(0)
    input.onchange = () => {
      Reflect.set(window, list, input.files)
      resolve(input.files?.length ?? 0)
    }
    input.click()
  })
}

/** The browser opens the system's open dialog only for a file input. Returns no paths when it is cancelled. */
export async function askSystemForFiles(
  contents: WebContents,
  { filters = [], properties = [] }: OpenDialogOptions,
): Promise<string[]> {
  const extensions = filters.flatMap((filter) => filter.extensions)
  const accept = extensions.includes('*') ? '' : extensions.map((extension) => `.${extension}`).join(',')
  const args = JSON.stringify([LIST, accept, properties.includes('multiSelections')])
  const waiting = new AbortController()
  try {
    const count = await Promise.race([
      contents.executeJavaScript(`(${chooseFiles})(...${args})`, true),
      once(contents, 'destroyed', { signal: waiting.signal }).then(() => 0),
    ])
    return await readFilePaths(contents, LIST, Number(count))
  } catch {
    // The dialog went away with its document.
    return []
  } finally {
    waiting.abort()
  }
}
