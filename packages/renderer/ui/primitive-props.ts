import { type ComponentProps, type ElementType, isValidElement, type ReactNode } from 'react'

/** What a primitive takes from its caller. Class names are plain text, so that they can be joined with our own. */
export type PrimitiveProps<Primitive extends ElementType> = Omit<ComponentProps<Primitive>, 'className'> & {
  className?: string
}

/** With `asChild` a single child element is drawn instead of the primitive's own. */
export function asChildProps(asChild: boolean | undefined, children: ReactNode) {
  return asChild === true && isValidElement(children) ? { render: children } : { children }
}
