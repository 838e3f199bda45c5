/** Turns finished transcripts into text, Markdown, Word and ZIP files. */
import { localDay } from '../../utils/calendarDays'
import { buildDocxPackage, type DocxBlock } from './docx'
import { buildStoredZip } from './storedZip'

/** In the order of the menus. */
export const EXPORT_FORMATS = ['txt', 'docx', 'md'] as const
export type ExportFormat = (typeof EXPORT_FORMATS)[number]

/**
 * Typed by the format list, so a format added there does not compile until it has a MIME type
 * here.
 */
const MIME_TYPES: Record<ExportFormat, string> = {
  txt: 'text/plain;charset=utf-8',
  md: 'text/markdown;charset=utf-8',
  docx: 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
}

const SECTION_RULE = '----------'

export interface ExportTranscript {
  text: string
  /** The recording's name, with its extension. */
  fileName: string
}

export interface ExportFile {
  blob: Blob
  name: string
}

/**
 * Only the last extension goes: "interview.final.mp3" gives "interview.final". The name ".mp3"
 * leaves nothing and falls back to "transcript".
 */
const transcriptTitle = (fileName: string): string => fileName.replace(/\.[^./]+$/, '').trim() || 'transcript'

export const transcriptFileName = (fileName: string, format: ExportFormat): string =>
  `${transcriptTitle(fileName)}.${format}`

/**
 * Line ends are unified first, so that a lone carriage return also counts as a break. Blank lines
 * in a row, with or without spaces in them, make one paragraph break, and a single newline stays
 * inside its paragraph. Blank text gives an empty list.
 */
const splitParagraphs = (text: string) =>
  text
    .replace(/\r\n?/g, '\n')
    .split(/\n\s*\n/)
    .map((paragraph) => paragraph.trim())
    .filter(Boolean)

const textSection = (heading: string, text: string) => `${heading}\n\n${splitParagraphs(text).join('\n\n')}`

const docxSection = (heading: DocxBlock, text: string): DocxBlock[] => [
  heading,
  ...splitParagraphs(text).map((paragraph) => ({ text: paragraph })),
]

const buildMarkdown = (text: string, { title }: { title: string }): string => `${textSection(`# ${title}`, text)}\n`

const buildDocx = (text: string, { title }: { title: string }) =>
  buildDocxPackage(docxSection({ text: title, style: 'Title' }, text))

/**
 * The caller passes a title to each combined builder; this one ignores it.
 */
const buildCombinedText = (transcripts: ExportTranscript[]): string =>
  `${transcripts.map(({ fileName, text }) => textSection(fileName, text)).join(`\n\n${SECTION_RULE}\n\n`)}\n`

const buildCombinedMarkdown = (transcripts: ExportTranscript[], { title }: { title: string }): string =>
  `# ${title}\n\n${transcripts.map(({ fileName, text }) => textSection(`## ${fileName}`, text)).join('\n\n')}\n`

const buildCombinedDocx = (transcripts: ExportTranscript[], { title }: { title: string }) =>
  buildDocxPackage([
    { text: title, style: 'Title' },
    ...transcripts.flatMap(({ fileName, text }) => docxSection({ text: fileName, style: 'Heading1' }, text)),
  ])

/**
 * Plain text is encoded exactly as it came, with no title, tidying or added newline. The other two
 * formats take their title from the file name and split the text into paragraphs.
 */
function buildContent(text: string, fileName: string, format: ExportFormat): Uint8Array<ArrayBuffer> {
  const title = transcriptTitle(fileName)
  if (format === 'docx') return buildDocx(text, { title })
  return new TextEncoder().encode(format === 'md' ? buildMarkdown(text, { title }) : text)
}

/** Case is ignored, because Windows and macOS would unpack "call" and "Call" into one file. */
export function uniqueFileNames(names: string[]): string[] {
  const taken = new Set<string>()
  return names.map((name) => {
    const dot = name.lastIndexOf('.')
    // A dot at the very start is not taken for an extension, so a second ".md" becomes ".md (2)".
    const [base, extension] = dot > 0 ? [name.slice(0, dot), name.slice(dot)] : [name, '']
    let unique = name
    // Compares with the names given out so far, not with those still to come. After "call.md" and
    // "Call.md" have become "call.md" and "Call (2).md", an incoming "call (2).md" turns into
    // "call (2) (2).md".
    for (let number = 2; taken.has(unique.toLowerCase()); number++) unique = `${base} (${number})${extension}`
    taken.add(unique.toLowerCase())
    return unique
  })
}

export const buildTranscriptExport = (text: string, fileName: string, format: ExportFormat): ExportFile => ({
  blob: new Blob([buildContent(text, fileName, format)], { type: MIME_TYPES[format] }),
  name: transcriptFileName(fileName, format),
})

export function buildTranscriptsZip(
  transcripts: ExportTranscript[],
  format: ExportFormat,
  { now = new Date() } = {},
): ExportFile {
  // Numbering needs the final extension: "a.mp3" and "a.wav" differ, but both become "a.txt". The
  // order is kept, so one index fits both lists.
  const names = uniqueFileNames(transcripts.map(({ fileName }) => transcriptFileName(fileName, format)))
  const entries = transcripts.map(({ text, fileName }, index) => ({
    name: names[index] as string,
    data: buildContent(text, fileName, format),
  }))
  return {
    blob: new Blob([buildStoredZip(entries)], { type: 'application/zip' }),
    name: `transcripts-${localDay(now)}.zip`,
  }
}

export function buildCombinedTranscripts(
  transcripts: ExportTranscript[],
  format: ExportFormat,
  { now = new Date(), title = 'Transcripts' } = {},
): ExportFile {
  // The builders return either a string or bytes. Blob accepts both and encodes strings as UTF-8.
  const build = { txt: buildCombinedText, md: buildCombinedMarkdown, docx: buildCombinedDocx }[format]
  return {
    blob: new Blob([build(transcripts, { title })], { type: MIME_TYPES[format] }),
    name: `transcripts-${localDay(now)}.${format}`,
  }
}
