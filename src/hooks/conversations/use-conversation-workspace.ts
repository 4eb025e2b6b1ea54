import { useQuery } from "@tanstack/react-query";
import { useTranslation } from "react-i18next";
import {
  getConversationServerInfo,
  supportsDockerConversations,
  usesIsolatedWorkspace,
} from "#/api/conversation-server-info.ts";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";

/** What the active backend lets the user choose of a new conversation's workspace. */
export function useConversationWorkspace() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { backend } = useActiveBackend();
  const { id, host, connectionRevision = 0 } = backend;
  const isEnabled = offers(backend, "hostFolders") && host !== "";
  const { data: info = null, isLoading } = useQuery({
    ...QUIET_QUERY_OPTIONS,
    queryKey: ["conversation-workspace", id, host, connectionRevision],
    queryFn: () => getConversationServerInfo(),
    staleTime: 60_000,
    enabled: isEnabled,
  });
  const isolated = isEnabled && usesIsolatedWorkspace(info);
  return {
    isolated,
    dockerSelectable: isEnabled && supportsDockerConversations(info),
    serverInfoLoading: isLoading,
    /** Why no folder can be attached. */
    unsupportedMessage: isolated ? t(I18nKey.HOME$ISOLATED_WORKSPACE_NOTICE) : null,
  };
}
