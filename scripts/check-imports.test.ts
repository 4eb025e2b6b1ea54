/*
 * Runs checkImports on small made-up trees, given as a map from path to text, so no disk is read.
 * HOUSE is a tree without faults that already holds the other half of each circle that a later
 * case closes. Each case adds one file to a copy of HOUSE and expects exactly one fault, so a
 * change to HOUSE can alter what the circle cases report.
 */
import { expect, test } from "vitest";
import { checkImports } from "./check-imports.ts";

/** Nothing is wrong with these. */
const HOUSE = {
  "src/entry.client.tsx": `import "#/mocks/start.ts";`,
  "src/mocks/start.ts": `import { notes } from "#/api/notes/notes-service.ts";`,
  "src/routes/notes.tsx": `export { NotesPage } from "#/components/features/notes/notes-page.tsx";`,
  "src/components/features/notes/notes-page.tsx": `import { useNotes } from "#/hooks/notes/use-notes.ts";
import { List } from "./parts/list.tsx";`,
  "src/components/shared/modal.tsx": `import { useEscape } from "#/hooks/page/use-escape.ts";`,
  "src/hooks/notes/use-notes.ts": `import {
  notes,
  type Note,
} from "#/api/notes/notes-service.ts";
import { useUser } from "#/hooks/users/use-user.ts";`,
  "src/hooks/use-loose.ts": `import { useNotes } from "#/hooks/notes/use-notes.ts";`,
  "src/hooks/notes/use-note-keys.ts": `import { useUsers } from "#/hooks/users/use-users.ts";`,
  "src/api/notes/notes-service.ts": `import { ports } from "../../../config/defaults.json";`,
  "src/api/open-test-server.ts": `import { start } from "../../platform/server/src/start.ts";`,
  "platform/server/src/agent/run.ts": `import { write } from "./tools/write.ts";`,
  "platform/server/src/agent/tools/write.ts": `import { ask } from "../ask.ts";
import { settings } from "../../settings/settings.ts";`,
  "platform/server/src/settings/settings.test.ts": `import { run } from "../agent/run.ts";`,
};

test("nothing is wrong with a house in order", () => {
  // HOUSE holds allowed exceptions, too: settings.test.ts imports the agent folder, which imports
  // settings by way of write.ts. If imports of tests counted, these two folders would form a
  // circle.
  expect(checkImports(HOUSE)).toEqual([]);
});

// The mocks case works because src/mocks stands on no floor: findFloor gives -1 for it, which is
// less than the 0 of src/routes.
test.each([
  ["up", "src/stores/a.ts", `import type { A } from "#/hooks/a/b.ts";`, "down the floors"],
  ["up, later", "src/utils/a.ts", `await import("#/api/a.ts");`, "down the floors"],
  ["up, handed on", "src/api/a.ts", `export * from "#/stores/a.ts";`, "down the floors"],
  ["of mocks", "src/routes/a.tsx", `import "#/mocks/start.ts";`, "down the floors"],
  [
    "of another area",
    "src/components/features/home/a.ts",
    `import { b } from "../notes/b.ts";`,
    "Areas",
  ],
  ["of a topic by the kit", "src/ui/a.tsx", `import { b } from "#/hooks/notes/b.ts";`, "The kit"],
  ["of a program", "src/api/a.ts", `import { b } from "../../scripts/b.ts";`, "share only data"],
  ["of the page", "scripts/a.ts", `import { b } from "../src/utils/b.ts";`, "share only data"],
  [
    "that closes a circle",
    "src/hooks/users/a.ts",
    `import { b } from "#/hooks/notes/b.ts";`,
    "src/hooks/notes/use-notes.ts imports src/hooks/users/use-user.ts",
  ],
  [
    "that closes a circle by way of a loose file",
    "src/hooks/users/use-user.ts",
    `import { a } from "#/hooks/use-loose.ts";`,
    "src/hooks/use-loose.ts imports src/hooks/notes/use-notes.ts",
  ],
  [
    "that closes a circle in a server",
    "platform/server/src/settings/a.ts",
    `import { b } from "../agent/b.ts";`,
    "src/agent/tools/write.ts imports platform/server/src/settings/settings.ts",
  ],
])("names an import %s", (_case, path, text, reason) => {
  const faults = checkImports({ ...HOUSE, [path]: text });
  // An import with advice is left out of the search for circles, so it isn't reported twice.
  expect(faults).toEqual([expect.stringContaining(reason)]);
  // The added import may also stand on the way back. With the loose file, the message opens with
  // the import in use-loose.ts, and use-user.ts follows further down.
  expect(faults[0]).toContain(`${path} imports `);
});
