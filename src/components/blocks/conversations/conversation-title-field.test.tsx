// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, expect, test } from "vitest";
import { ConversationTitleField } from "./conversation-title-field.tsx";

// A field left over from the case before would make getByRole find two and throw.
afterEach(cleanup);

// The third column lists the calls of onChangeTitle: "Another " is saved trimmed, while blanks
// alone or the old title with spaces around it save nothing.
test.each([
  ["A title", "Another ", ["Another"]],
  ["A title", "  ", []],
  ["A title", " A title ", []],
  // As the field shows it.
  ["A title\nof two lines", "A title of two lines", []],
])("the title %j, left as %j, is changed to %j", (title, text, expected) => {
  const changes: string[] = [];
  let endings = 0;
  render(
    <ConversationTitleField
      title={title}
      onChangeTitle={(changed) => changes.push(changed)}
      onEnd={() => (endings += 1)}
      onLeaveByKey={() => undefined}
    />,
  );
  const field = screen.getByRole("textbox");
  expect(document.activeElement).toBe(field);
  fireEvent.change(field, { target: { value: text } });
  // This one chooses a word of an input method.
  fireEvent.keyDown(field, { key: "Enter", isComposing: true });
  expect(endings).toBe(0);
  // Enter only blurs the field, and the blur saves. So a single ending shows that the key handler
  // doesn't save a second time.
  fireEvent.keyDown(field, { key: "Enter" });
  expect(endings).toBe(1);
  expect(changes).toEqual(expected);
});

test("neither Escape nor an untouched field undoes the title that came meanwhile", () => {
  const changes: string[] = [];
  const show = (title: string) => (
    <ConversationTitleField
      title={title}
      onChangeTitle={(changed) => changes.push(changed)}
      onEnd={() => undefined}
      onLeaveByKey={() => undefined}
    />
  );
  // The field keeps "Before" as its starting text, so Enter finds no change and "After" stands.
  const { rerender } = render(show("Before"));
  rerender(show("After"));
  const field = screen.getByRole("textbox");
  fireEvent.keyDown(field, { key: "Enter" });

  // Enter has taken the focus away, and without it the blur after Escape would not fire.
  field.focus();
  fireEvent.change(field, { target: { value: "Half ty" } });
  // fireEvent returns false when a handler has prevented the default.
  const isLeftToOthers = fireEvent.keyDown(field, { key: "Escape" });
  expect(isLeftToOthers).toBe(false);
  expect(changes).toEqual([]);
});
