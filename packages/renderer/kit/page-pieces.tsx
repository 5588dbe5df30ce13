/*
 * Shows the larger parts of a page together on one plate: a surface header, two empty states, the
 * brand marks and a collapsible animation. It holds no state, and its buttons are given no click
 * handlers, so they show looks rather than behaviour. Only the collapsible takes input, and it
 * keeps its own open state.
 */
import { MaterialSymbolIconRefresh } from '#renderer/icons/audio-icons'
import { ControlIconMore } from '#renderer/icons/control-icons'
import { InterfaceIconTrash } from '#renderer/icons/interface-icons'
import { Button } from '#renderer/ui/button'
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from '#renderer/ui/collapsible'
import { Galaxy } from '#renderer/ui/motion/galaxy'
import { PageEmptyState } from '#renderer/ui/page-empty-state'
import {
  SurfaceHeader,
  SurfaceHeaderActions,
  SurfaceHeaderBackButton,
  SurfaceHeaderCloseButton,
  SurfaceHeaderIconButton,
  SurfaceHeaderTitle,
} from '#renderer/ui/surface-header'
import { TessaLoomMark, TessaLoomWordmarkLogo } from '#renderer/ui/wordmark'
import { Plate } from './plate'

export function PagePiecesPlate() {
  // The long German title shares the header's width with the back button and the actions, which
  // makes this the place to see how a title that does not fit is treated. The "More" button holds
  // only an icon, so its aria-label is its accessible name. The box around the galaxy is
  // `relative` with a fixed height, which gives anything positioned absolutely inside it a frame
  // to fill.
  return (
    <Plate title="Parts of a page" className="col-span-7">
      <div className="overflow-hidden rounded-lg bg-background shadow-card">
        <SurfaceHeader>
          <SurfaceHeaderBackButton />
          <SurfaceHeaderTitle>
            Aufnahmen, die noch nicht hochgeladen sind und auf diesem Rechner warten
          </SurfaceHeaderTitle>
          <SurfaceHeaderActions>
            <SurfaceHeaderIconButton aria-label="More">
              <ControlIconMore />
            </SurfaceHeaderIconButton>
            <SurfaceHeaderCloseButton />
          </SurfaceHeaderActions>
        </SurfaceHeader>
        <div className="grid grid-cols-2">
          <PageEmptyState
            icon={<InterfaceIconTrash />}
            title="The trash is empty"
            message="Notes you delete wait here until you empty it."
          />
          <PageEmptyState
            icon={<MaterialSymbolIconRefresh />}
            title="The board did not load"
            message="Your notes are safe. Check the connection."
            action={
              <>
                <Button>Try again</Button>
                <Button variant="outline">All notes</Button>
              </>
            }
          />
        </div>
      </div>
      <div className="mt-5 flex items-center gap-4">
        <TessaLoomWordmarkLogo />
        <TessaLoomMark />
      </div>
      <Collapsible className="mt-5">
        <CollapsibleTrigger className="text-xs text-muted-foreground">Show the galaxy</CollapsibleTrigger>
        <CollapsibleContent className="mt-2 rounded-lg bg-black">
          <div className="relative h-72">
            <Galaxy />
          </div>
        </CollapsibleContent>
      </Collapsible>
    </Plate>
  )
}
