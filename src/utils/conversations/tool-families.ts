/** What a tool of the agent is for. Whoever treats tools differently asks for this, not for names. */
export type ToolFamily =
  | "command"
  | "edit"
  | "plan"
  | "search"
  | "subagent"
  | "think"
  | "finish"
  | "tasks"
  | "question"
  | "skill"
  | "model"
  | "reaction"
  | "message-edit"
  | "project"
  | "other";

/** By what the kinds "…Action" and "…Observation" of a tool have in common. */
const TOOLS: Record<Exclude<ToolFamily, "other">, readonly string[]> = {
  command: ["Terminal", "ExecuteBash"],
  edit: ["FileEditor", "StrReplaceEditor"],
  plan: ["PlanningFileEditor"],
  search: ["Grep", "Glob"],

  subagent: ["Task"],
  think: ["Think"],
  finish: ["Finish"],
  tasks: ["TaskTracker"],
  question: ["AskUser"],
  skill: ["InvokeSkill"],
  model: ["SwitchLLM", "ClassifyAndSwitchLLM"],
  reaction: ["Reaction"],
  "message-edit": ["EditMessage"],
  project: [
    "ViewProject",
    "SaveProjectFile",
    "CopyProjectFile",
    "ProjectMemory",
    "ReportPullRequest",
    "StartConversation",
    "MessageConversation",
    "ReadConversation",
  ],
};

const FAMILIES = new Map(
  (Object.keys(TOOLS) as (keyof typeof TOOLS)[]).flatMap((family) =>
    TOOLS[family].map((tool) => [tool, family] as const),
  ),
);

/** The family of a call or a result, by its kind. */
export const getToolFamily = ({ kind }: { kind: string }): ToolFamily =>
  FAMILIES.get(kind.replace(/(Action|Observation)$/, "")) ?? "other";
