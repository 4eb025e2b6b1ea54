import type { LlmProfileSummary } from "@velquin/agent-server-client";

type LlmProfileEditorProps = {
  /** The profile to change; absent for a new one. */
  initialProfile?: LlmProfileSummary;
  /** Told as soon as the profile is stored, also when a later step fails. */
  onSavedProfile: (name: string) => void;
  /** Closes the editor, also after a save. */
  onCancel: () => void;
};

export function LlmProfileEditor(_props: LlmProfileEditorProps) {
  return null;
}
