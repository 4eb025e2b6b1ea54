import { create } from "zustand";

/** What the form of a secret request holds before it is saved. */
export type SecretFormDraft = {
  name: string;
  description: string;
  value: string;
  showValue: boolean;
};

type SecretRequestDraftState = {
  /** By tool call. */
  drafts: Readonly<Record<string, SecretFormDraft>>;
  setDraft: (toolCallId: string, draft: SecretFormDraft) => void;
  clearDraft: (toolCallId: string) => void;
};

/** Never stored: a draft holds the secret itself. */
export const useSecretRequestDraftStore = create<SecretRequestDraftState>()((set) => ({
  drafts: {},
  setDraft: (toolCallId, draft) =>
    set(({ drafts }) => ({ drafts: { ...drafts, [toolCallId]: draft } })),
  clearDraft: (toolCallId) =>
    set((state) => {
      if (!(toolCallId in state.drafts)) return state;
      const { [toolCallId]: _cleared, ...drafts } = state.drafts;
      return { drafts };
    }),
}));
