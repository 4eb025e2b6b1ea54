/** What the agent of the open conversation was started with, as its events tell. */
export function SystemMessageModal(_props: { onClose: () => void }) {
  return null;
}
