/*
 * Holds the table of scripts, each a list of steps that shows one side of a conversation, from
 * streamed text and tool calls to errors and a stuck agent. The table is built anew on each call,
 * because some steps need ids that are known only then. The helpers below it fill in the fields
 * that steps of one sort share, so a script states just what differs. Order within a list matters:
 * a file is created before it is changed and searched, and a message is said before it is edited.
 */
import { randomUUID } from "node:crypto";
import type { ToolRecord } from "@velquin/agent-server-client";
import type { NewEvent } from "../agent-session.ts";
import { goalUpdate, type GoalState } from "../goal-update.ts";
import type { ScriptStep } from "./script-step.ts";

/** A picture of one pixel. */
const SCREENSHOT =
  "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==";

/** What the agent can be told to play, by name. `userMessageId` is the message that asked for it. */
export function scripts(userMessageId: string): Record<string, ScriptStep[]> {
  // Chosen beforehand because three steps of `react` must agree on it: the message, the edit
  // action and the edit event. As it is new on each call, playing the script again edits the new
  // message and not the earlier one.
  const ownMessageId = randomUUID();
  // Some steps hang together. In `tools`, the `old_str` of the replacement must occur in the text
  // that the step before it wrote, and `grep` looks for the word which that replacement brings in.
  // In `client-tools`, each `awaitMessage` holds the script until a message begins with exactly
  // that prefix, trailing space included. A list that runs to its end counts as finished; `errors`
  // and `stuck` set another status with an `end` step. In `stuck` that step alone decides the
  // status, whatever the four equal calls before it lead to.
  return {
    stream: [
      {
        reasoning: "First I think about what to say, and that can be read along.",
        say: "This answer came word by word, with its reasoning before it.",
      },
      {
        brokenOff: "This attempt breaks off in the middle of",
        say: "This answer was begun twice: the first attempt has broken off.",
      },
    ],
    tools: [
      { use: "terminal", input: { command: "echo Rehearsal && ls" } },
      {
        use: "file_editor",
        input: { command: "create", path: "REHEARSAL.md", file_text: "# Rehearsal\n\n- first\n" },
      },
      {
        use: "file_editor",
        input: {
          command: "str_replace",
          path: "REHEARSAL.md",
          old_str: "- first\n",
          new_str: "- first\n- second\n",
        },
      },
      { use: "grep", input: { pattern: "second", include: "*.md" } },
      {
        use: "task_tracker",
        input: {
          command: "plan",
          task_list: [
            { title: "Write the file", status: "done" },
            { title: "Look at the web", status: "in_progress", notes: "One page is enough." },
            { title: "Tell the user", status: "todo" },
          ],
        },
      },
      { use: "task_tracker", input: { command: "plan", task_list: [] } },
      {
        pretend: "browser_navigate",
        action: { kind: "BrowserNavigateAction", url: "https://example.com/", new_tab: false },
        observation: {
          ...observation("Browser", "Example Domain"),
          output: "Example Domain",
          error: null,
          screenshot_data: SCREENSHOT,
        },
      },
      {
        pretend: "task",
        action: { kind: "TaskAction", subagent_type: "reviewer", prompt: "Review REHEARSAL.md." },
        observation: {
          ...observation("Task", "Nothing to object to."),
          subagent: "reviewer",
          task_id: "task-1",
          status: "completed",
        },
      },
      {
        pretend: "get_me",
        action: { kind: "MCPToolAction", data: { verbose: true } },
        observation: { ...observation("MCPTool", '{"login":"rehearsal"}'), tool_name: "get_me" },
      },
      usage("agent", "rehearsal-large", 0.0125, 4200),
      usage("condenser", "rehearsal-small", 0, 600),
      { use: "finish", input: { message: "Every kind of tool was used once." } },
    ],
    confirm: [
      { use: "terminal", input: { command: "echo confirmed" }, risk: "HIGH" },
      { say: "You have allowed the command, and it ran." },
    ],
    ask: [
      {
        use: "ask_user",
        input: {
          question: "Which colour shall the button have?",
          options: [
            { label: "Blue", consequence: "It looks like the other buttons." },
            { label: "Red", consequence: "It looks like a warning." },
          ],
          recommended: 0,
        },
      },
      { say: "I go on when you have answered." },
    ],
    "client-tools": [
      { use: "tavrel_ui_control", input: { command: "open_tab", tab: "terminal" } },
      {
        use: "launch_child_conversation",
        input: { target: "local", task: "Say hello.", title: "A child", isolation: "shared" },
      },
      { awaitMessage: "[child-conversation] " },
      {
        use: "request_secret",
        input: { name: "REHEARSAL_TOKEN", reason: "To show how a secret is asked for." },
      },
      { awaitMessage: "[secret-request] " },
      formUpdate({ kind: "prompt", name: "Rehearsal" }),
      { say: "The page has carried out each of its tools." },
    ],
    form: [
      formUpdate({ kind: "prompt", name: "Morning report" }),
      formUpdate({ prompt: "Sum up what happened in the repository since yesterday." }),
      formUpdate({ triggerKind: "cron", frequency: "weekdays", time: "08:30" }),
      { say: "The form is filled in. Look it over and save it." },
    ],
    goal: [
      goal("running", 1),
      goal("running", 1, { score: 0.4, missing: "The tests do not pass yet." }),
      { tell: "The goal is NOT yet complete (audit iteration 1/3). The tests do not pass yet." },
      goal("running", 2, { score: 0.8, missing: "The documentation is missing." }),
      goal("interrupted", 2),
      { tell: "Resuming a goal that was paused or interrupted." },
      goal("complete", 2, { score: 1 }),
      goal("running", 3),
      goal("capped", 3, { score: 0.9, missing: "One example is missing." }),
      { say: "One goal was reached, another one ended with its last round." },
    ],
    errors: [
      failure("ConversationErrorEvent", "ACPAuthRequired", "The agent has to be signed in."),
      failure("ServerErrorEvent", "ServerError", "The server had to start again."),
      ...["TeamMember=rehearsal", "User=rehearsal in Team=example", "Team=example"].map((owner) =>
        failure("ConversationErrorEvent", "LLMError", `Budget has been exceeded! ${owner}`),
      ),
      failure("ConversationErrorEvent", "LLMError", "STATUS$ERROR_LLM_SERVICE_UNAVAILABLE"),
      {
        event: {
          kind: "AgentErrorEvent",
          source: "agent",
          tool_name: "terminal",
          tool_call_id: "rehearsed",
          error: "The arguments of the call were incomplete.",
        },
      },
      { end: "error" },
    ],
    hooks: [
      hook({ success: true, exit_code: 0, stdout: "All is well." }),
      hook({ success: false, exit_code: 1, stderr: "npm: not found" }),
      hook({ success: false, blocked: true, exit_code: 2, reason: "This file is protected." }),
      { tell: "[Stop hook feedback] The tests have not been run." },
      { say: "Three hooks have run." },
    ],
    acp: [
      acpCall("run", "execute", "pending", { raw_input: { command: "npm test" } }),
      acpCall("run", "execute", "in_progress", { raw_input: { command: "npm test" } }),
      acpCall("run", "execute", "completed", {
        raw_input: { command: "npm test" },
        raw_output: "3 passed",
      }),
      acpCall("read", "read", "failed", { is_error: true, raw_output: "No such file" }),
      acpCall("edit", "edit", "completed", {
        content: [{ type: "diff", path: "hello.txt", old_text: "hello\n", new_text: "good day\n" }],
      }),
      { say: "An external agent would have worked like this." },
    ],
    switch: [
      {
        pretend: "SwitchLLMTool",
        action: { kind: "SwitchLLMAction", profile_name: "careful", reason: "This is hard." },
        observation: {
          ...observation("SwitchLLM", "Switched."),
          profile_name: "careful",
          reason: "This is hard.",
          active_model: "rehearsal-large",
        },
      },
      {
        pretend: "route_task_to_model",
        action: { kind: "ClassifyAndSwitchLLMAction" },
        observation: {
          ...observation("ClassifyAndSwitchLLM", "Switched."),
          model: "quick",
          chosen_class: "small talk",
          active_model: "rehearsal-small",
        },
      },
      { say: "The model was switched twice." },
    ],
    condense: [
      usage("agent", "rehearsal", 0, 96_000),
      { event: { kind: "Condensation", source: "environment" } },
      usage("agent", "rehearsal", 0, 8000),
      { say: "The history was condensed." },
    ],
    skill: [
      {
        use: "terminal",
        input: {
          command: `echo "✅ Successfully installed 'notes' to $PWD/.agents/skills/notes"`,
        },
      },
      {
        event: {
          kind: "MessageEvent",
          source: "agent",
          llm_message: {
            role: "assistant",
            content: [{ type: "text", text: "I know how notes are kept here." }],
          },
          activated_skills: ["notes"],
          extended_content: [
            {
              type: "text",
              text: '<EXTRA_INFO>\nThe following information has been included based on a keyword match for "notes".\nSkill location: .agents/skills/notes/SKILL.md\n\nKeep one note for each decision.\n</EXTRA_INFO>',
            },
          ],
        },
      },
    ],
    plan: [
      {
        use: "planning_file_editor",
        input: {
          command: "create",
          path: ".agents_tmp/PLAN.md",
          file_text:
            "# Plan\n\n1. OBJECTIVE\n   * Show what a plan looks like.\n\n4. IMPLEMENTATION STEPS\n   * Press **Build**.\n",
        },
      },
      { say: "The plan is written. Press Build to have it carried out." },
    ],
    react: [
      { id: ownMessageId, say: "This message will be edited." },
      react(userMessageId, false),
      react(userMessageId, true),
      {
        pretend: "edit_message",
        action: { kind: "EditMessageAction", target_event_id: ownMessageId },
        observation: observation("EditMessage", "Edited."),
      },
      {
        event: {
          kind: "MessageEditEvent",
          source: "agent",
          target_event_id: ownMessageId,
          text: "This message was edited.",
        },
      },
    ],
    stuck: [
      ...Array.from({ length: 4 }, () => ({ use: "think", input: { thought: "Once more." } })),
      { end: "stuck" as const },
    ],
    slow: [{ use: "terminal", input: { command: "sleep 60" } }, { say: "That took a minute." }],
  };
}

