/** Turns what the user says into text. */
export function DictationButton(_props: {
  onTranscript: (text: string) => void;
  disabled?: boolean;
}) {
  return null;
}
