/*
 * Starts a conversation in which an agent helps with an automation form, given directly or looked
 * up by its id. The launch is entered in the launch store first, and the id this yields ties
 * together the queued message, the page address and the request. The page changes without waiting
 * for the request. The second hook builds on the first and drops the stored form only once a
 * launch has begun.
 */
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useIsCreatingConversation } from "#/hooks/use-is-creating-conversation.ts";
import {
  clearAutomationFormSession,
  getAutomationFormSession,
} from "#/stores/automation-form-sessions.ts";
import { useConversationLaunchStore } from "#/stores/conversation-launch-store.ts";
import { usePendingMessageStore } from "#/stores/pending-message-store.ts";
import { type AutomationFormSession } from "#/utils/automation-setup/form-session.ts";
import { buildAutomationSetupContext } from "#/utils/automation-setup/setup-context.ts";
import {
  buildAutomationDraftTags,
  buildAutomationEditTags,
} from "#/utils/automations/automation-setup-tags.ts";
import { useStartLaunch } from "./use-start-launch.ts";

type SetupConversation = {
  /** What the user asks the agent first. */
  query: string;
  /** The form as it stands. */
  draft: AutomationFormSession;
  /** Where the user has asked, for analytics. */
  entryPoint: string;
  /** The ready-made automation that is set up. */
  templateId?: string;
};

function buildSetupTags({
  editingAutomationId,
  serverDraftId,
  materializedAutomationId,
}: AutomationFormSession) {
  // An edited automation goes before a draft: a form with both ids gets the edit tags alone. A
  // form with neither gets no tags.
  if (editingAutomationId) return buildAutomationEditTags(null, editingAutomationId);
  return serverDraftId
    ? buildAutomationDraftTags(null, serverDraftId, materializedAutomationId)
    : undefined;
}

/** Starts a conversation whose agent helps with a form, and leads there at once. */
export function useStartAutomationSetupConversation() {
  const { backend, orgId } = useActiveBackend();
  const { navigate } = useNavigation();
  const start = useStartLaunch();
  const isPending = useIsCreatingConversation();

  /** False when nothing was started. */
  function startAutomationSetupConversation({
    query,
    draft,
    entryPoint,
    templateId,
  }: SetupConversation): boolean {
    const text = query.trim();
    // A blank question, or a conversation already being created, leaves the stores and the page
    // untouched.
    if (!text || isPending) return false;
    const launchId = useConversationLaunchStore.getState().begin({
      backendId: backend.id,
      orgId,
      message: text,
      automationSetupDraft: draft,
      automationTemplateId: templateId,
      request: {
        query: text,
        automationSetup: true,
        automationSetupContext: buildAutomationSetupContext(draft),
        automationSetupTags: buildSetupTags(draft),
        entryPoint,
      },
    });
    // Queued under the launch id and before the page changes, so that the message is already there
    // when that page first draws.
    usePendingMessageStore.getState().enqueuePendingMessage({
      conversationId: launchId,
      text,
      mode: "code",
    });
    void navigate(`/conversations/${launchId}`);
    // Not awaited. A failed request is caught inside and written to the launch.
    void start(launchId);
    return true;
  }
  return { startAutomationSetupConversation, isPending };
}

/**
 * Keeps the order of buildSetupTags, so that analytics and tags agree: with both ids set, the
 * result is "automation_edit".
 */
function getEntryPoint({ editingAutomationId, serverDraftId }: AutomationFormSession): string {
  if (editingAutomationId) return "automation_edit";
  return serverDraftId ? "automation_draft_resume" : "automations_add";
}

/** Starts such a conversation from the page that has none, and takes its form along. */
export function useStartSetupConversationFromPage(formId: string | null) {
  const { startAutomationSetupConversation, isPending } = useStartAutomationSetupConversation();

  function startConversationFromPrompt(query: string): void {
    const draft = formId && getAutomationFormSession(formId);
    // Without a form id, or with no form stored under it, nothing starts.
    if (!draft) return;
    const entryPoint = getEntryPoint(draft);
    if (startAutomationSetupConversation({ query, draft, entryPoint })) {
      // Cleared only after a start. When the question was blank, the form stays for the next
      // attempt.
      clearAutomationFormSession(formId);
    }
  }
  return { startConversationFromPrompt, isPending };
}
