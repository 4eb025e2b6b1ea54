import type { Backend } from "#/api/backend-registry/backend.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { ofType } from "#/utils/data/of-type.ts";
import type { SetupProgress } from "#/utils/setup-guide/setup-steps.ts";
import { callCloudProxy } from "./proxy.ts";

/** How far a cloud has been set up. */
export type SuperAdminSetupState = {
  /** The organisation that is being set up. Without one there is nothing to guide through. */
  guide_org_id: string | null;
  guide_dismissed: boolean;
  guide_steps: SetupProgress;
};

function readSetupState(answer: unknown): SuperAdminSetupState {
  const { guide_org_id, guide_dismissed, guide_steps } = Object(answer) as Record<string, unknown>;
  return {
    guide_org_id: ofType("string", guide_org_id) ?? null,
    guide_dismissed: guide_dismissed === true,
    guide_steps: isRecord(guide_steps) ? guide_steps : null,
  };
}

const PATH = "/api/admin/setup-state";

export async function getSuperAdminSetupState(backend: Backend): Promise<SuperAdminSetupState> {
  return readSetupState(await callCloudProxy({ backend, method: "GET", path: PATH }));
}

/** Hides the guide until the cloud's own settings bring it back. */
export async function dismissSuperAdminSetupGuide(backend: Backend): Promise<SuperAdminSetupState> {
  const body = { guide_dismissed: true };
  return readSetupState(await callCloudProxy({ backend, method: "PATCH", path: PATH, body }));
}
