import { recordOnly } from '../control/recorder'
import { HostObject } from '../host-object'

/** Images are never drawn here. */
class NativeImage extends HostObject {}
recordOnly(NativeImage, ['setTemplateImage'])

class NativeImageModule extends HostObject {
  createFromBuffer(): NativeImage {
    return new NativeImage()
  }
}

export const nativeImage = new NativeImageModule()
