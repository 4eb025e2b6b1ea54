import type { TavrelExtension } from "@velquin/agent-server-client";
import * as z from "zod/mini";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { readStored, writeBrowserStorage } from "#/utils/browser/browser-storage.ts";
import { useExtensionPagesStore } from "./extension-pages-store.ts";

/*
 * An app that hangs the page while it starts would do so at every load, and nobody could reach its
 * switch. So a window keeps a sign of life in the browser for as long as it starts an app. A sign that
 * is left over, and that nobody renews, tells of a window that has hung.
 */

const RENEWED_EVERY_MS = 500;
/** Browsers let a window in the background renew it once a second. */
const HUNG_AFTER_MS = 5000;
/** What an app sets going while it starts may hang the page only now. A user reaches its switch later on. */
const SETTLED_AFTER_MS = 10_000;

type Installed = Pick<TavrelExtension, "name" | "installed_at">;

const signSchema = z.object({
  installedAt: z.string(),
  /** Milliseconds since 1970. */
  renewedAt: z.number(),
  /** The user knows. */
  isReported: z.optional(z.boolean()),
});
type Sign = z.infer<typeof signSchema>;

const keyOf = ({ backend, orgId }: ActiveBackend, name: string) =>
  `vq:app-start:${backend.id}:${orgId ?? "-"}:${name}`;
const read = (key: string) => readStored("localStorage", key, signSchema);
const write = (key: string, sign: Sign | null) =>
  writeBrowserStorage("localStorage", key, sign && JSON.stringify(sign));

/** Watches over an app that begins to run code. Call what it returns once the code has come to an end. */
export function watchExtensionStart(active: ActiveBackend, { name, installed_at }: Installed) {
  const key = keyOf(active, name);
  const renew = () => write(key, { installedAt: installed_at, renewedAt: Date.now() });
  renew();
  const renewal = setInterval(renew, RENEWED_EVERY_MS);
  function forget() {
    clearInterval(renewal);
    window.removeEventListener("pagehide", forget);
    write(key, null);
  }
  // Only a page that is well hears that the user leaves it or loads it anew.
  window.addEventListener("pagehide", forget);
  return () => void setTimeout(forget, SETTLED_AFTER_MS);
}

/** Whether this very installation has hung a window that tried to start it. */
export async function hasHungAtStart(active: ActiveBackend, { name, installed_at }: Installed) {
  const key = keyOf(active, name);
  const sign = read(key);
  if (sign?.installedAt !== installed_at) return false;
  while (Date.now() - sign.renewedAt < HUNG_AFTER_MS) {
    await new Promise((resolve) => setTimeout(resolve, RENEWED_EVERY_MS));
    // Another window has started it just now, and is well.
    if (read(key)?.renewedAt !== sign.renewedAt) return false;
  }
  return true;
}

/** Whether the user has yet to hear of it. */
export function reportHungStart(active: ActiveBackend, { name }: Installed): boolean {
  const key = keyOf(active, name);
  const sign = read(key);
  if (!sign || sign.isReported) return false;
  write(key, { ...sign, isReported: true });
  return true;
}

export const forgetHungStart = (active: ActiveBackend, name: string) =>
  write(keyOf(active, name), null);

/** Because the user wants it. The other apps start anew with it. */
export function startExtensionAnew(name: string): void {
  forgetHungStart(getActiveBackend(), name);
  useExtensionPagesStore.setState(({ attempt }) => ({ attempt: attempt + 1 }));
}
