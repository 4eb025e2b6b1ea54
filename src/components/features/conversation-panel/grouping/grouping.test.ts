/*
 * Runs the pure functions that order, file and filter the conversation list on small made-up
 * conversations and compares the results with ids or labels. `make` fills in only the fields a
 * test needs, `hour` gives times to sort by, `t` stands in for the translation, and `idsOf`
 * reduces conversations to their ids. No backend or rendering is involved, and the order in the
 * expected arrays matters as much as their content.
 */
import type { TFunction } from "i18next";
import { expect, test } from "vitest";
import type { AppConversation } from "#/types/app-conversation.ts";
import type { ConversationThreadNode } from "../types.ts";
import { filterConversationsByAutomation, getAutomationNameFacets } from "./automation-filter.ts";
import { groupConversationsByLocation, groupConversationsByTag } from "./conversation-folders.ts";
import { buildConversationThreads } from "./conversation-threads.ts";
import { getDiscoveryConversationIds } from "./discovery-conversations.ts";
import { applyGroupFolderOrder, moveGroupFolder } from "./folder-order.ts";
import { splitConversationsByAge } from "./split-by-age.ts";
import { filterConversationsByTagFacets, getTagFacets } from "./tag-facets.ts";

/**
 * Returns the key itself, so expected labels such as "CONVERSATION_PANEL$NO_TAG" are translation
 * keys.
 */
const t = ((key: string) => key) as TFunction;
/**
 * The cast lets a test leave out required fields. `tags` has a default because the tag functions
 * read it, and a record can replace it.
 */
const make = (id: string, record: Partial<AppConversation> = {}) =>
  ({ id, tags: {}, ...record }) as AppConversation;
/**
 * Hours since the epoch: `hour(1)` is 1970-01-01T01:00:00.000Z. Hour 0 isn't used, as time 0
 * counts as missing.
 */
const hour = (hours: number) => new Date(hours * 3_600_000).toISOString();
const idsOf = (conversations: readonly AppConversation[]) => conversations.map(({ id }) => id);

test("only what was changed before the cutoff is older", () => {
  const all = [
    make("at", { updated_at: hour(24) }),
    make("before", { updated_at: hour(23) }),
    make("never"),
  ];
  // The limit is 48 h - 24 h = 24 h. "at" lies exactly on it and stays recent, "before" at 23 h is
  // older, and "never" has no time, so it is recent, too.
  const { recent, older } = splitConversationsByAge(all, 24 * 3_600_000, 48 * 3_600_000);
  expect([idsOf(recent), idsOf(older)]).toEqual([["at", "never"], ["before"]]);
});

test("threads lose no conversation, whatever their parents are", () => {
  // Writes a tree as text, "a(b())" for a with child b. It recurses without a guard, so a loop
  // among the children would never end.
  const draw = (nodes: ConversationThreadNode[]): string =>
    nodes.map(({ conversation, children }) => `${conversation.id}(${draw(children)})`).join("");
  const child = (id: string, parent: string, hours = 1) =>
    make(id, { parent_conversation_id: parent, updated_at: hour(hours) });
  // First, c (hour 2) comes before its sibling b (hour 1). Then a and b name each other and c
  // hangs below them: none is reached from a root, so all three stand alone beside r. Last, a
  // parent that is the conversation itself or isn't listed counts as none.
  for (const [conversations, threads] of [
    [[make("a"), child("b", "a", 1), child("c", "a", 2), child("d", "b")], "a(c()b(d()))"],
    [[child("a", "b"), make("r"), child("b", "a"), child("c", "b")], "a()r()b()c()"],
    [[child("a", "a"), child("b", "elsewhere")], "a()b()"],
  ] as const) {
    expect(draw(buildConversationThreads(conversations, "updated"))).toBe(threads);
  }
});

