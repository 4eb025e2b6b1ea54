/*
 * Tests the splash against the recording shell, with no real window or page: lines go in through
 * the splash's own methods, and the checks read what the window received, what the shell was asked
 * to do and what page requests return.
 */
import { expect, test } from "vitest";
import { createRecordingShell } from "../shell/recording-shell.ts";
import { sanitizeLogLine } from "./sanitize-log-line.ts";
import { createSplash } from "./splash.ts";

/**
 * Gives the recording's parts together with the splash and its window, which is the first one
 * recorded. The page counts as not loaded until a test fires "loaded".
 */
function openSplash() {
  const recording = createRecordingShell();
  const splash = createSplash(recording.shell);
  splash.createLoadingWindow();
  const [window] = recording.windows;
  if (!window) throw new Error("There is no splash.");
  return { ...recording, splash, window };
}

// Blank states are passed over: "100%", two spaces and an empty end leave "100%". A line with
// nothing but blank states, or no line at all, gives an empty text.
test.each([
  ["\u001b[32mok\u001b[0m", "ok"],
  ["\u001b[2K\u001b[1Gdone", "done"],
  ["10%\r50%\r100%", "100%"],
  ["100%\r  \r", "100%"],
  [" \r ", ""],
  [undefined, ""],
])("the log shows %j as %j", (line, shown) => {
  expect(sanitizeLogLine(line)).toBe(shown);
});

test("each line reaches the page exactly once, whenever the page has loaded", async () => {
  const { splash, window } = openSplash();
  const lines = () =>
    window.received
      .filter(([channel]) => channel === "boot:logs")
      .flatMap(([, batch]) => (batch as { line: string }[]).map(({ line }) => line));
  // Comes before the page has loaded, so it has to be kept and delivered later.
  splash.handleServiceLog("static", "before", "stdout");
  window.fire("loaded");
  splash.handleServiceLog("static", "after", "stdout");
  splash.handleServiceLog("static", "and more", "stdout");
  // Polls, because the lines need not have reached the page when the calls return.
  await expect.poll(lines).toEqual(["before", "after", "and more"]);
  // Three lines in two messages: lines that come close together share a batch.
  expect(window.received).toHaveLength(2);
});

test("the headline tells what the start waits for, and after a failure only why it failed", () => {
  const { splash, window } = openSplash();
  // A JSON record is cut down to its level and message, without the colours.
  const record = JSON.stringify({ levelname: "INFO", message: "\u001b[36mServing\u001b[0m" });
  splash.handleServiceLog("agent-server", record, "stdout");
  splash.handleServiceLog("ingress", "listening", "stdout");
  splash.handleServiceLog("ingress", "exited with code 1", "error");
  // The line break becomes a space and the headline ends at 120 characters: "automation: long "
  // takes 17, which leaves 103 dashes.
  splash.handleServiceLog("automation", `long\n${"-".repeat(300)}`, "stdout");
  splash.showStartupFailure("It failed.");
  splash.handleServiceLog("agent-server", "still here", "stdout");
  // The ingress line "listening" is not among these, though its error is, and the line after the
  // failure changes nothing.
  expect(window.received).toEqual([
    ["__setLoadingStatus", "agent-server: INFO Serving"],
    ["__setLoadingStatus", "ingress: exited with code 1"],
    ["__setLoadingStatus", `automation: long ${"-".repeat(103)}`],
  ]);
});

test("copies the last 2000 lines, for its own page only", async () => {
  const { splash, window, calls, request } = openSplash();
  for (let line = 0; line <= 2000; line += 1) splash.appendBootLog("static", `${line}`, "stdout");
  // The answer is the number of lines copied. A request with no window gets 0, and so does the
  // next one, from a frame inside the right window.
  expect(await request({ window: null }, "boot:copy")).toBe(0);
  expect(await request({ window, isTopPage: false }, "boot:copy")).toBe(0);
  expect(calls.some((call) => call.startsWith("copy"))).toBe(false);
  expect(await request({ window }, "boot:copy")).toBe(2000);
  expect(calls.at(-1)).toMatch(/^copy \[static\] 1\n\[static\] 2\n[^]*\n\[static\] 2000$/);
});

test("keeps the last five errors", () => {
  const { splash } = openSplash();
  for (const line of ["1", "2", "3", "4", "5", "6"])
    splash.handleServiceLog("static", line, "error");
  expect(splash.recentServiceErrors).toEqual(
    ["2", "3", "4", "5", "6"].map((line) => `static: ${line}`),
  );
});
