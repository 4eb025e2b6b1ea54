// @vitest-environment jsdom
import { cleanup, render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { useState } from "react";
import { afterEach, expect, test } from "vitest";
import { EventRowOpenContext } from "./event-row-open-context.ts";
import { GenericEventMessage } from "./generic-event-message.tsx";

// Unmounts what a test rendered, so that the queries of the next test don't find it as well.
afterEach(cleanup);

/**
 * Plain text and a link side by side, so that each can be clicked by itself.
 */
const TITLE = (
  <>
    Read <a href="#file">notes.md</a>
  </>
);

test("the whole line opens the details, but a link in it doesn't", async () => {
  render(<GenericEventMessage title={TITLE} details="twelve lines" />);
  await userEvent.click(screen.getByText("notes.md"));
  expect(screen.queryByText("twelve lines")).toBeNull();
  await userEvent.click(screen.getByText("Read"));
  expect(screen.getByText("twelve lines")).toBeTruthy();
  // The chevron is the one expanded button here. The line's own handler ignores clicks that land
  // in a button, so this click toggles once.
  await userEvent.click(screen.getByRole("button", { expanded: true }));
  expect(screen.queryByText("twelve lines")).toBeNull();
});

/**
 * Plays the part of the list: it holds the open state, which starts undefined, and hands it down.
 */
function Row({ detailsOnly }: { detailsOnly: boolean }) {
  const [open, setOpen] = useState<boolean>();
  return (
    <EventRowOpenContext value={{ open, detailsOnly, setOpen }}>
      <GenericEventMessage title="Ran ls" details="notes.md" />
    </EventRowOpenContext>
  );
}

test("a step that stood alone under its title stays open when it gets one of its own", () => {
  const { rerender } = render(<Row detailsOnly />);
  expect(screen.queryByText("Ran ls")).toBeNull();
  // While bare, the step has set open to true through its effect, so the details outlast the
  // change although initiallyExpanded is false.
  rerender(<Row detailsOnly={false} />);
  expect(screen.getByText("Ran ls")).toBeTruthy();
  expect(screen.getByText("notes.md")).toBeTruthy();
});
