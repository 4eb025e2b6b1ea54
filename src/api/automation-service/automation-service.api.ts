/*
 * Gathers the calls about automations into one service, bound to a backend. Each group is a
 * function that takes the active backend and returns methods that close over it, so a method keeps
 * to that backend through all its requests. The groups are spread into one object, where a later
 * group would replace an earlier method of the same name. Answers with automations or runs are
 * partly passed through readers; the others are returned as the backend sent them, with a type
 * that is not checked at run time.
 */
import type { ActiveBackend } from "#/api/backend-registry/backend.ts";
import { defineService } from "#/api/connect.ts";
import {
  getAutomationEndpoint,
  getAutomationIdEndpoint,
} from "#/manifests/automation-interface.ts";
import type {
  Automation,
  AutomationImportSpec,
  AutomationPage,
  AutomationRun,
  AutomationRunPage,
  AutomationTagCount,
  DraftValidationError,
  RunAsChange,
} from "#/types/automation.ts";
import type { AutomationCapabilities } from "#/types/automation-capabilities.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { fetchTarballBytes, uploadAutomationTarball } from "./bundle-calls.ts";
import { type AutomationTarget, automationCreateEndpointForTarget } from "./create-endpoints.ts";
import { draftCalls } from "./draft-calls.ts";
import { eventSourceCalls } from "./event-source-calls.ts";
import { factoryCalls } from "./factory-calls.ts";
import { gitSyncCalls } from "./git-sync-calls.ts";
import { importAutomation } from "./import-automation.ts";
import { keyValueCalls } from "./key-value-calls.ts";
import { pluginSpecCalls } from "./plugin-spec-calls.ts";
import {
  readAutomation,
  readAutomationCapabilities,
  readAutomationPage,
  readAutomationRunPage,
} from "./read-automation.ts";
import { requestAutomation } from "./request-automation.ts";

/**
 * Limits the wait for the health check, which answers a failure with the status "error" instead of
 * rejecting.
 */
const HEALTH_TIMEOUT_SECONDS = 5;

/**
 * Both may be left out: the list calls in this module then take 50 entries from offset 0.
 */
export type Paging = { limit?: number; offset?: number };

/**
 * The names used by the page. listAutomations translates them to the backend's query names, such
 * as runAs to run_as.
 */
export type AutomationListParams = Paging & {
  /** Whose, as the user's id or one of the backend's words for some. */
  runAs?: string;
  tag?: string;
  factoryId?: string;
  /**
   * False differs from undefined here: no default is filled in, so an explicit false reaches the
   * query.
   */
  inFactory?: boolean;
};

/**
 * Reading, changing, creating and deleting single automations. The shared PATCH helper stands
 * ahead of the returned object because two of its members use it.
 */
