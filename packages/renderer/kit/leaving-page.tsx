import { Link } from '@tanstack/react-router'
import { useEffect, useState } from 'react'
import { signOut } from '#renderer/auth/sign-out'
import { useAccessToken } from '#renderer/foundation/session/session'
import { ContentLocationBoundary } from '#renderer/shell/content-windows/content-location-boundary'
import { useDraftLeaveGuard, useSaveLeaveGuard } from '#renderer/shell/leave/leave-participants'
import { holdPendingUpload } from '#renderer/shell/leave/pending-uploads'
import { Button, buttonClassNames } from '#renderer/ui/button'
import { Input } from '#renderer/ui/input'

const SAVED_TEXT_KEY = 'tessaloom.kit.saved-text'

/** Work of each kind under the real leave guard: try to close, reload, navigate, sign out or quit. */
export function LeavingPage() {
  return (
    <ContentLocationBoundary token={useAccessToken()} target={{ kind: 'note', id: 'kit' }}>
      <main className="mx-auto flex max-w-md flex-col gap-4 pt-20 text-sm">
        <h1 className="font-serif text-2xl font-semibold">Leaving</h1>
        <SavedText />
        <Draft />
        <Upload />
        <div className="flex gap-2">
          <Link to="/" className={buttonClassNames({ variant: 'outline' })}>
            Go home
          </Link>
          <Button variant="outline" onClick={() => void signOut()}>
            Sign out
          </Button>
          <Crash />
        </div>
      </main>
    </ContentLocationBoundary>
  )
}

function Toggle({ label, checked, onChange }: { label: string; checked: boolean; onChange(checked: boolean): void }) {
  return (
    <label className="flex items-center gap-2">
      <input type="checkbox" checked={checked} onChange={(event) => onChange(event.target.checked)} />
      {label}
    </label>
  )
}

function SavedText() {
  const [text, setText] = useState(() => localStorage.getItem(SAVED_TEXT_KEY) ?? '')
  const [fails, setFails] = useState(false)
  useSaveLeaveGuard({
    save() {
      if (!fails) localStorage.setItem(SAVED_TEXT_KEY, text)
      return !fails
    },
  })
  return (
    <>
      <Input
        aria-label="Saved on leaving"
        placeholder="Saved on leaving"
        value={text}
        onChange={(event) => setText(event.target.value)}
      />
      <Toggle label="Saving fails" checked={fails} onChange={setFails} />
    </>
  )
}

function Draft() {
  const [text, setText] = useState('')
  useDraftLeaveGuard({ dirty: text !== '', discard: () => setText('') })
  return <Input aria-label="Draft" placeholder="Draft" value={text} onChange={(event) => setText(event.target.value)} />
}

function Upload() {
  const [isUploading, setUploading] = useState(false)
  useEffect(() => (isUploading ? holdPendingUpload() : undefined), [isUploading])
  return <Toggle label="Upload under way" checked={isUploading} onChange={setUploading} />
}

function Crash() {
  const [hasCrashed, setCrashed] = useState(false)
  if (hasCrashed) throw new Error('Crashed on purpose')
  return (
    <Button variant="outline" onClick={() => setCrashed(true)}>
      Crash
    </Button>
  )
}
