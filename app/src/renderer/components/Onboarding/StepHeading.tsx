/**
 * Draws a step's title as the page heading, with the description below it when there is one.
 */
export const StepHeading = ({ title, description }: { title: string; description?: string }) => (
  <div className="grid gap-1.5">
    <h1 className="text-2xl font-semibold tracking-tight text-balance">{title}</h1>
    {description && <p className="text-pretty wrap-anywhere text-muted">{description}</p>}
  </div>
)