/**
 * The name becomes the start of the kind: "Browser" gives "BrowserObservation". The text is its
 * only content part. Callers that need more fields spread the result first and add theirs after
 * it, so that theirs win.
 */
function observation(name: string, text: string): ToolRecord {
  return { kind: `${name}Observation`, is_error: false, content: [{ type: "text", text }] };
}

/**
 * `of` is the id under which `recordUsage` files the figures, and `tokens` counts both as the
 * prompt and as the turn. In `condense`, 96,000 of the 128,000 in the window is 75 percent, and
 * the 8,000 after the condensation is about 6 percent, so the drop is plain to see. The cost is
 * passed on as it stands, with no adding up of earlier steps.
 */
function usage(of: string, model: string, cost: number, tokens: number): ScriptStep {
  return {
    of,
    usage: {
      model_name: model,
      accumulated_cost: cost,
      max_budget_per_task: null,
      accumulated_token_usage: {
        prompt_tokens: tokens,
        completion_tokens: 100,
        cache_read_tokens: 0,
        cache_write_tokens: 0,
        context_window: 128_000,
        per_turn_token: tokens,
      },
    },
  };
}

/**
 * Each call carries only the fields it changes, so `form` needs three of them: the name, then the
 * prompt, then the schedule. The step is a `use`, so the tool is looked up by name when it is
 * played.
 */