function automationCalls(active: ActiveBackend) {
  /** Fields that are absent stay as they are. */
  const change = (id: string, body: Partial<Automation>): Promise<Automation> =>
    requestAutomation(active, {
      method: "PATCH",
      path: getAutomationIdEndpoint("detail", id),
      body,
    });
  return {
    async listAutomations(params: AutomationListParams = {}): Promise<AutomationPage> {
      // Defaults replace undefined alone, so a limit of 0 is passed on as 0. With the default
      // limit, the third page starts at offset 100.
      const { limit = 50, offset = 0, runAs, tag, factoryId, inFactory } = params;
      const answer = await requestAutomation(active, {
        method: "GET",
        path: getAutomationEndpoint("list"),
        query: {
          limit,
          offset,
          run_as: runAs,
          tag,
          factory_id: factoryId,
          in_factory: inFactory,
        },
      });
      return readAutomationPage(answer);
    },

    async getAutomation(id: string): Promise<Automation> {
      const path = getAutomationIdEndpoint("detail", id);
      return readAutomation(await requestAutomation(active, { method: "GET", path }));
    },

    updateAutomation: change,
    // Sends the one field, so an outdated copy of the automation on the page can't overwrite the
    // rest.
    toggleAutomation: (id: string, enabled: boolean) => change(id, { enabled }),

    /** The automation is off afterwards. */
    changeRunAs: (id: string, body: RunAsChange) =>
      requestAutomation(active, {
        method: "POST",
        path: `${getAutomationIdEndpoint("detail", id)}/run-as`,
        body,
      }),

    // Awaits the request so that a failure reaches the caller, and drops whatever the backend
    // answers.
    async deleteAutomation(id: string): Promise<void> {
      const path = getAutomationIdEndpoint("detail", id);
      await requestAutomation(active, { method: "DELETE", path });
    },

    async listAutomationTags(): Promise<AutomationTagCount[]> {
      const path = getAutomationEndpoint("tags");
      // The type argument is a promise to the compiler and not a check: the answer has to be an
      // object with tags.
      const { tags } = await requestAutomation<{ tags: AutomationTagCount[] }>(active, {
        method: "GET",
        path,
      });
      return tags;
    },

    /** Sends a finished request: the automation then is as the request has it. */
    createAutomationDraft: (body: unknown, target?: AutomationTarget): Promise<Automation> =>
      requestAutomation(active, {
        method: "POST",
        path: automationCreateEndpointForTarget(target),
        body,
      }),

    // Can take several requests, unlike createAutomationDraft, and the result is turned off
    // whatever the spec's enabled says.
    createAutomation: (spec: AutomationImportSpec, factoryId?: string): Promise<Automation> =>
      importAutomation(active, spec, factoryId),

    // The call inside refers to the imported function. A property name in an object literal is not
    // in scope there, so this does not call itself.
    uploadAutomationTarball: (name: string, archive: Uint8Array<ArrayBuffer>) =>
      uploadAutomationTarball(active, name, archive),
    fetchTarballBytes: (id: string) => fetchTarballBytes(active, id),
  };
}

/**
 * Starting, listing and cancelling runs. Dispatching and listing go by the automation's id,
 * cancelling by the id of the run.
 */
const runCalls = (active: ActiveBackend) => ({
  /** Runs it now. */
  dispatchAutomation: (id: string): Promise<AutomationRun> =>
    requestAutomation(active, { method: "POST", path: getAutomationIdEndpoint("dispatch", id) }),

  // The default for the whole second argument lets a caller pass the id alone.
  async listAutomationRuns(
    id: string,
    { limit = 50, offset = 0 }: Paging = {},
  ): Promise<AutomationRunPage> {
    const path = getAutomationIdEndpoint("runs", id);
    const query = { limit, offset };
    return readAutomationRunPage(await requestAutomation(active, { method: "GET", path, query }));
  },

  // This path is put together by hand and not by getAutomationIdEndpoint, so the run's id has to
  // be encoded here.
  cancelAutomationRun: (runId: string) =>
    requestAutomation(active, {
      method: "POST",
      path: `/v1/runs/${encodePathSegment(runId)}/cancel`,
    }),
});

/**
 * Questions about the deployment as a whole: what it can do, whether it accepts a draft and
 * whether it answers.
 */
const deploymentCalls = (active: ActiveBackend) => ({
  async getCapabilities(): Promise<AutomationCapabilities> {
    const path = getAutomationEndpoint("capabilities");
    return readAutomationCapabilities(await requestAutomation(active, { method: "GET", path }));
  },

  /** An invalid draft is an answer like any other. */
  validateDraft: (body: { endpoint: string; draft: unknown; automationId?: string }) =>
    requestAutomation<{ valid: boolean; errors: DraftValidationError[] }>(active, {
      method: "POST",
      path: getAutomationEndpoint("validate"),
      body,
    }),

  /** With the status "ok" when automations can be used. Never fails. */
  checkHealth: (): Promise<{ status: string }> =>
    requestAutomation<{ status: string }>(active, {
      method: "GET",
      path: getAutomationEndpoint("health"),
      timeoutSeconds: HEALTH_TIMEOUT_SECONDS,
    }).catch(() => ({ status: "error" })),
});

/** All that the page does with automations. */
export const AutomationService = defineService((active) => ({
  ...automationCalls(active),
  ...runCalls(active),
  ...deploymentCalls(active),
  ...draftCalls(active),
  ...factoryCalls(active),
  ...eventSourceCalls(active),
  ...gitSyncCalls(active),
  ...keyValueCalls(active),
  ...pluginSpecCalls(active),
}));
