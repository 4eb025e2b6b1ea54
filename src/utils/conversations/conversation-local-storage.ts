import {
  parseStoredJson,
  readBrowserStorage,
  writeBrowserStorage,
} from "#/utils/browser/browser-storage.ts";
import { dropUndefined } from "#/utils/data/drop-undefined.ts";
import { isFilledText } from "#/utils/data/is-filled-text.ts";
import { isRecord } from "#/utils/data/is-record.ts";

// What a conversation's screen looked like when the user left it, for each conversation.

export const LOCAL_STORAGE_KEYS = {
  CONVERSATION_STATE: "conversation-state",
  CONVERSATION_DRAFT_REVISION: "conversation-draft-revision",
  PENDING_TASK_DRAFT: "pending-task-draft",
} as const;

/** Fired on the window after each change, since the browser tells only other windows. */
export const CONVERSATION_STATE_UPDATED_EVENT = "conversation-state-updated";

const CONVERSATION_TABS = [
  "files",
  "commits",
  "browser",
  "terminal",
  "planner",
  "tasklist",
  "usage",
  "project",
] as const;
export type ConversationTab = (typeof CONVERSATION_TABS)[number];
export const VALID_CONVERSATION_TABS: ReadonlySet<unknown> = new Set(CONVERSATION_TABS);

/** Tabs that older versions had, and may have stored. */
export const REMOVED_CONVERSATION_TABS: ReadonlySet<unknown> = new Set([
  "editor",
  "served",
  "app",
  "vscode",
]);
const FORMER_COMMITS_TAB = "changes";

export const CONVERSATION_OVERVIEW_SECTION = { workspace: "workspace", git: "git" } as const;
export type ConversationOverviewSection = keyof typeof CONVERSATION_OVERVIEW_SECTION;
export const CONVERSATION_OVERVIEW_SECTIONS = Object.values(CONVERSATION_OVERVIEW_SECTION);
export const VALID_CONVERSATION_OVERVIEW_SECTIONS: ReadonlySet<unknown> = new Set(
  CONVERSATION_OVERVIEW_SECTIONS,
);
/** In the order in which the overview shows them. */
export const CONVERSATION_OVERVIEW_SECTION_GROUPS: readonly (readonly ConversationOverviewSection[])[] =
  [[CONVERSATION_OVERVIEW_SECTION.workspace]];

export const CONVERSATION_OVERVIEW_GIT_PART = {
  changes: "changes",
  repository: "repository",
  branch: "branch",
  commits: "commits",
  pull_requests: "pull_requests",
} as const;
export type ConversationOverviewGitPart = keyof typeof CONVERSATION_OVERVIEW_GIT_PART;
export const CONVERSATION_OVERVIEW_GIT_PARTS = Object.values(CONVERSATION_OVERVIEW_GIT_PART);
export const VALID_CONVERSATION_OVERVIEW_GIT_PARTS: ReadonlySet<unknown> = new Set(
  CONVERSATION_OVERVIEW_GIT_PARTS,
);

export const DEFAULT_UNPINNED_OVERVIEW_SECTIONS: readonly ConversationOverviewSection[] = [];
export const DEFAULT_UNPINNED_OVERVIEW_GIT_PARTS: readonly ConversationOverviewGitPart[] = [];

export type ConversationMode = "code" | "plan";
export type FilesTabContentViewMode = "rich" | "plain";
export const VALID_VIEW_MODES: ReadonlySet<unknown> = new Set<FilesTabContentViewMode>([
  "rich",
  "plain",
]);

export type ConversationState = {
  readonly selectedTab: ConversationTab;
  readonly unpinnedTabs: readonly ConversationTab[];
  readonly unpinnedOverviewSections: readonly ConversationOverviewSection[];
  readonly unpinnedOverviewGitParts: readonly ConversationOverviewGitPart[];
  readonly conversationMode: ConversationMode;
  /** The start task of the planning conversation while that one is being created. */
  readonly subConversationTaskId: string | null;
  /** What the user typed and has not sent. */
  readonly draftMessage: string | null;
  readonly rightPanelShown: boolean;
  readonly filesTabDiffView: string | null;
  readonly filesTabContentViewMode: FilesTabContentViewMode;
  readonly filesTabTreeVisible: boolean;
  readonly filesTabOpenPaths: readonly string[];
  readonly filesTabSelectedPath: string | null;
  /** The event of the newest error that the user has closed. */
  readonly closedErrorId: string | null;
};

