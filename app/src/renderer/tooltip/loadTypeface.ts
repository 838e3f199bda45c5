/** Browsers load a typeface with the first text that needs it, and draw or measure that text in another one. */
export const loadTypeface = () => document.fonts.load(getComputedStyle(document.body).font)