function formUpdate(fields: Record<string, string>): ScriptStep {
  return { use: "automation_form_update", input: { fields } };
}

/**
 * Gives one state of a goal. Objective and limit are the same in all of them, so the steps differ
 * in status, round and verdict alone. A state without a verdict, such as the first `running`,
 * passes it on as undefined.
 */
function goal(
  status: GoalState["status"],
  iteration: number,
  verdict?: GoalState["verdict"],
): ScriptStep {
  const objective = "Finish the rehearsal";
  // The limit of 3 is also written out in the script's "audit iteration 1/3", and `capped` comes
  // in round 3 because of it. Whoever changes the number has to change those too.
  return { event: goalUpdate({ status, objective, iteration, max_iterations: 3, verdict }) };
}

/**
 * The failure is only stored as an event and not thrown, so the script goes on to the next step.
 * That is how `errors` can show several in a row before its `end` step sets the status.
 */
function failure(
  kind: "ConversationErrorEvent" | "ServerErrorEvent",
  code: string,
  detail: string,
): ScriptStep {
  return { event: { kind, source: "environment", code, detail } };
}

/**
 * Picks the one event type with this kind out of the union and makes its fields optional. A helper
 * can so take a few overrides, and the compiler still rejects a field which that kind does not
 * have.
 */
type EventFields<Kind extends NewEvent["kind"]> = Partial<Extract<NewEvent, { kind: Kind }>>;

/**
 * The given fields are spread last and win over the defaults. Success and exit code are not
 * derived from each other, so a caller has to state both: a hook that went well needs `success:
 * true` beside the 0. The command is only named in the event; playing the step does not run it.
 */
function hook(fields: EventFields<"HookExecutionEvent">): ScriptStep {
  return {
    event: {
      kind: "HookExecutionEvent",
      source: "hook",
      hook_event_type: "pre_tool_use",
      tool_name: "terminal",
      hook_command: "./check.sh",
      success: false,
      blocked: false,
      exit_code: 0,
      ...fields,
    },
  };
}

/**
 * The id ties events together: the three calls with "run" all get `rehearsed-run`, and so tell of
 * one call that goes from pending to completed. Each event is built from its own arguments alone,
 * which is why the raw input is repeated. `is_error` does not follow from the status, so the
 * failed call sets it itself.
 */
function acpCall(
  id: string,
  tool_kind: string,
  status: "pending" | "in_progress" | "completed" | "failed",
  fields: EventFields<"ACPToolCallEvent">,
): ScriptStep {
  return {
    event: {
      kind: "ACPToolCallEvent",
      source: "agent",
      tool_call_id: `rehearsed-${id}`,
      tool_kind,
      title: `${id} hello.txt`,
      status,
      is_error: false,
      content: [],
      ...fields,
    },
  };
}

/**
 * Setting a reaction and taking it back differ only in `removed`. Target and emoji must be the
 * same in both events for the second to concern the first.
 */
function react(target_event_id: string, removed: boolean): ScriptStep {
  return {
    event: { kind: "ReactionEvent", source: "agent", target_event_id, emoji: "+1", removed },
  };
}
