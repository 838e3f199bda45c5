/*
 * Shows the usage recorded for one API key as a card: a label for the key, a line of totals, a
 * table with a row per model, and the time of the last update. The entry's fingerprint is compared
 * with that of the key stored now, which decides both the label and the badge. Nothing here
 * changes the stats; clearing is handed to the caller through `onClear`. Headings and cells are
 * written apart and are matched only by their position.
 */
import { useTranslation } from 'react-i18next'
import { fingerprintApiKey, type UsageEntry } from '../../../services/usage/usageStats'
import { Badge } from '../../components/ui/Badge'
import { Button } from '../../components/ui/Button'
import { Card } from '../../components/ui/Card'
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '../../components/ui/Table'
import { useStoredApiKey } from '../../hooks/useStoredApiKey'
import { uiLocale } from '../../i18n/uiLocale'

/**
 * The currency stays US dollars in every language; the locale changes only the separators and
 * where the symbol stands. In English 0.25 becomes "$0.25".
 */
export const formatDollars = (amount: number): string =>
  amount.toLocaleString(uiLocale(), { style: 'currency', currency: 'USD' })

/**
 * These are translation keys in display order. Each body row below writes its cells in the same
 * order, so a column that is added or moved here must be added or moved there too.
 */
const COLUMNS = [
  'table.model',
  'table.inputTokens',
  'table.outputTokens',
  'totals.totalTokens',
  'table.words',
  'totals.minutes',
  'table.estCost',
  'table.interactions',
] as const

/** One key's card: its totals, and a row for each model. */
export function ByokUsageTable({ entry, onClear }: { entry: UsageEntry; onClear: () => void }) {
  const { t } = useTranslation('usageInsights')
  const apiKey = useStoredApiKey()
  // An entry holds a fingerprint and not the key itself, so the stored key is fingerprinted as
  // well before the two can be compared.
  const isActive = entry.fingerprint === fingerprintApiKey(apiKey)
  // The key in use is shown by its first and last four characters, as in "sk-p…abcd". For another
  // key only the fingerprint is known, and its first six characters stand for it.
  const apiKeyLabel = isActive
    ? t('table.ownKey', { key: `${apiKey.slice(0, 4)}…${apiKey.slice(-4)}` })
    : t('table.otherKey', { key: entry.fingerprint.slice(0, 6) })
  // `Object.values` makes a new array, so sorting it in place leaves the entry as it was. The
  // model with the most tokens comes first.
  const models = Object.values(entry.models).sort((one, other) => other.totalTokens - one.totalTokens)
  // Minutes are rounded to whole ones here, while the table keeps one decimal: 125 seconds read as
  // 2 in this line and as 2.1 in the model's row.
  const figures = [
    `${entry.totalTokens.toLocaleString(uiLocale())} ${t('table.tokens')}`,
    `${entry.totalWords.toLocaleString(uiLocale())} ${t('table.wordsUnit')}`,
    `${Math.round(entry.totalAudioSeconds / 60).toLocaleString(uiLocale())} ${t('table.minutesUnit')}`,
    formatDollars(entry.totalCostUsd),
  ]
  // Without a recorded time the footer says that it is unknown, as parsing an empty value would
  // give an invalid date.
  const lastUpdated = entry.lastUpdated ? new Date(entry.lastUpdated).toLocaleString(uiLocale()) : t('table.unknown')

  return (
    <Card role="region" aria-label={apiKeyLabel}>
      <div className="flex items-center gap-3 px-5 py-4">
        <div className="grid min-w-0 flex-1 gap-0.5">
          <div className="flex items-center gap-2">
            <h2 className="text-base font-semibold tracking-tight">{apiKeyLabel}</h2>
            {isActive && <Badge variant="success">{t('table.active')}</Badge>}
          </div>
          <p className="text-[0.8125rem] text-muted tabular-nums">{figures.join(' · ')}</p>
        </div>
        <Button variant="ghost" size="sm" className="-mr-2 text-danger-text" onClick={onClear}>
          {t('table.clearStats')}
        </Button>
      </div>
      <Table className="border-y text-[0.8125rem] tabular-nums [&_:is(th,td)]:px-2 [&_:is(th,td):first-child]:pl-5 [&_:is(th,td):last-child]:pr-5 [&_:is(th,td):not(:first-child)]:text-right">
        <TableHeader>
          <TableRow className="hover:bg-transparent">
            {COLUMNS.map((column) => (
              <TableHead key={column} className="py-2 align-bottom text-xs">
                {t(column)}
              </TableHead>
            ))}
          </TableRow>
        </TableHeader>
        <TableBody className="whitespace-nowrap">
          {models.map((model) => (
            <TableRow key={model.model}>
              <TableCell className="font-medium whitespace-normal normal-nums">{model.model}</TableCell>
              <TableCell>{model.promptTokens.toLocaleString(uiLocale())}</TableCell>
              <TableCell>{model.completionTokens.toLocaleString(uiLocale())}</TableCell>
              <TableCell>{model.totalTokens.toLocaleString(uiLocale())}</TableCell>
              <TableCell>{model.words.toLocaleString(uiLocale())}</TableCell>
              <TableCell>
                {model.audioSeconds
                  ? `${(model.audioSeconds / 60).toLocaleString(uiLocale(), { maximumFractionDigits: 1 })} ${t('table.minutesUnit')}`
                  : '-'}
              </TableCell>
              <TableCell>{formatDollars(model.costUsd)}</TableCell>
              <TableCell>{model.interactions.toLocaleString(uiLocale())}</TableCell>
            </TableRow>
          ))}
        </TableBody>
      </Table>
      <p className="px-5 py-3 text-xs text-muted">
        {t('table.lastUpdated', { value: lastUpdated, count: entry.interactions })}
      </p>
    </Card>
  )
}
