import type { ReactNode } from 'react'
import * as m from '#renderer/messages/voice-input-history'
import { voiceResultAssistantTitle } from '#renderer/messages/voice-input-result'
import { ExpandableText } from './expandable-text'
import type { HistoryEntry } from './history-rows'

/** One row of the entry's grid; the label hangs in the margin. */
function Part({ label, children }: { label?: string; children: ReactNode }) {
  return (
    <>
      {label && <div className="col-start-1 text-xs/4 hyphens-auto text-subtle-foreground">{label}</div>}
      <div className="col-start-2">{children}</div>
    </>
  )
}

function SpokenWords({ label, text }: { label?: string; text: string }) {
  return (
    <Part label={label}>
      <p className="font-serif text-lg/6 wrap-break-word whitespace-pre-wrap">{text}</p>
    </Part>
  )
}

export function AskAiBody({ entry: { id, transcribedText, selectedText, aiResult } }: { entry: HistoryEntry }) {
  return (
    <>
      <SpokenWords label={m.voiceHistoryRequest()} text={transcribedText} />
      {selectedText && (
        <Part label={m.voiceHistorySelection()}>
          <ExpandableText
            entryId={id}
            section="selected_text"
            lines={3}
            text={selectedText}
            className="text-row text-muted-foreground"
          />
        </Part>
      )}
      {aiResult?.body && (
        <Part label={voiceResultAssistantTitle()}>
          <ExpandableText entryId={id} section="result" lines={4} text={aiResult.body} className="text-sm/5.5" />
        </Part>
      )}
    </>
  )
}

export function DictationBody({ entry: { id, finalText, transcribedText } }: { entry: HistoryEntry }) {
  if (!finalText || finalText === transcribedText) return <SpokenWords text={finalText || transcribedText} />
  return (
    <>
      <Part label={m.voiceHistoryRawTranscript()}>
        <ExpandableText
          entryId={id}
          section="raw_transcript"
          lines={3}
          text={transcribedText}
          className="text-row text-muted-foreground"
        />
      </Part>
      <SpokenWords label={m.voiceHistoryFinalText()} text={finalText} />
    </>
  )
}
