import mermaid from 'mermaid'

let drawings = 0

/** A shape can name a picture. The diagram is drawn without it, since its address can carry words out. */
function withoutPictures(svg: string): string {
  const page = new DOMParser().parseFromString(svg, 'image/svg+xml')
  for (const picture of page.querySelectorAll('image')) picture.remove()
  return new XMLSerializer().serializeToString(page)
}

/** Returns the diagram as SVG. Rejects a source that is not a diagram. */
export async function drawDiagram(source: string, dark: boolean): Promise<string> {
  const style = getComputedStyle(document.documentElement)
  const token = (name: string) => style.getPropertyValue(`--${name}`).trim()
  mermaid.initialize({
    startOnLoad: false,
    securityLevel: 'strict',
    suppressErrorRendering: true,
    theme: 'base',
    fontFamily: token('font-family-sans'),
    themeVariables: {
      darkMode: dark,
      fontSize: '13px',
      background: token('background'),
      primaryColor: token('muted'),
      primaryBorderColor: token('input'),
      primaryTextColor: token('foreground'),
      lineColor: token('muted-foreground'),
      edgeLabelBackground: token('background'),
    },
  })
  drawings += 1
  return withoutPictures((await mermaid.render(`diagram-${drawings}`, source)).svg)
}
