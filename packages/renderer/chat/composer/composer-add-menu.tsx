import { type ReactNode, type RefObject, Suspense, useRef } from 'react'
import { lazyPiece } from '#renderer/foundation/errors/lazy-piece'
import {
  InterfaceIconAttachAdd,
  InterfaceIconFolderOutline,
  InterfaceIconNote,
  InterfaceIconPlus,
} from '#renderer/icons/interface-icons'
import { ToolKindIconSkill } from '#renderer/icons/tool-kind-icons'
import * as m from '#renderer/messages/chat-composer'
import { paletteFolders } from '#renderer/messages/palette'
import { sidebarNotes, sidebarSkills } from '#renderer/messages/sidebar'
import { Button } from '#renderer/ui/button'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
  DropdownMenuTrigger,
} from '#renderer/ui/dropdown-menu'
import { FileInput } from '#renderer/ui/file-input'
import type { Composer } from './use-composer'

// Loaded when the menu opens, to keep them out of the application's start.
const NotePickerList = lazyPiece(async () => (await import('./pickers')).NotePickerList)
const FolderPickerList = lazyPiece(async () => (await import('./pickers')).FolderPickerList)
const SkillPicker = lazyPiece(async () => (await import('./pickers')).SkillPicker)

function preloadPickers(): void {
  for (const picker of [NotePickerList, FolderPickerList, SkillPicker]) void picker.preload()
}

const ICON = 'size-4.5'

export function ComposerAddMenu({ composer, offersSkills = false }: { composer: Composer; offersSkills?: boolean }) {
  const fileInput = useRef<HTMLInputElement>(null)
  return (
    <>
      <FileInput ref={fileInput} multiple onPick={composer.attachments.addFiles} />
      <DropdownMenu modal={false} onOpenChange={preloadPickers}>
        <DropdownMenuTrigger
          aria-label={m.composerAdd()}
          data-tip={m.composerAdd()}
          render={<Button variant="outline" size="icon" className="rounded-full motion-safe:active:scale-94" />}
        >
          <InterfaceIconPlus className={ICON} />
        </DropdownMenuTrigger>
        <DropdownMenuContent sideOffset={8} finalFocus={composer.fieldRef} className="w-50">
          <DropdownMenuItem onClick={() => fileInput.current?.click()}>
            <InterfaceIconAttachAdd className={ICON} />
            {m.composerAttachFile()}
          </DropdownMenuItem>
          <PickerSubmenu icon={<InterfaceIconNote className={ICON} />} label={sidebarNotes()} field={composer.fieldRef}>
            <NotePickerList selection={composer.notes} />
          </PickerSubmenu>
          <PickerSubmenu
            icon={<InterfaceIconFolderOutline className={ICON} />}
            label={paletteFolders()}
            field={composer.fieldRef}
          >
            <FolderPickerList selection={composer.folders} />
          </PickerSubmenu>
          {offersSkills && (
            <PickerSubmenu
              icon={<ToolKindIconSkill className={ICON} />}
              label={sidebarSkills()}
              field={composer.fieldRef}
            >
              <SkillPicker onPick={composer.setSkill} />
            </PickerSubmenu>
          )}
        </DropdownMenuContent>
      </DropdownMenu>
    </>
  )
}

interface PickerSubmenuProps {
  readonly icon: ReactNode
  readonly label: string
  /** Gets the focus when the whole menu closes. */
  readonly field: RefObject<HTMLElement | null>
  readonly children: ReactNode
}

function PickerSubmenu({ icon, label, field, children }: PickerSubmenuProps) {
  const trigger = useRef<HTMLDivElement>(null)
  const popup = useRef<HTMLDivElement>(null)

  function findFinalFocus(): HTMLElement | null | false {
    const isMenuOpen = trigger.current?.closest('[data-open]') != null
    if (!isMenuOpen) return field.current
    // Another submenu may have the focus already.
    const { activeElement, body } = document
    return (activeElement === body || popup.current?.contains(activeElement) === true) && trigger.current
  }

  return (
    <DropdownMenuSub>
      <DropdownMenuSubTrigger ref={trigger} closeDelay={200}>
        {icon}
        {label}
      </DropdownMenuSubTrigger>
      <DropdownMenuSubContent
        ref={popup}
        sideOffset={8}
        alignOffset={-6}
        finalFocus={findFinalFocus}
        className="flex w-70 flex-col"
      >
        <Suspense>{children}</Suspense>
      </DropdownMenuSubContent>
    </DropdownMenuSub>
  )
}
