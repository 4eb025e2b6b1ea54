/*
 * Frames one of three sections in a dialog and reports how the adding went. The object from
 * useAdditions is made here and handed to the section, which does its work through it; the pending
 * flag and the status come back the same way. So the frame can lock itself and show the outcome
 * without knowing what is being added.
 */
import { useTranslation } from "react-i18next";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import { ModalBackdrop } from "#/components/shared/modals/modal-backdrop.tsx";
import { MODAL_MAX_WIDTH_VIEWPORT, ModalBody } from "#/components/shared/modals/modal-body.tsx";
import { ModalCloseButton } from "#/components/shared/modals/modal-close-button.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { modalTitleClassName } from "#/utils/classes/modal-classes.ts";
import { cn } from "#/utils/cn.ts";
import { McpSection } from "./mcp-section.tsx";
import { ModelsSection } from "./models-section.tsx";
import { SecretsSection } from "./secrets-section.tsx";
import { useAdditions } from "./use-additions.ts";

/**
 * Which section to open. Each name needs its entry in the table below, from which the dialog takes
 * the title and the component.
 */
export type ConversationConfigurationSection = "secrets" | "mcp" | "models";

/**
 * The sections all take the same single prop, so the dialog can render whichever it gets without a
 * case for each.
 */
const SECTIONS = {
  secrets: { title: I18nKey.SECRETS$ADD_SECRET, Section: SecretsSection },
  mcp: { title: I18nKey.CHAT$CONVERSATION_CONFIGURATION_ADD_MCP, Section: McpSection },
  models: { title: I18nKey.SETTINGS$ADD_LLM_PROFILE, Section: ModelsSection },
};

/** Adds something to a conversation that is already running. */
export function ConversationConfigurationModal({
  conversationId,
  section,
  onClose,
}: {
  conversationId: string;
  section: ConversationConfigurationSection;
  onClose: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Held by the dialog rather than by the section, because the messages below the section need the
  // same state.
  const additions = useAdditions(conversationId);
  // While something is being added, the backdrop gets no close handler and the close button is
  // disabled. A status that was added goes into the status region, which is always in the page so
  // that screen readers notice the change; any other one is shown as an alert.
  const { isPending, status } = additions;
  // The capital letter matters: JSX would take a lower-case name for an HTML tag.
  const { Section, title } = SECTIONS[section];
  return (
    <ModalBackdrop aria-label={t(title)} {...(!isPending && { onClose })}>
      <ModalBody
        testID="conversation-configuration-modal"
        width="md"
        className={cn(MODAL_MAX_WIDTH_VIEWPORT, "relative max-h-[90dvh] items-stretch gap-4")}
      >
        <div className="flex flex-col gap-2 pe-8">
          <h2 className={modalTitleClassName}>{t(title)}</h2>
          {/* A new profile is one of the user's own, too. */}
          {section !== "models" && (
            <p className="text-modal-description text-sm">
              {t(I18nKey.CHAT$CONVERSATION_CONFIGURATION_SCOPE)}
            </p>
          )}
        </div>
        <ModalCloseButton onClose={onClose} disabled={isPending} />
        {/* The margin leaves room for the outline of what has the focus. */}
        <div className="custom-scrollbar -m-1 min-h-0 overflow-y-auto p-1">
          <Section additions={additions} />
        </div>
        <div role="status" className="text-success text-sm wrap-anywhere empty:hidden">
          {status?.isAdded && status.text}
        </div>
        {status && !status.isAdded && <ErrorAlert>{status.text}</ErrorAlert>}
      </ModalBody>
    </ModalBackdrop>
  );
}
