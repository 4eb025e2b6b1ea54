import type { AutomationFilterMode } from "#/stores/conversation-panel-preferences.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { AUTOMATION_TAG_KEYS } from "#/utils/conversations/conversation-tags.ts";

/** Stands for the runs of automations that have no name. */
export const UNNAMED_AUTOMATION = "__unnamed__";

/** Whether an automation started it. */
const isAutomationConversation = ({ trigger, tags }: AppConversation): boolean =>
  trigger === "automation" || AUTOMATION_TAG_KEYS.some((key) => tags?.[key]);

const getAutomationName = ({ tags }: AppConversation): string =>
  tags?.automationname?.trim() || UNNAMED_AUTOMATION;

/** The names to choose from, those without one last. */
export function getAutomationNameFacets(conversations: readonly AppConversation[]): string[] {
  const names = new Set(conversations.filter(isAutomationConversation).map(getAutomationName));
  const hasUnnamed = names.delete(UNNAMED_AUTOMATION);
  const sorted = [...names].sort((a, b) => a.localeCompare(b));
  return hasUnnamed ? [...sorted, UNNAMED_AUTOMATION] : sorted;
}

export function filterConversationsByAutomation(
  conversations: readonly AppConversation[],
  mode: AutomationFilterMode,
  selectedNames: readonly string[],
  availableNames: readonly string[],
): readonly AppConversation[] {
  if (mode === "all") return conversations;
  if (mode === "hide-automations") {
    return conversations.filter((conversation) => !isAutomationConversation(conversation));
  }
  const runs = conversations.filter(isAutomationConversation);
  // A name that no run has any more would leave nothing, and couldn't be deselected either.
  const names = new Set(selectedNames.filter((name) => availableNames.includes(name)));
  return names.size ? runs.filter((run) => names.has(getAutomationName(run))) : runs;
}
