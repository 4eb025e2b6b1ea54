/*
 * Offers four ready-made prompts as buttons under a heading. A press looks up the prompt for the
 * button's label and hands it to the caller, which decides what becomes of it. Nothing is sent
 * from here.
 */
import { FileText } from "lucide-react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgCleanDependencies } from "#/icons/clean-dependencies.tsx";
import { SvgMergePullRequests } from "#/icons/merge-pull-requests.tsx";
import { SvgTestCoverage } from "#/icons/test-coverage.tsx";
import { MACRO_PROMPTS } from "#/utils/conversations/macro-prompts.ts";

/**
 * Each label does three jobs: translation key, React key and index into the macro prompts. A new
 * entry therefore needs a prompt under the same key. The const assertion keeps the labels as
 * literal types, so the compiler can check that lookup.
 */
const SUGGESTIONS = [
  { label: I18nKey.INCREASE_TEST_COVERAGE, Icon: SvgTestCoverage },
  { label: I18nKey.AUTO_MERGE_PRS, Icon: SvgMergePullRequests },
  { label: I18nKey.FIX_README, Icon: FileText },
  { label: I18nKey.CLEAN_DEPENDENCIES, Icon: SvgCleanDependencies },
] as const;

/** Fills the empty space of a conversation that hasn't begun. */
export function ChatSuggestions({
  onSuggestionsClick,
}: {
  onSuggestionsClick: (prompt: string) => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The layer covers the whole message area but lets the pointer through, so the chat beneath can
  // still be scrolled. The buttons take the pointer back for themselves.
  return (
    <div
      data-testid="chat-suggestions"
      className="pointer-events-none absolute inset-0 flex flex-col items-center justify-end gap-4 p-4 transition-opacity duration-300 starting:opacity-0"
    >
      <h2 className="text-xl font-semibold">{t(I18nKey.LANDING$TITLE)}</h2>
      <div className="grid w-full max-w-xl grid-cols-1 gap-2 sm:grid-cols-2">
        {SUGGESTIONS.map(({ label, Icon }) => (
          <button
            key={label}
            type="button"
            onClick={() => onSuggestionsClick(MACRO_PROMPTS[label])}
            className="border-border bg-surface-raised hover:bg-interactive-hover pointer-events-auto flex cursor-pointer items-center gap-2.5 rounded-lg border px-4 py-3 text-start text-sm"
          >
            <Icon aria-hidden width={18} height={18} className="shrink-0" />
            {t(label)}
          </button>
        ))}
      </div>
    </div>
  );
}
