/*
 * Checks the order in which `runInTurn` begins its tasks. Each task notes its name in `running`
 * when it begins and ends only when the test calls its entry in `ends`, so every step can be
 * looked at while it lasts.
 */
import { QueryClient } from "@tanstack/react-query";
import { expect, test, vi } from "vitest";
import { runInTurn } from "./run-in-turn.ts";

test("one task at a time runs, and none while the page waits for something else", async () => {
  const client = new QueryClient();
  const running: string[] = [];
  const ends = new Map<string, () => void>();
  const work = (name: string) => () => {
    running.push(name);
    return new Promise<void>((resolve) => ends.set(name, resolve));
  };
  const fetchOf = (queryKey: string[], queryFn: () => Promise<void>) =>
    client.fetchQuery({ queryKey, queryFn: () => queryFn().then(() => null) });
  // Both the fetch and the task have a key that begins with "small". The waiting tasks are
  // themselves fetches, and would otherwise hold up one another as well as wait for the screen.
  const start = (name: string, { signal = new AbortController().signal, isUrgent = false } = {}) =>
    fetchOf(["small", name], () =>
      runInTurn(client, { queryKey: ["small"], signal, isUrgent, ask: work(name) }),
    );

  const screen = fetchOf(["screen"], work("screen"));
  const first = start("first");
  const givenUp = new AbortController();
  const second = start("second", { signal: givenUp.signal });
  const third = start("third");
  const urgent = start("urgent", { isUrgent: true });
  // Far below the 5 seconds after which a task would begin in spite of the screen.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(running).toEqual(["screen"]);

  ends.get("screen")?.();
  await screen;
  await vi.waitFor(() => expect(running).toEqual(["screen", "first"]));
  // "second" is still in line: it fails when its turn comes, after "urgent", and its work never
  // begins.
  givenUp.abort();
  ends.get("first")?.();
  await first;
  await vi.waitFor(() => expect(running).toEqual(["screen", "first", "urgent"]));
  ends.get("urgent")?.();
  await urgent;
  await expect(second).rejects.toThrow("aborted");
  await vi.waitFor(() => expect(running).toEqual(["screen", "first", "urgent", "third"]));
  ends.get("third")?.();
  await third;
});
