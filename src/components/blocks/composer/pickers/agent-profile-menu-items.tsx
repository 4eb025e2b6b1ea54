/** The agent profiles to choose from, in a menu of the host's. */
export function AgentProfileMenuItems(_props: { onClose: () => void }) {
  return null;
}
