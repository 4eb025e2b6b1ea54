/*
 * Runs a BackgroundThread against a fake worker to show that a question over the time limit is
 * rejected while its neighbours are still answered. The recorded events tell when workers start
 * and end.
 */
import { expect, test } from "vitest";
import { BackgroundThread } from "./background-thread.ts";

test("a question that takes too long fails alone", async () => {
  const events: string[] = [];

  /** Answers every question with itself, except one that it is never done with. */
  function createEcho(): Worker {
    events.push("start");
    const worker = {
      onmessage: null as ((event: { data: string }) => void) | null,
      postMessage(question: string) {
        if (question !== "endless") queueMicrotask(() => worker.onmessage?.({ data: question }));
      },
      terminate: () => events.push("end"),
    };
    return worker as unknown as Worker;
  }

  const thread = new BackgroundThread<string, string>(createEcho, 20);
  const answers = ["one", "endless", "two"].map((question) => thread.ask(question));
  expect(await Promise.allSettled(answers)).toMatchObject([
    { value: "one" },
    { status: "rejected" },
    { value: "two" },
  ]);
  // The first worker answers "one" and is ended over "endless" after 20 ms; "two" then starts
  // another, which is still alive here.
  expect(events).toEqual(["start", "end", "start"]);
});
