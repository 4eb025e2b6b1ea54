import type { LlmProfileSummary } from "@velquin/agent-server-client";

type DeleteLlmProfileModalProps = {
  /** Shown while there is one. */
  profile?: LlmProfileSummary | null;
  onClose: () => void;
  /** Told as soon as the profile is gone, also when a later step fails. */
  onDeleted?: (name: string) => void;
};

export function DeleteLlmProfileModal(_props: DeleteLlmProfileModalProps) {
  return null;
}
