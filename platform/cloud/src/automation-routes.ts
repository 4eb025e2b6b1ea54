/*
 * Gives each organisation an automation backend of its own and passes requests on to it. A backend
 * is opened on first use, and its own route finder matches the request a second time. Members come
 * in through a permission check; outside senders use a path that names the organisation and reach
 * only routes open to anyone. The store handed to the run engine is wrapped, so that the cloud
 * sees when a run gets a conversation and when it ends. The engines share one temporary folder,
 * which `close` removes.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { API_PREFIX } from "../../automation-backend/src/context.ts";
import { openAutomations } from "../../automation-backend/src/open-automations.ts";
import type { RunEngine } from "../../automation-backend/src/run-engine.ts";
import { openRunEngine } from "../../automation-backend/src/runs/open-run-engine.ts";
import type { Store } from "../../automation-backend/src/store/open-store.ts";
import { routeFinder } from "../../server-kit/src/http/find-route.ts";
import type { Logger } from "../../server-kit/src/http/logger.ts";
import { ApiError, type ApiRequest, type Route } from "../../server-kit/src/http/route.ts";
import type { SecretBox } from "../../server-kit/src/secrets/secret-box.ts";
import { USER_ID, type CloudState } from "./cloud-state.ts";
import { currentOrganization, type OrganizationMemory } from "./organization-memory.ts";
import type { Runtime } from "./runtime.ts";
import { giveModel } from "./start-conversation.ts";
import { logRun, worklogRoutes } from "./worklogs.ts";

type Options = {
  state: CloudState;
  runtime: Runtime;
  secrets: SecretBox;
  /** Where this cloud is reached. */
  address: () => string;
  log: Logger;
};

const METHODS = ["GET", "POST", "PUT", "PATCH", "DELETE"] as const;

