import type { ClientToolDefinition } from "@velquin/agent-server-client";
import {
  LAUNCH_CHILD_CONVERSATION_TOOL_NAME,
  CHILD_CONVERSATION_TARGETS,
  CHILD_CONVERSATION_ISOLATIONS,
} from "#/constants/child-conversation.ts";

/** Lets the agent hand a task to another conversation. */
export const LAUNCH_CHILD_CONVERSATION_CLIENT_TOOL: ClientToolDefinition = {
  name: LAUNCH_CHILD_CONVERSATION_TOOL_NAME,
  description: `\
Start a new, independent conversation that works on a well-scoped task in parallel. It is recorded as a child of this conversation, and the user does not have to run any command.

The child runs on its own: it does not block you, you do not see its output, and it cannot see this conversation. Everything that it needs goes into the task brief.

Choose the target:
- "local" runs on this machine in this conversation's workspace: fast, no clone, no sandbox. The default for code that is already checked out.
- "cloud" runs in an isolated cloud sandbox of its own, from a git repository: for work that must not touch the user's machine, or for a repository that is not checked out here. It needs a connected cloud backend; without one you are told so, and fall back to "local".

Write the brief: goal, relevant paths, constraints, the expected deliverable and how to report back all go into \`task\`. Give siblings independent scopes, so that parallel children do not edit the same files. One call for each delegated task, never two for the same one.

Parameter rules (a call that breaks one launches nothing and tells you what to correct):
- \`repository\` and \`branch\` only with "cloud"; \`isolation\` only with "local".
- "worktree" (the default) gives the child its own git worktree and branch, cut from the default branch and so without this conversation's work.
- "shared" puts it into this conversation's directory. Use it only when the child must see work in progress: the two agents may conflict.

What comes back: the call is acknowledged at once, before the conversation exists. The outcome arrives moments later as a message that begins with "[child-conversation]": the child's id, address, target and initial status, or an error with guidance. End your turn until it is there. Then tell the user what you launched and give the address, or fix the parameters and call again.`,
  parameters: {
    type: "object",
    additionalProperties: false,
    properties: {
      target: {
        type: "string",
        enum: CHILD_CONVERSATION_TARGETS,
        description:
          "Where the child runs. 'local' reuses this machine and this conversation's workspace; 'cloud' runs in an isolated Velquin Cloud sandbox.",
      },
      task: {
        type: "string",
        description:
          "Self-contained task brief, sent as the child's first message. The child cannot see this conversation, so state the goal, constraints, expected output and handoff criteria.",
      },
      title: {
        type: "string",
        description:
          "Optional short title for the child conversation. Omit to let it title itself from the task.",
      },
      repository: {
        type: "string",
        description:
          "target='cloud' only. Repository to clone into the sandbox, as 'owner/repo'. Defaults to this conversation's repository when it has one.",
      },
      branch: {
        type: "string",
        description:
          "target='cloud' only, and only together with 'repository'. Defaults to the repository's default branch.",
      },
      isolation: {
        type: "string",
        enum: CHILD_CONVERSATION_ISOLATIONS,
        description:
          "target='local' only. 'worktree' (default) gives the child its own git worktree and branch; 'shared' runs it in this conversation's exact directory.",
      },
    },
    required: ["target", "task"],
  },
  annotations: {
    readOnlyHint: false,
    destructiveHint: false,
    idempotentHint: false,
    openWorldHint: true,
  },
};
