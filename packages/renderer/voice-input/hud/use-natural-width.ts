import { type RefObject, useLayoutEffect } from 'react'

/**
 * Reports how wide the element is laid out, before it is painted. It is measured once for each `content`, and once more
 * when the page's fonts are there.
 */
export function useNaturalWidth(
  element: RefObject<HTMLElement | null>,
  content: string,
  onChange: (width: number) => void,
): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: another content has another width
  useLayoutEffect(() => {
    let isCurrent = true
    function measure(): void {
      const width = element.current?.offsetWidth ?? 0
      if (isCurrent && width > 0) onChange(width)
    }
    measure()
    void document.fonts.ready.then(measure)
    return () => {
      isCurrent = false
    }
  }, [element, content, onChange])
}
