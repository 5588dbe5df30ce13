import type { Ref } from 'react'
import { flushSync } from 'react-dom'
import * as m from '#renderer/messages/connectors'
import { uiCancel, uiUndo } from '#renderer/messages/ui'
import { Button } from '#renderer/ui/button'
import { Input } from '#renderer/ui/input'
import type { AccessTokenDraft } from './access-token-draft'
import { CustomConnectorField, CustomConnectorHelperText } from './form-field'

interface AccessTokenFieldProps {
  readonly id: string
  readonly mode: 'create' | 'edit'
  readonly hasAccessToken: boolean
  readonly draft: AccessTokenDraft
  readonly disabled: boolean
  /** Said in place of the usual help. */
  readonly notice?: string
  readonly error?: string
  readonly inputRef: Ref<HTMLInputElement>
  readonly onChange: (draft: AccessTokenDraft) => void
}

function TokenState({ draft, hasAccessToken }: Pick<AccessTokenFieldProps, 'draft' | 'hasAccessToken'>) {
  if (draft.kind === 'clear') return m.accessTokenWillBeRemoved()
  if (!hasAccessToken) return m.accessTokenNone()
  return (
    <>
      <span aria-hidden="true">••••••••••••</span>
      <span className="sr-only">{m.accessTokenSaved()}</span>
    </>
  )
}

/** The token is written only; what is stored never comes back to the page. */
export function AccessTokenField(props: AccessTokenFieldProps) {
  const { id, mode, hasAccessToken, draft, disabled, notice, error, inputRef, onChange } = props
  const stays = mode === 'edit' && draft.kind === 'keep' && hasAccessToken ? m.accessTokenStays() : undefined
  const help = error ?? notice ?? stays
  const isError = error !== undefined
  const helperId = `${id}-${isError ? 'error' : 'help'}`
  const helper = help && (
    <CustomConnectorHelperText id={helperId} isError={isError}>
      {help}
    </CustomConnectorHelperText>
  )
  const describedBy = help ? helperId : undefined

  if (draft.kind === 'input') {
    function leaveInput(kind: 'keep' | 'clear'): void {
      flushSync(() => onChange({ kind }))
      // The button that takes the input's place.
      document.getElementById(id)?.focus()
    }
    return (
      <CustomConnectorField id={id} label={m.accessTokenLabel()} helper={helper}>
        <div className="flex gap-2">
          <Input
            id={id}
            ref={inputRef}
            autoFocus
            type="password"
            autoComplete="off"
            spellCheck={false}
            readOnly={disabled}
            aria-invalid={isError}
            aria-describedby={describedBy}
            value={draft.value}
            onChange={({ target }) => onChange({ ...draft, value: target.value })}
          />
          <Button variant="ghost" disabled={disabled} onClick={() => leaveInput(draft.previous)}>
            {uiCancel()}
          </Button>
        </div>
      </CustomConnectorField>
    )
  }

  const { kind } = draft
  const action = hasAccessToken ? m.accessTokenReplace() : m.accessTokenAdd()
  return (
    <CustomConnectorField id={id} label={m.accessTokenLabel()} optional={mode === 'create'} helper={helper}>
      <div className="flex min-h-9 items-center gap-1 rounded-md border border-dashed border-input py-1 ps-2.5 pe-1 text-xs">
        <span className="min-w-0 flex-1 text-muted-foreground">
          <TokenState draft={draft} hasAccessToken={hasAccessToken} />
        </span>
        <Button
          id={id}
          variant="ghost"
          size="sm"
          disabled={disabled}
          // The field's label would replace the button's own name.
          aria-label={action}
          aria-describedby={describedBy}
          onClick={() => onChange({ kind: 'input', value: '', previous: kind })}
        >
          {action}
        </Button>
        {mode === 'edit' && (hasAccessToken || kind === 'clear') && (
          <Button
            variant="ghost"
            size="sm"
            disabled={disabled}
            className={kind === 'keep' ? 'text-destructive hover:text-destructive' : undefined}
            onClick={() => onChange({ kind: kind === 'keep' ? 'clear' : 'keep' })}
          >
            {kind === 'keep' ? m.ownConnectorRemove() : uiUndo()}
          </Button>
        )}
      </div>
    </CustomConnectorField>
  )
}
