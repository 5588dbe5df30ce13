import { MODEL_TIERS } from '#renderer/data/agent/agent-chat-request'
import { useStore } from '#renderer/foundation/browser/use-store'
import { useServiceHas } from '#renderer/foundation/system-config'
import { InterfaceIconArrowUp, InterfaceIconChevronDown } from '#renderer/icons/interface-icons'
import * as m from '#renderer/messages/chat-composer'
import { Button } from '#renderer/ui/button'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuTrigger,
} from '#renderer/ui/dropdown-menu'
import { ComposerAddMenu } from './composer-add-menu'
import { ComposerFrame } from './composer-frame'
import { modelTier } from './model-tier'
import type { Composer } from './use-composer'

const TIERS = {
  lite: { name: 'Lite', description: m.composerTierLite },
  pro: { name: 'Pro', description: m.composerTierPro },
  max: { name: 'Max', description: m.composerTierMax },
}

interface AiComposerProps {
  readonly composer: Composer
  readonly placeholder: string
  readonly disabled?: boolean
  readonly waitsFor?: string
  /** Given while an answer is being written. */
  readonly onStop?: () => void
  readonly isStopping?: boolean
  onSubmit(): void
}

export function AiComposer({ onStop, isStopping, ...props }: AiComposerProps) {
  const { composer, onSubmit } = props
  return (
    <ComposerFrame label={m.composerLabel()} {...props}>
      <ComposerAddMenu composer={composer} offersSkills />
      {/* Nothing takes the place of the stop button when an answer ends just before it is pressed. */}
      <div className="ms-auto flex items-center gap-1">
        {onStop && (
          <Button
            variant="secondary"
            size="icon-lg"
            aria-label={m.composerStop()}
            aria-busy={isStopping}
            className="rounded-full"
            onClick={onStop}
          >
            <span className="size-2.5 rounded-[2px] bg-current in-aria-busy:animate-pulse" />
          </Button>
        )}
        <ModelTierMenu field={composer.fieldRef} />
        <Button
          size="icon-lg"
          aria-label={m.composerSend()}
          disabled={onStop !== undefined || !composer.canSubmit()}
          className="rounded-full disabled:opacity-30"
          onClick={onSubmit}
        >
          <InterfaceIconArrowUp className="size-4.5" />
        </Button>
      </div>
    </ComposerFrame>
  )
}

function ModelTierMenu({ field }: { field: Composer['fieldRef'] }) {
  const tier = useStore(modelTier)
  const hasTiers = useServiceHas('model_tiers')
  if (!hasTiers) return null
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        aria-description={m.composerTier()}
        data-tip={m.composerTier()}
        render={<Button variant="ghost" />}
      >
        {TIERS[tier].name}
        <InterfaceIconChevronDown data-icon="inline-end" />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end" finalFocus={field}>
        <DropdownMenuRadioGroup value={tier} onValueChange={modelTier.set}>
          {MODEL_TIERS.map((name) => (
            <DropdownMenuRadioItem key={name} value={name} closeOnClick>
              <span className="min-w-0">
                <span className="block font-medium">{TIERS[name].name}</span>
                <span className="block text-xs text-muted-foreground">{TIERS[name].description()}</span>
              </span>
            </DropdownMenuRadioItem>
          ))}
        </DropdownMenuRadioGroup>
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
