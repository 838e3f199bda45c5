/** An inline error message. Renders nothing without a text. */
export const Hint = ({ id, children }: { id?: string; children?: string | false }) =>
  children ? (
    <p id={id} role="alert" className="text-[0.8125rem] text-pretty wrap-anywhere text-danger-text">
      {children}
    </p>
  ) : null
