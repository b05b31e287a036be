/** Stands above a field or a list. */
export const FormFieldLabel = ({ text }: { text: string }) => (
  <div className="body-12.5 leading-none font-semibold text-muted">{text}</div>
)
