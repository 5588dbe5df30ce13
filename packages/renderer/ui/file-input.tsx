import type { ComponentProps } from 'react'

interface FileInputProps extends Pick<ComponentProps<'input'>, 'ref' | 'accept' | 'multiple'> {
  onPick(files: [File, ...File[]]): void
}

/** Shows nothing. The button beside it opens the system's file dialog by calling `click()`. */
export function FileInput({ onPick, ...props }: FileInputProps) {
  return (
    <input
      {...props}
      hidden
      type="file"
      onChange={({ currentTarget: input }) => {
        const [file, ...others] = input.files ?? []
        // Otherwise choosing the same file again raises no event.
        input.value = ''
        if (file !== undefined) onPick([file, ...others])
      }}
    />
  )
}
