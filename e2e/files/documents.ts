import { utils, write } from '@e965/xlsx'
import { strToU8, zipSync } from 'fflate'

const OFFICE = 'http://schemas.openxmlformats.org'
const RELATIONSHIP = `${OFFICE}/officeDocument/2006/relationships`

function zip(parts: Record<string, string>): Uint8Array {
  return zipSync(Object.fromEntries(Object.entries(parts).map(([name, xml]) => [name, strToU8(xml)])))
}

function relationships(...entries: [id: string, type: string, target: string][]): string {
  const list = entries.map(
    ([id, type, target]) =>
      `<Relationship Id="${id}" Type="${RELATIONSHIP}/${type}" Target="${target}"${target.includes(':') ? ' TargetMode="External"' : ''}/>`,
  )
  return `<Relationships xmlns="${OFFICE}/package/2006/relationships">${list.join('')}</Relationships>`
}

/** Tries to run a script by a link and by embedded HTML, to restyle the window and to call home. */
export function hostileDocx(text: string): Uint8Array {
  const namespaces = `xmlns:w="${OFFICE}/wordprocessingml/2006/main" xmlns:r="${RELATIONSHIP}"`
  const run = (content: string) => `<w:r><w:t>${content}</w:t></w:r>`
  const links = `<w:hyperlink r:id="bad">${run('Bad link')}</w:hyperlink><w:hyperlink r:id="good">${run('Good link')}</w:hyperlink>`
  return zip({
    '_rels/.rels': relationships(['main', 'officeDocument', 'word/document.xml']),
    'word/_rels/document.xml.rels': relationships(
      ['bad', 'hyperlink', "javascript:document.title='UNSAFE'"],
      ['good', 'hyperlink', 'https://mill.example/tides'],
      ['html', 'aFChunk', 'chunk.html'],
      ['styles', 'styles', 'styles.xml'],
    ),
    'word/document.xml': `<w:document ${namespaces}><w:body><w:p>${run(text)}</w:p><w:p>${links}</w:p><w:altChunk r:id="html"/></w:body></w:document>`,
    'word/styles.xml': `<w:styles ${namespaces}><w:style w:type="paragraph" w:styleId="x"><w:rPr><w:color w:val="a}header{display:none}p{background:url(https://mill.example/seen)}b{c:d"/></w:rPr></w:style></w:styles>`,
    'word/chunk.html': "<script>top.document.title='UNSAFE'</script>",
  })
}

export function longDocx(lines: readonly string[]): Uint8Array {
  const namespaces = `xmlns:w="${OFFICE}/wordprocessingml/2006/main"`
  const paragraphs = lines.map((line) => `<w:p><w:r><w:t>${line}</w:t></w:r></w:p>`)
  return zip({
    '_rels/.rels': relationships(['main', 'officeDocument', 'word/document.xml']),
    'word/document.xml': `<w:document ${namespaces}><w:body>${paragraphs.join('')}</w:body></w:document>`,
  })
}

/** Someone proposes to delete a text. */
export function revisedDocx(text: string): Uint8Array {
  const deleted = `<w:del w:id="1" w:author="Ida"><w:r><w:delText>${text}</w:delText></w:r></w:del>`
  return zip({
    '_rels/.rels': relationships(['main', 'officeDocument', 'word/document.xml']),
    'word/document.xml': `<w:document xmlns:w="${OFFICE}/wordprocessingml/2006/main"><w:body><w:p>${deleted}</w:p></w:body></w:document>`,
  })
}

/** Its only text is in a box, as older versions of the format describe it. */
export function boxedDocx(text: string): Uint8Array {
  const box = `<v:rect style="width:200pt;height:40pt"><v:textbox><w:txbxContent><w:p><w:r><w:t>${text}</w:t></w:r></w:p></w:txbxContent></v:textbox></v:rect>`
  return zip({
    '_rels/.rels': relationships(['main', 'officeDocument', 'word/document.xml']),
    'word/document.xml': `<w:document xmlns:w="${OFFICE}/wordprocessingml/2006/main" xmlns:v="urn:vml"><w:body><w:p><w:r><w:pict>${box}</w:pict></w:r></w:p></w:body></w:document>`,
  })
}

