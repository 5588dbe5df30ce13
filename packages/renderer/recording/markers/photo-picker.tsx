import { useRef, useState } from 'react'
import { hasFileChanged } from '#renderer/data/notes/upload-file'
import { MaterialSymbolIconImage, MaterialSymbolIconPhotoCamera } from '#renderer/icons/audio-icons'
import {
  markerAddPhoto,
  markerChoosePicture,
  markerPhotoRefused,
  markerTakePhoto,
} from '#renderer/messages/recording-panels'
import { Dialog, DialogContent } from '#renderer/ui/dialog'
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from '#renderer/ui/dropdown-menu'
import { FileInput } from '#renderer/ui/file-input'
import { toastApi } from '#renderer/ui/toast-api'
import { ToolbarButton } from '../capsule/panel-frame'
import { PhotoCapture } from './photo-capture'

interface PhotoPickerProps {
  disabled: boolean
  onPickPhoto(file: File): void
}

export function PhotoPicker({ disabled, onPickPhoto }: PhotoPickerProps) {
  const input = useRef<HTMLInputElement>(null)
  const [isCapturing, setCapturing] = useState(false)

  async function pick(file: File): Promise<void> {
    if (await hasFileChanged(file)) toastApi.error(markerPhotoRefused())
    else onPickPhoto(file)
  }

  return (
    <>
      <DropdownMenu>
        <DropdownMenuTrigger disabled={disabled} render={<ToolbarButton label={markerAddPhoto()} />}>
          <MaterialSymbolIconPhotoCamera />
        </DropdownMenuTrigger>
        <DropdownMenuContent side="top" align="end">
          <DropdownMenuItem onClick={() => setCapturing(true)}>
            <MaterialSymbolIconPhotoCamera />
            {markerTakePhoto()}
          </DropdownMenuItem>
          <DropdownMenuItem onClick={() => input.current?.click()}>
            <MaterialSymbolIconImage />
            {markerChoosePicture()}
          </DropdownMenuItem>
        </DropdownMenuContent>
      </DropdownMenu>
      <FileInput ref={input} accept="image/*" onPick={([file]) => void pick(file)} />
      <Dialog open={isCapturing && !disabled} onOpenChange={setCapturing}>
        <DialogContent className="sm:max-w-140">
          <PhotoCapture
            onPhoto={(file) => {
              setCapturing(false)
              onPickPhoto(file)
            }}
          />
        </DialogContent>
      </Dialog>
    </>
  )
}