export const DEFAULT_CONVERSATION_STATE: ConversationState = {
  selectedTab: "files",
  unpinnedTabs: [],
  unpinnedOverviewSections: [...DEFAULT_UNPINNED_OVERVIEW_SECTIONS],
  unpinnedOverviewGitParts: [...DEFAULT_UNPINNED_OVERVIEW_GIT_PARTS],
  conversationMode: "code",
  subConversationTaskId: null,
  draftMessage: null,
  rightPanelShown: false,
  filesTabDiffView: null,
  filesTabContentViewMode: "rich",
  filesTabTreeVisible: true,
  filesTabOpenPaths: [],
  filesTabSelectedPath: null,
  closedErrorId: null,
};

export const isOverviewSectionPinned = (
  section: ConversationOverviewSection,
  unpinned: readonly ConversationOverviewSection[],
): boolean => !unpinned.includes(section);

export const isOverviewGitPartPinned = (
  part: ConversationOverviewGitPart,
  unpinned: readonly ConversationOverviewGitPart[],
): boolean => !unpinned.includes(part);

export const TASK_ID_PREFIX = "task-";

/** The placeholder of a conversation that is still being started. */
export const isTaskConversationId = (conversationId: string): boolean =>
  conversationId.startsWith(TASK_ID_PREFIX);

/** The empty id is that of a caller outside of any conversation. */
export const isPersistedConversationId = (conversationId: string): boolean =>
  conversationId !== "" && !isTaskConversationId(conversationId);

export const getConversationStateKey = (conversationId: string): string =>
  `${LOCAL_STORAGE_KEYS.CONVERSATION_STATE}-${conversationId}`;

const getDraftRevisionKey = (conversationId: string): string =>
  `${LOCAL_STORAGE_KEYS.CONVERSATION_DRAFT_REVISION}-${conversationId}`;

const keepIf =
  (isValid: (value: unknown) => boolean) =>
  (value: unknown): unknown =>
    isValid(value) ? value : undefined;

const keepItems =
  (isValid: (item: unknown) => boolean) =>
  (list: unknown): unknown[] => {
    if (!Array.isArray(list)) throw new TypeError("A stored list is no list.");
    return list.filter(isValid);
  };

const isBoolean = (value: unknown) => typeof value === "boolean";

/** Each gives what remains of a stored value: undefined when nothing does. */
const CLEANING: Partial<Record<keyof ConversationState, (value: unknown) => unknown>> = {
  selectedTab: (tab) =>
    tab === FORMER_COMMITS_TAB
      ? "commits"
      : keepIf((value) => VALID_CONVERSATION_TABS.has(value))(tab),
  // An unknown tab stays: a newer version of this page may have stored it.
  unpinnedTabs: keepItems(
    (tab) => tab !== FORMER_COMMITS_TAB && !REMOVED_CONVERSATION_TABS.has(tab),
  ),
  unpinnedOverviewSections: keepItems((section) =>
    VALID_CONVERSATION_OVERVIEW_SECTIONS.has(section),
  ),
  unpinnedOverviewGitParts: keepItems((part) => VALID_CONVERSATION_OVERVIEW_GIT_PARTS.has(part)),
  filesTabContentViewMode: keepIf((mode) => VALID_VIEW_MODES.has(mode)),
  rightPanelShown: keepIf(isBoolean),
  filesTabTreeVisible: keepIf(isBoolean),
  filesTabOpenPaths: (paths) => (Array.isArray(paths) ? paths.filter(isFilledText) : undefined),
  filesTabSelectedPath: keepIf((path) => typeof path === "string"),
};

