// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, expect, test } from "vitest";
import { NavigationProvider } from "#/hooks/page/navigation-context.ts";
import { NavigationLink } from "./navigation-link.tsx";

// Without this a link from an earlier test would stay in the document, and getByRole would throw
// on finding two.
afterEach(cleanup);

/**
 * The returned array is the one that navigate pushes to, so a test can read from it what later
 * clicks add.
 */
function renderLink(props: Parameters<typeof NavigationLink>[0], currentPath: string) {
  const visited: string[] = [];
  const navigate = (target: string) => visited.push(target);
  render(
    <NavigationProvider
      value={{ currentPath, conversationId: null, isNavigating: false, navigate }}
    >
      <NavigationLink {...props} />
    </NavigationProvider>,
  );
  return visited;
}

test.each([
  { to: "/settings?tab=1", path: "/settings", active: true },
  { to: "/settings", path: "/settings/app", active: true },
  { to: "/settings", path: "/settings/app", end: true, active: false },
  { to: "/settings", path: "/settingsx", active: false },
  { to: "/", path: "/settings", active: false },
])("is marked as the current page where that is so: %j", ({ path, active, ...props }) => {
  renderLink(props, path);
  expect(screen.getByRole("link").ariaCurrent).toBe(active ? "page" : null);
});

test("moves on inside the app, and leaves every other click to the browser", () => {
  const visited = renderLink({ to: "/a" }, "/");
  const link = screen.getByRole("link");
  // What is left to the browser must not lead this document away.
  document.addEventListener("click", (event) => event.preventDefault(), { once: true });
  // React handles this click at its root container, before it reaches the document, so handleClick
  // sees an event that nobody has prevented yet. The click also uses up the listener.
  fireEvent.click(link, { ctrlKey: true });
  expect(visited).toEqual([]);
  // False means that the event was cancelled, which now only the link itself can have done.
  expect(fireEvent.click(link)).toBe(false);
  expect(visited).toEqual(["/a"]);
});
