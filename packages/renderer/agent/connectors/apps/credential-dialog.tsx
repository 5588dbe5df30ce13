import { type FormEvent, useState } from 'react'
import { errorUserText } from '#renderer/foundation/errors/api-error-toast'
import { getBusinessCode } from '#renderer/foundation/http/request-errors'
import * as m from '#renderer/messages/connectors'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '#renderer/ui/dialog'
import { Field, FieldLabel } from '#renderer/ui/field'
import { useFocusReturn } from '#renderer/ui/focus-return'
import { FormFooter } from '#renderer/ui/form-footer'
import { Input } from '#renderer/ui/input'
import { API_CODE } from '#shared/backend-api/codes'
import type { CredentialField } from '#shared/backend-api/connectors'
import { findCard } from '../../catalogue/use-card-deletion'

/** An app that is connected by entering something. */
export interface CredentialRequest {
  readonly provider: string
  readonly name: string
  readonly fields: readonly CredentialField[]
}

interface CredentialDialogProps {
  readonly request: CredentialRequest
  readonly onClose: () => void
  readonly onSubmit: (provider: string, credentials: Record<string, string>) => Promise<unknown>
}

/** Mounted anew for each request, so that nothing that was entered stays behind. */
export function CredentialDialog({ request, onClose, onSubmit }: CredentialDialogProps) {
  const { provider, name, fields } = request
  const [values, setValues] = useState<Readonly<Record<string, string>>>({})
  const [isSending, setIsSending] = useState(false)
  const [failure, setFailure] = useState<string | null>(null)
  // The details from which it was opened are closed by then.
  const focusReturn = useFocusReturn(undefined, () => findCard(name)?.querySelector('button') ?? undefined)
  const isComplete = fields.every(({ key }) => values[key]?.trim())

  async function submit(event: FormEvent): Promise<void> {
    event.preventDefault()
    if (!isComplete || isSending) return
    setIsSending(true)
    setFailure(null)
    try {
      await onSubmit(provider, Object.fromEntries(fields.map(({ key }) => [key, values[key]?.trim() ?? ''])))
      onClose()
    } catch (error) {
      const isRefused = getBusinessCode(error) === API_CODE.credentialsRefused
      setFailure(
        isRefused ? m.credentialsRefused({ name }) : errorUserText(error, () => m.connectorConnectFailed({ name })),
      )
      setIsSending(false)
    }
  }

  return (
    <Dialog open disablePointerDismissal onOpenChange={(open) => open || isSending || onClose()}>
      <DialogContent {...focusReturn}>
        <form className="contents" onSubmit={(event) => void submit(event)}>
          <DialogHeader>
            <DialogTitle>{m.credentialsTitle({ name })}</DialogTitle>
            <DialogDescription>{m.credentialsHint({ name })}</DialogDescription>
          </DialogHeader>
          {fields.map(({ key, label, secret }) => (
            <Field key={key}>
              <FieldLabel>{label}</FieldLabel>
              <Input
                type={secret ? 'password' : 'text'}
                autoComplete="off"
                spellCheck={false}
                readOnly={isSending}
                value={values[key] ?? ''}
                onChange={({ target }) => setValues({ ...values, [key]: target.value })}
              />
            </Field>
          ))}
          {failure && (
            <p role="alert" className="text-xs text-destructive">
              {failure}
            </p>
          )}
          <FormFooter saveLabel={m.connectorConnect()} canSave={isComplete} isSaving={isSending} onCancel={onClose} />
        </form>
      </DialogContent>
    </Dialog>
  )
}
