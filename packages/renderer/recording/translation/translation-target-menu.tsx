import { Menu } from '@base-ui/react/menu'
import type { ComponentProps, ReactNode } from 'react'
import { ControlIconCheck } from '#renderer/icons/control-icons'
import { DropdownMenuContent, type DropdownMenuContentProps, DropdownMenuRadioGroup } from '#renderer/ui/dropdown-menu'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { MENU_ROW } from '#renderer/ui/popup-look'
import { TRANSLATION_TARGETS } from './translation-targets'

type CheckMarkProps = ComponentProps<typeof ControlIconCheck> & { selected: boolean }

/** Marks the chosen row of a menu. It keeps its room in the other rows, so that their labels line up. */
export function TranslationCheckMark({ selected, className, ...props }: CheckMarkProps) {
  return (
    <ControlIconCheck
      aria-hidden="true"
      data-selected={selected ? '' : undefined}
      className={joinClassNames('translation-check size-3.5 text-foreground! not-data-selected:opacity-0', className)}
      {...props}
    />
  )
}

interface TranslationTargetMenuProps extends Pick<DropdownMenuContentProps, 'align' | 'side' | 'className'> {
  value: string
  onChange(value: string): void
  disabled?: boolean | ((value: string) => boolean)
  header?: ReactNode
  markClassName?: string
}

/** The popup of a `DropdownMenu` that chooses the language to translate into. */
export function TranslationTargetMenu(props: TranslationTargetMenuProps) {
  const { value, onChange, disabled = false, header, markClassName, ...popup } = props
  return (
    <DropdownMenuContent data-audio-workspace="" {...popup}>
      <DropdownMenuRadioGroup value={value} onValueChange={(chosen: string) => onChange(chosen)}>
        {header}
        {TRANSLATION_TARGETS.map((target) => (
          <Menu.RadioItem
            key={target.value}
            value={target.value}
            lang={target.value}
            closeOnClick
            disabled={typeof disabled === 'function' ? disabled(target.value) : disabled}
            className={MENU_ROW}
          >
            <TranslationCheckMark selected={target.value === value} className={markClassName} />
            {target.label}
          </Menu.RadioItem>
        ))}
      </DropdownMenuRadioGroup>
    </DropdownMenuContent>
  )
}
