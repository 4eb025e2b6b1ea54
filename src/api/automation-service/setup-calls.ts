import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { defineService } from "#/api/connect.ts";
import {
  getAutomationEndpoint,
  getAutomationIdEndpoint,
} from "#/manifests/automation-interface.ts";
import type {
  Automation,
  AutomationDraft,
  CustomWebhook,
  DraftEndpoint,
  NewCustomWebhook,
} from "#/types/automation.ts";
import { joinEventKeys } from "#/utils/automations/join-event-keys.ts";
import { isUnsupportedEndpointError } from "#/utils/automations/is-unsupported-endpoint-error.ts";
import { parseServerTimestamp } from "#/utils/data/format-time-delta.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";
import { uploadAutomationTarball } from "./bundle-calls.ts";
import { type AutomationTarget, automationCreateEndpointForTarget } from "./create-endpoints.ts";
import { draftCalls } from "./draft-calls.ts";
import { eventSourceCalls } from "./event-source-calls.ts";
import { readAutomation, readAutomationPage } from "./read-automation.ts";
import { requestAutomation } from "./request-automation.ts";

/** By so much the clocks of the page and of the backend may differ. */
const CLOCK_TOLERANCE_MS = 60_000;

/** Tells an automation apart from others of the same moment. */
export type LostAutomation = { name: string; trigger: unknown };

export type SetupRequest = {
  name: string;
  /** The source of its events, when that doesn't exist yet. */
  webhook?: NewCustomWebhook | null;
  /** Gets the source, whose secret is told only once, or null when there was one already. */
  onWebhook?: (webhook: CustomWebhook | null) => void;
  /** The files of a script. */
  archive?: Uint8Array<ArrayBuffer> | null;
  buildBody: (tarballPath?: string) => Record<string, unknown>;
  /** When an attempt began whose answer got lost. What that has made isn't made again. */
  lostSince?: number | null;
  /** How it was asked for then, where that may have changed. */
  lostAs?: LostAutomation;
};

const isMadeSince = (createdAt: string, time: number): boolean =>
  parseServerTimestamp(createdAt).getTime() >= time - CLOCK_TOLERANCE_MS;

function describeTrigger(trigger: unknown): string {
  if (!isRecord(trigger)) return "";
  const { type, schedule, source, on } = trigger;
  return JSON.stringify([type, schedule, source, joinEventKeys(on)]);
}

/** What takes several steps. All of them go to the backend where the first one went. */
export const AutomationSetupService = defineService((active: ActiveBackend) => {
  const drafts = draftCalls(active);

  async function prepareBody({ name, webhook, onWebhook, archive, buildBody }: SetupRequest) {
    if (webhook) {
      const registered = await eventSourceCalls(active)
        .createCustomWebhook(webhook)
        .catch((error: unknown) => {
          if (isSdkHttpStatusError(error, 409)) return null;
          throw error;
        });
      onWebhook?.(registered);
    }
    return buildBody(archive ? await uploadAutomationTarball(active, name, archive) : undefined);
  }

  async function findLostAutomation({ name, trigger }: LostAutomation, lostSince: number) {
    const answer = await requestAutomation(active, {
      method: "GET",
      path: getAutomationEndpoint("list"),
      query: { limit: 50, offset: 0 },
    });
    const { automations } = readAutomationPage(answer);
    const wanted = describeTrigger(trigger);
    return automations.find(
      (made) =>
        // Tests of a draft leave one that never runs by itself.
        made.state !== "DRAFT" &&
        made.name === name &&
        describeTrigger(made.trigger) === wanted &&
        isMadeSince(made.created_at, lostSince),
    );
  }

  async function findLostDraft(name: string, lostSince: number) {
    const page = await drafts.listServerDrafts();
    return page.drafts.find((made) => made.name === name && isMadeSince(made.createdAt, lostSince));
  }

  async function makeOnce(target: AutomationTarget, request: SetupRequest): Promise<Automation> {
    const { lostSince, archive } = request;
    const body = await prepareBody(request);
    const { lostAs = { name: String(body.name), trigger: body.trigger } } = request;
    const lost = lostSince ? await findLostAutomation(lostAs, lostSince) : undefined;
    // It has its archive. The caller may have none any more.
    if (lost && target === "custom" && !archive) return lost;
    // The form may have changed since then.
    const place = lost
      ? { method: "PATCH", path: getAutomationIdEndpoint("detail", lost.id) }
      : { method: "POST", path: automationCreateEndpointForTarget(target) };
    return requestAutomation(active, { ...place, body });
  }

  return {
    async createFromSetup(
      target: AutomationTarget,
      request: SetupRequest,
      /** What it was until now. */
      draftId?: string,
    ): Promise<Automation> {
      const automation = await makeOnce(target, request);
      // The automation is there: what is left behind does no harm.
      if (draftId) await drafts.deleteServerDraft(draftId).catch(() => {});
      return automation;
    },

    async updateFromSetup(id: string, request: SetupRequest): Promise<Automation> {
      const body = await prepareBody(request);
      const path = getAutomationIdEndpoint("detail", id);
      return readAutomation(await requestAutomation(active, { method: "PATCH", path, body }));
    },

    /** Null where the backend keeps no drafts. */
    async saveDraft(
      draftId: string | undefined,
      endpoint: DraftEndpoint,
      request: SetupRequest,
    ): Promise<AutomationDraft | null> {
      const { name, lostSince, lostAs } = request;
      const content = { endpoint, draft: await prepareBody(request), name };
      const knownId =
        draftId ?? (lostSince && (await findLostDraft(lostAs?.name ?? name, lostSince))?.id);
      if (knownId) {
        try {
          return await drafts.updateServerDraft(knownId, content);
        } catch (error) {
          // It was deleted elsewhere, but not by the user who goes on with it here.
          if (!isUnsupportedEndpointError(error)) throw error;
        }
      }
      return drafts.createServerDraft(content).catch((error: unknown) => {
        if (isUnsupportedEndpointError(error)) return null;
        throw error;
      });
    },
  };
});
