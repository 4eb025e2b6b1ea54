/*
 * Starts a cloud conversation in the background and reports its progress through one task object
 * that changes in place. startConversation stores the task in the organisation's memory and
 * returns it at once, while its inner run walks through START_STEPS with a pause before each. Then
 * giveModel saves the model settings as a profile on the runtime, createOnRuntime creates the
 * conversation with that profile, and findSandbox picks the sandbox to record it under. The
 * conversation is recorded in memory before the task turns READY. An error anywhere in run ends up
 * as the task's ERROR status and detail, since the caller has its answer by then.
 */
import type { StartConversationRequest } from "@velquin/agent-server-client";
import { randomUUID } from "node:crypto";
import { setTimeout as sleep } from "node:timers/promises";
import { z } from "zod";
import type { SecretBox } from "../../server-kit/src/secrets/secret-box.ts";
import { REHEARSAL_MODEL } from "../../agent-server/src/agent/rehearsal/rehearsed-reply.ts";
import { withConnection } from "../../agent-server/src/settings/llm-profiles.ts";
import type { Sandbox } from "./cloud-conversation.ts";
import { USER_ID } from "./cloud-state.ts";
import type { OrganizationMemory } from "./organization-memory.ts";
import { describeFailure, type Runtime } from "./runtime.ts";
import { START_STEPS, type StartRequest, type StartTask } from "./start-task.ts";

/**
 * Added to the current time to give the title deadline: a conversation recorded at 12:00:00 gets
 * 12:00:08.
 */
const TITLE_WAIT_MS = 8000;

/** How the next starts run; a test may set it. */
export const StartPlan = z.object({
  outcome: z.enum(["READY", "ERROR"]).default("READY"),
  detail: z.string().default("The sandbox could not be started."),
  step_ms: z.number().min(0).default(300),
  address_delay_ms: z.number().min(0).default(0),
});
/**
 * Shares its name with the schema, so one import serves as validator and as type. It describes the
 * parsed plan, in which the defaults are filled in and no field is optional.
 */
export type StartPlan = z.infer<typeof StartPlan>;

/** Answers at once; the returned task then moves on by itself until it is ready or has failed. */
export function startConversation(
  request: StartRequest,
  plan: StartPlan,
  {
    memory,
    runtime,
    secrets,
    signal,
  }: { memory: OrganizationMemory; runtime: Runtime; secrets: SecretBox; signal: AbortSignal },
): StartTask {
  // Read once, so that created_at and updated_at of a new task are equal. The conversation later
  // takes over this created_at too, although it is recorded seconds afterwards.
  const now = new Date().toISOString();
  const task: StartTask = {
    id: randomUUID(),
    created_by_user_id: USER_ID,
    status: "WORKING",
    detail: null,
    app_conversation_id: null,
    agent_server_url: null,
    session_api_key: null,
    sandbox_from_warm_pool: false,
    request,
    created_at: now,
    updated_at: now,
  };
  // Stored before run begins, so the id in the answer can be looked up from the first moment.
  memory.startTasks.set(task.id, task);
  // Changes the task in place and stamps updated_at. The stored task and the returned one are the
  // same object, so putting a changed copy in its place would leave holders of the old one with a
  // stale status.
  const advance = (change: Partial<StartTask>) =>
    Object.assign(task, change, { updated_at: new Date().toISOString() });

  // Pauses once before each of the six steps and once after the last, so with the default step_ms
  // of 300 the outcome is decided after about 2100 ms. The first pause comes before the first
  // status, so the caller still receives the task as WORKING.
  async function run() {
    for (const status of START_STEPS) {
      // An abort of the signal rejects the pause, which leaves run at once and goes through the
      // same catch as other errors.
      await sleep(plan.step_ms, undefined, { signal });
      advance({ status });
    }
    // Gives the last step time of its own. Without this pause, STARTING_CONVERSATION would be
    // followed at once by a planned error or by the calls to the runtime.
    await sleep(plan.step_ms, undefined, { signal });
    // A planned failure passes through all steps first, but comes before the runtime is called, so
    // it leaves no profile, conversation or sandbox behind. The plan's detail travels in the error
    // to the catch below.
    if (plan.outcome === "ERROR") throw new Error(plan.detail);
    // The inner call is awaited first, so the model profile is saved before the new conversation
    // refers to it by name.
    const id = await createOnRuntime(request, runtime, await giveModel(memory, runtime, secrets));
    // Chosen only once the runtime has created the conversation, so a failed creation registers no
    // new sandbox.
    const sandbox = findSandbox(request, memory);
    const deadline = new Date(Date.now() + TITLE_WAIT_MS).toISOString();
    // A title is awaited only if there is a first message and the request brings no title of its
    // own. In the other cases this is null, and the task gets no title_generation either.
    const titleDeadline = request.initial_message && !request.title ? deadline : null;
    // Uses the runtime's id as the key, so both sides know the conversation by the same id. No
    // await stands between this and the change to READY, so whoever sees READY also finds the
    // conversation. addressFrom is a number of milliseconds, while the other times are ISO
    // strings.
    memory.conversations.set(id, {
      id,
      created_by_user_id: USER_ID,
      selected_repository: request.selected_repository,
      selected_branch: request.selected_branch,
      git_provider: request.git_provider,
      git_provider_id: request.git_provider_id ?? null,
      trigger: request.trigger,
      tags: request.tags ?? {},
      public: false,
      parent_conversation_id: request.parent_conversation_id,
      created_at: task.created_at,
      updated_at: task.created_at,
      sandbox,
      isPlan: request.agent_type === "plan",
      addressFrom: Date.now() + plan.address_delay_ms,
      titleDeadline,
    });
    // The id, address and key arrive together with READY; until then they are null. Spreading a
    // null titleDeadline adds nothing, so title_generation is then absent rather than null.
    advance({
      status: "READY",
      app_conversation_id: id,
      agent_server_url: runtime.host,
      session_api_key: runtime.apiKey,
      ...(titleDeadline && {
        title_generation: { status: "pending", deadline_at: titleDeadline },
      }),
    });
  }
  // Nobody awaits run, so this catch is what keeps a failure from becoming an unhandled rejection.
  // It also gives the client its only sign of it, by way of the task.
  run().catch((error) => advance({ status: "ERROR", detail: describeFailure(error) }));
  return task;
}

