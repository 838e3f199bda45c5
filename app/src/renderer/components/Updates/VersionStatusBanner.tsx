/*
 * Shows a notice with a title, a message, the updater's progress and buttons. An outdated version
 * and a warning share the layout but differ in role, icon and whether they can be dismissed. Links
 * come from the policy and from the message's own Markdown, and are merged into one row. One
 * button can be the main one: the updater's action or, if there is none, the first link. A new
 * `attention` value scrolls the banner into view and highlights that button until the user points
 * at it or clicks it.
 */
import { Download, ExternalLink, TriangleAlert, X } from 'lucide-react'
import { type ComponentProps, useEffect, useId, useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { extractMarkdownLinks, UPDATE_LINK_TEXT, type UpdateLink } from '../../../services/releases/updateLinks'
import type { AppUpdaterState } from '../../../shared/system'
import { Button } from '../ui/Button'
import { IconButton } from '../ui/IconButton'
import { Progress } from '../ui/Progress'
import type { UpdaterPrimaryAction } from './useAppUpdater'
import { openExternalLink, type VersionNotice, versionNoticeTitle } from './versionNotice'

/**
 * Length of the main button's single pulse, in milliseconds.
 */
const PULSE_MS = 500

/**
 * Asked at each use, so a change of the system setting takes effect without a reload.
 */
const prefersReducedMotion = () => matchMedia('(prefers-reduced-motion: reduce)').matches

export interface VersionStatusBannerProps extends Attention {
  status: VersionNotice['status']
  message: string
  links?: UpdateLink[]
  platform: string
  primaryAction?: UpdaterPrimaryAction
  /**
   * Only 'error' matters here: it changes the status text and turns the button into a retry.
   */
  updaterPhase: AppUpdaterState['phase']
  /**
   * Used for a warning only. An outdated version has no dismiss button.
   */
  onDismiss?: () => void
  onOpenLink?: (url: string) => void
}

/**
 * Passed through the banner to whichever button is the main one.
 */
interface Attention {
  /** Each new non-zero value highlights the main button. */
  attention?: number
  onAttentionEnd?: () => void
}

/** An available update or a service notice, above every page. */
export function VersionStatusBanner(props: VersionStatusBannerProps) {
  const { status, message, links = [], platform, primaryAction, updaterPhase, attention = 0 } = props
  const { onDismiss, onAttentionEnd, onOpenLink = openExternalLink } = props
  const { t } = useTranslation('updates')
  const titleId = useId()
  const banner = useRef<HTMLDivElement>(null)
  const isOutdated = status === 'outdated'

  // Depends on the value itself, so going from 1 to 2 scrolls again, while a return to 0 does
  // nothing.
  useEffect(() => {
    if (!attention || !isOutdated) return
    banner.current?.scrollIntoView({ block: 'nearest', behavior: prefersReducedMotion() ? 'instant' : 'smooth' })
  }, [attention, isOutdated])

  // Stands after the hooks, which React needs in the same order at each render.
  if (!isOutdated && status !== 'warning') return null
  // Takes the links out of the text to show them as buttons. 'Read [what is new](…) first.'
  // becomes 'Read what is new first.' and a button 'what is new'.
  const { cleanMessage, links: messageLinks } = extractMarkdownLinks(message)
  const storeText = t(platform === 'win32' ? 'openStore' : 'updateLink')
  // Only the first link, and only if it has the default text, is renamed, on Windows after the
  // Store. The order counts, because the first link may become the main button.
  const shownLinks = [
    ...links.map((link, i) => (i === 0 && link.text === UPDATE_LINK_TEXT ? { ...link, text: storeText } : link)),
    ...messageLinks,
  ]
  // A title with nothing to read or do below it is not shown.
  if (!cleanMessage.trim() && !primaryAction && shownLinks.length === 0) return null

  const hasFailed = updaterPhase === 'error'
  const Icon = isOutdated ? Download : TriangleAlert
  return (
    // biome-ignore lint/a11y/useAriaPropsSupportedByRole: Both roles take a label.
    <div
      ref={banner}
      role={isOutdated ? 'region' : 'alert'}
      aria-labelledby={titleId}
      className="mx-6 mb-4 flex flex-wrap items-center gap-x-3 gap-y-2 rounded-xl border bg-surface px-4 py-3 md:mx-10"
    >
      <div className="flex min-w-0 grow basis-56 gap-3">
        <Icon className={`mt-0.5 size-4 shrink-0 ${isOutdated ? 'text-accent-text' : 'text-warning-text'}`} />
        <div className="min-w-0 flex-1">
          <p id={titleId} className="font-medium">
            {versionNoticeTitle(status)}
          </p>
          <p className="text-[0.8125rem] text-muted wrap-anywhere">{cleanMessage}</p>
          {primaryAction && <UpdaterStatus action={primaryAction} hasFailed={hasFailed} />}
        </div>
      </div>
      <div className="ml-7 flex flex-wrap items-center gap-2">
        {primaryAction && !primaryAction.disabled && (
          <MainButton attention={attention} onAttentionEnd={onAttentionEnd} onClick={primaryAction.onClick}>
            {hasFailed ? t('action.retry') : primaryAction.label}
          </MainButton>
        )}
        {shownLinks.map(({ text, url }, i) => {
          const link = { onClick: () => onOpenLink(url), children: [text, <ExternalLink key="mark" />] }
          // The first link is the main button only if the updater offers no action at all. An
          // action that is merely disabled, as during a download, leaves the links plain.
          return i === 0 && isOutdated && !primaryAction ? (
            <MainButton key={text + url} attention={attention} onAttentionEnd={onAttentionEnd} {...link} />
          ) : (
            <Button key={text + url} variant="outline" size="sm" {...link} />
          )
        })}
        {!isOutdated && onDismiss && (
          <IconButton label={t('dismiss')} onClick={onDismiss}>
            <X />
          </IconButton>
        )}
      </div>
    </div>
  )
}

function UpdaterStatus({ action, hasFailed }: { action: UpdaterPrimaryAction; hasFailed: boolean }) {
  const { t } = useTranslation('updates')
  // A disabled action means that the update is running. `statusLabel` is the text without the
  // percentage and falls back to the button's label.
  const { disabled: isBusy, label, statusLabel = label, progress, hint } = action
  return (
    <div className="text-[0.8125rem]">
      <div className="flex max-w-xs justify-between gap-3">
        {/* Without the percentage, which a screen reader would read out at every step. */}
        <p role="status" className={`not-empty:mt-1.5 ${hasFailed ? 'text-danger-text' : ''}`}>
          {hasFailed ? t('failed') : isBusy ? statusLabel : null}
        </p>
        {progress !== undefined && <p className="mt-1.5 text-muted tabular-nums">{t('percent', { progress })}</p>}
      </div>
      {progress !== undefined && <Progress value={progress} aria-label={statusLabel} className="my-1 max-w-xs" />}
      {hint && <p className="text-muted">{hint}</p>}
    </div>
  )
}

/**
 * `onClick` is taken out of the props so that a click can end the highlight as well.
 */
function MainButton({ attention, onAttentionEnd, onClick, ...props }: Attention & ComponentProps<typeof Button>) {
  const button = useRef<HTMLButtonElement>(null)
  // Pulses once for each new non-zero value. With reduced motion only the ring appears.
  useEffect(() => {
    if (attention && !prefersReducedMotion()) button.current?.animate({ scale: [1, 1.08, 1] }, PULSE_MS)
  }, [attention])
  return (
    <Button
      ref={button}
      size="sm"
      {...props}
      className={attention ? 'ring-2 ring-accent/50 ring-offset-2 ring-offset-surface' : undefined}
      onPointerEnter={onAttentionEnd}
      onClick={(event) => {
        // Ends the highlight before the action runs. Pointing at the button is enough to end it
        // too.
        onAttentionEnd?.()
        onClick?.(event)
      }}
    />
  )
}
