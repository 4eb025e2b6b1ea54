// @vitest-environment jsdom
import { expect, test } from "vitest";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import {
  type ConversationPanelPreferences,
  DEFAULT_CONVERSATION_PANEL_PREFERENCES,
  useConversationPanelPreferences,
} from "#/stores/conversation-panel-preferences.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { useArrangedConversations } from "./use-arranged-conversations.ts";

/**
 * Fixed, and given to the hook as its present too, so the ages don't depend on the day the tests
 * run.
 */
const NOW = Date.parse("2026-03-01T00:00:00Z");
/**
 * An idle conversation without tags, last updated the given number of days before NOW. The record
 * comes last and can override each default.
 */
const make = (id: string, daysAgo: number, record: Partial<AppConversation> = {}) =>
  ({
    id,
    tags: {},
    execution_status: "idle",
    updated_at: new Date(NOW - daysAgo * 86_400_000).toISOString(),
    ...record,
  }) as AppConversation;

/**
 * The three generations lie in different places: the parent in /app, the child in /lib, and the
 * grandchild in none. They also stand before their parent in the list, so threads can't rely on
 * the order.
 */
const conversations = [
  make("pinned", 1, { tags: { pinned: "true" }, execution_status: "paused" }),
  make("child", 1, { parent_conversation_id: "parent", selected_workspace: "/lib" }),
  make("grandchild", 1, { parent_conversation_id: "child", tags: { team: "web" } }),
  make("archived", 2, { tags: { archived: "true", pinned: "true" } }),
  make("missing", 2, { sandbox_status: "MISSING" }),
  make("run", 3, { trigger: "automation", execution_status: "error" }),
  make("parent", 4, { selected_workspace: "/app" }),
  make("old", 9, { workspace: { working_dir: "/app" } }),
];

type Case = Partial<ConversationPanelPreferences>;

// The expected text names only the roots, which is why child and grandchild are missing from most
// cases. Under the tag filter the grandchild's parents are gone, so it becomes a root itself.
// Pinned rows ignore the filters: the paused one stays even among only live ones.
test.each<[name: string, preferences: Case, shown: string, pinned: string]>([
  ["by default", {}, "run parent old", "pinned"],
  [
    "with the archived ones",
    { showArchivedConversations: true },
    "missing run parent old",
    "pinned archived",
  ],
  ["only live ones", { threadScope: "relevant" }, "parent old", "pinned"],
  ["without old ones", { showOlderConversations: false }, "run parent", "pinned"],
  ["a tag's", { selectedTagFacets: ["team=web"] }, "grandchild", "pinned"],
  ["automations", { automationFilterMode: "only-automations" }, "run", "pinned"],
  [
    "by workspace, children with their parents",
    { organizeMode: "grouped" },
    "__none_workspace:run ws:/app:parent,old",
    "pinned",
  ],
])("shows %s", (_name, preferences, shown, pinned) => {
  // Each case starts from the full defaults, so nothing set by the case before it carries over.
  const initial = { ...DEFAULT_CONVERSATION_PANEL_PREFERENCES, ...preferences };
  useConversationPanelPreferences.setState(initial);
  const { result } = renderTestHook(() =>
    useArrangedConversations({
      pages: [{ items: conversations, next_page_id: null }],
      now: NOW,
      activeConversationId: "grandchild",
      backendKind: "local",
    }),
  );
  const { current } = result;
  const idsOf = (list: readonly AppConversation[]) => list.map(({ id }) => id);
  // Folders are written as id:members, so the grouped case also checks that no folder is left for
  // /lib, where only the child is.
  expect(
    current.isGrouped
      ? current.folders
          .map((folder) => `${folder.id}:${idsOf(folder.conversations).join(",")}`)
          .join(" ")
      : idsOf(current.threads.map(({ conversation }) => conversation)).join(" "),
  ).toBe(shown);
  expect(idsOf(current.pinned).join(" ")).toBe(pinned);
  // The ancestors run from the nearest to the root, and stay the same when a filter hides them
  // from the rows.
  expect(current.ancestorIds).toEqual(["child", "parent"]);
  // The preferences decide what is shown, but take nothing away from all.
  expect(current.all).toHaveLength(conversations.length);
});

test("an empty list says which filter leaves nothing", () => {
  // The store has to be set before the hook renders, since the text is read from the first result.
  const read = (preferences: Case) => {
    useConversationPanelPreferences.setState({
      ...DEFAULT_CONVERSATION_PANEL_PREFERENCES,
      ...preferences,
    });
    return renderTestHook(() =>
      useArrangedConversations({
        pages: [{ items: [make("one", 1)], next_page_id: null }],
        now: NOW,
        activeConversationId: null,
        backendKind: "local",
      }),
    ).result.current.emptyText;
  };
  // The only conversation has no automation trigger, so this filter leaves nothing although
  // something is loaded.
  expect(read({ automationFilterMode: "only-automations" })).toBe(
    I18nKey.CONVERSATION_PANEL$NO_AUTOMATION_MATCHES,
  );
  // Nothing is filtered out here, so the general text stays.
  expect(read({})).toBe(I18nKey.CONVERSATION$NO_CONVERSATIONS);
});
