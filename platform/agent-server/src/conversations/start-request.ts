/*
 * Checks what a client sends to start a conversation and fills in the defaults.
 * `parseStartRequest` picks the schema by whether the body brings an agent, then refuses
 * containers, then checks the tags. Each step throws an `ApiError` with a status of its own: 400
 * for the shape, 501 for containers, 422 for tags. `checkTags` also works alone, with the current
 * tags of a conversation.
 */
import type { UserMessage } from "@velquin/agent-server-client";
import { z } from "zod";
import { ApiError } from "../../../server-kit/src/http/route.ts";
import { isBoardTag, withoutTags } from "./board-tags.ts";
import type { StartRequest } from "./conversation-record.ts";
import { Secrets } from "./conversation-secrets.ts";

const ContentPart = z.discriminatedUnion("type", [
  z.object({ type: z.literal("text"), text: z.string() }),
  z.object({ type: z.literal("image"), image_urls: z.array(z.string()) }),
]);

/**
 * Unlike `Start`, this drops fields that it doesn't know. A message needs at least one part, and
 * without `run` it doesn't wake the agent.
 */
export const Message: z.ZodType<UserMessage> = z.object({
  role: z.literal("user"),
  content: z.array(ContentPart).min(1),
  run: z.boolean().default(false),
});

/** What this server reads of the request. The rest is for the agent, and kept as it came. */
const Start = z.looseObject({
  workspace: z.object({
    kind: z.enum(["LocalWorkspace", "DockerExecutionWorkspace"]),
    working_dir: z.string().min(1),
  }),
  client_tools: z.array(z.looseObject({ name: z.string() })).default([]),
  confirmation_policy: z.looseObject({ kind: z.string() }).default({ kind: "NeverConfirm" }),
  max_iterations: z.number().int().positive().default(500),
  max_budget_per_run: z.number().positive().optional(),
  stuck_detection: z.boolean().default(true),
  autotitle: z.boolean().default(true),
  worktree: z.boolean().default(false),
  worktree_options: z
    .object({
      base: z.enum(["default_branch", "head", "ref"]).optional(),
      ref: z.string().optional(),
      branch_prefix: z.string().optional(),
    })
    .optional(),
  tags: z.unknown().optional(),
  conversation_id: z.guid().optional(),
  parent_conversation_id: z.string().optional(),
  initial_message: Message.optional(),
  secrets: Secrets.default({}),
  conversation_runtime: z.enum(["local", "docker"]).optional(),
});
const StartAgent = Start.extend({
  agent_profile_id: z.string(),
  agent_launch_additions: z
    .looseObject({ selected_llm_profile_ref: z.string().optional() })
    .optional(),
  plugins: z
    .array(
      z.object({
        source: z.string(),
        ref: z.string().nullish(),
        repo_path: z.string().nullish(),
      }),
    )
    .max(10)
    .optional(),
});
/**
 * The request brings the agent itself instead of naming a profile. Elsewhere `"agent" in request`
 * tells the two kinds apart, for example to take the model from it or to deny it tasks.
 */
const StartPlanner = Start.extend({
  agent: z.looseObject({ llm: z.looseObject({ model: z.string() }) }),
});

export function parseStartRequest(body: unknown): StartRequest {
  // A first loose look, which never throws: a body that is no object has no `data`, falls to
  // `StartAgent` and is refused there with a 400.
  const schema = z.record(z.string(), z.unknown()).safeParse(body).data?.agent
    ? StartPlanner
    : StartAgent;
  const request = schema.safeParse(body);
  if (!request.success) throw new ApiError(400, z.prettifyError(request.error));
  refuseContainers(request.data);
  // The schema leaves tags unknown, so that `checkTags` can answer for them. No current tags are
  // passed, so board tags in the request are dropped.
  return { ...request.data, tags: checkTags(request.data.tags ?? {}) } as StartRequest;
}

/** Whoever asked for a container must not believe that he has one. */
function refuseContainers({ workspace, conversation_runtime }: z.infer<typeof Start>): void {
  // Either field alone is enough to ask for a container.
  if (workspace.kind === "DockerExecutionWorkspace" || conversation_runtime === "docker") {
    throw new ApiError(501, "This server has no containers. Choose a folder or a worktree.");
  }
}

type Tags = Record<string, string>;

/** What the user has decided for one conversation alone. */
const PERSONAL_TAGS = new Set(["pinned", "archived"]);

/** Those that also hold for a conversation that goes on from this one. */
export const inheritTags = (tags: Tags): Tags =>
  withoutTags(tags, (key) => isBoardTag(key) || PERSONAL_TAGS.has(key));

/** The tags that a client wants, beside those that it can't change. */
export function checkTags(wanted: unknown, current: Tags = {}): Tags {
  // One bad key, such as "My-Tag", refuses them all.
  const checked = z.record(z.string().regex(/^[a-z0-9]+$/), z.string()).safeParse(wanted);
  if (!checked.success) {
    const rule = "A tag has a key of lower-case letters and digits, and a text as value.";
    throw new ApiError(422, rule);
  }
  // The wanted tags replace the current ones and aren't merged with them: one that is left out is
  // gone. Board tags are the exception. Those of the client are ignored without an error, and the
  // current ones are carried over.
  return Object.fromEntries([
    ...Object.entries(checked.data).filter(([key]) => !isBoardTag(key)),
    ...Object.entries(current).filter(([key]) => isBoardTag(key)),
  ]);
}
