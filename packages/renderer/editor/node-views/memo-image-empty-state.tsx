/*
 * Shows the placeholder of an image that has no picture yet and offers two ways to fill it: a file
 * or an address. Both results go to the parent through callbacks, and nothing is stored here but
 * the state of the controls.
 */
import { useRef, useState } from 'react'
import { sanitizeImageUrl } from '#renderer/markdown/syntax/sanitize-url'
import * as m from '#renderer/messages/editor'
import { Button } from '#renderer/ui/button'
import { FileInput } from '#renderer/ui/file-input'
import { Input } from '#renderer/ui/input'
import { ImageGlyph, LinkGlyph } from '../editor-glyphs'

interface MemoImageEmptyStateProps {
  /**
   * Gets the first file of the picker's selection.
   */
  onPickFile(file: File): void
  /**
   * Gets the address as typed, once it has passed the checks in `ImageUrlForm`.
   */
  onSubmitUrl(url: string): void
}

export function MemoImageEmptyState({ onPickFile, onSubmitUrl }: MemoImageEmptyStateProps) {
  // Goes from `buttons` to `url` and not back, so the address field stays until the component is
  // unmounted.
  const [mode, setMode] = useState<'buttons' | 'url'>('buttons')
  // Lets the styled button open the file dialog by passing its click on to the input.
  const fileInput = useRef<HTMLInputElement>(null)

  return (
    <span
      data-testid="image-empty"
      className="flex h-30 flex-col items-center justify-center gap-2 rounded-lg border border-dashed border-input px-4 text-row text-muted-foreground"
    >
      {mode === 'url' ? (
        <ImageUrlForm onSubmit={onSubmitUrl} />
      ) : (
        <>
          <ImageGlyph className="size-5" />
          {m.editorImagePrompt()}
          <span className="flex gap-2">
            <Button variant="outline" data-testid="image-empty-pick-file" onClick={() => fileInput.current?.click()}>
              <ImageGlyph />
              {m.editorImagePickFile()}
            </Button>
            <Button variant="outline" data-testid="image-empty-url-mode" onClick={() => setMode('url')}>
              <LinkGlyph />
              {m.editorImageUseUrl()}
            </Button>
          </span>
          <FileInput ref={fileInput} accept="image/*" onPick={([file]) => onPickFile(file)} />
        </>
      )}
    </span>
  )
}

function ImageUrlForm({ onSubmit }: { onSubmit(url: string): void }) {
  const [value, setValue] = useState('')
  const [invalid, setInvalid] = useState(false)
  // The address must be absolute and accepted by the sanitizer. `example.com/a.png` has no scheme,
  // so it fails to parse and shows the error instead of being submitted.
  const submit = () => (URL.canParse(value) && sanitizeImageUrl(value) !== null ? onSubmit(value) : setInvalid(true))

  return (
    <>
      <span className="flex w-full max-w-96 gap-2">
        <Input
          autoFocus
          type="url"
          data-testid="image-empty-url-input"
          placeholder="https://..."
          aria-label={m.editorLinkAddress()}
          aria-invalid={invalid}
          value={value}
          onChange={({ target }) => {
            setValue(target.value)
            // The error disappears with the next edit, and the address is not checked again until
            // it is submitted.
            setInvalid(false)
          }}
          onKeyDown={(event) => {
            if (event.key !== 'Enter') return
            // There is no form element here, so Enter is handled by hand and its default action is
            // stopped.
            event.preventDefault()
            submit()
          }}
        />
        <Button variant="secondary" data-testid="image-empty-url-submit" onClick={submit}>
          {m.editorImageSubmit()}
        </Button>
      </span>
      {invalid && (
        <span role="alert" className="text-xs text-destructive">
          {m.editorInvalidUrl()}
        </span>
      )}
    </>
  )
}
