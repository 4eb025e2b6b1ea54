/*
 * Finds the reason in two places: the conversation's workspace first, then the error of the saved
 * folders' query.
 */
import { UnsupportedAgentServerVersionError } from "@velquin/agent-server-client";
import { useTranslation } from "react-i18next";
import { useConversationWorkspace } from "#/hooks/conversations/use-conversation-workspace.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useWorkspaces } from "./use-workspaces.ts";

/** Why no folder can be attached on the active backend; null where one can. */
export function useWorkspacesUnsupportedMessage(): string | null {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { unsupportedMessage } = useConversationWorkspace();
  const { error } = useWorkspaces();
  if (unsupportedMessage) return unsupportedMessage;
  // Other errors, such as a failed connection, do not mean that folders are unsupported, so they
  // give null here and are left to whoever reads the query itself.
  if (!(error instanceof UnsupportedAgentServerVersionError)) return null;
  const { requiredVersion, actualVersion } = error;
  return t(I18nKey.HOME$WORKSPACES_UNSUPPORTED_AGENT_SERVER, { requiredVersion, actualVersion });
}
