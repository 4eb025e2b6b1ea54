// @vitest-environment jsdom
import { fireEvent, renderHook } from "@testing-library/react";
import { expect, test } from "vitest";
import { useTypedAhead } from "./use-typed-ahead.ts";

test("a command that is typed before the conversation has its text box arrives there whole", () => {
  const type = (...keys: string[]) =>
    keys.forEach((key) => fireEvent.keyDown(document.activeElement ?? document.body, { key }));
  const arrived: string[] = [];
  const openBox = (isOpen: boolean) =>
    renderHook(() => useTypedAhead(isOpen, (text) => arrived.push(text)));

  const home = openBox(true);
  type("n", "o");
  home.unmount();
  type("/", "b");
  const starting = openBox(false);
  // From "/b" the text becomes "/bx", "/b" and "/bt"; Shift adds nothing, and Enter completes the
  // command that was begun.
  type("x", "Backspace", "t", "Shift", "Enter");
  fireEvent.keyDown(document.body, { key: "k", ctrlKey: true });
  starting.unmount();
  type("w", "h", "y", "?");
  openBox(true);
  type("!");
  // Handing over empties the buffer and an open box stops the listening, so neither the command
  // nor "!" arrives here.
  openBox(true).unmount();
  expect(arrived).toEqual(["/btw why?"]);
});
