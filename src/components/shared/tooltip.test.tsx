// @vitest-environment jsdom
import { cleanup, render, screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { afterEach, expect, test } from "vitest";
import { StyledTooltip } from "./buttons/styled-tooltip.tsx";
import { ModalBackdrop } from "./modals/modal-backdrop.tsx";

// Unmounts what a test has rendered, so that its elements cannot be found by a later one.
afterEach(cleanup);

test("the Escape that hides a tooltip still closes the dialog around it", async () => {
  let closed = 0;
  render(
    <ModalBackdrop onClose={() => (closed += 1)}>
      <StyledTooltip content="Runs the tests">
        <button className="mine">Test</button>
      </StyledTooltip>
    </ModalBackdrop>,
  );
  expect(screen.getByText("Test").className).toBe("mine");
  await userEvent.hover(screen.getByText("Test"));
  // Waits for the text to appear. Without this, Escape could be pressed before there is a tooltip
  // to hide, and the test would prove nothing.
  await screen.findByText("Runs the tests");
  await userEvent.keyboard("{Escape}");
  expect(screen.queryByText("Runs the tests")).toBeNull();
  // Exactly one: the key press was neither swallowed by the tooltip nor counted twice.
  expect(closed).toBe(1);
});
