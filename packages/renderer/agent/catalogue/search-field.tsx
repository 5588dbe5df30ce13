import type { ComponentProps } from 'react'
import { InterfaceIconSearch } from '#renderer/icons/interface-icons'
import { Input } from '#renderer/ui/input'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { AnimatedIconSwap } from '#renderer/ui/motion/animated-icon-swap'
import { Spinner } from '#renderer/ui/spinner'

interface CatalogueSearchFieldProps extends Omit<ComponentProps<typeof Input>, 'type' | 'onChange' | 'defaultValue'> {
  readonly label: string
  readonly isSearching: boolean
  /** Hears nothing of a text that an input method is still composing. */
  onSearch(text: string): void
}

export function CatalogueSearchField(props: CatalogueSearchFieldProps) {
  const { label, isSearching, onSearch, className, ...input } = props
  return (
    <div className={joinClassNames('relative', className)}>
      <AnimatedIconSwap
        swapKey={isSearching ? 'searching' : 'idle'}
        className="pointer-events-none absolute inset-y-0 start-2 text-muted-foreground"
      >
        {isSearching ? <Spinner className="size-3.5" /> : <InterfaceIconSearch className="size-3.5" />}
      </AnimatedIconSwap>
      <Input
        type="search"
        aria-label={label}
        placeholder={label}
        className="ps-7 [&::-webkit-search-cancel-button]:appearance-none"
        onChange={({ currentTarget, nativeEvent }) => {
          if (!('isComposing' in nativeEvent && nativeEvent.isComposing)) onSearch(currentTarget.value)
        }}
        onCompositionEnd={({ currentTarget }) => onSearch(currentTarget.value)}
        {...input}
      />
    </div>
  )
}
