import { type QueryKey, useMutation, useQueryClient } from "@tanstack/react-query";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { connect, type Connected } from "#/api/connect.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";
import { displayRequestErrorToast, displaySuccessToast, showErrorToast } from "#/utils/toasts.tsx";

export type ExtensionKind = "plugin" | "app" | "marketplace";

export const extensionChangeKey = (kind: ExtensionKind) => ["extension-change", kind] as const;

export type ChangeOptions<Variables, Answer> = {
  kind: ExtensionKind;
  /** The lists that tell of it. */
  stale: readonly QueryKey[];
  success?: I18nKey | ((answer: Answer, variables: Variables) => I18nKey);
  /** Says that there is one already. */
  conflict?: I18nKey;
};

/**
 * Changes what the active backend has installed, and tells the user how it went. It ends when the lists
 * on the screen have been read again.
 */
export function useExtensionChange<Service extends object, Variables, Answer>(
  service: Service,
  change: (
    service: Connected<Service>,
    variables: Variables,
    active: ActiveBackend,
  ) => Promise<Answer>,
  { kind, stale, success, conflict }: ChangeOptions<Variables, Answer>,
) {
  const active = useActiveBackend();
  const queryClient = useQueryClient();
  return useMutation({
    mutationKey: extensionChangeKey(kind),
    mutationFn: (variables: Variables) => change(connect(active, service), variables, active),
    onSuccess: (answer, variables) => {
      const message = typeof success === "function" ? success(answer, variables) : success;
      if (message) displaySuccessToast(i18n.t(message));
    },
    onError: (error) => {
      if (conflict && isSdkHttpStatusError(error, 409)) showErrorToast(i18n.t(conflict));
      else displayRequestErrorToast(error, i18n.t(I18nKey.ERROR$GENERIC));
    },
    // Also after a failure: maybe only the answer got lost, or another window was faster.
    onSettled: () =>
      Promise.all(stale.map((queryKey) => queryClient.invalidateQueries({ queryKey }))),
    meta: { disableToast: true },
  });
}
