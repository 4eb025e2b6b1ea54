// @vitest-environment jsdom
import { cleanup, render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { afterEach, expect, test, vi } from "vitest";
import { ConversationStartupProgress } from "./conversation-startup-progress.tsx";

// Unmounts what a test has rendered, so that the next one finds only its own elements.
afterEach(cleanup);

// Uses one mounted component throughout, since the history lives in its state. The expected texts
// are translation keys because no translations are loaded.
test("a start tells where it is, where it was, and what can be done when it fails", async () => {
  const { rerender } = render(<ConversationStartupProgress />);
  // With a single label there is nothing to unfold, hence no button.
  expect(screen.queryByRole("button")).toBeNull();
  // The first status comes back at the end: it must become the title again without being listed
  // twice.
  for (const status of ["WAITING_FOR_SANDBOX", "PREPARING_REPOSITORY", "WAITING_FOR_SANDBOX"]) {
    rerender(<ConversationStartupProgress status={status} />);
  }
  expect(screen.getByRole("status").textContent).toBe("COMMON$WAITING_FOR_SANDBOX");
  await userEvent.click(screen.getByRole("button", { name: "BUTTON$EXPAND" }));
  expect(screen.getAllByRole("listitem").map(({ textContent }) => textContent)).toEqual([
    "HOME$CREATING_CONVERSATION",
    "COMMON$WAITING_FOR_SANDBOX",
    "CONVERSATION$STARTING_CONVERSATION",
  ]);

  const retry = vi.fn<() => void>();
  // Only `onRetry` is passed, so no button for editing is expected.
  rerender(<ConversationStartupProgress status="ERROR" error="No sandbox" onRetry={retry} />);
  expect(screen.getByRole("status").textContent).toBe("COMMON$ERROR");
  expect(screen.getByRole("alert").textContent).toBe("No sandbox");
  await userEvent.click(screen.getByRole("button", { name: "CHAT_INTERFACE$MESSAGE_RETRY" }));
  expect(retry).toHaveBeenCalledOnce();
});
