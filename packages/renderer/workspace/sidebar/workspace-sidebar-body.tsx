import { useLocation } from '@tanstack/react-router'
import { type ReactNode, useRef } from 'react'
import { lazyPart } from '#renderer/foundation/errors/lazy-part'
import { useLocale } from '#renderer/messages/locale'
import { sidebarAsk, sidebarLibrary, sidebarPermissionsNeeded } from '#renderer/messages/sidebar'
import { isVoiceKeyboardPermissionGranted, usePermissionSnapshot } from '#renderer/permission/permission-client'
import { SidebarRecordingStatusItem } from '#renderer/recording/status/sidebar-recording-status-item'
import type { SidebarMode } from '#renderer/shell/columns/column-preferences'
import { SidebarNavItem } from '#renderer/shell/sidebar-rows/sidebar-rows'
import { joinClassNames } from '#renderer/ui/join-class-names'
import { useSingleTabStop } from '#renderer/ui/single-tab-stop'
import { StageBadge } from '#renderer/ui/stage-badge'
import { NOTES_DESTINATION, type SidebarDestination, useDestinations, VOICE_KEYBOARD_DESTINATION } from './destinations'
import { NotesRows } from './notes-rows'
import { SidebarCreateMenu } from './sidebar-create-menu'
import { SidebarScrollArea } from './sidebar-scroll-area'

// The first frame does not wait for the sections, which bring the drag-and-drop library and the chat's code with them.
const LibrarySections = lazyPart(async () => (await import('./library-sections')).LibrarySections)
const AskSections = lazyPart(async () => (await import('./chats/ask-sections')).AskSections)

interface BodyProps {
  /** Called after a row was chosen, so that a navigation shown over the content can close. */
  onItemClick(): void
}

/** Both bodies stay mounted, so that switching the mode loses neither scroll position nor state. */
export function WorkspaceSidebarBody({ mode, onItemClick }: BodyProps & { mode: SidebarMode }) {
  useLocale()
  return (
    <div className="@container relative min-h-0 flex-1 [--workspace-navigation-body-pr:8px]">
      <BodyLayer id="library" label={sidebarLibrary()} isShown={mode === 'library'}>
        <LibraryBody onItemClick={onItemClick} />
      </BodyLayer>
      <BodyLayer id="ask" label={sidebarAsk()} isShown={mode === 'ask'}>
        <AskBody onItemClick={onItemClick} />
      </BodyLayer>
    </div>
  )
}

function LibraryBody({ onItemClick }: BodyProps) {
  const destinations = useDestinations('library')
  return (
    <SidebarScrollArea section="library">
      <div className="flex min-w-0 flex-col gap-0.5">
        <SidebarCreateMenu onItemClick={onItemClick} />
        {destinations
          .filter((destination) => destination !== NOTES_DESTINATION)
          .map((destination) => (
            <DestinationRow key={destination.id} destination={destination} onItemClick={onItemClick} />
          ))}
        <SidebarRecordingStatusItem onItemClick={onItemClick} />
        <NotesRows onItemClick={onItemClick} />
        <LibrarySections onItemClick={onItemClick} />
      </div>
    </SidebarScrollArea>
  )
}

function AskBody({ onItemClick }: BodyProps) {
  return (
    <>
      <div className="flex shrink-0 flex-col gap-0.5 pr-(--workspace-navigation-body-pr)">
        {useDestinations('ask').map((destination) => (
          <DestinationRow key={destination.id} destination={destination} onItemClick={onItemClick} />
        ))}
      </div>
      <SidebarScrollArea section="ask" contentWindowList>
        <AskSections onItemClick={onItemClick} />
      </SidebarScrollArea>
    </>
  )
}

function BodyLayer(props: { id: SidebarMode; label: string; isShown: boolean; children: ReactNode }) {
  const nav = useRef<HTMLElement>(null)
  useSingleTabStop(nav)
  return (
    <nav
      ref={nav}
      aria-label={props.label}
      data-sidebar-body={props.id}
      inert={!props.isShown}
      className={joinClassNames('absolute inset-0 flex flex-col', !props.isShown && 'invisible')}
    >
      {props.children}
    </nav>
  )
}

function DestinationRow({ destination, onItemClick }: BodyProps & { destination: SidebarDestination }) {
  const { id, Icon, label, to, search } = destination
  return (
    <SidebarNavItem
      {...{ Icon, to, search }}
      motionId={id}
      label={label()}
      active={useLocation({ select: destination.isActive })}
      trailing={destination === VOICE_KEYBOARD_DESTINATION && <VoiceKeyboardMarks />}
      onClick={onItemClick}
    />
  )
}

function VoiceKeyboardMarks() {
  const snapshot = usePermissionSnapshot()
  return (
    <>
      {/* Where only one of them has room, it is the name. */}
      <StageBadge className="hidden @min-[200px]:inline-flex">Alpha</StageBadge>
      {snapshot !== null && !isVoiceKeyboardPermissionGranted(snapshot) && (
        <span
          role="img"
          aria-label={sidebarPermissionsNeeded()}
          data-tip={sidebarPermissionsNeeded()}
          data-testid="voice-keyboard-permission-dot"
          className="-m-1.5 box-content size-1.5 rounded-full bg-warning-mark bg-clip-content p-1.5"
        />
      )}
    </>
  )
}
