/*
 * Offers the parts of a card; content and footer have no top padding, so the part above them sets
 * the gap.
 */
import { styled } from './styled'

export const Card = styled('div', 'rounded-xl border bg-surface')
export const CardHeader = styled('div', 'flex flex-col gap-1 p-5')
export const CardTitle = styled('h2', 'text-base font-semibold tracking-tight')
export const CardDescription = styled('p', 'text-muted')
export const CardContent = styled('div', 'p-5 pt-0')
export const CardFooter = styled('div', 'flex items-center gap-2 p-5 pt-0')
