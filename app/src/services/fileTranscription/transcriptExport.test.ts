/*
 * Checks the names and contents of exported transcripts, from single files to combined ones and
 * archives. Text and Markdown are read straight from the blob and compared as whole strings. ZIP
 * and Word files are written to a temporary folder, tested with unzip and read back entry by
 * entry, which is why those cases run on Linux alone.
 */
import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { text as readText } from 'node:stream/consumers'
import { describe, expect, it, onTestFinished } from 'vitest'
import { openPromise } from 'yauzl'
import { isLinux } from '../../../testing/platform'
import {
  buildCombinedTranscripts,
  buildTranscriptExport,
  buildTranscriptsZip,
  type ExportFile,
  transcriptFileName,
  uniqueFileNames,
} from './transcriptExport'

/**
 * Months count from zero, so this is 24 October, a minute before midnight local time. A name built
 * from the UTC day would show the 25th wherever clocks are behind UTC.
 */
const now = new Date(2026, 9, 24, 23, 59)
/**
 * Holds characters that XML escapes, a control character, CRLF line ends, a blank line with a
 * space in it, a double space and trailing newlines.
 */
const AWKWARD = {
  fileName: 'Grüße <会議> & "Co".mp3',
  text: 'Tür & <b>会議</b>\u0007 "eins"\r\nzwei\r\n \r\nEnde  😀\n\n\n',
}
const PLAIN = { fileName: 'b.wav', text: 'Two.' }
/**
 * The line holding only a space now parts two paragraphs. The control character stays, as Markdown
 * and text exports keep it.
 */
const AWKWARD_BODY = 'Tür & <b>会議</b>\u0007 "eins"\nzwei\n\nEnde  😀'

const read = async ({ name, blob }: ExportFile) => [name, await blob.text()]

// Only a dot followed by at least one character starts an extension, so "notes." keeps its dot.
it.each([
  ['interview.final.mp3', 'interview.final.md'],
  ['.mp3', 'transcript.md'],
  ['notes.', 'notes..md'],
  [' notes ', 'notes.md'],
])('names the export of %j', (fileName, name) => {
  expect(transcriptFileName(fileName, 'md')).toBe(name)
})

// "Call.md" finds both "call.md" and "call (2).md" taken and gets 3, so the last name has to move
// on to 4.
it('numbers names that differ only in case, and skips a number that is taken', () => {
  const names = ['call.md', 'call (2).md', 'Call.md', 'call.md']
  expect(uniqueFileNames(names)).toEqual(['call.md', 'call (2).md', 'Call (3).md', 'call (4).md'])
})

it('writes one transcript as unchanged text, or as Markdown with tidy paragraphs', async () => {
  const { text, fileName } = AWKWARD
  expect(await read(buildTranscriptExport(text, fileName, 'txt'))).toEqual(['Grüße <会議> & "Co".txt', text])
  expect(await read(buildTranscriptExport(text, fileName, 'md'))).toEqual([
    'Grüße <会議> & "Co".md',
    `# Grüße <会議> & "Co"\n\n${AWKWARD_BODY}\n`,
  ])
})

// The title "Alle" appears in Markdown alone; plain text parts its sections with a rule instead.
it.each([
  ['txt', `${AWKWARD.fileName}\n\n${AWKWARD_BODY}\n\n----------\n\nb.wav\n\nTwo.\n`],
  ['md', `# Alle\n\n## ${AWKWARD.fileName}\n\n${AWKWARD_BODY}\n\n## b.wav\n\nTwo.\n`],
] as const)('combines transcripts as %s', async (format, text) => {
  const file = buildCombinedTranscripts([AWKWARD, PLAIN], format, { now, title: 'Alle' })
  expect(await read(file)).toEqual([`transcripts-2026-10-24.${format}`, text])
})

describe.runIf(isLinux)('archives', () => {
  /** Has unzip test the archive. Another reader unpacks it: Debian's unzip garbles UTF-8 names from an MS-DOS host. */
  async function unpack({ blob }: ExportFile): Promise<Record<string, string>> {
    const folder = mkdtempSync(join(tmpdir(), 'vudedir-export-'))
    onTestFinished(() => rmSync(folder, { recursive: true }))
    const archive = join(folder, 'archive.zip')
    writeFileSync(archive, await blob.bytes())
    // A non-zero exit code throws here, so damage that unzip reports fails the test.
    execFileSync('unzip', ['-t', archive])

    const zip = await openPromise(archive)
    const files: Record<string, string> = {}
    for await (const entry of zip.eachEntry())
      files[entry.fileName] = await readText(await zip.openReadStreamPromise(entry))
    return files
  }

  it('holds one file for each transcript, under its own name', async () => {
    // "b.wav" and "B.mp3" collide only after their extensions are replaced by "txt".
    const archive = buildTranscriptsZip([AWKWARD, PLAIN, { fileName: 'B.mp3', text: 'Three.' }], 'txt', { now })
    expect(archive.name).toBe('transcripts-2026-10-24.zip')
    expect(await unpack(archive)).toEqual({
      'Grüße <会議> & "Co".txt': AWKWARD.text,
      'b.txt': 'Two.',
      'B (2).txt': 'Three.',
    })
  })

  it('holds the fixed parts of a Word document', async () => {
    const file = buildTranscriptExport('', '', 'docx')
    const files = await unpack(file)
    const parts = ['[Content_Types].xml', '_rels/.rels', 'word/_rels/document.xml.rels', 'word/styles.xml']
    // Exact lengths, so an edit to the fixed parts that changes their size has to be repeated
    // here.
    expect(parts.map((part) => files[part]?.length)).toEqual([556, 297, 282, 1095])
    expect(file.blob.size).toBe(3249)
  })

  it('escapes names and texts for Word, and drops control characters', async () => {
    const { 'word/document.xml': xml = '' } = await unpack(buildCombinedTranscripts([AWKWARD, PLAIN], 'docx'))
    const run = (text: string) => `<w:r><w:t xml:space="preserve">${text}</w:t></w:r>`
    const style = (name: string) => `<w:pPr><w:pStyle w:val="${name}"/></w:pPr>`
    expect([...xml.matchAll(/<w:p>(.*?)<\/w:p>/g)].map(([, paragraph]) => paragraph)).toEqual([
      style('Title') + run('Transcripts'),
      style('Heading1') + run('Grüße &lt;会議&gt; &amp; &quot;Co&quot;.mp3'),
      `${run('Tür &amp; &lt;b&gt;会議&lt;/b&gt; &quot;eins&quot;')}<w:r><w:br/></w:r>${run('zwei')}`,
      run('Ende  😀'),
      style('Heading1') + run('b.wav'),
      run('Two.'),
    ])
  })
})
