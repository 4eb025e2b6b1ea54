// @vitest-environment jsdom
import { cleanup, render, screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { afterEach, expect, test } from "vitest";
import { TabButton } from "./tab-button.tsx";
import { TabList } from "./tab-list.tsx";

// Otherwise the tabs of the case before would still be there, and getByText would find two of each
// name.
afterEach(cleanup);

// From "selected", the right arrow must pass over the disabled tab to "last"; in a right-to-left
// row it leads to "first" instead.
test.each([
  ["ltr", "{ArrowRight}", "last"],
  ["ltr", "{ArrowLeft}", "first"],
  ["rtl", "{ArrowRight}", "first"],
  ["rtl", "{End}", "last"],
])(
  "%s: the Tab key reaches the selected tab, and %s leads on to the %s",
  async (dir, key, name) => {
    render(
      <div style={{ direction: dir as "ltr" | "rtl" }}>
        <TabList>
          {["first", "selected", "disabled", "last"].map((text) => (
            <TabButton
              key={text}
              isActive={text === "selected"}
              disabled={text === "disabled"}
              onClick={() => {}}
            >
              {text}
            </TabButton>
          ))}
        </TabList>
        <button>after</button>
      </div>,
    );
    // The selected tab is second in the row, so this fails if the first one takes the focus.
    await userEvent.tab();
    expect(document.activeElement?.textContent).toBe("selected");
    await userEvent.keyboard(key);
    expect(document.activeElement).toBe(screen.getByText(name));
    // From wherever the focus is, the next stop is outside.
    await userEvent.tab();
    // The tab stop must have moved along with the focus: from "first", Tab would otherwise land on
    // "selected" again.
    expect(document.activeElement?.textContent).toBe("after");
  },
);
