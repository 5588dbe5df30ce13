export const PICTURE_TYPES = ['image/png', 'image/jpeg', 'image/webp', 'image/gif']
export const MAX_PICTURE_BYTES = 10 * 1024 ** 2

/** Whether the file can become somebody's picture. Its type only reflects its name, so the content is decoded too. */
export async function isUsablePicture(file: File): Promise<boolean> {
  if (!PICTURE_TYPES.includes(file.type) || file.size > MAX_PICTURE_BYTES) return false
  const bitmap = await createImageBitmap(file).catch(() => null)
  bitmap?.close()
  return bitmap !== null
}
