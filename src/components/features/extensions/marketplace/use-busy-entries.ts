import { useMutation, useMutationState } from "@tanstack/react-query";
import { getBackendScopeKey } from "#/api/backend-scope-key.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";

type Installation = { id: string; install: () => Promise<unknown> };

/** Knows of each entry whether it is being installed, also after the user has been elsewhere. */
export function useBusyEntries() {
  const mutationKey = ["marketplace-entry", getBackendScopeKey(useActiveBackend())];
  const busyIds = useMutationState({
    filters: { mutationKey, status: "pending" },
    select: ({ state }) => (state.variables as Installation).id,
  });
  const { mutateAsync } = useMutation({
    mutationKey,
    mutationFn: ({ install }: Installation) => install(),
    // What installs has told the user already.
    meta: { disableToast: true },
  });
  return {
    busyIds,
    run: (id: string, install: () => Promise<unknown>, onDone: () => void) => {
      mutateAsync({ id, install }).then(onDone, () => {});
    },
  };
}
