import { create } from "zustand";
import type { ForeignHooks } from "#/api/hook-approvals.ts";

type HookQuestion = ForeignHooks & { answer: (mayRun: boolean) => void };

/** The hooks that the user is asked about, the oldest first. */
export const useHookQuestionStore = create<{ questions: readonly HookQuestion[] }>()(() => ({
  questions: [],
}));

/** Resolves when the user has answered. The start of a conversation waits for it. */
export function askAboutHooks(foreign: ForeignHooks): Promise<boolean> {
  return new Promise((resolve) => {
    const question: HookQuestion = {
      ...foreign,
      answer(mayRun) {
        useHookQuestionStore.setState(({ questions }) => ({
          questions: questions.filter((other) => other !== question),
        }));
        resolve(mayRun);
      },
    };
    useHookQuestionStore.setState(({ questions }) => ({ questions: [...questions, question] }));
  });
}
