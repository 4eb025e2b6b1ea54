/*
 * Shows how the steps of an agent are titled and detailed, one specimen for each kind of call and
 * outcome. Every entry of a table describes a tool, its call and its result in short form. That
 * entry is expanded into an action and an observation, and the pair goes through
 * getEventTitleAndDetails, the same function that the chat code provides. What comes back is drawn
 * under the label, so a new case needs only a new entry in the table.
 */
import type { ActionEvent, ObservationEvent } from "@velquin/agent-server-client";
import { getEventTitleAndDetails } from "#/components/features/chat/steps/event-title-and-details.tsx";
import { DEFAULT_MARKDOWN_COMPONENTS } from "#/components/blocks/markdown/markdown-components.tsx";
import { Specimen } from "#/routes/kit/layout/specimen.tsx";
import { MarkdownRenderer } from "#/components/blocks/markdown/markdown-renderer.tsx";

export const title = "Steps of a conversation";

type Fields = Record<string, unknown>;
/**
 * The short form of a step. The tool is a bare name such as "Grep", from which the kinds of both
 * events are built. Without a risk the action counts as "LOW", so only the other case has to be
 * written down. The label is also the React key and must be unique.
 */
type Step = { label: string; tool: string; call: Fields; result?: Fields; risk?: "HIGH" };

const timestamp = "2026-03-01T09:30:00Z";
/**
 * Wraps a string as the content list of a result. It returns an object with that one field, so it
 * can be spread beside others such as exit_code or serve as the whole result.
 */
const text = (content: string) => ({ content: [{ type: "text", text: content }] });

/**
 * Twelve lines counted from zero, so index 5 holds "export const step5 = 5;" and is the sixth line
 * of the file.
 */
const SOURCE = Array.from({ length: 12 }, (_, line) => `export const step${line} = ${line};`);

/**
 * Sixty lines, to make an output long; index 10, for example, gives part-10.js with 70 kB.
 */
const LOG = Array.from({ length: 60 }, (_, file) => `build/assets/part-${file}.js  ${file * 7} kB`);

/**
 * The edit uses with(5, ...), which returns a changed copy, so SOURCE stays intact for the old
 * content and for the entry after it. In that entry view_range [3, 6] counts from one and includes
 * both ends, while slice(2, 6) counts from zero and leaves out its end: both mean the four lines
 * step2 to step5. Keep the two in step when changing either.
 */
const STEPS: Step[] = [
  {
    label: "a command that failed, with a risk",
    tool: "Terminal",
    risk: "HIGH",
    call: { command: "rm -rf build && npm test -- --run src/routes" },
    result: { ...text("FAIL src/routes/home.test.ts\nExpected 3, received 4"), exit_code: 1 },
  },
  {
    label: "a command with a long output",
    tool: "Terminal",
    call: { command: "npm run build" },
    result: {
      ...text(LOG.join("\n")),
      exit_code: 0,
    },
  },
  {
    label: "a command without output",
    tool: "Terminal",
    call: { command: "touch notes.md" },
    result: { ...text(""), exit_code: 0 },
  },
  {
    label: "an edit",
    tool: "FileEditor",
    call: { command: "str_replace", path: "/workspace/project/src/steps.ts" },
    result: {
      old_content: SOURCE.join("\n"),
      new_content: SOURCE.with(5, "export const step5 = readStep(5) ?? 5;").join("\n"),
    },
  },
  {
    label: "lines of a file",
    tool: "FileEditor",
    call: { command: "view", path: "/workspace/project/src/steps.ts", view_range: [3, 6] },
    result: text(SOURCE.slice(2, 6).join("\n")),
  },
  {
    label: "a new Markdown file",
    tool: "FileEditor",
    call: { command: "create", path: "/workspace/project/docs/plan.md" },
    result: {
      new_content:
        "# Plan\n\nRead the *address* once, in `readAddress`.\n\n## Steps\n\n1. Move it\n2. Test it\n   - with a query\n   - without\n\n### Later\n\nSee [the notes](https://example.com).",
    },
  },
  {
    label: "an edit that was refused",
    tool: "FileEditor",
    call: { command: "str_replace", path: "/workspace/project/src/steps.ts" },
    result: { error: "No replacement was made: the text occurs twice.\nLines 4 and 9." },
  },
  {
    label: "a search",
    tool: "Grep",
    call: { pattern: "readAddress\\(", path: "src", include: "*.ts" },
    result: {
      search_path: "/workspace/project/src",
      include_pattern: "*.ts",
      matches: ["src/routes/home.ts:12", "src/routes/launch.ts:40", "src/root.ts:7"],
      truncated: true,
    },
  },
  {
    label: "a search that found nothing",
    tool: "Glob",
    call: { pattern: "**/*.svelte" },
    result: { files: [] },
  },
  {
    label: "the task of a subagent",
    tool: "Task",
    call: { subagent_type: "reviewer", prompt: "Review the change in `src/routes`." },
    result: {
      subagent: "reviewer",
      task_id: "task-7",
      ...text("Two remarks:\n\n- `home.ts` reads the address twice\n- a test is missing"),
    },
  },
  {
    label: "a plan",
    tool: "TaskTracker",
    call: {},
    result: {
      command: "plan",
      task_list: [
        { title: "Find where the address is read", status: "done" },
        { title: "Read it once", status: "in_progress", notes: "Also in the launch route." },
        { title: "Test it with and without a query", status: "todo" },
      ],
    },
  },
  {
    label: "a tool without a body of its own",
    tool: "Browser",
    call: { url: "https://example.com" },
    result: { output: "# Example Domain" },
  },
];

/**
 * Expands one entry into the two events of a call. The kind is written after the spread fields, so
 * nothing in the call can replace it: "Grep" becomes GrepAction and GrepObservation. The ids
 * repeat from step to step, which does no harm here because each pair is used on its own.
 */
function createEvents({ tool, call, result, risk }: Step) {
  const base = { timestamp, tool_name: tool, tool_call_id: "call" };
  const action: ActionEvent = {
    ...base,
    id: "action",
    kind: "ActionEvent",
    source: "agent",
    action: { ...call, kind: `${tool}Action` },
    security_risk: risk ?? "LOW",
    thought: [],
    thinking_blocks: [],
  };
  // The observation repeats the fields of the call, so an edit keeps its command and path beside
  // the old and new content. The result is spread later and wins where both name a field. A
  // missing result adds nothing, as spreading undefined is allowed.
  const observation: ObservationEvent = {
    ...base,
    id: "observation",
    kind: "ObservationEvent",
    source: "environment",
    action_id: action.id,
    observation: { ...call, ...result, kind: `${tool}Observation` },
  };
  return { action, observation };
}

/**
 * The observation goes first and its action second. Details come back either as a string, which is
 * treated as Markdown, or as something React can draw directly, which is placed as it is. The
 * title is renamed because this module already exports a title.
 */
function StepSpecimen({ step }: { step: Step }) {
  const { action, observation } = createEvents(step);
  const { title: name, details } = getEventTitleAndDetails(observation, action);
  return (
    <Specimen label={step.label} className="items-stretch">
      <p className="text-text-secondary truncate text-sm">{name}</p>
      {typeof details === "string" ? (
        <MarkdownRenderer content={details} components={DEFAULT_MARKDOWN_COMPONENTS} />
      ) : (
        details
      )}
    </Specimen>
  );
}

export default function ChatSteps() {
  return (
    <div className="grid items-start gap-x-8 gap-y-10 lg:grid-cols-2">
      {STEPS.map((step) => (
        <StepSpecimen key={step.label} step={step} />
      ))}
    </div>
  );
}
