// @vitest-environment jsdom
import { cleanup, render, screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { useRef, useState } from "react";
import { flushSync } from "react-dom";
import { afterEach, expect, test } from "vitest";
import { useClickOutsideElement } from "./use-click-outside-element.ts";

// Unmounts what a test rendered, which also takes the hook's click listeners off the document that
// the tests share.
afterEach(cleanup);

function Menu({ onClose }: { onClose: () => void }) {
  const menuRef = useClickOutsideElement<HTMLDivElement>(onClose);
  // The button removes itself on its own click. Asking afterwards whether the menu still contains
  // the target could take that for an outside click; the path of the event still holds the menu.
  const [hasItem, setHasItem] = useState(true);
  return (
    <div ref={menuRef} role="menu">
      {hasItem && <button onClick={() => setHasItem(false)}>Vanish</button>}
    </div>
  );
}

function Screen() {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      {/* Browsers let React draw between two listeners of one click. */}
      <button onClick={() => flushSync(() => setIsOpen(true))}>Open</button>
      <p>Elsewhere</p>
      {isOpen && <Menu onClose={() => setIsOpen(false)} />}
    </>
  );
}

test("a menu stays open on the click that opens it and on clicks inside, and closes on others", async () => {
  render(<Screen />);

  // flushSync mounts the menu while this click is still on its way up. A listener that the hook
  // adds to the document by then may get the click, but its capturing one never saw it, so it
  // doesn't count.
  await userEvent.click(screen.getByText("Open"));
  expect(screen.queryByRole("menu")).not.toBeNull();

  await userEvent.click(screen.getByText("Vanish"));
  expect(screen.queryByText("Vanish")).toBeNull();
  expect(screen.queryByRole("menu")).not.toBeNull();

  await userEvent.click(screen.getByText("Elsewhere"));
  expect(screen.queryByRole("menu")).toBeNull();
});

test("a click on the excluded button is left to that button", async () => {
  function Toggle() {
    const [isOpen, setIsOpen] = useState(false);
    const buttonRef = useRef<HTMLButtonElement>(null);
    // The hook runs in the component that stays mounted, so it listens while the menu is closed
    // too and ignores clicks as long as its reference is null. Clicks on the button change the
    // state through onClick alone.
    const menuRef = useClickOutsideElement<HTMLDivElement>(() => setIsOpen(false), buttonRef);
    return (
      <>
        <button ref={buttonRef} onClick={() => setIsOpen((wasOpen) => !wasOpen)}>
          Toggle
        </button>
        {isOpen && <div ref={menuRef} role="menu" />}
      </>
    );
  }
  render(<Toggle />);
  const isMenuOpen = () => screen.queryByRole("menu") !== null;

  await userEvent.click(screen.getByText("Toggle"));
  expect(isMenuOpen()).toBe(true);
  await userEvent.click(screen.getByText("Toggle"));
  expect(isMenuOpen()).toBe(false);
});
