/*
 * Lays out the button in a grid, with a row for each state and in it a button for each variant, so
 * 5 states and 6 variants give 30 buttons. Further rows show the sizes, a button that is busy, and
 * German labels. Nothing here handles a click.
 */
import { ControlIconCheck, ControlIconCopy, ControlIconPlus } from '#renderer/icons/control-icons'
import { InterfaceIconAttachAdd } from '#renderer/icons/interface-icons'
import { Button, type ButtonVariant } from '#renderer/ui/button'
import { Spinner } from '#renderer/ui/spinner'
import { Plate, Row } from './plate'

/**
 * The variant is also the React key within a row, so it may occur only once. The order here is the
 * order on the page.
 */
const VARIANTS: [ButtonVariant, string][] = [
  ['default', 'Save note'],
  ['secondary', 'Not now'],
  ['outline', 'Add files'],
  ['ghost', 'Cancel'],
  ['destructive', 'Delete'],
  ['link', 'Read more'],
]

/**
 * The attributes are spread onto the button as they are. Hover and focus are marked by
 * `data-show`, as no attribute can switch on the real pseudo-classes. `as const` keeps each entry
 * a pair; without it, `state` could also be an object to the compiler and would not do as a key.
 */
const STATES = [
  ['Rest', {}],
  ['Hover', { 'data-show': 'hover' }],
  ['Focus', { 'data-show': 'focus' }],
  ['Disabled', { disabled: true }],
  ['Invalid', { 'aria-invalid': true }],
] as const

export function ButtonsPlate() {
  return (
    <Plate title="Buttons" className="col-span-7">
      {STATES.map(([state, attributes]) => (
        <Row key={state} label={state}>
          {VARIANTS.map(([variant, label]) => (
            <Button key={variant} variant={variant} {...attributes}>
              {variant === 'outline' && <InterfaceIconAttachAdd data-icon="inline-start" />}
              {label}
            </Button>
          ))}
        </Row>
      ))}
      <Row label="Sizes">
        {(['xs', 'sm', 'default', 'lg'] as const).map((size) => (
          <Button key={size} variant="secondary" size={size}>
            <ControlIconCheck data-icon="inline-start" />
            {size}
          </Button>
        ))}
        {(['icon-xs', 'icon-sm', 'icon', 'icon-lg'] as const).map((size) => (
          <Button key={size} variant="ghost" size={size} aria-label={`Add, ${size}`}>
            <ControlIconPlus />
          </Button>
        ))}
        <Button disabled>
          <Spinner data-icon="inline-start" className="size-3.5" />
          Saving…
        </Button>
      </Row>
      <Row label="German">
        <Button>Wiederherstellen</Button>
        <Button variant="secondary">
          <ControlIconCopy data-icon="inline-start" />
          In die Zwischenablage kopieren
        </Button>
        <Button variant="ghost">Erneut versuchen</Button>
      </Row>
    </Plate>
  )
}
