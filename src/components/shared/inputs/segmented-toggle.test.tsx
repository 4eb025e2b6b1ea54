// @vitest-environment jsdom
import { cleanup, render, screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { useState } from "react";
import { afterEach, expect, test } from "vitest";
import { SegmentedToggle } from "./segmented-toggle.tsx";

// Removes the rendered example, so that the next case finds a single checked radio button.
afterEach(cleanup);

/**
 * Holds the value as a parent would. It starts in the middle, so one step either way stays within
 * the options.
 */
function Example() {
  const [value, setValue] = useState("b");
  const options = ["a", "b", "c"].map((option) => ({ value: option, label: option }));
  return <SegmentedToggle ariaLabel="Letter" value={value} options={options} onChange={setValue} />;
}

// From "b", two steps forward reach "c" and wrap to "a". In a right-to-left text ArrowRight steps
// back, to "a".
test.each([
  ["ltr", "{ArrowRight}", "c"],
  ["ltr", "{ArrowDown>2/}", "a"],
  ["ltr", "{ArrowLeft>2/}", "c"],
  ["rtl", "{ArrowRight}", "a"],
  ["rtl", "{ArrowUp}", "a"],
])("in a text %s, %s chooses %s", async (direction, keys, chosen) => {
  render(
    <div style={{ direction: direction === "rtl" ? "rtl" : "ltr" }}>
      <Example />
    </div>,
  );
  await userEvent.tab();
  await userEvent.keyboard(keys);
  const radio = screen.getByRole("radio", { checked: true });
  expect(radio.textContent).toBe(chosen);
  expect(document.activeElement).toBe(radio);
  // The group is a single tab stop, so the next Tab leaves it and lands on the body.
  await userEvent.tab();
  expect(document.activeElement).toBe(document.body);
});
