/** Browsers load a font on first use, and until then draw and measure text in a fallback font. */
export const loadTypeface = () => document.fonts.load(getComputedStyle(document.body).font)
