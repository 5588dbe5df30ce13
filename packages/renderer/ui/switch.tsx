import { Switch as BaseSwitch } from '@base-ui/react/switch'
import { joinClassNames } from './join-class-names'
import type { PrimitiveProps } from './primitive-props'

const TRACK = [
  'group/switch relative inline-flex shrink-0 items-center rounded-full bg-input p-[1.5px] data-checked:bg-switch',
  'h-4 w-9 data-[size=sm]:h-3.5 data-[size=sm]:w-[31px]',
  'transition-colors duration-control ease-out motion-reduce:transition-none',
  'outline-ring focus-visible:outline-2 focus-visible:outline-offset-2',
  'aria-invalid:ring-2 aria-invalid:ring-destructive/22',
  'data-disabled:cursor-not-allowed data-disabled:opacity-50',
  // The track is small, but its hit area is not.
  'after:absolute after:-inset-x-1 after:-inset-y-3',
].join(' ')

const THUMB = [
  'pointer-events-none block rounded-full bg-white shadow-card',
  'h-[13px] w-[21px] data-checked:translate-x-3',
  'group-data-[size=sm]/switch:h-[11px] group-data-[size=sm]/switch:w-[18px] group-data-[size=sm]/switch:data-checked:translate-x-2.5',
  'transition-transform duration-control ease-out motion-reduce:transition-none',
].join(' ')

interface SwitchProps extends PrimitiveProps<typeof BaseSwitch.Root> {
  size?: 'default' | 'sm'
}

export function Switch({ size = 'default', className, ...props }: SwitchProps) {
  return (
    <BaseSwitch.Root data-slot="switch" data-size={size} className={joinClassNames(TRACK, className)} {...props}>
      <BaseSwitch.Thumb data-slot="switch-thumb" className={THUMB} />
    </BaseSwitch.Root>
  )
}
