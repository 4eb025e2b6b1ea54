import { useMutation, useQueryClient } from "@tanstack/react-query";
import { connect, type Connected } from "#/api/connect.ts";
import { TavrelExtensionsService } from "#/api/tavrel-extensions/tavrel-extensions-service.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { TAVREL_EXTENSIONS_QUERY_KEYS } from "#/hooks/query-keys.ts";
import type { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { displaySuccessToast } from "#/utils/toasts.tsx";

type ChangeOptions = {
  success?: I18nKey;
  /** Absent: the failure is reported like that of any other change. */
  onError?: (error: Error) => void;
};

/** Changes the apps of the active backend. What runs and what is shown of them follows the new list. */
export function useTavrelExtensionChange<Variables, Result>(
  change: (
    service: Connected<typeof TavrelExtensionsService>,
    variables: Variables,
  ) => Promise<Result>,
  { success, onError }: ChangeOptions = {},
) {
  const active = useActiveBackend();
  const queryClient = useQueryClient();
  return useMutation({
    mutationFn: (variables: Variables) =>
      change(connect(active, TavrelExtensionsService), variables),
    onSuccess: () => {
      if (success) displaySuccessToast(i18n.t(success));
    },
    onError,
    // Also after a refusal: another window may have changed the app.
    onSettled: () =>
      queryClient.invalidateQueries({ queryKey: TAVREL_EXTENSIONS_QUERY_KEYS.lists }),
    meta: { disableToast: onError !== undefined },
  });
}
