import { shell } from '../desktop/shell'
import { HostEvent } from '../host-object'
import { IpcMain } from '../ipc/ipc-main'
import type { MouseInput } from './mouse-input'
import type { WebContents } from './web-contents'
import type { WindowRequest, WindowRequests } from './window-requests'

/** Handles the preload runtime's own requests, on channels that the application cannot reach. */
export function answerPageQuestions(contents: WebContents, windows: WindowRequests): IpcMain {
  const questions = new IpcMain()

  questions.on('-open-window', (event, request: WindowRequest) => {
    event.returnValue = windows.ask(request)
  })
  questions.on('-leave', (_, url: string) => {
    if (!contents.mayNavigate(url, false)) return
    shell.openExternal(url).catch(() => console.error('host: nothing on this machine opens the link'))
  })
  questions.on('-key', (event, input: object) => {
    const keyEvent = new HostEvent()
    contents.emit('before-input-event', keyEvent, input)
    event.returnValue = keyEvent.defaultPrevented
  })
  questions.on('-mouse', (event, mouse: MouseInput) => {
    event.returnValue = contents.mouse.offer(mouse)
  })
  questions.on('-shortcut', (_, press: object) => contents.emit('-shortcut', press))
  questions.on('-context-menu', (_, details: object) => {
    contents.emit('context-menu', new HostEvent(), { ...details, frame: contents.mainFrame })
  })
  questions.on('-dialog-answer', (_, ...answer: unknown[]) => contents.emit('-dialog-answer', ...answer))
  questions.handle('-file-paths', (_, list: string, count: number) => readFilePaths(contents, list, count))
  questions.handle('-use-media', (_, mediaTypes: ('audio' | 'video')[], isMainFrame: boolean) =>
    contents.session.requestMedia(contents, contents.mainFrame, { mediaTypes, isMainFrame }),
  )
  return questions
}

/** @param list name of the global that holds the files in the page */
export async function readFilePaths({ page }: WebContents, list: string, count: number): Promise<string[]> {
  const session = await page
  const readPath = async (index: number) => {
    const { result } = await session.send('Runtime.evaluate', { expression: `${list}[${index}]` })
    const { path } = await session.send('DOM.getFileInfo', { objectId: String(result.objectId) })
    return path
  }
  return Promise.all(Array.from({ length: count }, (_, index) => readPath(index)))
}
