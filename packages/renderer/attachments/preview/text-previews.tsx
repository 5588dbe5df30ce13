import { useFileText } from '#renderer/markdown/file-urls/use-file-content'
import { MarkdownTypeset } from '#renderer/markdown/markdown-typeset'
import { fileExtensionOf } from '#shared/files/file-kind'
import { PreviewCutNotice, PreviewErrorState, PreviewLoadingState } from './preview-states'

/** More than this would hold up the page while it is typeset. */
const MAX_SHOWN_CHARACTERS = 200_000

export function MarkdownFilePreview({ url }: { url: string }) {
  return <TypesetFile url={url} toMarkdown={(text) => text} />
}

export function TextFilePreview({ url, filename }: { url: string; filename: string }) {
  return <TypesetFile url={url} toMarkdown={(text) => toFencedCode(text, fileExtensionOf(filename))} />
}

/** The fence is longer than any in the text, so the text cannot end it. */
export function toFencedCode(text: string, extension: string): string {
  const longestRun = (text.match(/`+/g) ?? []).reduce((longest, run) => Math.max(longest, run.length), 2)
  const fence = '`'.repeat(longestRun + 1)
  const language = /^(?!txt$|log$|mermaid$)\w+$/.test(extension) ? extension : 'text'
  return `${fence}${language}\n${text.replace(/\n$/, '')}\n${fence}`
}

function TypesetFile({ url, toMarkdown }: { url: string; toMarkdown(text: string): string }) {
  const { status, data: text } = useFileText(url)
  if (text === null) return status === 'loading' ? <PreviewLoadingState /> : <PreviewErrorState />
  return (
    <>
      <MarkdownTypeset preset="typeset-doc" className="px-5 py-4">
        {toMarkdown(text.slice(0, MAX_SHOWN_CHARACTERS))}
      </MarkdownTypeset>
      {text.length > MAX_SHOWN_CHARACTERS && <PreviewCutNotice />}
    </>
  )
}
