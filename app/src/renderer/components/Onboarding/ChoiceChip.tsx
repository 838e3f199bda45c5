import { Check, Plus } from 'lucide-react'
import type { ComponentProps } from 'react'
import { Button } from '../ui/Button'

/** An answer that is switched on and off. Its icon is always there, so that choosing one does not move the others. */
export const ChoiceChip = ({ isChosen, children, ...props }: ComponentProps<'button'> & { isChosen: boolean }) => (
  <Button
    variant="outline"
    size="sm"
    aria-pressed={isChosen}
    {...props}
    className="gap-1.5 rounded-full pl-2.5 aria-pressed:border-accent/50 aria-pressed:bg-accent/10 aria-pressed:text-accent-text [&_svg]:size-3.5"
  >
    {isChosen ? <Check /> : <Plus className="text-muted/70" />}
    {children}
  </Button>
)
