/*
 * Lays out an icon, a heading, a text and a button in a card whose parts wrap when the width is
 * short. Other div attributes, such as role, pass through to Card.
 */
import type { LucideIcon } from 'lucide-react'
import type { ComponentProps } from 'react'
import { Card } from '../../components/ui/Card'

interface GuideCardProps extends ComponentProps<'div'> {
  icon: LucideIcon
  /**
   * Required here, though optional on a div; it becomes the heading and is not passed on as a
   * tooltip.
   */
  title: string
  description: string
}

/** What stands between the user and the first dictation. Its child is the button that helps. */
export const GuideCard = ({ icon: Icon, title, description, children, ...props }: GuideCardProps) => (
  <Card {...props} className="flex flex-wrap items-center gap-4 px-5 py-4">
    <span className="grid size-10 place-content-center rounded-lg bg-accent/10 text-accent-text">
      <Icon className="size-5" />
    </span>
    <div className="grid grow basis-64 gap-0.5">
      <h2 className="text-base font-semibold tracking-tight">{title}</h2>
      <p className="text-[0.8125rem] text-muted">{description}</p>
    </div>
    {children}
  </Card>
)
