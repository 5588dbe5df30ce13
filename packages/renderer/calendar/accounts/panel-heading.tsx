/**
 * Renders a short text as a small, muted third-level heading.
 */
export function PanelHeading({ children }: { readonly children: string }) {
  return <h3 className="px-1.5 pt-2.5 pb-1 text-xs font-medium text-muted-foreground">{children}</h3>
}
