// @vitest-environment jsdom
import { screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { expect, test, vi } from "vitest";
import type { DravBridge } from "#/api/drav/get-drav-bridge.ts";
import { installTestDravBridge } from "#/api/drav/install-test-drav-bridge.ts";
import { renderTestElement } from "#/contexts/render-test-hook.tsx";
import { DravBackendRemovalModal } from "./drav-backend-removal-modal.tsx";

// Stops twice in the same dialog, first with a failure and then with success, so it also covers
// that the buttons work again after an error.
test("a backend stays until the session that the user stops has ended", async () => {
  const destroySession = vi.fn<DravBridge["destroySession"]>();
  installTestDravBridge({ destroySession });
  const onRemove = vi.fn<() => void>();
  renderTestElement(
    <DravBackendRemovalModal
      name="nightly"
      sessionId="session"
      onRemove={onRemove}
      onCancel={() => {}}
    />,
  );
  // Fails the next call only; after that the bare mock returns undefined, and the second stop goes
  // through.
  destroySession.mockRejectedValueOnce(new Error("Locked by support."));
  await userEvent.click(screen.getByText("DO_AGENTS$STOP"));
  // Waits for the alert, so that the check below runs after the failure has been handled and not
  // while the stop is still pending.
  expect((await screen.findByRole("alert")).textContent).toBe("Locked by support.");
  expect(onRemove).not.toHaveBeenCalled();

  await userEvent.click(screen.getByText("DO_AGENTS$STOP"));
  expect(destroySession).toHaveBeenLastCalledWith("session");
  expect(onRemove).toHaveBeenCalledOnce();
});
