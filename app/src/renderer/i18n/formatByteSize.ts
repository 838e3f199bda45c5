import { uiLocale } from './uiLocale'

/** In the language of the interface: "1.1 GB", "1,1 Go". */
function formatUnit(amount: number, unit: string, decimals: number): string {
  const digits = { minimumFractionDigits: decimals, maximumFractionDigits: decimals, useGrouping: false }
  return new Intl.NumberFormat(uiLocale(), { style: 'unit', unit, ...digits }).format(amount)
}

export const formatGigabytes = (gigabytes: number): string => formatUnit(gigabytes, 'gigabyte', 1)

/** Uses units of 1024, as Windows file managers do. An unknown size is shown as a dash. */
export function formatByteSize(bytes: number | undefined): string {
  if (bytes === undefined || !Number.isFinite(bytes)) return '—'
  return bytes >= 1024 ** 3 ? formatGigabytes(bytes / 1024 ** 3) : formatUnit(bytes / 1024 ** 2, 'megabyte', 0)
}
