// @vitest-environment jsdom
import { cleanup, render } from "@testing-library/react";
import { createMemoryRouter, RouterProvider } from "react-router";
import { expect, onTestFinished, test } from "vitest";
import { type NavigationContextValue, useNavigation } from "./navigation-context.ts";
import { NavigationContextProvider } from "./navigation-context-provider.tsx";

test("whoever has moved on is there at once, although the next screen is still to be drawn", async () => {
  // Holds the context value of the latest render, so the test can read it from outside.
  let navigation: NavigationContextValue | undefined;
  function Screen() {
    navigation = useNavigation();
    return null;
  }
  const element = (
    <NavigationContextProvider>
      <Screen />
    </NavigationContextProvider>
  );
  const router = createMemoryRouter([{ path: "*", element }], { initialEntries: ["/old"] });
  onTestFinished(cleanup);
  render(<RouterProvider router={router} />);
  // Not awaited yet: the router has the new location already, but `Screen` has not rendered again.
  // The getter asks the router and gives "/new", while `currentPath` is still the "/old" of the
  // last render.
  const moved = router.navigate("/new");
  expect(navigation?.getCurrentPath?.()).toBe("/new");
  expect(navigation?.currentPath).toBe("/old");
  await moved;
});
