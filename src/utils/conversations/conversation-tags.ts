/**
 * What the page keeps with a conversation on the server's side, where another browser finds it too.
 * The agent server refuses a start with a key that has anything but lower-case letters and digits.
 */
export type ConversationTags = Record<string, string>;
type MaybeTags = ConversationTags | null | undefined;

/** Which program started the conversation. */
export const CLIENT_SOURCE_TAG_KEY = "clientsource";
export const AGENT_TAVREL_SOURCE = "agenttavrel";

export const ACP_SERVER_TAG_KEY = "acpserver";
/** The folder that the user attached. */
export const WORKSPACE_TAG_KEY = "workspace";
export const REPOSITORY_TAG_KEY = "repository";
export const SELECTED_BRANCH_TAG_KEY = "selectedbranch";
export const GIT_PROVIDER_TAG_KEY = "gitprovider";
/** The conversation for which this one writes the plan. */
export const LOCAL_PLANNER_PARENT_TAG_KEY = "plannerparent";
/** The project that was made from the conversation. */
export const TURNED_INTO_PROJECT_TAG_KEY = "turnedintoproject";

/** Set by the automation backend on the conversations of its runs. */
export const AUTOMATION_TAG_KEYS = [
  "automationtrigger",
  "automationid",
  "automationname",
  "automationrunid",
] as const;

/** Neither shown as the user's own tags nor accepted as such. Servers write some in other forms. */
export const RESERVED_CONVERSATION_TAG_KEYS: ReadonlySet<string> = new Set([
  CLIENT_SOURCE_TAG_KEY,
  ACP_SERVER_TAG_KEY,
  ...AUTOMATION_TAG_KEYS,
  "automationdraftid",
  "automationmaterializeddraftid",
  "automationeditid",
  "title",
  GIT_PROVIDER_TAG_KEY,
  "git_provider",
  REPOSITORY_TAG_KEY,
  "repo_name",
  "repo",
  SELECTED_BRANCH_TAG_KEY,
  "selected_branch",
  "branch",
  WORKSPACE_TAG_KEY,
  "working_dir",
  "archiveworkspacepath",
  "pinned",
  "archived",
  LOCAL_PLANNER_PARENT_TAG_KEY,
  "agentprofileid",
  "agentprofilerevision",
  "turn",
  "ask",
  "resolvenote",
  "prs",
  TURNED_INTO_PROJECT_TAG_KEY,
]);

/** The state of a conversation within its project. */
export const CONVERSATION_FLAG_TAG_KEYS: ReadonlySet<string> = new Set([
  "project",
  "turn",
  "ask",
  "resolved",
  "resolvenote",
  "prs",
]);

/** Shown among the user's tags, but not for editing. */
export const HIDDEN_FLAG_TAG_KEYS: ReadonlySet<string> = new Set(
  [...CONVERSATION_FLAG_TAG_KEYS].filter((key) => !RESERVED_CONVERSATION_TAG_KEYS.has(key)),
);

/** The agent has asked the user something that is still to be answered. */
export const hasOpenQuestion = (tags: MaybeTags): boolean => Boolean(tags?.ask) && !tags?.resolved;

const TAG_DISPLAY_ORDER = ["automationsetup", "origin"];

const normalizeTagKey = (key: string) => key.trim().toLowerCase();

function displayRank(key: string): number {
  const rank = TAG_DISPLAY_ORDER.indexOf(normalizeTagKey(key));
  return rank === -1 ? TAG_DISPLAY_ORDER.length : rank;
}

/** The tags that the user sees, in the order in which they stand. */
export function getConversationTagEntries(tags: MaybeTags): [key: string, value: string][] {
  return Object.entries(tags ?? {})
    .filter(([key]) => !RESERVED_CONVERSATION_TAG_KEYS.has(normalizeTagKey(key)))
    .filter(([, value]) => typeof value === "string" && (value === "" || value.trim() !== ""))
    .sort(([a], [b]) => displayRank(a) - displayRank(b) || a.localeCompare(b));
}

export function getEditableConversationTagEntries(tags: MaybeTags) {
  return getConversationTagEntries(tags).filter(
    ([key]) => !HIDDEN_FLAG_TAG_KEYS.has(normalizeTagKey(key)),
  );
}

/** Keeps the conversation grouped under its folder. */
export function buildWorkspaceTags(folder: string | null | undefined): ConversationTags {
  const path = folder?.replace(/\/+$/, "");
  return path ? { [WORKSPACE_TAG_KEY]: path } : {};
}
