// @vitest-environment jsdom
import { execFileSync } from "node:child_process";
import { mkdirSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { QueryClient } from "@tanstack/react-query";
import { FileClient } from "@velquin/agent-server-client";
import { expect, test, vi } from "vitest";
import { setRegisteredBackends } from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { NavigationProvider } from "#/hooks/page/navigation-context.ts";
import { renderTestElement } from "#/contexts/render-test-hook.tsx";
import { useExecutionStatusStore } from "#/stores/execution-status-store.ts";
import { useConversationOverviewDiffStats } from "./use-conversation-overview-diff-stats.ts";

const navigation = {
  currentPath: "/conversations/c1",
  conversationId: "c1",
  isNavigating: false,
  navigate() {},
};

test("the lines of all changed files are added up", async () => {
  const { backend } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  const { home } = await new FileClient(backend).getHome();
  const folder = join(home, "workspace/project");
  const write = (name: string, text: string) => writeFileSync(join(folder, name), text);
  const git = (...args: string[]) => execFileSync("git", ["-C", folder, ...args]);
  mkdirSync(folder, { recursive: true });
  // Twenty common lines make "old" and "moved" alike enough for git to see one renamed file.
  const poem = Array.from({ length: 20 }, (_, index) => `Line ${index}\n`).join("");
  for (const name of ["changed", "deleted", "old"]) write(name, poem + name);
  git("init", "--quiet");
  git("add", ".");
  // The name and address are given here because the machine may have none configured, and git
  // would then refuse to commit.
  git("-c", "user.name=a", "-c", "user.email=a@b.example", "commit", "--quiet", "-m", "First");
  write("changed", `${poem}another\nend`);
  write("new", "one\ntwo");
  // The NUL bytes make git take it for a binary file: one more change, but no lines.
  write("picture", "\0\0\n\0");
  rmSync(join(folder, "deleted"));
  renameSync(join(folder, "old"), join(folder, "moved"));
  write("moved", `${poem}old\nand more`);
  // Puts the name into the index without the content. Git compares only files it knows of, so
  // "moved" could not be paired with the missing "old" if it were untracked.
  git("add", "--intent-to-add", "moved");

  useExecutionStatusStore.getState().setExecutionStatus("c1", "idle");
  let stats: ReturnType<typeof useConversationOverviewDiffStats> | undefined;
  function Stats() {
    stats = useConversationOverviewDiffStats();
    return null;
  }
  renderTestElement(
    <NavigationProvider value={navigation}>
      <Stats />
    </NavigationProvider>,
    new QueryClient({ defaultOptions: { queries: { retry: false } } }),
  );

  // Before the first render has set `stats`, and while the list of changes is empty, the second
  // half is true and the waiting goes on.
  await vi.waitFor(() => expect(stats?.isLoading || !stats?.changeCount).toBe(false));
  // "changed" and "moved" each lose their last line, which had no line break, and gain two; "new"
  // brings two more. The 21 lines of "deleted" are not among the deletions, but the file is one of
  // the five changes, as is "picture". The renaming counts as one change.
  expect(stats).toEqual({
    additions: 2 + 2 + 2,
    deletions: 1 + 1,
    changeCount: 5,
    isLoading: false,
    isComplete: true,
  });
});
