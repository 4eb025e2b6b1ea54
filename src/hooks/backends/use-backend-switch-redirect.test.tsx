// @vitest-environment jsdom
import { cleanup, renderHook } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";
import { NavigationProvider } from "#/hooks/page/navigation-context.ts";
import { useBackendSwitchRedirect } from "./use-backend-switch-redirect.ts";

afterEach(cleanup);

// The pattern wants a character after the second slash, which `/conversations/` lacks. It is also
// anchored at the start, so `/settings/conversations/1` doesn't match.
test.each([
  ["/automations/1", "/automations"],
  ["/conversations/1/panel", "/conversations"],
  ["/conversations/", null],
  ["/automations", null],
  ["/settings/conversations/1", null],
])("from %s a switch leads to %s", (currentPath, target) => {
  const navigate = vi.fn<(path: string) => void>();
  // Without getCurrentPath the hook falls back to currentPath.
  const value = { currentPath, conversationId: null, isNavigating: false, navigate };
  const { result } = renderHook(useBackendSwitchRedirect, {
    wrapper: ({ children }) => <NavigationProvider value={value}>{children}</NavigationProvider>,
  });
  result.current();
  // A null target expects no calls whatsoever, so a needless navigation fails as well.
  expect(navigate.mock.calls).toEqual(target ? [[target]] : []);
});
