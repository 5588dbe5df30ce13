import { ControlIconSearch } from '#renderer/icons/control-icons'
import { Input } from '#renderer/ui/input'
import { joinClassNames } from '#renderer/ui/join-class-names'

interface SettingsSearchFieldProps {
  readonly value: string
  readonly placeholder: string
  readonly ariaLabel?: string
  readonly className?: string
  readonly onChange: (text: string) => void
}

export function SettingsSearchField(props: SettingsSearchFieldProps) {
  const { value, placeholder, ariaLabel = placeholder, className, onChange } = props
  return (
    <div className={joinClassNames('relative min-w-0 flex-1', className)}>
      <ControlIconSearch className="pointer-events-none absolute inset-y-0 start-2.5 my-auto size-3.5 text-muted-foreground" />
      <Input
        type="search"
        value={value}
        placeholder={placeholder}
        aria-label={ariaLabel}
        className="h-8 ps-8 [&::-webkit-search-cancel-button]:hidden"
        onValueChange={(text) => onChange(text)}
      />
    </div>
  )
}
