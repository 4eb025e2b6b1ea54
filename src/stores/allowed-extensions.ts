import * as z from "zod/mini";
import { create } from "zustand";
import { servesPage } from "#/api/agent-server-config.ts";
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { readStored, writeBrowserStorage } from "#/utils/browser/browser-storage.ts";
import { recordOf } from "#/utils/data/tolerant-schemas.ts";

/*
 * An app runs in the page, which has the keys of all backends. What a backend says of its apps may be the
 * word of whoever has taken it over, or of an agent in its sandbox. So the user allows each of them in
 * this browser, and with it one text. Only the server that the page itself comes from needs no such word.
 */

const STORAGE_KEY = "vq:allowed-apps";

/** The digests of the allowed texts. */
const readAllowed = () => readStored("localStorage", STORAGE_KEY, recordOf(z.string())) ?? {};

const useAllowed = create(readAllowed);

if (typeof window !== "undefined") {
  window.addEventListener("storage", ({ key }) => {
    if (key === STORAGE_KEY) useAllowed.setState(readAllowed(), true);
  });
}

/** Another address is another server, but a hosted agent gets a new one with every tunnel. */
const keyOf = ({ backend, orgId }: ActiveBackend, name: string) =>
  JSON.stringify([backend.id, backend.kind, backend.dravSessionId ?? backend.host, orgId, name]);

function store(allowed: Record<string, string>): void {
  useAllowed.setState(allowed, true);
  writeBrowserStorage("localStorage", STORAGE_KEY, JSON.stringify(allowed));
}

export const allowExtension = (active: ActiveBackend, name: string, digest: string) =>
  store({ ...useAllowed.getState(), [keyOf(active, name)]: digest });

export function disallowExtension(active: ActiveBackend, name: string): void {
  const { [keyOf(active, name)]: _, ...others } = useAllowed.getState();
  store(others);
}

export const getAllowedDigest = (active: ActiveBackend, name: string): string | undefined =>
  useAllowed.getState()[keyOf(active, name)];

/** Tells of an app's name whether some text of it may run. */
export function useIsExtensionAllowed(active: ActiveBackend): (name: string) => boolean {
  const allowed = useAllowed();
  return (name) => servesPage(active.backend) || keyOf(active, name) in allowed;
}