test("folders follow the workspace on a local backend and the repository on a cloud", () => {
  // "old" and "new" differ only in the trailing slash and must share a folder. "dir" has no
  // selected workspace and is filed by its working directory.
  const local = groupConversationsByLocation(
    [
      make("old", { selected_workspace: "/code/app/", updated_at: hour(1) }),
      make("new", { selected_workspace: "/code/app", updated_at: hour(3) }),
      make("dir", { workspace: { working_dir: "/code/lib/" }, updated_at: hour(2) }),
      make("none", { updated_at: hour(4) }),
    ],
    "local",
    "updated",
    t,
    [
      { name: "Empty", path: "/code/empty" },
      { name: "Library", path: "/code/lib" },
    ],
  );
  // Folders stand by their newest conversation, hours 4, 3 and 2, and the empty workspace comes
  // last. A known workspace gives its name as label, otherwise the last part of the path does.
  expect(
    local.map(({ id, label, conversations, launch }) => [id, label, idsOf(conversations), launch]),
  ).toEqual([
    ["__none_workspace", "CONVERSATION_PANEL$NO_WORKSPACE", ["none"], {}],
    ["ws:/code/app", "app", ["new", "old"], { workingDir: "/code/app" }],
    ["ws:/code/lib", "Library", ["dir"], { workingDir: "/code/lib" }],
    ["ws:/code/empty", "Empty", [], { workingDir: "/code/empty" }],
  ]);

  const [folder] = groupConversationsByLocation(
    [make("a", { selected_repository: "acme/app.git", selected_branch: "main" })],
    "cloud",
    "updated",
    t,
  );
  const repository = { name: "acme/app.git", gitProvider: "github", branch: "main" };
  // The id keeps the full repository name, while the label loses the owner and ".git".
  expect(folder).toMatchObject({ id: "repo:acme/app.git", label: "app", launch: { repository } });
});

test("a conversation stands under each of its tags, and any selected one keeps it", () => {
  // A tag with an empty value has the facet "urgent=", but its label is just "urgent".
  const all = [make("a", { tags: { team: "blue", urgent: "" } }), make("b")];
  const folders = groupConversationsByTag(all, "updated", t);
  expect(folders.map(({ label, conversations }) => [label, ...idsOf(conversations)])).toEqual([
    ["team=blue", "a"],
    ["urgent", "a"],
    ["CONVERSATION_PANEL$NO_TAG", "b"],
  ]);
  const filter = (selected: string[]) =>
    idsOf(filterConversationsByTagFacets(all, selected, getTagFacets(all)));
  // "gone=1" isn't among the available facets and is ignored, so "urgent=" alone decides.
  expect(filter(["urgent=", "gone=1"])).toEqual(["a"]);
  // With no usable facet left, the filter is off rather than matching nothing.
  expect(filter(["gone=1"])).toEqual(["a", "b"]);
});

test("a name that no run has any more doesn't empty the list of runs", () => {
  const all = [
    make("own"),
    make("named", { tags: { automationname: " Triage " } }),
    make("unnamed", { trigger: "automation" }),
  ];
  const names = getAutomationNameFacets(all);
  // The name is trimmed, and a run known only by its trigger gets a placeholder entry.
  expect(names).toEqual(["Triage", "__unnamed__"]);
  const filter = (...choice: ["hide-automations" | "only-automations", string[]]) =>
    idsOf(filterConversationsByAutomation(all, ...choice, names));
  expect(filter("hide-automations", [])).toEqual(["own"]);
  expect(filter("only-automations", ["Triage"])).toEqual(["named"]);
  // "Gone" isn't in `names`, so only the mode applies and both runs stay.
  expect(filter("only-automations", ["Gone"])).toEqual(["named", "unnamed"]);
});

test("folders that aren't shown keep their place in the user's order", () => {
  const shown = ["a", "b", "c"];
  const ordered = applyGroupFolderOrder(
    shown.map((id) => ({ id })),
    ["x", "b"],
  );
  // b has rank 1, while a and c both get 2, the length of the order, and keep their sequence
  // because the sort is stable.
  expect(ordered.map(({ id }) => id)).toEqual(["b", "a", "c"]);
  // Without a the shown ones are b, c. The target c has index 1, "after" makes it 2, and the
  // hidden x is put in front.
  expect(moveGroupFolder(["x", "b"], shown, "a", "c", "after")).toEqual(["x", "b", "c", "a"]);
  expect(moveGroupFolder(["x", "b"], shown, "c", "b", "before")).toEqual(["x", "c", "b", "a"]);
  // The target x isn't shown, so the order comes back unchanged.
  expect(moveGroupFolder(["x", "b"], shown, "a", "x")).toEqual(["x", "b"]);
});

test("previews are chosen from the page on which their folder was first met", () => {
  // Conversations 0, 1 and 3 are in folder a, and 2 is in folder b.
  const all = ["a", "a", "b", "a"].map((folder, index) =>
    make(String(index), { selected_workspace: folder }),
  );
  const pages = new Map([
    ["1", 1],
    ["2", 1],
    ["3", 2],
  ]);
  // 0 has no page entry and counts as page 0, which makes that the first page of folder a and
  // leaves out 1 and 3. Folder b first appears on page 1, with 2.
  expect([...getDiscoveryConversationIds(all, pages, "local")]).toEqual(["0", "2"]);
  const forced = getDiscoveryConversationIds(all, pages, "local", { forcedId: "3" });
  expect([...forced]).toEqual(["0", "2", "3"]);
});
