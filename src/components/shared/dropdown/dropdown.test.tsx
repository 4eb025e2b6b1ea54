// @vitest-environment jsdom
import { cleanup, render, screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { afterEach, beforeEach, expect, test } from "vitest";
import { Dropdown } from "./dropdown.tsx";
import type { DropdownOption } from "./dropdown-options-menu.tsx";

// A dropdown left over from an earlier test would make `getByRole` find two comboboxes and throw.
afterEach(cleanup);

const LOCAL = { value: "local", label: "This machine" };
/**
 * Two options show the same "Team", so the tests tell them apart by the full label, which is also
 * what the search reads.
 */
const OPTIONS: DropdownOption[] = [
  LOCAL,
  { value: "a", label: "Cloud, Personal", group: "Cloud", groupLabel: "Personal" },
  { value: "b", label: "Cloud, Team", group: "Cloud", groupLabel: "Team" },
  { value: "c", label: "Lab, Team", group: "Lab", groupLabel: "Team" },
];

/**
 * Collects the value of each `onChange` call, with undefined for a choice that was taken back.
 */
let chosen: (string | undefined)[] = [];
beforeEach(() => {
  chosen = [];
  render(
    <Dropdown
      options={OPTIONS}
      defaultValue={LOCAL}
      placeholder="This machine"
      onChange={(option) => chosen.push(option?.value)}
      clearable
      footer={<button>Manage</button>}
    />,
  );
});

const input = () => screen.getByRole<HTMLInputElement>("combobox");
/**
 * The query variant returns an empty list where `getAllByRole` would throw. It skips hidden
 * elements, so a closed menu counts as no options.
 */
const listed = () => screen.queryAllByRole("option").map((option) => option.textContent);

test("opens with every option under its group and narrows them to what is typed", async () => {
  await userEvent.click(input());
  expect(input().value).toBe("");
  expect(listed()).toEqual(["This machine", "Personal", "Team", "Team"]);
  expect(screen.getAllByRole("presentation").map((heading) => heading.textContent)).toEqual(
    expect.arrayContaining(["Cloud", "Lab"]),
  );

  // Capitals show that case doesn't matter. "This machine" and "Cloud, Personal" don't contain the
  // text and drop out.
  await userEvent.keyboard("TEAM");
  expect(screen.getAllByRole("option").map((option) => option.ariaLabel)).toEqual([
    "Cloud, Team",
    "Lab, Team",
  ]);
  // The search text is now "TEAMs", which no label contains.
  await userEvent.keyboard("s");
  expect(listed()).toEqual([]);
  expect(screen.queryByText("No options")).not.toBeNull();
});

test("reports a choice once, and keeps it when the search is given up", async () => {
  await userEvent.click(input());
  // "lab" leaves a single option, the one with the value "c".
  await userEvent.keyboard("lab{ArrowDown}{Enter}");
  expect(input().value).toBe("Lab, Team");

  // A press on the closed field, and a search that is emptied again.
  await userEvent.keyboard("{Escape}p");
  // The closed field showed "Lab, Team", yet the search begins with the typed letter alone, not
  // with "Lab, Teamp".
  expect(input().value).toBe("p");
  await userEvent.keyboard("{Backspace}{Escape}");
  expect(input().value).toBe("Lab, Team");
  // Neither Escape nor the emptied search has called `onChange` again.
  expect(chosen).toEqual(["c"]);

  await userEvent.click(screen.getByTestId("dropdown-clear"));
  expect(chosen).toEqual(["c", undefined]);
});

test("stays open for its footer and closes when the focus leaves", async () => {
  await userEvent.click(input());
  // The menu prevents the default of a mouse press, so the focus stays in the input and the
  // dropdown doesn't close.
  await userEvent.click(screen.getByText("Manage"));
  expect(listed()).toHaveLength(4);
  await userEvent.tab();
  // The footer is inside the dropdown's root, so moving there isn't leaving it. The next Tab goes
  // outside, and the blur closes the menu.
  expect(document.activeElement?.textContent).toBe("Manage");
  await userEvent.tab();
  expect(listed()).toEqual([]);
});
