/** Opens the system's file dialog. Resolves to no files when it is cancelled. */
export function pickFiles(): Promise<File[]> {
  const input = Object.assign(document.createElement('input'), { type: 'file', multiple: true, hidden: true })
  document.body.append(input)
  return new Promise((resolve) => {
    function finish(): void {
      resolve([...(input.files ?? [])])
      input.remove()
    }
    input.addEventListener('change', finish)
    input.addEventListener('cancel', finish)
    input.click()
  })
}
