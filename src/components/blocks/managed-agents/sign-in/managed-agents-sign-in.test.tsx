// @vitest-environment jsdom
import { fireEvent, screen } from "@testing-library/react";
import { expect, onTestFinished, test, vi } from "vitest";
import type { DravAuthState } from "#/api/drav/drav-records.ts";
import type { DravBridge } from "#/api/drav/get-drav-bridge.ts";
import { installTestDravBridge } from "#/api/drav/install-test-drav-bridge.ts";
import { renderTestElement } from "#/contexts/render-test-hook.tsx";
import { useDravSignIn } from "#/hooks/drav/use-drav-sign-in.ts";
import { ManagedAgentsSignIn } from "./managed-agents-sign-in.tsx";

/**
 * Nobody is signed in, but OAuth is available, so the sign-in button shows and the token form
 * starts closed behind its toggle.
 */
const AUTH_STATE: DravAuthState = {
  connections: [],
  active: null,
  isPersistent: true,
  canUseOAuth: true,
};

/**
 * Only the operations that a test needs are passed in. The returned mock tells whether a sign-in
 * has gone through.
 */
function openSignIn(operations: Partial<DravBridge>) {
  installTestDravBridge(operations);
  const onAuthChanged = vi.fn<() => void>();
  // useDravSignIn is a hook, so it needs a component around it to be called in.
  const SignIn = () => (
    <ManagedAgentsSignIn authState={AUTH_STATE} signIn={useDravSignIn({ onAuthChanged })} />
  );
  renderTestElement(<SignIn />);
  return onAuthChanged;
}

/** The window that the press opens, before anybody knows what it will show. */
function catchWindow() {
  // Has just the two functions that the tests need from a window; hence the cast through unknown
  // below.
  const popup = {
    location: { replace: vi.fn<(address: string) => void>() },
    close: vi.fn<() => void>(),
  };
  const open = vi.spyOn(window, "open").mockReturnValue(popup as unknown as Window);
  // The spy sits on the global window, so it is undone after each test, whether that passed or
  // failed.
  onTestFinished(() => open.mockRestore());
  return popup;
}

const press = (testId: string) => fireEvent.click(screen.getByTestId(testId));
/**
 * Sets the whole value in one change event, rather than key by key.
 */
const type = (testId: string, value: string) =>
  fireEvent.change(screen.getByTestId(testId), { target: { value } });

test.each([
  ["https://provider.example/authorize", true],
  ["http://provider.example/authorize", false],
])("loads %s by itself: %s", async (authorizeUrl, isLoaded) => {
  // Has to come before the press, which is what opens the window.
  const popup = catchWindow();
  openSignIn({
    beginSignIn: async () => ({ attemptId: "attempt", authorizeUrl }),
    // Never settles, so the sign-in stays pending and its link remains on the page to be checked.
    awaitSignIn: () => new Promise(() => {}),
  });
  press("digitalocean-sign-in");
  const link = await screen.findByRole("link", { name: /OPEN_SIGN_IN_AGAIN/ });
  expect(link.getAttribute("href")).toBe(authorizeUrl);
  // Only the https address is loaded into the opened window. For http the window is closed unused,
  // though the link still offers the address.
  expect(popup.location.replace.mock.calls).toEqual(isLoaded ? [[authorizeUrl]] : []);
  expect(popup.close).toHaveBeenCalledTimes(isLoaded ? 0 : 1);
});

test("a wrong address leaves the sign-in open, and a token takes its place", async () => {
  catchWindow();
  // One array for all three operations, so that their order is checked too.
  const calls: unknown[][] = [];
  const onAuthChanged = openSignIn({
    beginSignIn: async () => ({ attemptId: "attempt", authorizeUrl: "https://provider.example" }),
    awaitSignIn: () => new Promise(() => {}),
    async completeSignIn(...args) {
      calls.push(args);
      throw new Error("That address has no sign-in code in it.");
    },
    async cancelSignIn(...args) {
      calls.push(args);
    },
    async savePat(...args) {
      calls.push(args);
      return AUTH_STATE;
    },
  });
  press("digitalocean-sign-in");
  await screen.findByTestId("digitalocean-return-address");
  // The spaces are there to show that the address reaches completeSignIn trimmed, although the
  // pending form passes it on as pasted.
  type("digitalocean-return-address", " http://here.example/ ");
  press("digitalocean-finish-sign-in");
  const error = await screen.findByTestId("digitalocean-sign-in-error");
  expect(error.textContent).toBe("That address has no sign-in code in it.");

  // The failed completion has left the attempt pending, and the token form can be opened and used
  // beside it.
  press("digitalocean-token-toggle");
  type("digitalocean-token", "token");
  press("digitalocean-token-submit");
  await vi.waitFor(() => expect(onAuthChanged).toHaveBeenCalledTimes(1));
  // The failed completion comes first, with address and attempt id. Submitting the token then
  // cancels that attempt before savePat gets the token, so no attempt is left waiting.
  expect(calls).toEqual([["http://here.example/", "attempt"], ["attempt"], [{ token: "token" }]]);
  expect(screen.queryByTestId("digitalocean-pending-sign-in")).toBeNull();
});
