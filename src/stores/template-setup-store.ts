import { create } from "zustand";
import { persist } from "zustand/middleware";
import * as z from "zod/mini";
import type { SetupFormValue } from "#/manifests/setup-form.ts";
import { orUndefined, recordOf } from "#/utils/data/tolerant-schemas.ts";
import { keepInBrowser } from "./keep-in-browser.ts";

export type TemplateSetup = {
  /** What the user has answered by himself, by the field. */
  answers: Readonly<Record<string, SetupFormValue>>;
  triggerKind?: string | undefined;
  actionKind?: string | undefined;
  /** The backend that was first asked to make it, and when. Its answer hasn't come. */
  sent?: { scope: string; since: number } | undefined;
};

type KeptState = { setups: Readonly<Record<string, TemplateSetup>> };

type TemplateSetupState = KeptState & {
  change: (templateId: string, patch: Partial<TemplateSetup>) => void;
  answer: (templateId: string, field: string, value: SetupFormValue) => void;
  forget: (templateId: string) => void;
};

/** A file that was chosen can't be kept: it is no text. */
const answerSchema = z.union([z.string(), z.number(), z.boolean(), z.array(z.string())]);

const setupSchema: z.ZodMiniType<TemplateSetup> = z.object({
  answers: recordOf(answerSchema),
  triggerKind: orUndefined(z.string()),
  actionKind: orUndefined(z.string()),
  sent: orUndefined(z.object({ scope: z.string(), since: z.number() })),
});

const UNTOUCHED: TemplateSetup = { answers: {} };

export const getTemplateSetup = ({ setups }: KeptState, templateId: string): TemplateSetup =>
  setups[templateId] ?? UNTOUCHED;

/** The forms of ready-made automations until these are made. Each tab has its own; a reload costs nothing. */
export const useTemplateSetupStore = create<TemplateSetupState>()(
  persist(
    (set, get) => ({
      setups: {},
      change: (templateId, patch) =>
        set((state) => {
          const setup = { ...getTemplateSetup(state, templateId), ...patch };
          return { setups: { ...state.setups, [templateId]: setup } };
        }),
      answer(templateId, field, value) {
        const { answers } = getTemplateSetup(get(), templateId);
        get().change(templateId, { answers: { ...answers, [field]: value } });
      },
      forget: (templateId) =>
        set(({ setups: { [templateId]: _forgotten, ...setups } }) => ({ setups })),
    }),
    keepInBrowser<TemplateSetupState, KeptState>(
      "velquin-template-setups",
      { setups: recordOf(setupSchema) },
      "sessionStorage",
    ),
  ),
);
