// @vitest-environment jsdom
import { cleanup, render, screen } from "@testing-library/react";
import { Square } from "lucide-react";
import { afterEach, expect, test } from "vitest";
import { ButtonMenu } from "./button-menu.tsx";
import { MenuEntry } from "./menu-entry.tsx";

afterEach(cleanup);

function OpenMenu({ labels }: { labels: readonly (string | false)[] }) {
  // A label of false stays in the list as false instead of being left out, so the entries after it
  // keep their index, by which the menu compares them with what it opened with.
  const entries = labels.map(
    (label) => label && <MenuEntry key={label} icon={Square} label={label} onSelect={() => {}} />,
  );
  return (
    <ButtonMenu
      buttonRef={{ current: null }}
      buttonId="button"
      isOpenedByKey={false}
      onClose={() => {}}
      sections={[entries]}
    />
  );
}

const getEntries = () =>
  screen
    .getAllByRole("menuitem")
    .map((entry) => [entry.textContent, entry.getAttribute("aria-disabled") === "true"]);

test("what no longer applies keeps its place in the open menu, disabled", () => {
  const { rerender } = render(<OpenMenu labels={["Rename", "Stop", "Delete"]} />);
  // A rerender, not a second render, keeps the state of the open menu, and with it the entries of
  // its first render.
  rerender(<OpenMenu labels={["Rename", false, "Delete"]} />);
  expect(getEntries()).toEqual([
    ["Rename", false],
    ["Stop", true],
    ["Delete", false],
  ]);
  // "Rename" now stands where "Stop" was, so "Stop" has no place left and goes.
  rerender(<OpenMenu labels={[false, "Rename", "Delete"]} />);
  expect(getEntries().map(([label]) => label)).toEqual(["Rename", "Delete"]);
});
