/** The "+" of the composer, and everything that hangs on it. */
export function ChatPlusMenu(_props: {
  handleFileIconClick: () => void;
  disabled?: boolean;
  showAgentProfileSwitch?: boolean;
}) {
  return null;
}
