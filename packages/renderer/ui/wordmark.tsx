import type { ComponentProps } from 'react'

const LETTERS = [
  'M5 3.6v8.6c0 1.9 1 2.8 2.7 2.8M2 7.2h5.6',
  'M11.4 11H19a3.9 3.9 0 1 0-1.3 2.9',
  'M28 8.5c-.5-.9-1.4-1.4-2.6-1.4-1.5 0-2.5.8-2.5 1.9 0 2.7 5.4 1.2 5.4 4 0 1.2-1.1 2-2.7 2-1.3 0-2.4-.5-2.9-1.5',
  'M37 8.5c-.5-.9-1.4-1.4-2.6-1.4-1.5 0-2.5.8-2.5 1.9 0 2.7 5.4 1.2 5.4 4 0 1.2-1.1 2-2.7 2-1.3 0-2.4-.5-2.9-1.5',
  'M48.8 7.1V15M40.8 11a4 4 0 1 0 8 0 4 4 0 1 0-8 0',
  'M53.6 3.2V15h5.6',
  'M79 15V7.1M79 10.2a2.9 3 0 0 1 5.8 0V15M84.8 10.2a2.9 3 0 0 1 5.8 0V15',
].join('')

/** The product's name as it is written everywhere: its two loops are one thread. */
export function TessaLoomWordmarkLogo(props: ComponentProps<'svg'>) {
  return (
    <svg
      role="img"
      aria-label="tessaLoom"
      width="93.14"
      height="20"
      viewBox="0 0 93.14 20"
      fill="none"
      strokeWidth="1.9"
      strokeLinecap="round"
      strokeLinejoin="round"
      {...props}
    >
      <path stroke="currentColor" d={LETTERS} />
      <path stroke="var(--brand)" d="M60.9 11a4 4 0 1 0 8 0 4 4 0 1 0-8 0M67.3 11a4 4 0 1 0 8 0 4 4 0 1 0-8 0" />
    </svg>
  )
}

/** The product's sign, for places that are too small for its name. */
export function TessaLoomMark(props: ComponentProps<'svg'>) {
  return (
    <svg
      aria-hidden="true"
      width="24"
      height="24"
      viewBox="0 0 24 24"
      fill="none"
      strokeWidth="2.5"
      strokeLinecap="round"
      {...props}
    >
      <path stroke="currentColor" d="M12 3.2v17.6M6.4 7.6v8.8M17.6 7.6v8.8" />
      <path stroke="var(--mark-thread, var(--brand))" d="M2.6 12h18.8" />
    </svg>
  )
}
