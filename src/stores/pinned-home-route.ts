import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { type ActiveBackend, isNoBackend } from "#/api/backend-registry/backend.ts";
import { parseStoredJson } from "#/utils/browser/browser-storage.ts";
import { createBrowserValue } from "#/utils/browser/browser-value.ts";

/** The pages that can take the place of the home page. */
const PINNABLE_ROUTES: readonly unknown[] = ["/customize", "/automations"];

/** Each backend, and each organisation of a cloud, has a page of its own or none. */
export function openPinnedHomeRoute({ backend, orgId }: ActiveBackend) {
  const kept = createBrowserValue(`vq:pinned-home-route:${backend.id}:${orgId ?? "-"}`);
  return {
    read: () => {
      const route = parseStoredJson(kept.read());
      return PINNABLE_ROUTES.includes(route) ? (route as string) : null;
    },
    write: (route: string | null) => kept.write(JSON.stringify(route)),
    subscribe: kept.subscribe,
  };
}

/** Where "/" leads; null for the home page itself. */
export function readPinnedHomeRoute(): string | null {
  const active = getActiveBackend();
  return isNoBackend(active.backend) ? null : openPinnedHomeRoute(active).read();
}
