import { twMerge } from 'tailwind-merge'

/** Three hopping dots over the whole window, dialogs included. Clicks pass through. */
export const TransitionOverlay = ({ className }: { className?: string }) => (
  <div
    className={twMerge(
      'pointer-events-none fixed inset-0 z-1600 flex animate-[fade_100ms] items-center justify-center gap-1.5',
      className,
    )}
  >
    {[0, 120, 240].map((delay) => (
      <span
        key={delay}
        className="size-2 animate-hop rounded-full bg-accent"
        style={{ animationDelay: `${delay}ms` }}
      />
    ))}
  </div>
)
