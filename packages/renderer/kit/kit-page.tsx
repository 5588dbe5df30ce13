import { useLayoutEffect } from 'react'
import { setAppTheme } from '#renderer/foundation/theme/app-theme-store'
import { Button } from '#renderer/ui/button'
import { BlockEditorPlates } from './block-editor-plates'
import { ButtonsPlate } from './buttons'
import { CapsulePlate } from './capsule'
import { DialogsPlate } from './dialogs'
import { CodeFieldPlate, FieldsPlate } from './fields'
import { MemoPlates, ReplyPlates } from './formatted-text'
import { IconPlates } from './icons'
import { MenusPlate } from './menus'
import { NoticesPlate } from './notices'
import { PagePiecesPlate } from './page-pieces'
import { DatePlate, ListsPlate, PickersPlate } from './pickers'
import { SettingsPlate } from './settings'
import { showStates } from './show-states'

/** Only the development server has that page. Under a host of its own, it opens in the browser and keeps its own data. */
const serverPort = document.querySelector<HTMLMetaElement>('meta[name=server-port]')?.content

/** Every primitive in every state and every glyph with its name: look here before you draw anything yourself. */
export function KitPage() {
  useLayoutEffect(showStates, [])
  return (
    <main className="h-dvh overflow-y-auto bg-window">
      <div className="mx-auto max-w-310 px-3 pt-10 pb-12 sm:px-10">
        <header className="mb-6 flex items-center gap-2">
          <h1 className="me-auto font-serif text-2xl font-semibold">Kit</h1>
          {serverPort && (
            <a
              href={`http://screens.localhost:${serverPort}/kit/screens.html`}
              target="_blank"
              rel="noreferrer"
              className="me-2 text-row text-primary underline"
            >
              Screens
            </a>
          )}
          {(['light', 'dark', 'system'] as const).map((theme) => (
            <Button key={theme} variant="outline" size="sm" onClick={() => setAppTheme(theme)}>
              {theme}
            </Button>
          ))}
        </header>
        <div className="grid grid-cols-12 gap-4">
          <ButtonsPlate />
          <FieldsPlate />
          <MenusPlate />
          <DialogsPlate />
          <CodeFieldPlate />
          <NoticesPlate />
          <PickersPlate />
          <DatePlate />
          <ListsPlate />
          <PagePiecesPlate />
          <CapsulePlate />
          <SettingsPlate />
          <MemoPlates />
          <BlockEditorPlates />
          <ReplyPlates />
          <IconPlates />
        </div>
      </div>
    </main>
  )
}
