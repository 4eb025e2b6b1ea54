/*
 * Tells whether the active backend or organisation has changed since the conversation was opened.
 * The id is kept together with the scope in which it was opened, and each render compares that
 * scope with the current one. Another id, or an address that itself names the new scope, starts
 * afresh.
 */
import { useState } from "react";
import { readBackendSelectionFromUrl } from "#/api/backend-registry/selection-links.ts";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useActiveBackendContext } from "#/contexts/active-backend-context.tsx";

/** A conversation lives on one backend: on any other its id means nothing, or something else. */
export function useHasBackendChanged(conversationId: string): boolean {
  const { backends, active } = useActiveBackendContext();
  const { currentSearch = "" } = useNavigation();
  const linked = readBackendSelectionFromUrl(backends, currentSearch);
  // A link without an organisation fits whichever one is active on its backend.
  const isLinked =
    linked?.backendId === active.backend.id &&
    (linked.orgId === null || linked.orgId === active.orgId);

  const scope = JSON.stringify([active.backend.id, active.orgId]);
  const [opened, setOpened] = useState({ conversationId, scope });
  const hasChanged = opened.scope !== scope;
  // Setting state while rendering makes React render again at once with the new pair, so no stale
  // answer is painted first.
  if (opened.conversationId !== conversationId || (hasChanged && isLinked)) {
    setOpened({ conversationId, scope });
    return false;
  }
  return hasChanged;
}
