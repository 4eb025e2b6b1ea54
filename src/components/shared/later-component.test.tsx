// @vitest-environment jsdom
import { render } from "@testing-library/react";
import { useEffect } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import { queryClient } from "#/query-client-config.ts";
import { createLaterComponent } from "./later-component.tsx";

type Answer = { resolve: (data: string) => void; reject: (error: Error) => void };

// Each case ends the wait in its own way: an answer, a first failure, or 6000 ms, which is past
// the limit of 5000 ms.
test.each([
  ["has its data", ({ resolve }: Answer) => resolve("data")],
  ["has failed to get it", ({ reject }: Answer) => reject(new Error("away"))],
  ["has waited for some seconds", () => vi.advanceTimersByTime(6000)],
])("loads what is for later once the page %s", async (_case, endWait) => {
  vi.useFakeTimers();
  // Does nothing until `queryFn` runs and puts the functions of its pending promise here.
  let answer: Answer = { resolve() {}, reject() {} };
  const queryFn = vi.fn<() => Promise<string>>(
    () => new Promise<string>((resolve, reject) => void (answer = { resolve, reject })),
  );
  const loaded: string[] = [];
  function Content() {
    useEffect(() => void queryClient.prefetchQuery({ queryKey: ["notes"], queryFn }), []);
    return null;
  }
  const Side = createLaterComponent(async () => {
    loaded.push("side");
    return () => null;
  });
  const Page = createLaterComponent(
    async () => {
      loaded.push("content");
      return Content;
    },
    { isContent: true },
  );
  // The side part comes first, so that loading second can't be due to its place.
  const { unmount } = render([<Side key="side" />, <Page key="page" />]);
  // The query client is shared: without the clearing, the next case would find this one's answer
  // under the same key.
  onTestFinished(() => {
    unmount();
    queryClient.clear();
    vi.useRealTimers();
  });

  await vi.waitFor(() => expect(queryFn).toHaveBeenCalled());
  // Time for many checks, each of which has to find the data still missing.
  await vi.advanceTimersByTimeAsync(1000);
  expect(loaded).toEqual(["content"]);
  endWait(answer);
  await vi.waitFor(() => expect(loaded).toEqual(["content", "side"]));
});
