/*
 * Runs the way from a chosen automation to its start as a small state machine. The state is one
 * step or null, and a step stands for a dialog that the caller shows. Choosing, finishing an
 * install and saving the secret each compute the next step and pass it to goOn, which opens the
 * automation once none is left. Opening leads either to a set-up form or to a new conversation
 * with a prepared prompt.
 */
import type { IntegrationCatalogEntry } from "@velquin/extensions/integrations";
import { useState } from "react";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { beginDraft } from "#/hooks/conversations/begin-draft.ts";
import { useOpenNewConversation } from "#/hooks/launch/use-open-new-conversation.ts";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useCreateSecret } from "#/hooks/secrets/use-create-secret.ts";
import { useIsCreatingConversation } from "#/hooks/use-is-creating-conversation.ts";
import { useTracking } from "#/hooks/use-tracking.ts";
import { getAutomationLaunchPrompt } from "#/manifests/automation-catalogue-entries.ts";
import { automationSetupPath } from "#/manifests/automation-routes.ts";
import { SETUP_REGISTRY } from "#/manifests/setup-registry.ts";
import { useConversationStore } from "#/stores/conversation-store.ts";
import type { AutomationCatalogEntry } from "#/utils/automations/automation-catalogue.ts";
import { isFilledText } from "#/utils/data/is-filled-text.ts";
import { cloudIntegrationsUrl } from "#/utils/git/cloud-integrations-url.ts";
import {
  getFirstStep,
  getInstallStep,
  type LaunchStep,
  type LaunchSurroundings,
} from "./launch-steps.ts";

/** Under this name, a responder finds the address of the page. */
const PAGE_ADDRESS_SECRET = "VELQUIN_URL";

/** Opens the form of an automation, or a conversation with an agent that sets it up. */
function useOpenAutomation(onLaunched: (() => void) | undefined) {
  const { navigate } = useNavigation();
  const openNewConversation = useOpenNewConversation();
  const { trackPrebuiltAutomationEnabled } = useTracking();

  // An automation in the set-up registry has a form and needs no conversation, so this path ends
  // early.
  return async (automation: AutomationCatalogEntry): Promise<void> => {
    const { id, name, category } = automation;
    if (SETUP_REGISTRY.findById(id)) {
      await navigate(automationSetupPath(id));
      onLaunched?.();
      return;
    }
    const prompt = getAutomationLaunchPrompt(automation);
    // The callback gets the id of the new conversation, which the draft is stored under.
    const isOpened = await openNewConversation({}, (conversationId) => {
      trackPrebuiltAutomationEnabled({
        automationName: name,
        ...(isFilledText(category) && { automationCategory: category }),
      });
      beginDraft(conversationId, prompt);
    });
    // Without a conversation, onLaunched isn't called and the prompt isn't put into the store.
    if (!isOpened) return;
    onLaunched?.();
    // The draft of a conversation that a cloud still prepares shows only once it is there.
    useConversationStore.getState().setMessageToSend(prompt);
  };
}

/** Leads from a ready-made automation over what it still needs to its start. */
export function useAutomationLaunch(
  surroundings: LaunchSurroundings,
  { onLaunched }: { onLaunched?: (() => void) | undefined },
) {
  const { backend, orgId } = useActiveBackend();
  const isBusy = useIsCreatingConversation();
  const open = useOpenAutomation(onLaunched);
  const saveSecret = useCreateSecret();
  // Null means that no dialog is open.
  const [step, setStep] = useState<LaunchStep | null>(null);

  // The one place where a launch moves forward. A null step means that nothing is left to ask, so
  // the dialog closes and the automation opens, without waiting for the result.
  function goOn(automation: AutomationCatalogEntry, next: LaunchStep | null) {
    setStep(next);
    if (!next) void open(automation);
  }
  // Ends the launch: the step is dropped, and the user has to choose the automation again
  // afterwards.
  function openPage(url: string) {
    setStep(null);
    window.open(url, "_blank", "noopener,noreferrer");
  }

  return {
    step,
    // Ignored while a conversation is being created or a step is open, so a second click can't
    // replace a launch under way.
    select: (automation: AutomationCatalogEntry): void => {
      if (!isBusy && !step) goOn(automation, getFirstStep(automation, surroundings));
    },
    cancel: () => setStep(null),
    openPage,
    openCloudIntegrations: () => openPage(cloudIntegrationsUrl(backend, orgId)),
    install(automation: AutomationCatalogEntry, wanted?: readonly IntegrationCatalogEntry[]) {
      goOn(automation, getInstallStep(automation, surroundings, wanted));
    },

    isPreparingResponder: saveSecret.isPending,
    /** A value that is there already stays. */
    runResponderHere(automation: AutomationCatalogEntry) {
      // Goes on after the save has succeeded. If it fails, the step stays and the dialog remains
      // open.
      saveSecret.mutate(
        { name: PAGE_ADDRESS_SECRET, value: window.location.origin },
        { onSuccess: () => goOn(automation, getInstallStep(automation, surroundings)) },
      );
    },

    finishInstall({ automation, queue }: Extract<LaunchStep, { kind: "install" }>) {
      // The first entry is the one just installed. A queue of A, B, C becomes B, C; a queue of A
      // alone leaves next undefined, and the automation opens.
      const [, next, ...others] = queue;
      goOn(automation, next ? { kind: "install", automation, queue: [next, ...others] } : null);
    },
    /** Each dialog also closes after its success, when the next one has its turn already. */
    cancelInstall(entry: IntegrationCatalogEntry) {
      // The updater sees the latest step. After finishInstall has moved from A to B, the closing
      // dialog of A no longer matches the head of the queue, and the step for B survives. A real
      // cancel still matches and ends the launch.
      setStep((current) =>
        current?.kind === "install" && current.queue[0] === entry ? null : current,
      );
    },
  };
}
