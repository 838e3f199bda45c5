/*
 * Gives the onboarding screens their common frame: instructions with the buttons on one side, the
 * caller's children on the other. A screen passes its texts and actions as props, while the back
 * and leave buttons come through the `WaysOut` context, so that a screen need not hand them on.
 * The instructions are keyed by title, which makes a new title mount them afresh, restart the fade
 * and run the focus effect again. Below the `md` width the two sides stack and scroll together.
 */
import { ArrowLeft } from 'lucide-react'
import { createContext, type ReactNode, useContext, useEffect, useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { Button } from '../ui/Button'
import { styled } from '../ui/styled'
import { Hint } from './Hint'

/**
 * A callback left out means that its button is not drawn. The default context is empty, so without
 * a provider neither button appears.
 */
interface WaysOut {
  goBack?: () => void
  /** Ends the onboarding. New users have to finish it. */
  leave?: () => void
}

/** Each way out has a button above the title. */
export const WaysOut = createContext<WaysOut>({})

/**
 * The main button and the links share this shape, but `disabled` is read for the main button
 * alone.
 */
interface StepAction {
  label: string
  run: () => void
  disabled?: boolean
}

export interface StepContent {
  /**
   * Also the React key of the instructions, so two successive screens with the same title would
   * count as one: no fade and no focus move.
   */
  title: string
  /**
   * Sits in a polite live region, so a description that changes while the title stays the same is
   * read out by screen readers.
   */
  description?: string
  /** Between the description and the buttons. */
  details?: ReactNode
  button: StepAction
  /**
   * Labels serve as keys, so they have to differ within one screen.
   */
  links?: StepAction[]
  /**
   * `false` is allowed so that a caller can pass `failed && message` directly.
   */
  error?: string | false
}

/** One screen of the flow: what to do on the left, the picture or the exercise on the right. */
export function StepLayout({ children, ...content }: StepContent & { children: ReactNode }) {
  return (
    <main className="grid min-h-0 flex-1 max-md:content-start max-md:overflow-y-auto md:grid-cols-[42%_minmax(0,1fr)] md:grid-rows-[minmax(0,1fr)]">
      <Instructions key={content.title} {...content} />
      <div className="m-3 flex flex-col rounded-2xl bg-linear-to-br from-accent/7 to-accent/20 md:ml-0 md:overflow-y-auto">
        {children}
      </div>
    </main>
  )
}

function Instructions({ title, description, details, button, links, error }: StepContent) {
  const { t } = useTranslation('onboardingLite')
  const { goBack, leave } = useContext(WaysOut)
  // The heading has `tabIndex={-1}`, which lets code focus it without adding a stop to the Tab
  // order.
  const heading = useRef<HTMLHeadingElement>(null)
  // The previous screen's button is gone, so the focus would fall back to the top of the window.
  useEffect(() => {
    // Focus that already sits on an element, such as a field on the right-hand side, is left
    // alone. Only when it has dropped to the body does the heading take it, so that keyboard and
    // screen reader users start at the new title.
    if (document.activeElement === document.body) heading.current?.focus()
  }, [])

  return (
    <div className="flex animate-fade-in px-8 md:overflow-y-auto lg:px-11">
      <div className="m-auto grid w-full max-w-sm gap-6 pt-4 pb-6 md:pb-12">
        <div className="-mb-2 flex h-8">
          {goBack && (
            <Button variant="ghost" size="sm" className="-ml-3 text-muted hover:text-text" onClick={goBack}>
              <ArrowLeft />
              {t('navigation.back')}
            </Button>
          )}
          {leave && (
            <Button
              variant="ghost"
              size="sm"
              className={`text-muted hover:text-text ${goBack ? '-mr-3 ml-auto' : '-ml-3'}`}
              onClick={leave}
            >
              {t('navigation.leave')}
            </Button>
          )}
        </div>
        <div className="grid gap-3">
          <h1
            ref={heading}
            tabIndex={-1}
            className="text-3xl/9 font-semibold tracking-tight text-balance wrap-anywhere"
          >
            {title}
          </h1>
          {description && (
            <p aria-live="polite" className="text-[0.9375rem]/6 text-pretty text-muted">
              {description}
            </p>
          )}
        </div>
        {details}
        <div className="mt-1 grid gap-3">
          <div className="flex flex-wrap items-center gap-x-5 gap-y-2">
            <Button size="lg" className="min-w-28" disabled={button.disabled} onClick={button.run}>
              {button.label}
            </Button>
            <div className="flex flex-wrap gap-x-5">
              {links?.map(({ label, run }) => (
                <Button
                  key={label}
                  variant="link"
                  className="-mx-2 px-2 text-muted underline hover:text-text"
                  onClick={run}
                >
                  {label}
                </Button>
              ))}
            </div>
          </div>
          <Hint>{error}</Hint>
        </div>
      </div>
    </div>
  )
}

/** Centres its content on the right-hand side. */
export const Stage = styled('div', 'm-auto grid w-full max-w-140 animate-fade-in grid-cols-1 gap-3 p-6')

/**
 * `overflow-hidden` clips headers and fields to the rounded corners, so content that has to stick
 * out of the card cannot be placed inside it.
 */
export const StageCard = styled('div', 'overflow-hidden rounded-2xl border bg-surface shadow-xl shadow-accent/10')
