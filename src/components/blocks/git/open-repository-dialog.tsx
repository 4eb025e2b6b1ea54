import type { RepositoryChoice } from "#/types/repository-choice.ts";

export type OpenRepositoryDialogProps = {
  isOpen: boolean;
  onClose: () => void;
  onConfirm: (choice: RepositoryChoice) => void;
};

export function OpenRepositoryDialog(_props: OpenRepositoryDialogProps) {
  return null;
}
