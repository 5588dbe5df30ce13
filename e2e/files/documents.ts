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

/** Tries to run a script by a link and by embedded HTML, and to restyle the window through a font's name. */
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
    'word/styles.xml': `<w:styles ${namespaces}><w:style w:type="paragraph" w:styleId="x"><w:rPr><w:rFonts w:ascii="a}header{display:none}b{c:d"/></w:rPr></w:style></w:styles>`,
    'word/chunk.html': "<script>top.document.title='UNSAFE'</script>",
  })
}

/** A few kilobytes that unpack to more than a preview takes. */
export function explosiveDocx(): Uint8Array {
  return zip({ 'word/document.xml': ' '.repeat(9 * 1024 * 1024) })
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