/**
 * Prefers the sandbox of the source conversation, then the one named by sandbox_id, then makes a
 * new one. If a request names both, the source conversation wins. A sandbox_id that memory doesn't
 * know is not adopted: the new sandbox gets a random id.
 */
function findSandbox(request: StartRequest, memory: OrganizationMemory): Sandbox {
  const source = memory.conversations.get(request.source_conversation_id ?? "");
  const known = source?.sandbox ?? memory.sandboxes.get(request.sandbox_id ?? "");
  const sandbox: Sandbox = known ?? { id: randomUUID(), status: "RUNNING" };
  // Also runs for a known sandbox, so one that was reached through its conversation is sure to be
  // listed under its own id.
  memory.sandboxes.set(sandbox.id, sandbox);
  return sandbox;
}

/** The sandbox works with the organisation's model. The product's own are not served here: it rehearses. */
export async function giveModel(
  { id, settings }: OrganizationMemory,
  runtime: Runtime,
  secrets: SecretBox,
) {
  const stored = settings.read();
  // The default for model keeps startsWith below from failing when no model is set. A model such
  // as "velquin/x" is replaced by the rehearsal model and sent without address or key; "other/x"
  // keeps its base_url and gets its key opened by the secret box.
  const { model = "", base_url, api_key } = withConnection(stored, stored.agent_settings.llm);
  const llm = model.startsWith("velquin/")
    ? { model: REHEARSAL_MODEL }
    : { model, base_url, api_key: secrets.open(api_key ?? "") };
  // Built from the organisation's id alone, so each start of one organisation saves under the same
  // name, with the settings as they are at that moment, and two organisations don't share a
  // profile.
  const name = `cloud-${id}`;
  // Awaited before the name is returned, because the caller uses the name at once to create a
  // conversation.
  await runtime.llmProfiles.saveProfile(name, { llm, include_secrets: true });
  return name;
}

/**
 * Returns the id that the runtime gave the conversation. It settles the agent profile and the
 * system message first, and throws before creating anything if there is no profile to use.
 */
async function createOnRuntime(
  request: StartRequest,
  runtime: Runtime,
  llmProfile: string,
): Promise<string> {
  const { profiles, active_agent_profile_id } = await runtime.agentProfiles.listAgentProfiles();
  const wanted = profiles.find(({ id }) => id === request.agent_profile_id);
  // Takes the requested profile only if the runtime lists it, then the active one, then the first
  // in the list. A request for "b" where only "a" exists thus runs with the active profile or "a"
  // instead of failing.
  const agentProfile = wanted?.id ?? active_agent_profile_id ?? profiles[0]?.id;
  if (!agentProfile) throw new Error("The sandbox has no agent profile.");

  const { agent_launch_additions, system_message_suffix, initial_message } = request;
  // Joins the two additions with a blank line, in this order. If only one is given, it stands
  // alone without stray line breaks; if neither is, the result is falsy and the field below is
  // left out.
  const suffix = [system_message_suffix, agent_launch_additions?.system_message_suffix_append]
    .filter(Boolean)
    .join("\n\n");
  // Automatic titles are asked for only without a title in the request, so that they don't compete
  // with the one set below. The first message is sent along with run set to true, and left out
  // altogether if there is none.
  const { id } = await runtime.conversations.createConversation({
    agent_profile_id: agentProfile,
    agent_launch_additions: {
      selected_llm_profile_ref: llmProfile,
      ...(suffix && { system_message_suffix_append: suffix }),
    },
    // All sandboxes share this one folder.
    workspace: { kind: "LocalWorkspace", working_dir: "workspace/project" },
    client_tools: (request.client_tools ?? []) as StartConversationRequest["client_tools"],
    confirmation_policy: { kind: "NeverConfirm" },
    max_iterations: 500,
    stuck_detection: true,
    autotitle: !request.title,
    worktree: false,
    tags: request.tags ?? {},
    ...(initial_message && { initial_message: { ...initial_message, run: true } }),
  });
  // The creation call carries no title, so a given one needs this second call. It is awaited, so
  // the task isn't READY before the title is set.
  if (request.title) await runtime.conversations.updateConversation(id, { title: request.title });
  return id;
}
