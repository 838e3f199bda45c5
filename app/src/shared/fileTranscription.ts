/** The media files that the File Transcription page offers to pick, and that the main process reads back for it. */

export const SOURCE_EXTENSIONS =
  '.mp3 .wav .m4a .ogg .opus .oga .flac .aac .webm .mp4 .mov .m4v .mkv .wma .aif .aiff .caf .amr .3gp .avi .mpga .mpeg .mpg'.split(
    ' ',
  )

export const hasSourceExtension = (path: string): boolean =>
  SOURCE_EXTENSIONS.some((extension) => path.toLowerCase().endsWith(extension))

/** A file is read into memory whole. */
export const MAX_SOURCE_BYTES = 1024 ** 3

export type FileSourceStat = { exists: true; size: number; lastModified: number } | { exists: false }

/** What is known of a file without reading it. */
export interface FileFacts {
  name: string
  size: number
  type: string
  lastModified: number
  /** Name, size and time. The page holds at most one item for each. */
  fingerprint: string
  /** Identifies the content, whatever the name. Empty until it has been computed. */
  sourceHash: string
  /** Empty when the file does not lie on a disk. */
  path: string
}
