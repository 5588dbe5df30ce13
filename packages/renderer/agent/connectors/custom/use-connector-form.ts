import { type FormEvent, useRef, useState } from 'react'
import type { CustomConnector } from '#renderer/data/connections/custom-connector'
import type { Sent, SentSlot } from '#renderer/foundation/changes/send-once'
import { errorUserText } from '#renderer/foundation/errors/api-error-toast'
import { connectorChangeFailed } from '#renderer/messages/connectors'
import type { CustomConnectorInput } from '#shared/backend-api/connectors'
import type { AccessTokenDraft } from './access-token-draft'
import { type ConnectorFormValues, formValuesOf } from './connector-form'
import { validateMcpEndpointUrl } from './endpoint-url'
import { useConnectorIconUpload } from './use-connector-icon-upload'

export interface ConnectorFormOptions {
  /** Absent for a new one. */
  readonly connector?: CustomConnector
  readonly onClose: () => void
  /** Rejects when nothing was saved. */
  readonly onSave: (values: ConnectorFormValues, sent: SentSlot<CustomConnectorInput>) => Promise<unknown>
}

/** The state of one form. An address is checked when the user leaves it, or saves; a token when the user saves. */
export function useConnectorForm({ connector, onClose, onSave }: ConnectorFormOptions) {
  const [values, setValues] = useState(() => formValuesOf(connector))
  const [isEndpointChecked, setIsEndpointChecked] = useState(false)
  const [isTokenMissing, setIsTokenMissing] = useState(false)
  const [isSaving, setIsSaving] = useState(false)
  const [failure, setFailure] = useState<string | null>(null)
  const sent = useRef<Sent<CustomConnectorInput>>(undefined)
  const endpointField = useRef<HTMLInputElement>(null)
  const tokenField = useRef<HTMLInputElement>(null)
  const change = (part: Partial<ConnectorFormValues>) => setValues((last) => ({ ...last, ...part }))
  const upload = useConnectorIconUpload((icon) => change({ icon }))
  const endpoint = validateMcpEndpointUrl(values.endpoint)

  async function submit(event: FormEvent): Promise<void> {
    event.preventDefault()
    if (isSaving || upload.status.kind === 'uploading') return
    setIsEndpointChecked(true)
    if (!endpoint.ok) {
      endpointField.current?.focus()
      return
    }
    if (values.token.kind === 'input' && values.token.value.trim() === '') {
      setIsTokenMissing(true)
      tokenField.current?.focus()
      return
    }
    setIsSaving(true)
    setFailure(null)
    try {
      await onSave(values, sent)
      onClose()
    } catch (error) {
      setFailure(errorUserText(error, connectorChangeFailed))
      setIsSaving(false)
    }
  }

  return {
    values,
    change,
    upload,
    /** Undefined while the address is still being typed. */
    endpointCheck: isEndpointChecked ? endpoint : undefined,
    checkEndpoint: () => setIsEndpointChecked(values.endpoint !== ''),
    endpointField,
    changeToken(token: AccessTokenDraft): void {
      setIsTokenMissing(false)
      change({ token })
    },
    isTokenMissing,
    tokenField,
    isSaving,
    failure,
    submit,
  }
}
