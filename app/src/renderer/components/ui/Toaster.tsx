import type { CSSProperties } from 'react'
import { Toaster as Package, type ToasterProps } from 'sonner'

const look = {
  '--normal-bg': 'var(--color-surface)',
  '--normal-text': 'var(--color-text)',
  '--normal-border': 'var(--color-line)',
  '--border-radius': '0.75rem',
  fontFamily: 'var(--font-sans)',
} as CSSProperties

/** Hosts the toasts. */
export const Toaster = (props: ToasterProps) => <Package position="bottom-right" style={look} {...props} />
