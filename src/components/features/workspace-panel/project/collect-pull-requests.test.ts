/*
 * Checks which conversation gets the credit, and in what order the entries come, when several
 * conversations name the same pull requests.
 */
import type { ProjectConversation } from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import { collectPullRequests } from "./collect-pull-requests.ts";

test("a pull request is listed once, for the first that has named it, the coordinator before all", () => {
  const naming = (conversation_id: string, ...numbers: number[]) =>
    ({
      conversation_id,
      pull_requests: numbers.map((number) => ({ owner: "acme", repo: "app", number })),
    }) as ProjectConversation;
  const found = collectPullRequests({
    project_id: "p",
    coordinator: naming("coordinator", 2),
    conversations: [naming("first", 1, 2), naming("second", 3, 1)],
  });
  // Number 2 stays with the coordinator though `first` names it too, and 1 stays with `first`
  // though `second` repeats it, so five mentions give three entries.
  expect(found.map(({ key, openerId }) => [key, openerId])).toEqual([
    ["acme/app#2", "coordinator"],
    ["acme/app#1", "first"],
    ["acme/app#3", "second"],
  ]);
});
