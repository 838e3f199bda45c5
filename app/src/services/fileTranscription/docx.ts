/** The smallest Word document that has a title, headings and paragraphs (ECMA-376, transitional). */
import { buildStoredZip } from './storedZip'

/**
 * Each block becomes one paragraph. A `style` must be a `w:styleId` that STYLES defines; without
 * one the paragraph takes the default style, Normal. A newline in `text` is a line break inside
 * the same paragraph, not a new paragraph.
 */
export interface DocxBlock {
  text: string
  style?: 'Title' | 'Heading1'
}

const DECLARATION = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>'
const SCHEMAS = 'http://schemas.openxmlformats.org'
const WORD_NAMESPACE = `xmlns:w="${SCHEMAS}/wordprocessingml/2006/main"`
const WORD_TYPE = 'application/vnd.openxmlformats-officedocument.wordprocessingml'

/**
 * The two overrides are needed because the default for the extension "xml" would otherwise type
 * the document and its styles as plain XML. Their part names start with a slash, unlike the entry
 * names in the zip.
 */
const CONTENT_TYPES = [
  `<Types xmlns="${SCHEMAS}/package/2006/content-types">`,
  '<Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>',
  '<Default Extension="xml" ContentType="application/xml"/>',
  `<Override PartName="/word/document.xml" ContentType="${WORD_TYPE}.document.main+xml"/>`,
  `<Override PartName="/word/styles.xml" ContentType="${WORD_TYPE}.styles+xml"/>`,
  '</Types>',
]

/**
 * Builds a relationships part with exactly one entry. Both callers can use `rId1` because an id
 * only has to be unique within its own part. The target is relative to the folder of the source
 * part: `word/document.xml` from the package root, but just `styles.xml` from the document inside
 * `word/`.
 */
const relationship = (type: string, target: string) => [
  `<Relationships xmlns="${SCHEMAS}/package/2006/relationships">`,
  `<Relationship Id="rId1" Type="${SCHEMAS}/officeDocument/2006/relationships/${type}" Target="${target}"/>`,
  '</Relationships>',
]

// Font sizes are in half points, spacing in twentieths of a point.
const STYLES = [
  `<w:styles ${WORD_NAMESPACE}>`,
  '<w:docDefaults><w:rPrDefault><w:rPr>',
  '<w:rFonts w:ascii="Calibri" w:hAnsi="Calibri" w:eastAsia="Calibri" w:cs="Calibri"/>',
  '<w:sz w:val="22"/><w:szCs w:val="22"/>',
  '</w:rPr></w:rPrDefault>',
  '<w:pPrDefault><w:pPr><w:spacing w:after="160" w:line="276" w:lineRule="auto"/></w:pPr></w:pPrDefault>',
  '</w:docDefaults>',
  '<w:style w:type="paragraph" w:default="1" w:styleId="Normal"><w:name w:val="Normal"/><w:qFormat/></w:style>',
  '<w:style w:type="paragraph" w:styleId="Title">',
  '<w:name w:val="Title"/><w:basedOn w:val="Normal"/><w:next w:val="Normal"/><w:qFormat/>',
  '<w:pPr><w:spacing w:after="240"/></w:pPr>',
  '<w:rPr><w:b/><w:sz w:val="40"/><w:szCs w:val="40"/></w:rPr>',
  '</w:style>',
  '<w:style w:type="paragraph" w:styleId="Heading1">',
  '<w:name w:val="heading 1"/><w:basedOn w:val="Normal"/><w:next w:val="Normal"/><w:qFormat/>',
  '<w:pPr><w:keepNext/><w:spacing w:before="360" w:after="120"/><w:outlineLvl w:val="0"/></w:pPr>',
  '<w:rPr><w:b/><w:sz w:val="28"/><w:szCs w:val="28"/></w:rPr>',
  '</w:style>',
  '</w:styles>',
]

/** A4 with margins of one inch. */
const documentXml = (blocks: DocxBlock[]) => [
  `<w:document ${WORD_NAMESPACE}><w:body>`,
  ...blocks.map(paragraphXml),
  '<w:sectPr><w:pgSz w:w="11906" w:h="16838"/>',
  '<w:pgMar w:top="1440" w:right="1440" w:bottom="1440" w:left="1440" w:header="708" w:footer="708" w:gutter="0"/>',
  '</w:sectPr></w:body></w:document>',
]

function paragraphXml({ text, style }: DocxBlock): string {
  const properties = style ? `<w:pPr><w:pStyle w:val="${style}"/></w:pPr>` : ''
  // `preserve` keeps spaces at the edges of a line, which Word would otherwise drop. "a\nb" gives
  // two text runs with a break run between them, and an empty text gives one empty run, so the
  // paragraph remains.
  const runs = text.split('\n').map((line) => `<w:r><w:t xml:space="preserve">${escapeXml(line)}</w:t></w:r>`)
  return `<w:p>${properties}${runs.join('<w:r><w:br/></w:r>')}</w:p>`
}

// biome-ignore lint/suspicious/noControlCharactersInRegex: XML cannot hold these, and Word refuses a file that has one.
const NOT_IN_XML = /[\u0000-\u0008\u000b\u000c\u000e-\u001f\ufffe\uffff]/g

/**
 * The ampersand has to be replaced before the others: "<" becomes "&lt;", and a later ampersand
 * step would turn that into "&amp;lt;". Tab, line feed and carriage return pass the filter, as XML
 * allows them.
 */
const escapeXml = (text: string) =>
  text
    .replace(NOT_IN_XML, '')
    .replaceAll('&', '&amp;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')
    .replaceAll('"', '&quot;')

export function buildDocxPackage(blocks: DocxBlock[]): Uint8Array<ArrayBuffer> {
  const parts = {
    '[Content_Types].xml': CONTENT_TYPES,
    '_rels/.rels': relationship('officeDocument', 'word/document.xml'),
    'word/document.xml': documentXml(blocks),
    'word/_rels/document.xml.rels': relationship('styles', 'styles.xml'),
    'word/styles.xml': STYLES,
  }
  // The pieces are joined without a separator, so no whitespace is added between elements. The
  // text is encoded as UTF-8 to agree with the declaration put in front of each part.
  return buildStoredZip(
    Object.entries(parts).map(([name, xml]) => ({ name, data: new TextEncoder().encode(DECLARATION + xml.join('')) })),
  )
}
