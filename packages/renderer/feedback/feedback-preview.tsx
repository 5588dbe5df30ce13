/*
 * Shows the files of the open report in a collapsible panel, with one tab for each file. The
 * session store compiles them from the frozen moment, readFiles formats them for reading, and an
 * effect puts the result or a failure into state. Session and tag decide when they are compiled
 * again; the note does not.
 */
import { useEffect, useState } from 'react'
import { ControlIconChevronRight } from '#renderer/icons/control-icons'
import * as m from '#renderer/messages/feedback'
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from '#renderer/ui/collapsible'
import { ScrollArea } from '#renderer/ui/scroll-area'
import { Spinner } from '#renderer/ui/spinner'
import { Tabs, TabsList, TabsPanel, TabsTrigger } from '#renderer/ui/tabs'
import type { FeedbackAnswer } from './feedback-sessions'
import { pageFeedback } from './page-feedback'

/** Lets the user read the files before they send them. */
export function FeedbackPreview({ answer }: { answer: FeedbackAnswer }) {
  return (
    <Collapsible>
      <CollapsibleTrigger className="group flex items-center gap-1 text-xs text-muted-foreground hover:text-foreground">
        <ControlIconChevronRight className="size-3.5 transition-transform duration-panel group-data-panel-open:rotate-90" />
        {m.feedbackPreview()}
      </CollapsibleTrigger>
      <CollapsibleContent>
        <PreviewFiles answer={answer} />
      </CollapsibleContent>
    </Collapsible>
  )
}

interface PreviewFile {
  readonly filename: string
  readonly text: string
}

async function readFiles(answer: FeedbackAnswer): Promise<PreviewFile[]> {
  const files = await pageFeedback.previewFeedbackSession(answer)
  // The indentation is for display only, so JSON shown here differs in whitespace from the data
  // whose length and hash the manifest gives. Data that does not parse rejects the promise and
  // ends in the 'failed' state.
  return files.map(({ filename, contentType, data }) => ({
    filename,
    text: contentType === 'application/json' ? JSON.stringify(JSON.parse(data), null, 2) : data,
  }))
}

function PreviewFiles({ answer: { sessionId, selectedTag } }: { answer: FeedbackAnswer }) {
  const [files, setFiles] = useState<readonly PreviewFile[] | 'loading' | 'failed'>('loading')
  useEffect(() => {
    // Cleanup clears this flag, so a slow answer for an earlier tag or session cannot overwrite
    // the current one. After a change of tag, the former files stay on screen until the new ones
    // arrive.
    let isCurrent = true
    // An empty note is enough, since buildDiagnosticPayload puts the note into the message and not
    // into a file. Typing therefore does not compile the files again.
    readFiles({ sessionId, selectedTag, note: '' }).then(
      (result) => isCurrent && setFiles(result),
      () => isCurrent && setFiles('failed'),
    )
    return () => {
      isCurrent = false
    }
  }, [sessionId, selectedTag])

  if (files === 'loading') return <Spinner className="mx-auto mt-3" />
  if (files === 'failed') return <p className="mt-2 text-xs text-muted-foreground">{m.feedbackPreviewFailed()}</p>
  // The first tab is the manifest, which the payload puts first. The list is empty when the
  // session is no longer open, hence the optional access.
  return (
    <Tabs defaultValue={files[0]?.filename} className="mt-2 gap-2">
      <TabsList variant="line">
        {files.map(({ filename }) => (
          <TabsTrigger key={filename} value={filename} className="text-xs">
            {filename}
          </TabsTrigger>
        ))}
      </TabsList>
      {files.map(({ filename, text }) => (
        <TabsPanel key={filename} value={filename}>
          <ScrollArea isText className="h-40 rounded-md bg-foreground/4" viewportClassName="p-2">
            <pre className="font-mono text-2xs wrap-anywhere whitespace-pre-wrap select-text">{text}</pre>
          </ScrollArea>
        </TabsPanel>
      ))}
    </Tabs>
  )
}
