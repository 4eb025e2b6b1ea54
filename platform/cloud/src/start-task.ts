/*
 * Defines what a client may send to start a conversation, which steps a start passes through, and
 * the task that reports on it. StartRequest checks the body and evens out missing text fields to
 * null. START_STEPS gives both the order in which startConversation advances and the statuses that
 * StartTask allows, so the two can't drift apart. The task keeps the parsed request, and so hands
 * it back to the client with each answer.
 */
import type { TitleGeneration } from "@velquin/agent-server-client";
import { z } from "zod";

/**
 * Turns a missing field and an explicit null both into null, so code behind the schema has one
 * absent case to handle. Fields declared with plain nullish below, such as tags and
 * git_provider_id, can still be undefined.
 */
const text = z
  .string()
  .nullish()
  .transform((value) => value ?? null);

/** An agent that starts another conversation sends only a few of these. */
export const StartRequest = z.looseObject({
  initial_message: z
    .object({
      role: z.literal("user"),
      content: z.array(z.object({ type: z.literal("text"), text: z.string() })),
    })
    .nullish(),
  title: text,
  selected_repository: text,
  selected_branch: text,
  git_provider: text,
  git_provider_id: z.number().nullish(),
  gitlab_broker: z.object({ project: z.string() }).nullish(),
  parent_conversation_id: text,
  sandbox_id: text,
  source_conversation_id: text,
  agent_profile_id: text,
  agent_type: text,
  agent_launch_additions: z
    .object({ system_message_suffix_append: z.string().optional() })
    .nullish(),
  system_message_suffix: text,
  trigger: text,
  tags: z.record(z.string(), z.string()).nullish(),
  client_tools: z.array(z.unknown()).nullish(),
});
/**
 * The type after parsing: text fields are string or null, never undefined. As the object is loose,
 * keys that the schema doesn't name are let through and stay in the request.
 */
export type StartRequest = z.infer<typeof StartRequest>;

/** What a start goes through, in this order. */
export const START_STEPS = [
  "WAITING_FOR_SANDBOX",
  "PREPARING_REPOSITORY",
  "RUNNING_SETUP_SCRIPT",
  "SETTING_UP_GIT_HOOKS",
  "SETTING_UP_SKILLS",
  "STARTING_CONVERSATION",
] as const;

/**
 * Created as WORKING and then changed in place by startConversation. updated_at moves with each
 * change, created_at stays.
 */
export type StartTask = {
  id: string;
  created_by_user_id: string;
  /**
   * Takes the step names from START_STEPS, so a step added there is allowed here without a further
   * edit. WORKING stands before the first step, and READY or ERROR comes last.
   */
  status: "WORKING" | (typeof START_STEPS)[number] | "READY" | "ERROR";
  /**
   * Null unless the start failed; then it describes the failure.
   */
  detail: string | null;
  /**
   * This and the next two fields are null until the task is READY, and stay null if it fails.
   */
  app_conversation_id: string | null;
  agent_server_url: string | null;
  session_api_key: string | null;
  sandbox_from_warm_pool: boolean;
  request: StartRequest;
  /**
   * Present only if a title is still to be made from the first message. Its deadline equals the
   * titleDeadline of the conversation.
   */
  title_generation?: TitleGeneration;
  created_at: string;
  updated_at: string;
};
