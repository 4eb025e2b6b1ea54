/** The skills of the open conversation. */
export function SkillsModal(_props: { onClose: () => void }) {
  return null;
}
