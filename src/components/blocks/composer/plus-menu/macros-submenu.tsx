/*
 * Lists ready-made tasks as menu entries. The label of the selected one leads to its prompt, which
 * goes into the conversation store together with the place it is meant for, the open conversation
 * or the home page.
 */
import { FileText } from "lucide-react";
import { useTranslation } from "react-i18next";
import { MenuEntry } from "#/components/shared/menu/menu-entry.tsx";
import { useOptionalConversationId } from "#/hooks/use-conversation-id.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgCleanDependencies } from "#/icons/clean-dependencies.tsx";
import { SvgMergePullRequests } from "#/icons/merge-pull-requests.tsx";
import { SvgTestCoverage } from "#/icons/test-coverage.tsx";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { MACRO_PROMPTS } from "#/utils/conversations/macro-prompts.ts";

/**
 * Each label has three uses: as translation key, as React key and as the key into `MACRO_PROMPTS`.
 * A new macro therefore needs a prompt under the same label.
 */
const MACROS = [
  { label: I18nKey.INCREASE_TEST_COVERAGE, icon: SvgTestCoverage },
  { label: I18nKey.FIX_README, icon: FileText },
  { label: I18nKey.AUTO_MERGE_PRS, icon: SvgMergePullRequests },
  { label: I18nKey.CLEAN_DEPENDENCIES, icon: SvgCleanDependencies },
] as const;

/** Puts a ready-made task into the composer. */
export function MacrosSubmenu() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Any id in the route counts as a conversation, including the start id of one that is still
  // being launched.
  const target = useOptionalConversationId().conversationId ? "conversation" : "home";
  return MACROS.map(({ label, icon }) => (
    <MenuEntry
      key={label}
      icon={icon}
      label={t(label)}
      onSelect={() =>
        useConversationStore.getState().setMessageToSend(MACRO_PROMPTS[label], target)
      }
    />
  ));
}
