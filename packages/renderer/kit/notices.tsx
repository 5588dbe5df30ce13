/*
 * Renders specimens of toasts and tooltips for a look by hand. Each toast button calls the toast
 * API on click and keeps no state here, while the tooltip buttons are built from one list of
 * sides. The tooltip manager is installed from an effect, so it is set up once the plate has
 * mounted.
 */
import { useEffect } from 'react'
import { installTooltipManager } from '#renderer/foundation/browser/tooltip-manager'
import { ControlIconSearch } from '#renderer/icons/control-icons'
import { Button } from '#renderer/ui/button'
import { Kbd } from '#renderer/ui/kbd'
import { toastApi } from '#renderer/ui/toast-api'
import { Tooltip, TooltipContent, TooltipTrigger } from '#renderer/ui/tooltip'
import { Plate, Row } from './plate'

export function NoticesPlate() {
  // React takes whatever the installer returns as the cleanup for unmount. The empty list keeps a
  // new render from installing it again.
  useEffect(installTooltipManager, [])
  // Only the warning passes an id, so repeated clicks all name the same toast, 'silent'. The `as
  // const` keeps the sides as literal types.
  return (
    <Plate title="Toasts and tooltips" className="col-span-7">
      <Row label="Toast">
        <Button variant="outline" onClick={() => toastApi.success('Copied')}>
          Success
        </Button>
        <Button
          variant="outline"
          onClick={() =>
            toastApi.error('Could not move the note', { description: 'The folder was deleted on another device.' })
          }
        >
          Error
        </Button>
        <Button variant="outline" onClick={() => toastApi.info('Die Aufnahme wird noch hochgeladen')}>
          Info
        </Button>
        <Button variant="outline" onClick={() => toastApi.warning('The microphone is silent', { id: 'silent' })}>
          Warning, once
        </Button>
      </Row>
      <Row label="Tooltip">
        {(['top', 'right', 'bottom', 'left'] as const).map((side) => (
          <Tooltip key={side}>
            <TooltipTrigger asChild>
              <Button variant="ghost" size="icon" aria-label={`Search, ${side}`}>
                <ControlIconSearch />
              </Button>
            </TooltipTrigger>
            <TooltipContent side={side}>
              Search <Kbd>⌘K</Kbd>
            </TooltipContent>
          </Tooltip>
        ))}
      </Row>
      <Row label="data-tip">
        <Button variant="outline" data-tip="Add a marker" title="Add a marker (M)">
          Marker
        </Button>
      </Row>
    </Plate>
  )
}
