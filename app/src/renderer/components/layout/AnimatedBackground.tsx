/** A static background behind all content. */
export const AnimatedBackground = () => <div aria-hidden className="app-background fixed inset-0 -z-10" />
