// @vitest-environment jsdom
import { cleanup, render, screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { afterEach, expect, test } from "vitest";
import { ModalBackdrop } from "#/components/shared/modals/modal-backdrop.tsx";
import { SettingsDropdownInput } from "./settings-dropdown-input.tsx";

// A field left over from the test before would make `getByRole` find two comboboxes and throw.
afterEach(cleanup);

const ITEMS = [
  { key: "en", label: "English" },
  { key: "de", label: "Deutsch" },
];

const input = () => screen.getByRole<HTMLInputElement>("combobox");
/**
 * Gives an empty array for a closed list, where `getAllByRole` would throw.
 */
const listed = () => screen.queryAllByRole("option").map((option) => option.textContent);

/**
 * The given props are spread last, so a test can replace any default, but one that passes its own
 * `onSelectionChange` leaves `reported` empty.
 */
function renderInput(props: Partial<Parameters<typeof SettingsDropdownInput>[0]>) {
  const reported: (string | null)[] = [];
  render(
    <form aria-label="settings">
      <SettingsDropdownInput
        label="Language"
        name="language"
        items={ITEMS}
        onSelectionChange={(key) => reported.push(key)}
        {...props}
      />
    </form>,
  );
  // Reads the form anew at each call, so it shows what the steps before it have led to.
  const submitted = () => {
    const data = new FormData(screen.getByRole<HTMLFormElement>("form"));
    return data.get("language");
  };
  return { reported, submitted };
}

test("opens on focus, reports the key and submits the text", async () => {
  const { reported, submitted } = renderInput({ defaultSelectedKey: "en" });
  await userEvent.tab();
  // Both are listed although the field says "English": only typing narrows the list.
  expect(listed()).toEqual(["English", "Deutsch"]);
  await userEvent.click(screen.getByText("Deutsch"));
  expect(listed()).toEqual([]);
  expect(submitted()).toBe("Deutsch");

  await userEvent.click(input());
  await userEvent.click(screen.getByText("×"));
  // The default key isn't reported, only the two changes.
  expect(reported).toEqual(["de", null]);
  expect(submitted()).toBe("");
});

test.each([
  { allowsCustomValue: false, kept: "English" },
  { allowsCustomValue: true, kept: "Esperanto" },
])("a text that is no item stays only where that is allowed: %j", async (example) => {
  const { submitted } = renderInput({ defaultSelectedKey: "en", ...example });
  // Selects the whole text, so that the typing replaces "English" instead of adding to it.
  await userEvent.tripleClick(input());
  await userEvent.keyboard("Esperanto");
  // Leaving the field closes the list, and that decides whether the typed text stays.
  await userEvent.tab();
  expect(submitted()).toBe(example.kept);
});

test("in a dialog, Escape closes the list first and never empties the field", async () => {
  let closed = 0;
  render(
    <ModalBackdrop onClose={() => (closed += 1)}>
      <SettingsDropdownInput label="Language" items={ITEMS} defaultSelectedKey="en" />
    </ModalBackdrop>,
  );
  // No key or click comes before this: the list has to be open as soon as the dialog is shown.
  expect(listed()).toHaveLength(2);
  await userEvent.keyboard("{Escape}");
  // The count still at 0 shows that the first Escape didn't reach the dialog.
  expect([listed(), closed]).toEqual([[], 0]);
  await userEvent.keyboard("{Escape}");
  expect([input().value, closed]).toEqual(["English", 1]);
});
