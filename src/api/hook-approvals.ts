import type { HookConfig } from "@velquin/agent-server-client";
import { readStored, writeBrowserStorage } from "#/utils/browser/browser-storage.ts";
import { anyRecord } from "#/utils/data/tolerant-schemas.ts";

const STORAGE_KEY = "velquin-approved-hooks";

/** Hooks that came with a folder, and not from the user. */
export type ForeignHooks = { backendId: string; folder: string; hooks: HookConfig };

const keyOf = ({ backendId, folder }: ForeignHooks) => `${backendId}:${folder}`;

const readApprovals = () => readStored("localStorage", STORAGE_KEY, anyRecord) ?? {};

/** The hooks are kept word for word: whatever changes in them is a new question. */
export const areHooksApproved = (foreign: ForeignHooks): boolean =>
  readApprovals()[keyOf(foreign)] === JSON.stringify(foreign.hooks);

export function rememberApprovedHooks(foreign: ForeignHooks): void {
  const approvals = { ...readApprovals(), [keyOf(foreign)]: JSON.stringify(foreign.hooks) };
  writeBrowserStorage("localStorage", STORAGE_KEY, JSON.stringify(approvals));
}
