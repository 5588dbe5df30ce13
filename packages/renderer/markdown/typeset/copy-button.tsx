import { ControlIconCheck, ControlIconCopy } from '#renderer/icons/control-icons'
import { markdownCopied } from '#renderer/messages/markdown'
import { useCopyFeedback } from '../use-copy-feedback'
import { IconButton } from './icon-button'

const COPIED_MS = 1600
const FADE = 'col-start-1 row-start-1 transition-[opacity,scale] duration-panel motion-reduce:duration-10'
const HIDDEN = 'opacity-0 motion-safe:scale-55'

interface CopyButtonProps {
  text: string
  label: string
  size?: number
  className?: string
}

export function CopyButton({ text, label, size = 20, className }: CopyButtonProps) {
  const { copied, copy } = useCopyFeedback(COPIED_MS)
  return (
    <IconButton label={copied ? markdownCopied() : label} size={size} className={className} onClick={() => copy(text)}>
      <ControlIconCopy className={`${FADE} ${copied ? HIDDEN : ''}`} />
      <ControlIconCheck className={`${FADE} text-success ${copied ? '' : HIDDEN}`} />
    </IconButton>
  )
}
