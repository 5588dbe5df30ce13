import { crc32 } from 'node:zlib'

// The smallest valid files of each format. Their texts must be ASCII without markup characters.

const SCHEMAS = 'http://schemas.openxmlformats.org'
const RELATIONSHIPS = `${SCHEMAS}/officeDocument/2006/relationships`
const OFFICE_TYPE = 'application/vnd.openxmlformats-officedocument'

export function createPdf(title: string, lines: readonly string[]): string {
  const text = `BT /F1 20 Tf 72 760 Td (${title}) Tj /F1 12 Tf 22 TL T* ${lines.map((line) => `(${line}) '`).join(' ')} ET`
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
    '<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents 4 0 R /Resources << /Font << /F1 5 0 R >> >> >>',
    `<< /Length ${text.length} >>\nstream\n${text}\nendstream`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>',
  ]
  let body = '%PDF-1.4\n'
  let table = `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n`
  objects.forEach((object, index) => {
    table += `${String(body.length).padStart(10, '0')} 00000 n \n`
    body += `${index + 1} 0 obj\n${object}\nendobj\n`
  })
  return `${body}${table}trailer\n<< /Size ${objects.length + 1} /Root 1 0 R >>\nstartxref\n${body.length}\n%%EOF\n`
}

export function createDocx(paragraphs: readonly string[]): Buffer {
  const body = paragraphs.map((text) => `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`).join('')
  return createPackage('word', {
    name: 'document.xml',
    type: 'wordprocessingml.document.main',
    xml: `<w:document xmlns:w="${SCHEMAS}/wordprocessingml/2006/main"><w:body>${body}</w:body></w:document>`,
  })
}

export function createXlsx(rows: readonly (readonly (string | number)[])[]): Buffer {
  const namespace = `xmlns="${SCHEMAS}/spreadsheetml/2006/main"`
  const cell = (value: string | number, name: string) =>
    typeof value === 'number'
      ? `<c r="${name}"><v>${value}</v></c>`
      : `<c r="${name}" t="inlineStr"><is><t>${value}</t></is></c>`
  const data = rows.map((row, index) => {
    const cells = row.map((value, column) => cell(value, String.fromCharCode(65 + column) + (index + 1)))
    return `<row r="${index + 1}">${cells.join('')}</row>`
  })
  const sheets = '<sheets><sheet name="Budget" sheetId="1" r:id="rId1"/></sheets>'
  return createPackage(
    'xl',
    {
      name: 'workbook.xml',
      type: 'spreadsheetml.sheet.main',
      xml: `<workbook ${namespace} xmlns:r="${RELATIONSHIPS}">${sheets}</workbook>`,
    },
    {
      name: 'worksheets/sheet1.xml',
      type: 'spreadsheetml.worksheet',
      xml: `<worksheet ${namespace}><sheetData>${data.join('')}</sheetData></worksheet>`,
    },
  )
}

/** One slide with one text box. */
export function createPptx(lines: readonly string[]): Buffer {
  const namespaces = `xmlns:p="${SCHEMAS}/presentationml/2006/main" xmlns:a="${SCHEMAS}/drawingml/2006/main" xmlns:r="${RELATIONSHIPS}"`
  const text = lines.map(
    (line, index) => `<a:p><a:r><a:rPr sz="${index ? 2000 : 4000}"/><a:t>${line}</a:t></a:r></a:p>`,
  )
  const shapes =
    '<p:nvGrpSpPr><p:cNvPr id="1" name=""/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr/>' +
    '<p:sp><p:nvSpPr><p:cNvPr id="2" name="Text"/><p:cNvSpPr txBox="1"/><p:nvPr/></p:nvSpPr>' +
    '<p:spPr><a:xfrm><a:off x="800000" y="1400000"/><a:ext cx="7500000" cy="2400000"/></a:xfrm></p:spPr>' +
    `<p:txBody><a:bodyPr/>${text.join('')}</p:txBody></p:sp>`
  const slides =
    '<p:sldIdLst><p:sldId id="256" r:id="rId1"/></p:sldIdLst>' +
    '<p:sldSz cx="9144000" cy="5143500"/><p:notesSz cx="6858000" cy="9144000"/>'
  return createPackage(
    'ppt',
    {
      name: 'presentation.xml',
      type: 'presentationml.presentation.main',
      xml: `<p:presentation ${namespaces}>${slides}</p:presentation>`,
    },
    {
      name: 'slides/slide1.xml',
      type: 'presentationml.slide',
      xml: `<p:sld ${namespaces}><p:cSld><p:spTree>${shapes}</p:spTree></p:cSld></p:sld>`,
    },
  )
}

interface PackagePart {
  readonly name: string
  readonly type: string
  readonly xml: string
}

function createPackage(folder: string, main: PackagePart, child?: PackagePart): Buffer {
  const parts = child === undefined ? [main] : [main, child]
  const relationship = (type: string | undefined, target: string) =>
    `<Relationships xmlns="${SCHEMAS}/package/2006/relationships">` +
    `<Relationship Id="rId1" Type="${RELATIONSHIPS}/${type}" Target="${target}"/></Relationships>`
  const types = parts.map(
    ({ name, type }) => `<Override PartName="/${folder}/${name}" ContentType="${OFFICE_TYPE}.${type}+xml"/>`,
  )
  return createZip({
    '[Content_Types].xml':
      `<Types xmlns="${SCHEMAS}/package/2006/content-types">` +
      '<Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>' +
      `${types.join('')}</Types>`,
    '_rels/.rels': relationship('officeDocument', `${folder}/${main.name}`),
    ...(child && { [`${folder}/_rels/${main.name}.rels`]: relationship(child.type.split('.').at(-1), child.name) }),
    ...Object.fromEntries(parts.map(({ name, xml }) => [`${folder}/${name}`, xml])),
  })
}

/** An archive without compression. */
function createZip(files: Record<string, string>): Buffer {
  const entries: Buffer[] = []
  const directory: Buffer[] = []
  for (const [path, text] of Object.entries(files)) {
    const [name, content] = [Buffer.from(path), Buffer.from(text)]
    // Version, flags, method, time and date; checksum and both sizes; lengths of name and extra field.
    const common = [u16(20, 0, 0, 0, 0x21), u32(crc32(content), content.length, content.length), u16(name.length, 0)]
    const offset = Buffer.concat(entries).length
    directory.push(u32(0x02014b50), u16(20), ...common, u16(0, 0, 0), u32(0, offset), name)
    entries.push(u32(0x04034b50), ...common, name, content)
  }
  const [data, index, count] = [Buffer.concat(entries), Buffer.concat(directory), Object.keys(files).length]
  return Buffer.concat([data, index, u32(0x06054b50), u16(0, 0, count, count), u32(index.length, data.length), u16(0)])
}

const u16 = (...values: number[]) => Buffer.from(Uint16Array.from(values).buffer)
const u32 = (...values: number[]) => Buffer.from(Uint32Array.from(values).buffer)
