import { type FormEvent, useId, useRef, useState } from 'react'
import { errorUserText } from '#renderer/foundation/errors/api-error-toast'
import * as m from '#renderer/messages/connectors'
import { settingsSave } from '#renderer/messages/settings'
import { uiCancel } from '#renderer/messages/ui'
import { Button } from '#renderer/ui/button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#renderer/ui/dialog'
import { useFocusReturn } from '#renderer/ui/focus-return'
import { Input } from '#renderer/ui/input'
import { Spinner } from '#renderer/ui/spinner'
import type { CustomConnector } from '../custom-connector'
import { AccessTokenField } from './access-token-field'
import { type ConnectorFormValues, formValuesOf } from './connector-form'
import { ConnectorIconField } from './connector-icon-field'
import { type EndpointCheck, validateMcpEndpointUrl } from './endpoint-url'
import { CustomConnectorField, CustomConnectorHelperText } from './form-field'
import { useConnectorIconUpload } from './use-connector-icon-upload'

const REFUSALS = {
  invalid: m.ownConnectorEndpointInvalid,
  scheme: m.ownConnectorEndpointScheme,
  fragment: m.ownConnectorEndpointFragment,
}

const MAX_NAME_LENGTH = 80

interface CustomConnectorDialogProps {
  /** Absent for a new one. */
  readonly connector?: CustomConnector
  readonly onClose: () => void
  /** Rejects when nothing was saved. */
  readonly onSave: (values: ConnectorFormValues) => Promise<unknown>
}

/** Mounted anew for each form, so that no typed token stays behind. */
export function CustomConnectorDialog({ connector, onClose, onSave }: CustomConnectorDialogProps) {
  const [values, setValues] = useState(() => formValuesOf(connector))
  const [isSaving, setIsSaving] = useState(false)
  const [isEndpointChecked, setIsEndpointChecked] = useState(false)
  const [failure, setFailure] = useState<string | null>(null)
  const nameField = useRef<HTMLInputElement>(null)
  const endpointField = useRef<HTMLInputElement>(null)
  const focusReturn = useFocusReturn()
  const id = useId()
  const change = (part: Partial<ConnectorFormValues>) => setValues((last) => ({ ...last, ...part }))
  const upload = useConnectorIconUpload((icon) => change({ icon }))
  const check = validateMcpEndpointUrl(values.endpoint)
  const isMoved = connector !== undefined && values.endpoint.trim() !== connector.endpoint
  const losesToken = isMoved && connector.hasAccessToken && values.token.kind === 'keep'

  async function submit(event: FormEvent): Promise<void> {
    event.preventDefault()
    if (isSaving || upload.status.kind === 'uploading') return
    setIsEndpointChecked(true)
    if (!check.ok) {
      endpointField.current?.focus()
      return
    }
    setIsSaving(true)
    setFailure(null)
    try {
      await onSave(values)
      onClose()
    } catch (error) {
      setFailure(errorUserText(error, m.connectorChangeFailed))
      setIsSaving(false)
    }
  }

  return (
    <Dialog open onOpenChange={(open) => open || isSaving || onClose()}>
      <DialogContent
        className="max-h-[85dvh] sm:max-w-112"
        {...focusReturn}
        initialFocus={() => {
          focusReturn.initialFocus()
          return nameField.current
        }}
      >
        <form noValidate className="contents" onSubmit={(event) => void submit(event)}>
          <DialogHeader>
            <DialogTitle>{connector ? m.ownConnectorEdit() : m.ownConnectorAdd()}</DialogTitle>
            {!connector && <DialogDescription>{m.ownConnectorAddHint()}</DialogDescription>}
          </DialogHeader>
          <ConnectorIconField
            name={values.name}
            currentUrl={connector?.iconUrl ?? ''}
            value={values.icon}
            upload={upload}
            disabled={isSaving}
          />
          <CustomConnectorField id={`${id}-name`} label={m.ownConnectorName()}>
            <Input
              id={`${id}-name`}
              ref={nameField}
              required
              maxLength={MAX_NAME_LENGTH}
              disabled={isSaving}
              value={values.name}
              onChange={({ target }) => change({ name: target.value })}
            />
          </CustomConnectorField>
          <CustomConnectorField
            id={`${id}-endpoint`}
            label={m.ownConnectorEndpoint()}
            helper={<EndpointHelp id={`${id}-endpoint-help`} check={check} isChecked={isEndpointChecked} />}
          >
            <Input
              id={`${id}-endpoint`}
              ref={endpointField}
              required
              type="url"
              spellCheck={false}
              placeholder="https://example.com/mcp"
              disabled={isSaving}
              aria-invalid={isEndpointChecked && !check.ok}
              aria-describedby={`${id}-endpoint-help`}
              value={values.endpoint}
              onBlur={() => setIsEndpointChecked(values.endpoint !== '')}
              onChange={({ target }) => change({ endpoint: target.value })}
            />
          </CustomConnectorField>
          <AccessTokenField
            id={`${id}-token`}
            mode={connector ? 'edit' : 'create'}
            hasAccessToken={connector?.hasAccessToken === true && !isMoved}
            draft={values.token}
            disabled={isSaving}
            notice={losesToken ? m.accessTokenOtherServer() : undefined}
            onChange={(token) => change({ token })}
          />
          {failure && (
            <p role="alert" className="text-xs text-destructive">
              {failure}
            </p>
          )}
          <DialogFooter>
            <Button variant="ghost" disabled={isSaving} onClick={onClose}>
              {uiCancel()}
            </Button>
            <Button type="submit" disabled={isSaving || values.name.trim() === '' || values.endpoint.trim() === ''}>
              {isSaving && <Spinner data-icon="inline-start" className="size-3.5" />}
              {connector ? settingsSave() : m.ownConnectorAdd()}
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  )
}

interface EndpointHelpProps {
  readonly id: string
  readonly check: EndpointCheck
  /** An address that is still being typed is not refused yet. */
  readonly isChecked: boolean
}

function EndpointHelp({ id, check, isChecked }: EndpointHelpProps) {
  if (!isChecked) return null
  if (!check.ok) {
    return (
      <CustomConnectorHelperText id={id} isError>
        {REFUSALS[check.reason]()}
      </CustomConnectorHelperText>
    )
  }
  return check.hint && <CustomConnectorHelperText id={id}>{m.ownConnectorEndpointPath()}</CustomConnectorHelperText>
}
