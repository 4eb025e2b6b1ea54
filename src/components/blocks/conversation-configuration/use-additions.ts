import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { connect } from "#/api/connect.ts";
import {
  attachInstalledMcpServer,
  attachSavedSecrets,
  postConversationMcp,
  postConversationSecrets,
} from "#/api/conversation-service/add-to-conversation.ts";
import { AgentServerConversationService } from "#/api/conversation-service/agent-server-conversation-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useUserConversation } from "#/hooks/conversations/use-user-conversation.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { retrieveHttpErrorMessage } from "#/utils/errors/api-error-message.ts";

const SERVICE = {
  ...AgentServerConversationService,
  attachInstalledMcpServer,
  attachSavedSecrets,
  postConversationMcp,
  postConversationSecrets,
};

type AdditionStatus = { isAdded: boolean; text: string };

/** What the sections of the dialog share: one request at a time, and the word on how it went. */
export function useAdditions(conversationId: string) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const active = useActiveBackend();
  const [service] = useState(() => connect(active, SERVICE));
  const { data: record } = useUserConversation(conversationId);
  const [status, setStatus] = useState<AdditionStatus | null>(null);
  const [isPending, setIsPending] = useState(false);
  const isBusy = useRef(false);
  /** For something new, in place of the list of what there is. */
  const [isFormOpen, setIsFormOpen] = useState(false);

  /** `name` is what the user knows the addition by. Fails with the request, of which the caller tells. */
  async function addOrFail(name: string, send: () => Promise<unknown>): Promise<void> {
    isBusy.current = true;
    setIsPending(true);
    setStatus(null);
    try {
      await send();
      setStatus({
        isAdded: true,
        text: t(I18nKey.CHAT$CONVERSATION_CONFIGURATION_SUCCESS, { name }),
      });
    } finally {
      isBusy.current = false;
      setIsPending(false);
    }
  }

  /** Tells whether it worked. */
  async function add(
    name: string,
    send: () => Promise<unknown>,
    /** False where the server may repeat in its answer a secret that it was sent. */
    { showsReason = true } = {},
  ): Promise<boolean> {
    if (isBusy.current) return false;
    try {
      await addOrFail(name, send);
      return true;
    } catch (error) {
      const reason = showsReason && retrieveHttpErrorMessage(error);
      setStatus({
        isAdded: false,
        text: reason || t(I18nKey.CHAT$CONVERSATION_CONFIGURATION_FAILED),
      });
      return false;
    }
  }

  return {
    conversationId,
    service,
    record,
    runtime: {
      conversationUrl: record?.conversation_url ?? null,
      sessionApiKey: record?.session_api_key ?? null,
    },
    status,
    isPending,
    add,
    addOrFail,
    isFormOpen,
    openForm: () => {
      setStatus(null);
      setIsFormOpen(true);
    },
    closeForm: () => setIsFormOpen(false),
  };
}

export type Additions = ReturnType<typeof useAdditions>;
