/*
 * Stores unfinished automations on the backend and runs them for a trial. Answers that hold drafts
 * pass through the normalizers, so callers get complete objects with camelCase names even when
 * fields are missing. A trial run and the errors of failed requests are handed on as they come.
 */
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import type {
  AutomationDraft,
  AutomationDraftPage,
  AutomationRun,
  DraftEndpoint,
} from "#/types/automation.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { normalizeDraftListResponse, normalizeDraftResponse } from "./normalize-draft.ts";
import { requestAutomation } from "./request-automation.ts";

const PATH = "/v1/drafts";
/**
 * The id is encoded here for reading, changing, deleting and dispatching alike.
 */
const pathOf = (draftId: string) => `${PATH}/${encodePathSegment(draftId)}`;

/**
 * The endpoint says what the draft will become, and the draft holds the content so far, which need
 * not be valid yet.
 */
type DraftContent = { endpoint: DraftEndpoint; draft: Record<string, unknown> };

/** Automations that are still being set up, as far as the backend keeps them. */
export const draftCalls = (active: ActiveBackend) => ({
  async createServerDraft({
    endpoint,
    draft,
    name,
    sourceAutomationId,
  }: DraftContent & { name?: string; sourceAutomationId?: string }): Promise<AutomationDraft> {
    // Empty texts become undefined, so an empty name counts as no name. The source id also changes
    // to the backend's spelling.
    const body = {
      endpoint,
      draft,
      name: name || undefined,
      source_automation_id: sourceAutomationId || undefined,
    };
    return normalizeDraftResponse(
      await requestAutomation(active, { method: "POST", path: PATH, body }),
    );
  },

  // An answer that is not an object doesn't fail: it gives a draft with an empty id and default
  // values.
  getServerDraft: async (draftId: string): Promise<AutomationDraft> =>
    normalizeDraftResponse(
      await requestAutomation(active, { method: "GET", path: pathOf(draftId) }),
    ),

  // Unlike on creation, the body goes out unchanged, so a name of null or an empty one is passed
  // on as such.
  updateServerDraft: async (
    draftId: string,
    body: Partial<DraftContent> & { name?: string | null },
  ): Promise<AutomationDraft> =>
    normalizeDraftResponse(
      await requestAutomation(active, { method: "PATCH", path: pathOf(draftId), body }),
    ),

  async deleteServerDraft(draftId: string): Promise<void> {
    await requestAutomation(active, { method: "DELETE", path: pathOf(draftId) });
  },

  // Called without an argument, it asks for the first 50. A caller that wants more has to raise
  // the offset itself.
  listServerDrafts: async ({ limit = 50, offset = 0 } = {}): Promise<AutomationDraftPage> =>
    normalizeDraftListResponse(
      await requestAutomation(active, { method: "GET", path: PATH, query: { limit, offset } }),
    ),

  /** Tries it out, with a payload in place of the event that it waits for. */
  dispatchServerDraft: (
    draftId: string,
    { eventPayload }: { eventPayload?: Record<string, unknown> } = {},
  ): Promise<AutomationRun> =>
    requestAutomation(active, {
      method: "POST",
      path: `${pathOf(draftId)}/dispatch`,
      body: eventPayload && { event_payload: eventPayload },
    }),
});
