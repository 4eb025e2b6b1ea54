import { expect, test } from "vitest";
import { getPollInterval } from "./use-conversation-start-task.ts";

type Query = Parameters<typeof getPollInterval>[0];

test("a task is asked for often at first, and no more once it has ended", () => {
  const query = { state: { status: "success", data: { status: "WORKING" } } } as Query;
  const intervals = [0, 9_999, 10_000].map((sinceFirst) => getPollInterval(query, 5 + sinceFirst));
  expect(intervals).toEqual([500, 500, 3000]);
  for (const state of [
    { status: "error", data: { status: "WORKING" } },
    { status: "success", data: null },
    { status: "success", data: { status: "READY" } },
    { status: "success", data: { status: "ERROR" } },
  ] as Query["state"][]) {
    expect(getPollInterval({ state })).toBe(false);
  }
});
