import type { ComponentType } from 'react'
import * as actionCardIcons from '#renderer/icons/action-card-icons'
import * as audioIcons from '#renderer/icons/audio-icons'
import * as controlIcons from '#renderer/icons/control-icons'
import * as destinationIcons from '#renderer/icons/destination-icons'
import * as interfaceIcons from '#renderer/icons/interface-icons'
import * as statusIcons from '#renderer/icons/status-icons'
import * as toolKindIcons from '#renderer/icons/tool-kind-icons'
import { Plate } from './plate'

type Icon = ComponentType<{ value?: number }>

const FAMILIES: [name: string, prefix: string, icons: object][] = [
  ['Tool kinds', 'ToolKindIcon', toolKindIcons],
  ['Action cards', 'ActionCardIcon', actionCardIcons],
  ['Destinations', 'DestinationIcon', destinationIcons],
  ['Media and recording', '', audioIcons],
  ['Controls', 'ControlIcon', controlIcons],
  ['Interface', 'InterfaceIcon', interfaceIcons],
  ['Status', 'StatusIcon', statusIcons],
]

export function IconPlates() {
  return FAMILIES.map(([name, prefix, icons]) => {
    const glyphs = Object.entries(icons).filter(([icon]) => icon.startsWith(prefix))
    return (
      <Plate key={name} title={`${name} (${glyphs.length})`} className="col-span-12">
        <ul className="grid grid-cols-[repeat(auto-fill,minmax(108px,1fr))] gap-x-2 gap-y-4">
          {glyphs.map(([icon, Glyph]: [string, Icon]) => (
            <li
              key={icon}
              className="flex flex-col items-center gap-1.5"
              onPointerEnter={({ currentTarget }) => currentTarget.setAttribute('data-anim-icon-play', '')}
              onPointerLeave={({ currentTarget }) => currentTarget.removeAttribute('data-anim-icon-play')}
            >
              <span className="grid h-8 place-items-center [&>svg:not([width]),&>svg[width='100%']]:size-4.5">
                <Glyph value={0.3} />
              </span>
              <span className="max-w-full text-center text-2xs wrap-break-word text-muted-foreground">
                {icon.replace(prefix || 'MaterialSymbolIcon', '')}
              </span>
            </li>
          ))}
        </ul>
      </Plate>
    )
  })
}
