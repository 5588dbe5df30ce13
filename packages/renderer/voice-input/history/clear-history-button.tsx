import { useState } from 'react'
import {
  voiceHistoryClear,
  voiceHistoryClearDescription,
  voiceHistoryClearTitle,
} from '#renderer/messages/voice-input-history'
import { Button } from '#renderer/ui/button'
import { ConfirmDialog } from '#renderer/ui/confirm-dialog'

export function ClearHistoryButton({ onClear }: { onClear: () => void }) {
  const [isAsking, setIsAsking] = useState(false)

  function clear(): void {
    setIsAsking(false)
    onClear()
  }
  return (
    <>
      <Button variant="ghost" size="sm" onClick={() => setIsAsking(true)}>
        {voiceHistoryClear()}
      </Button>
      <ConfirmDialog
        open={isAsking}
        onOpenChange={setIsAsking}
        title={voiceHistoryClearTitle()}
        description={voiceHistoryClearDescription()}
        confirmLabel={voiceHistoryClear()}
        onConfirm={clear}
      />
    </>
  )
}