/** Throws for a state that nothing can be made of. */
export function sanitizeStoredState(stored: Record<string, unknown>): Partial<ConversationState> {
  const state = { ...stored };
  for (const [field, clean] of Object.entries(CLEANING)) {
    state[field] = state[field] == null ? undefined : clean(state[field]);
  }
  return dropUndefined(state);
}

export function parseConversationState(text: string | null): ConversationState {
  const stored = parseStoredJson(text);
  if (!isRecord(stored)) return DEFAULT_CONVERSATION_STATE;
  try {
    return { ...DEFAULT_CONVERSATION_STATE, ...sanitizeStoredState(stored) };
  } catch {
    return DEFAULT_CONVERSATION_STATE;
  }
}

export function getConversationState(conversationId: string): ConversationState {
  if (!isPersistedConversationId(conversationId)) return DEFAULT_CONVERSATION_STATE;
  return parseConversationState(
    readBrowserStorage("localStorage", getConversationStateKey(conversationId)),
  );
}

function announceChange(conversationId: string): void {
  window.dispatchEvent(
    new CustomEvent(CONVERSATION_STATE_UPDATED_EVENT, { detail: { conversationId } }),
  );
}

/**
 * A draft that comes with its revision is dropped when the draft has been edited since. One that
 * comes without is an edit itself, and voids the saves that are still on their way.
 */
export function setConversationState(
  conversationId: string,
  update: Partial<ConversationState>,
  draftRevision?: string | null,
): void {
  if (!isPersistedConversationId(conversationId)) return;
  if ("draftMessage" in update) {
    if (!draftRevision) markConversationDraftEdited(conversationId);
    else if (draftRevision !== getConversationDraftRevision(conversationId)) return;
  }
  const state = { ...getConversationState(conversationId), ...update };
  const key = getConversationStateKey(conversationId);
  if (writeBrowserStorage("localStorage", key, JSON.stringify(state))) {
    announceChange(conversationId);
  }
}

export function clearConversationState(conversationId: string): void {
  writeBrowserStorage("localStorage", getDraftRevisionKey(conversationId), null);
  const key = getConversationStateKey(conversationId);
  if (writeBrowserStorage("localStorage", key, null)) announceChange(conversationId);
}

const createDraftRevision = (): string => `${Date.now()}-${Math.random().toString(36).slice(2)}`;

export function getConversationDraftRevision(conversationId: string): string | null {
  if (!isPersistedConversationId(conversationId)) return null;
  return readBrowserStorage("localStorage", getDraftRevisionKey(conversationId));
}

/** The revision that the edited draft has from now on. */
export function markConversationDraftEdited(conversationId: string): string {
  const revision = createDraftRevision();
  if (isPersistedConversationId(conversationId)) {
    writeBrowserStorage("localStorage", getDraftRevisionKey(conversationId), revision);
  }
  return revision;
}

/** Once a message has arrived, its draft goes, unless the user has typed on. */
export function clearConfirmedDraft(
  conversationId: string,
  sent: { draftRevision?: string | null; text: string },
): void {
  if (!sent.draftRevision) return;
  if (sent.draftRevision !== getConversationDraftRevision(conversationId)) return;
  if (getConversationState(conversationId).draftMessage !== sent.text.trim()) return;
  setConversationState(conversationId, { draftMessage: null });
}

/** Takes the start task's own id, without the "task-" of its placeholder. */
export const getPendingTaskDraftKey = (taskId: string): string =>
  `${LOCAL_STORAGE_KEYS.PENDING_TASK_DRAFT}-${taskId}`;

/** Keeps what the composer is to begin with until the start task has become a conversation. */
export function setPendingTaskDraft(taskId: string | null | undefined, draft: string): void {
  if (taskId) writeBrowserStorage("localStorage", getPendingTaskDraftKey(taskId), draft);
}

export function consumePendingTaskDraft(taskId: string | null | undefined): string | null {
  if (!taskId) return null;
  const key = getPendingTaskDraftKey(taskId);
  const draft = readBrowserStorage("localStorage", key);
  if (draft !== null) writeBrowserStorage("localStorage", key, null);
  return draft;
}
