/** The hooks of the open conversation. */
export function HooksModal(_props: { onClose: () => void }) {
  return null;
}
