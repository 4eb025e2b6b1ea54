/*
 * Draws the messages that a conversation can contain, each from made-up data and under its own
 * label. A few base events are declared first, and the entries below spread them and override what
 * differs, so a change to a base event reaches several specimens. Most components get their data
 * through props, but the notes on models are read from a store. For that reason the page fills the
 * store during its first render, before the specimens are drawn.
 */
import type {
  ActionEvent,
  HookExecutionEvent,
  MessageEvent,
  ObservationEvent,
} from "@velquin/agent-server-client";
import { GitBranch } from "lucide-react";
import { type ReactNode, useState } from "react";
import { AgentErrorEventMessage } from "#/components/features/chat/messages/agent-error-message.tsx";
import { ChatMessageEvent } from "#/components/features/chat/messages/chat-message-event.tsx";
import { ChatMessage } from "#/components/features/chat/messages/chat-message.tsx";
import { CorrectiveNudgeMessage } from "#/components/features/chat/messages/corrective-nudge-message.tsx";
import { GoalStatusMessage } from "#/components/features/chat/messages/goal-status-message.tsx";
import { HookExecutionMessage } from "#/components/features/chat/messages/hook-execution-message.tsx";
import { ModelSwitchMessages } from "#/components/features/chat/messages/model-switch-messages.tsx";
import { PlanPreview } from "#/components/features/chat/messages/plan-preview.tsx";
import { ToolEventMessage } from "#/components/features/chat/messages/tool-event-message.tsx";
import { createSkillReadyEvent } from "#/components/features/chat/steps/skill-ready.ts";
import { Specimen } from "#/routes/kit/layout/specimen.tsx";
import { useModelStore } from "#/stores/model-store.ts";

export const title = "Messages of a conversation";

/**
 * The store is filled under this id and the notes on models are looked up by it, so both places
 * must use the same constant.
 */
const CONVERSATION = "kit";
/**
 * Five minutes before the module was loaded: 5 * 60,000 = 300,000 ms. It is worked out once, so
 * the messages share one time, and that time grows older while the page stays open.
 */
const timestamp = new Date(Date.now() - 5 * 60_000).toISOString();

const LONG_TEXT =
  "The page reads its address in three places, and each of them decodes it in a way of its own. Read it once, in one function, and hand the result down. Keep the old links alive: people have them in their notes, and some of them hold a query that nobody escaped. Then add tests for an address without a query, with an empty one, and with one that comes twice. Tell me about everything that you find on the way, but change nothing else.";

const PLAN = `# Read the address once

1. Move \`readAddress\` to \`src/utils\`
2. Hand its result to the three routes
3. Test it

${LONG_TEXT}`;

/**
 * userMessage wraps this text in EXTRA_INFO tags and carries it as extended content beside the
 * name of the activated skill. createSkillReadyEvent later receives that whole message.
 */
const SKILL = `
The following information has been included based on a keyword match for "test".
It may or may not be relevant to the user's request.

Skill location: /workspace/skills/testing/SKILL.md

<important>Run only the tests of the files that you changed.</important>

Name a test after what it shows.`;

/**
 * Builds a picture as a data URL, so the specimens need no image files. The markup has to be
 * encoded because it holds quotes, spaces and angle brackets; a colour such as #fff would
 * otherwise also start a URL fragment and cut the picture off.
 */
const image = (color: string) =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" width="900" height="600"><rect width="900" height="600" fill="${color}"/><circle cx="450" cy="300" r="200" fill="white"/></svg>`)}`;

/**
 * The base for several specimens: it is shown as it is with three images, turned into a skill
 * step, and spread into the agent's thoughts and the corrective nudge. A spread replaces
 * llm_message as a whole, so the text and images disappear there, while activated_skills and
 * extended_content stay unless they are overridden too.
 */
const userMessage: MessageEvent = {
  id: "user",
  kind: "MessageEvent",
  source: "user",
  timestamp,
  activated_skills: ["testing"],
  extended_content: [{ type: "text", text: `<EXTRA_INFO>${SKILL}</EXTRA_INFO>` }],
  llm_message: {
    role: "user",
    content: [
      { type: "text", text: "The circle should be smaller." },
      { type: "image", image_urls: ["teal", "crimson", "orange"].map(image) },
    ],
  },
};

/**
 * A hook that ran before a tool and refused it: success is false, blocked is true, and both a
 * reason and some stderr are filled in, so the message has every kind of detail to show.
 */
const hook: HookExecutionEvent = {
  id: "hook",
  kind: "HookExecutionEvent",
  source: "hook",
  timestamp,
  hook_event_type: "PreToolUse",
  tool_name: "terminal",
  hook_command: "./hooks/check-command.sh",
  success: false,
  blocked: true,
  exit_code: 2,
  reason: "Nothing may be pushed on a Friday.",
  stderr: "refused: git push",
};

/**
 * The result half of a terminal call. Its action_id equals the id of the action below, and both
 * carry the same tool_call_id, which keeps the pair consistent. The exit code of -1 goes with
 * output that breaks off.
 */
const step: ObservationEvent = {
  id: "step",
  kind: "ObservationEvent",
  source: "environment",
  timestamp,
  action_id: "action",
  tool_name: "terminal",
  tool_call_id: "call",
  observation: {
    kind: "TerminalObservation",
    command: "npm test",
    exit_code: -1,
    content: [{ type: "text", text: "1 passed, then silence" }],
  },
};

/**
 * Starts from the step to share its timestamp, tool name and call id, then overrides id, kind and
 * source. The order matters: with the spread last, the step's own id and kind would win. The error
 * message further down spreads this object in turn.
 */
