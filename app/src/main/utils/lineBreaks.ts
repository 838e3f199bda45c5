/** For text that is going to be pasted. In the classic text boxes of Windows only CR LF is a line break. */
export const withSystemLineBreaks = (text: string): string =>
  process.platform === 'win32' ? text.replace(/\r?\n/g, '\r\n') : text