/** A long header, to be drawn on each of many pages. */
export function explosiveDocx(): Uint8Array {
  const pages = '<p><r><br type="page"/></r></p>'.repeat(100)
  return zip({
    '_rels/.rels': relationships(['main', 'officeDocument', 'word/document.xml']),
    'word/_rels/document.xml.rels': relationships(['top', 'header', 'header.xml']),
    'word/document.xml': `<document><body>${pages}<sectPr><headerReference type="default" id="top"/></sectPr></body></document>`,
    'word/header.xml': `<hdr><p><r><t>${'tide '.repeat(50_000)}</t></r></p></hdr>`,
  })
}

/** Each of its placeholders is looked up among all shapes of the layout. */
export function explosivePptx(): Uint8Array {
  const tree = (shapes: string) => `<sld><cSld><spTree>${shapes}</spTree></cSld></sld>`
  return zip({
    'ppt/presentation.xml': '<presentation><sldId id="one"/></presentation>',
    'ppt/_rels/presentation.xml.rels': relationships(['one', 'slide', 'slide.xml']),
    'ppt/_rels/slide.xml.rels': relationships(['layout', 'slideLayout', 'layout.xml']),
    'ppt/slide.xml': tree('<sp><nvSpPr><nvPr><ph/></nvPr></nvSpPr></sp>'.repeat(1000)),
    'ppt/layout.xml': tree('<sp/>'.repeat(1000)),
  })
}

/** Each group shows the one before ten times. */
export function explosiveSvg(): string {
  const groups = Array.from(
    { length: 9 },
    (_, level) => `<g id="g${level + 1}">${`<use href="#g${level}"/>`.repeat(10)}</g>`,
  )
  return `<svg xmlns="http://www.w3.org/2000/svg"><rect id="g0" width="9" height="9"/>${groups.join('')}</svg>`
}

/** Its list also names a slide that the archive lacks. */
export function pptx(text: string): Uint8Array {
  const box = '<spPr><xfrm><off x="0" y="0"/><ext cx="6000000" cy="1000000"/></xfrm></spPr>'
  return zip({
    'ppt/presentation.xml': `<presentation xmlns:r="${RELATIONSHIP}"><sldIdLst><sldId r:id="gone"/><sldId id="one"/></sldIdLst></presentation>`,
    'ppt/_rels/presentation.xml.rels': relationships(
      ['gone', 'slide', 'slides/gone.xml'],
      ['one', 'slide', 'slides/slide1.xml'],
    ),
    'ppt/slides/slide1.xml': `<sld><cSld><spTree><sp>${box}<txBody><p><r><t>${text}</t></r></p></txBody></sp></spTree></cSld></sld>`,
  })
}

export function xlsx(sheets: Record<string, unknown[][]>): Uint8Array {
  const book = utils.book_new()
  for (const [name, rows] of Object.entries(sheets)) utils.book_append_sheet(book, utils.aoa_to_sheet(rows), name)
  return write(book, { type: 'buffer', bookType: 'xlsx', compression: true, bookSST: true })
}

/** One page that says 潮汐 in a font which is not embedded, so reading it takes the shipped character maps. */
export function chinesePdf(): string {
  const content = 'BT /F 48 Tf 20 80 Td <6F6E6C50> Tj ET'
  const descriptor = '/FontDescriptor<</Type/FontDescriptor/FontName/STSong-Light/Flags 6>>'
  const font = `/Subtype/CIDFontType0/BaseFont/STSong-Light/CIDSystemInfo<</Registry(Adobe)/Ordering(GB1)/Supplement 2>>${descriptor}`
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    '<</Type/Pages/Kids[3 0 R]/Count 1>>',
    '<</Type/Page/Parent 2 0 R/MediaBox[0 0 200 150]/Contents 4 0 R/Resources<</Font<</F 5 0 R>>>>>>',
    `<</Length ${content.length}>>\nstream\n${content}\nendstream`,
    `<</Type/Font/Subtype/Type0/BaseFont/STSong-Light/Encoding/UniGB-UCS2-H/DescendantFonts[<</Type/Font${font}>>]>>`,
  ]
  return `%PDF-1.4\n${objects.map((body, index) => `${index + 1} 0 obj\n${body}\nendobj\n`).join('')}trailer\n<</Root 1 0 R>>\n%%EOF`
}

export function picture(color: string): string {
  return `<svg xmlns="http://www.w3.org/2000/svg" width="4000" height="3000"><rect width="4000" height="3000" fill="${color}"/><circle cx="2000" cy="1500" r="600" fill="white"/></svg>`
}
