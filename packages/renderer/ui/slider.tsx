import { Slider as BaseSlider } from '@base-ui/react/slider'
import { joinClassNames } from './join-class-names'

interface SliderProps<Value extends number | readonly number[]>
  extends Omit<BaseSlider.Root.Props<Value>, 'className'> {
  /** The name of the thumb. */
  label: string
  /** The value as a screen reader says it, such as a time instead of its seconds. */
  valueText?: string
  className?: string
}

export function Slider<Value extends number | readonly number[]>({
  label,
  valueText,
  className,
  ...props
}: SliderProps<Value>) {
  return (
    <BaseSlider.Root data-slot="slider" className={joinClassNames('w-full', className)} {...props}>
      <BaseSlider.Control className="flex h-6 touch-none items-center select-none data-disabled:opacity-50">
        <BaseSlider.Track data-slot="slider-track" className="h-1 w-full rounded-full bg-foreground/12">
          <BaseSlider.Indicator data-slot="slider-indicator" className="rounded-full bg-primary" />
          <BaseSlider.Thumb
            data-slot="slider-thumb"
            aria-label={label}
            aria-valuetext={valueText}
            className="size-3.5 rounded-full border border-input bg-white shadow-card outline-ring has-focus-visible:outline-2 has-focus-visible:outline-offset-2"
          />
        </BaseSlider.Track>
      </BaseSlider.Control>
    </BaseSlider.Root>
  )
}
