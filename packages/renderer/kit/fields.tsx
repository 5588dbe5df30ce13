import { useState } from 'react'
import { CodeField } from '#renderer/ui/code-field'
import { Field, FieldDescription, FieldError, FieldLabel } from '#renderer/ui/field'
import { Input } from '#renderer/ui/input'
import { Kbd } from '#renderer/ui/kbd'
import { ResourceAvatar } from '#renderer/ui/resource-avatar'
import { Spinner } from '#renderer/ui/spinner'
import { StageBadge } from '#renderer/ui/stage-badge'
import { Switch } from '#renderer/ui/switch'
import { Textarea } from '#renderer/ui/textarea'
import { UserAvatar } from '#renderer/ui/user-avatar'
import { Plate } from './plate'

export function FieldsPlate() {
  return (
    <Plate title="Fields and switches" className="col-span-5">
      <div className="grid grid-cols-2 gap-2.5">
        <Input aria-label="Title" defaultValue="Tide mill exhibition" />
        <Input aria-label="Folder" placeholder="Folder name" data-show="focus" />
        <Input aria-label="E-mail" aria-invalid defaultValue="ida@reading-room" />
        <Input aria-label="Fixed" disabled defaultValue="Not editable" />
        <Textarea
          aria-label="Note"
          className="col-span-2"
          defaultValue="Doors at six. Short welcome, then straight to the wheel."
        />
        <Field invalid className="col-span-2">
          <FieldLabel>Name des Ordners</FieldLabel>
          <Input defaultValue="Reisekostenabrechnung" />
          <FieldDescription>Höchstens 50 Zeichen.</FieldDescription>
          <FieldError match>Dieser Name ist schon vergeben.</FieldError>
        </Field>
      </div>
      <div className="mt-5 flex flex-wrap items-center gap-4">
        <Switch aria-label="On" defaultChecked />
        <Switch aria-label="Off" />
        <Switch aria-label="On, with focus" defaultChecked data-show="focus" />
        <Switch aria-label="On, disabled" defaultChecked disabled />
        <Switch aria-label="Small, on" size="sm" defaultChecked />
        <Switch aria-label="Small, off" size="sm" />
        <Spinner className="text-muted-foreground" />
        <StageBadge>Beta</StageBadge>
      </div>
      <div className="mt-4 flex flex-wrap items-center gap-4">
        <span className="flex gap-1">
          <Kbd>Esc</Kbd>
          <Kbd>⌘</Kbd>
          <Kbd>K</Kbd>
        </span>
        <ResourceAvatar name=" évora" size={25} />
        <ResourceAvatar name="Calendar" iconUrl="/missing.png" />
        <UserAvatar alt="Ida Brandsen" />
        <UserAvatar alt="Ida Brandsen" size={32} />
        <UserAvatar alt="Ida Brandsen" isLoading />
      </div>
    </Plate>
  )
}

export function CodeFieldPlate() {
  const [code, setCode] = useState('409')
  return (
    <Plate title="One-time code" className="col-span-5">
      <CodeField label="Code" length={6} value={code} onValueChange={setCode} />
    </Plate>
  )
}