/** Each organisation has automations of its own, which begin with the first request for them. */
export function openCloudAutomations(options: Options) {
  const { state, runtime, secrets, log } = options;
  const workspaces = mkdtempSync(join(tmpdir(), "cloud-automations-"));
  const byOrganization = new Map<string, ReturnType<typeof open>>();

  function open(memory: OrganizationMemory) {
    // Senders of events and scripts hold no key of the cloud that would tell the organisation.
    const baseUrl = `${options.address()}/organizations/${encodeURIComponent(memory.id)}`;
    const automations = openAutomations({
      path: ":memory:",
      secrets,
      log,
      eventsUrl: (source) => `${baseUrl}${API_PREFIX}/v1/events/${source}`,
      callerOf: () => USER_ID,
      openEngine: (store) => openEngine(store, memory, baseUrl),
    });
    return {
      close: () => automations.close(),
      find: routeFinder(automations.routes),
      hasFactory: (id: string) => automations.store.factories.find(id) !== null,
    };
  }

  /** Runs work on the runtime with the organisation's model, and their conversations are its own. */
  function openEngine(store: Store, memory: OrganizationMemory, baseUrl: string): RunEngine {
    // Links `start` to `automations.find` below: `start` sets it, and `find` lays it over the
    // automation that the engine reads. It is one variable per organisation, so the latest start
    // decides for all its runs.
    let model: string | null = null;
    const engine = openRunEngine({
      secrets,
      store: {
        ...store,
        automations: {
          ...store.automations,
          find(id) {
            const automation = store.automations.find(id);
            // A copy, so the stored automation keeps its own model. A missing automation is passed
            // through as it is.
            return automation && { ...automation, model };
          },
        },
        runs: {
          ...store.runs,
          change(id, changes) {
            // The conversation is listed under the run's id. Changes may carry `conversationId`
            // more than once; `addConversation` ignores the repeats.
            if (changes.conversationId) addConversation(store, memory, id);
            return store.runs.change(id, changes);
          },
          end(id, status, changes) {
            const hasEnded = store.runs.end(id, status, changes);
            // The run is read back only if this call really ended it, so a call that ended nothing
            // logs nothing. Reading after `end` gives the log the run as it was left.
            const run = hasEnded ? store.runs.find(id) : null;
            const automation = run && store.automations.find(run.automationId);
            if (automation) logRun(state, automation, run);
            return hasEnded;
          },
        },
      },
      agentServer: runtime,
      agentServerForScripts: runtime.host,
      baseUrl,
      workspaces,
      log,
    });
    return {
      ...engine,
      // Returns before the run begins. The engine waits until `giveModel` has settled, because
      // `find` must hand out the new model by then. After a failure `finally` still starts the
      // run, with the model of an earlier start or null.
      start(runId) {
        giveModel(memory, runtime, secrets)
          .then((name) => {
            model = name;
          })
          // The run itself finds out what is wrong with the runtime, and tells it.
          .catch(() => {})
          .finally(() => engine.start(runId));
      },
    };
  }

  function automationsOf(memory: OrganizationMemory) {
    // Lookup, opening and storing happen without an await, so two first requests can't open two
    // backends for one organisation.
    const automations = byOrganization.get(memory.id) ?? open(memory);
    byOrganization.set(memory.id, automations);
    return automations;
  }

  const answer = (memory: OrganizationMemory, request: ApiRequest, isOpen: boolean) => {
    const automations = automationsOf(memory);
    // Cuts off what stands before the prefix, because the backend's routes begin with it.
    // `/organizations/org-1` goes away on the open path, and a member's path stays as it was.
    const path = request.path.slice(request.path.indexOf(API_PREFIX));
    const match = automations.find(request.method, path);
    // On the open path a route meant for members gives the same 404 as one that doesn't exist.
    if (!match || (isOpen && match.route.openTo !== "anyone")) throw new ApiError(404, "Not found");
    // The handler gets the parameters of the backend's own match, in place of those from the outer
    // wildcard route.
    return match.route.handle({ ...request, path, params: match.params });
  };

  return {
    memberRoutes: METHODS.map((method): Route => ({
      method,
      path: `${API_PREFIX}/:path*`,
      handle(request) {
        const memory = currentOrganization();
        const { permissions, role } = state.me[memory.id] ?? {};
        const needed = method === "GET" ? "view_automations" : "manage_automations";
        // A list of permissions decides whenever there is one: `includes` gives false for an empty
        // list, and `??` keeps that. Only without a list does the role count, so a `member` may
        // then GET but gets 403 on POST.
        if (!(permissions?.includes(needed) ?? (method === "GET" || role !== "member"))) {
          throw new ApiError(403, "You may not do this with the automations of this organization.");
        }
        return answer(memory, request, false);
      },
    })),
    worklogRoutes: worklogRoutes(state, (id) =>
      automationsOf(currentOrganization()).hasFactory(id),
    ),
    /** For those who sign what they send, and for scripts. */
    openRoutes: (memoryOf: (organization: string) => OrganizationMemory) =>
      (["GET", "POST"] as const).map((method): Route => ({
        method,
        path: `/organizations/:organization${API_PREFIX}/:path*`,
        handle(request) {
          const { organization = "" } = request.params;
          // Checked before `memoryOf`, which would otherwise create a memory for whatever id the
          // path holds. `Object.hasOwn` keeps inherited names such as `constructor` from passing
          // as organisations.
          if (!Object.hasOwn(state.me, organization)) throw new ApiError(404, "Not found");
          return answer(memoryOf(organization), request, true);
        },
      })),
    async close(): Promise<void> {
      // The backends are closed first, because their runs work in the folder removed next.
      await Promise.all([...byOrganization.values()].map(({ close }) => close()));
      rmSync(workspaces, { recursive: true, force: true });
    },
  };
}

function addConversation(store: Store, memory: OrganizationMemory, runId: string): void {
  const run = store.runs.find(runId);
  // A second call for the same run would otherwise add another sandbox and replace the
  // conversation already listed.
  if (!run || memory.conversations.has(runId)) return;
  const automation = store.automations.find(run.automationId);
  // A conversation shows one repository, so the first of the preset is taken; without any, the
  // repository fields become null.
  const repository = automation?.preset_metadata?.repos?.[0];
  const sandbox = { id: crypto.randomUUID(), status: "RUNNING" as const };
  memory.sandboxes.set(sandbox.id, sandbox);
  // With a running sandbox and `addressFrom` 0, `describeConversation` gives out the address at
  // once. The null `titleDeadline` leaves `title_generation` out.
  memory.conversations.set(runId, {
    id: runId,
    created_by_user_id: USER_ID,
    selected_repository: repository?.url ?? null,
    selected_branch: repository?.ref ?? null,
    git_provider: repository?.provider ?? null,
    git_provider_id: null,
    trigger: "automation",
    tags: {
      automationtrigger: run.details?.startedBy ?? "manual",
      automationid: run.automationId,
      automationname: automation?.name ?? "",
      automationrunid: runId,
    },
    public: false,
    parent_conversation_id: null,
    created_at: run.createdAt,
    updated_at: run.createdAt,
    sandbox,
    isPlan: false,
    addressFrom: 0,
    titleDeadline: null,
  });
}
