/** Lies behind everything and stands still. */
export const AnimatedBackground = () => <div aria-hidden className="app-background fixed inset-0 -z-10" />