const action: ActionEvent = {
  ...step,
  id: "action",
  kind: "ActionEvent",
  source: "agent",
  action: { kind: "TerminalAction", command: "npm test" },
  security_risk: "LOW",
  thought: [],
  thinking_blocks: [],
};

/**
 * The part that the goal specimens have in common, iteration 3 of 8; each adds its own status,
 * active flag and verdict.
 */
const goal = { objective: "All tests pass", iteration: 3, max_iterations: 8 };

/**
 * Fills the store with what the notes on models display: one switch made by the user and one by
 * the agent with a reason, then a listing without profiles and one with two. A null anchor is used
 * throughout, and ModelSwitchMessages is given the same null, so the two have to change together.
 */
function seedModelNotes() {
  const store = useModelStore.getState();
  const base = { anchorEventId: null, profileName: "careful" };
  store.seedSwitches(CONVERSATION, [
    { ...base, id: "by-user", initiator: "user" },
    { ...base, id: "by-agent", initiator: "agent", reason: "The change touches three packages." },
  ]);
  // The store outlives the page, so on a second visit the entries may be there already. This
  // return keeps the two show calls below from running again. The switches above are seeded on
  // every call, with the same fixed ids.
  if (store.entriesByConversation[CONVERSATION]) return;
  store.show(CONVERSATION, null, []);
  store.show(CONVERSATION, null, [
    { name: "careful", model: "velquin/large", base_url: null, api_key_set: true },
    { name: "quick", model: "local/small", base_url: "http://localhost:8080", api_key_set: false },
  ]);
}

/**
 * Maps each label to a function, so elements are created when the page renders and not when the
 * module loads. That matters for the notes on models, whose store is filled in between. The key is
 * both label and React key, and the order of the entries is the order on the page. The functions
 * are called directly rather than used as components, so a hook inside one would count as a hook
 * of the page.
 */
const MESSAGES: Record<string, () => ReactNode> = {
  "of a user": () => (
    <ChatMessage
      type="user"
      message={"Read the address **once**,\nin `readAddress`."}
      timestamp={timestamp}
      actions={[{ icon: <GitBranch size={15} />, onClick() {}, tooltip: "Branch from here" }]}
    />
  ),
  "a long one": () => <ChatMessage type="user" message={LONG_TEXT} timestamp={timestamp} />,
  "with images": () => <ChatMessageEvent event={userMessage} />,
  "on its way": () => (
    <ChatMessage type="user" message="And test it." pendingStatus="sending" onStop={() => {}} />
  ),
  "waiting for the agent": () => (
    <ChatMessage
      type="user"
      message="And test it."
      pendingStatus="sending"
      pendingLabel="Starting the runtime"
    />
  ),
  "that was not sent": () => (
    <ChatMessage
      type="user"
      message="And test it."
      pendingStatus="error"
      onRetry={() => {}}
      onDismiss={() => {}}
    />
  ),
  "of an agent": () => <ChatMessage type="agent" message={PLAN} timestamp={timestamp} />,
  "of a planning agent": () => (
    <ChatMessage type="agent" message="The plan is **ready**." isFromPlanningAgent />
  ),
  "the agent's thoughts": () => (
    <ChatMessageEvent
      event={{
        ...userMessage,
        id: "agent",
        source: "agent",
        llm_message: {
          role: "assistant",
          content: [
            { type: "text", text: "<think>They mean the radius.</think>It is half as wide." },
          ],
        },
      }}
    />
  ),
  "a plan": () => <PlanPreview planContent={PLAN} isStreaming={false} isBuildDisabled={false} />,
  "a plan that is being written": () => (
    <PlanPreview planContent={PLAN} isStreaming isBuildDisabled />
  ),
  "steps, skills and hooks": () => (
    <>
      <ToolEventMessage event={step} correspondingAction={action} reasoning="Is it *green*?" />
      <ToolEventMessage event={createSkillReadyEvent(userMessage)} />
      <HookExecutionMessage event={hook} />
      <AgentErrorEventMessage
        event={{ ...action, kind: "AgentErrorEvent", error: "There is no tool named `search`." }}
      />
      <CorrectiveNudgeMessage
        event={{
          ...userMessage,
          llm_message: {
            role: "user",
            content: [
              { type: "text", text: "Your last response did not include a function call." },
            ],
          },
        }}
      />
    </>
  ),
  // One goal in three stages: running without a verdict, interrupted with a score of 0.625 and
  // what is missing, and complete with a score of 1 and nothing missing.
  goals: () => (
    <>
      <GoalStatusMessage status={{ ...goal, status: "running", active: true }} />
      <GoalStatusMessage
        status={{
          ...goal,
          status: "interrupted",
          active: false,
          verdict: { score: 0.625, missing: "Two tests fail." },
        }}
      />
      <GoalStatusMessage
        status={{ ...goal, status: "complete", active: false, verdict: { score: 1 } }}
      />
    </>
  ),
  "notes on models": () => (
    <ModelSwitchMessages conversationId={CONVERSATION} anchorEventId={null} />
  ),
};

export default function ChatMessages() {
  // Used for its timing, not its state: React runs the initializer during the first render, before
  // the children render, so the notes find their data at once. An effect would come too late for
  // that first render. The function returns nothing and the state is never read.
  useState(seedModelNotes);
  return (
    <div className="grid items-start gap-x-8 gap-y-10 lg:grid-cols-2">
      {Object.entries(MESSAGES).map(([label, renderMessages]) => (
        <Specimen key={label} label={label} className="items-stretch">
          {renderMessages()}
        </Specimen>
      ))}
    </div>
  );
}
