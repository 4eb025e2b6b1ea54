// @vitest-environment jsdom
import { cleanup, render, screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { type ComponentProps, type ReactNode, useRef, useState } from "react";
import { afterEach, expect, test } from "vitest";
import { useCloseOnEscape } from "#/hooks/page/use-close-on-escape.ts";
import { ModalBackdrop } from "./modal-backdrop.tsx";

// Unmounts the rendered tree, and with it the dialogs' key listeners on the window.
afterEach(cleanup);

/**
 * Any prop of the backdrop can be set here, and replaces the default given by Dialog. The name
 * labels the dialog and, after "Open", its opener.
 */
type DialogProps = Partial<ComponentProps<typeof ModalBackdrop>> & { name: string };

/** A button that opens a dialog, which is drawn beside the button. */
function Dialog({ name, children, ...props }: DialogProps) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <button onClick={() => setIsOpen(true)}>{`Open ${name}`}</button>
      {isOpen && (
        <ModalBackdrop aria-label={name} onClose={() => setIsOpen(false)} {...props}>
          {children}
        </ModalBackdrop>
      )}
    </>
  );
}

/**
 * Closes on Escape through the hook alone, without being a modal, so that tests can mix both
 * kinds. Its content is drawn in place, beside the button.
 */
function Menu({ name, children }: { name: string; children?: ReactNode }) {
  const [isOpen, setIsOpen] = useState(false);
  const buttonRef = useRef<HTMLButtonElement>(null);
  useCloseOnEscape(isOpen, () => setIsOpen(false), buttonRef);
  return (
    <>
      <button ref={buttonRef} onClick={() => setIsOpen(true)}>{`Open ${name}`}</button>
      {isOpen && (
        <div role="menu" aria-label={name}>
          {children}
        </div>
      )}
    </>
  );
}

const open = (name: string) => userEvent.click(screen.getByText(`Open ${name}`));
/**
 * Gives the menus first and then the dialogs, whatever the order in which they opened, and an
 * empty list when nothing is open.
 */
const listOpen = () =>
  [...screen.queryAllByRole("menu"), ...screen.queryAllByRole("dialog")].map(
    (element) => element.ariaLabel,
  );

test("each Escape closes only what opened last, and gives the focus back to its opener", async () => {
  render(
    <Menu name="drawer">
      <Dialog name="settings">
        <input aria-label="Key" />
        <Menu name="actions" />
        <Dialog name="question">
          <button>Cancel</button>
        </Dialog>
      </Dialog>
    </Menu>,
  );
  await open("drawer");
  await open("settings");
  await userEvent.type(screen.getByLabelText("Key"), "abc");
  await open("actions");
  await open("question");

  // The latest comes first, which is the order in which Escape should close them.
  const stack = ["question", "actions", "settings", "drawer"];
  while (stack.length > 0) {
    // Compared as sets, because listOpen puts both menus before both dialogs.
    expect(new Set(listOpen())).toEqual(new Set(stack));
    // In the first round "question" is taken off, Escape is pressed, and "Open question" must have
    // the focus; the next round expects the other three to be open.
    const closed = stack.shift();
    await userEvent.keyboard("{Escape}");
    expect(document.activeElement?.textContent).toBe(`Open ${closed}`);
  }
  expect(listOpen()).toEqual([]);
});

test("a dialog that ignores Escape keeps the key from what lies below", async () => {
  render(
    <Dialog name="settings">
      <Dialog name="busy" closeOnEscape={false} />
    </Dialog>,
  );
  await open("settings");
  await open("busy");
  // The busy dialog adds no key listener of its own. The one of "settings" still hears the press
  // on the window, but must do nothing as long as it isn't the topmost.
  await userEvent.keyboard("{Escape}");
  expect(listOpen()).toEqual(["settings", "busy"]);
});

test("an elevated dialog keeps focus and Escape although another one opens later", async () => {
  render(
    <>
      <Dialog name="consent" elevated>
        <button>Agree</button>
      </Dialog>
      <Dialog name="settings">
        <button>Save</button>
      </Dialog>
    </>,
  );
  await open("consent");
  // jsdom has no layout, so the click reaches this opener although the elevated dialog would cover
  // it.
  await open("settings");
  // Even focus set by script in the lower dialog has to come back to the elevated one.
  screen.getByText("Save").focus();
  expect(document.activeElement).toBe(screen.getByText("Agree"));
  await userEvent.keyboard("{Escape}");
  expect(listOpen()).toEqual(["settings"]);
  // The focus goes to the dialog that is still open, not to the button that opened "consent",
  // which stands outside it.
  expect(document.activeElement).toBe(screen.getByText("Save"));
});

test("a dialog that nobody has opened gives the focus to the one below", async () => {
  const question = (
    <ModalBackdrop aria-label="question">
      <button>Yes</button>
    </ModalBackdrop>
  );
  const settings = (
    <ModalBackdrop aria-label="settings">
      <button>Save</button>
    </ModalBackdrop>
  );
  const { rerender } = render(<>{settings}</>);
  // Leaves the focus on the body, so that the next dialog finds no opener to give it back to.
  (document.activeElement as HTMLElement).blur();
  // "settings" stays the first child, so React keeps it mounted and only "question" opens.
  rerender(
    <>
      {settings}
      {question}
    </>,
  );
  expect(document.activeElement).toBe(screen.getByText("Yes"));
  rerender(<>{settings}</>);
  expect(document.activeElement).toBe(screen.getByText("Save"));
});

test("dialogs that follow one another give the focus back to what opened the first", async () => {
  function Steps() {
    const [step, setStep] = useState(0);
    // Runs 0, 1, 2 and back to 0: two dialogs in turn, then none. The key on the backdrop makes
    // React mount a new one for each step.
    const next = () => setStep((step + 1) % 3);
    return (
      <>
        <button onClick={next}>Begin</button>
        {step > 0 && (
          <ModalBackdrop key={step}>
            <button onClick={next}>{`Next ${step}`}</button>
          </ModalBackdrop>
        )}
      </>
    );
  }
  render(<Steps />);
  await userEvent.click(screen.getByText("Begin"));
  await userEvent.click(screen.getByText("Next 1"));
  await userEvent.click(screen.getByText("Next 2"));
  // "Next 1" had the focus when the second dialog came, but went away with the first. So the way
  // back must lead past it to "Begin".
  expect(document.activeElement).toBe(screen.getByText("Begin"));
});

test("Tab goes round inside the topmost dialog", async () => {
  render(
    <>
      <Dialog name="settings">
        <input aria-label="Name" />
        <button disabled>Unavailable</button>
        <button>Save</button>
      </Dialog>
      <Dialog name="notice">Nothing to press</Dialog>
    </>,
  );
  await open("settings");
  expect(document.activeElement).toBe(screen.getByLabelText("Name"));
  // Goes backwards from the first control to the last. The disabled button is no stop.
  await userEvent.tab({ shift: true });
  expect(document.activeElement).toBe(screen.getByText("Save"));
  await userEvent.tab();
  expect(document.activeElement).toBe(screen.getByLabelText("Name"));

  await open("notice");
  await userEvent.tab();
  // Without any control inside, the dialog element itself holds the focus, and Tab must not lead
  // out of it.
  expect(document.activeElement).toBe(screen.getByLabelText("notice"));
});

test("a dialog's own choice of focus holds, also over another dialog", async () => {
  render(
    <>
      <Dialog name="settings">
        <button>Save</button>
      </Dialog>
      <Dialog name="deletion">
        <button>Delete</button>
        <button autoFocus>Cancel</button>
      </Dialog>
    </>,
  );
  await open("settings");
  await open("deletion");
  // "Delete" is the first control and would have the focus without the autoFocus on "Cancel".
  expect(document.activeElement).toBe(screen.getByText("Cancel"));
});

test("the focus stays in the list from which a dialog has deleted its opener", async () => {
  function List() {
    const [names, setNames] = useState(["a", "b"]);
    const [doomed, setDoomed] = useState<string | null>(null);
    // Both updates land in one render, so the dialog and the button that opened it go together and
    // the focus can't simply return.
    const deleteIt = () => {
      setNames(names.filter((name) => name !== doomed));
      setDoomed(null);
    };
    return (
      <>
        <button>Elsewhere</button>
        <ul>
          {names.map((name) => (
            <li key={name}>
              <button onClick={() => setDoomed(name)}>{`Delete ${name}`}</button>
            </li>
          ))}
        </ul>
        {doomed && (
          <ModalBackdrop aria-label="deletion" onClose={() => setDoomed(null)}>
            <button onClick={deleteIt}>Yes</button>
          </ModalBackdrop>
        )}
      </>
    );
  }
  render(<List />);
  await userEvent.click(screen.getByText("Delete b"));
  await userEvent.click(screen.getByText("Yes"));
  // "Delete b" was the last entry, so the one before it is next in line, not "Elsewhere" at the
  // top. No FocusKeeper is rendered here: the dialog has to manage this by itself.
  expect(document.activeElement).toBe(screen.getByText("Delete a"));
});

test("a click beside the dialog closes it, unless that is switched off", async () => {
  // The first child of the dialog element is the dark layer that takes the clicks; the content is
  // its sibling, so a click on the text doesn't reach that layer's handler.
  const clickBeside = (name: string) =>
    userEvent.click(screen.getByLabelText(name).firstElementChild ?? document.body);
  render(
    <>
      <Dialog name="firm" closeOnBackdropClick={false} />
      <Dialog name="light">
        <p>Text</p>
      </Dialog>
    </>,
  );
  await open("firm");
  await open("light");
  await userEvent.click(screen.getByText("Text"));
  await clickBeside("firm");
  // Neither the click on the text nor the one beside "firm" has closed anything.
  expect(listOpen()).toEqual(["firm", "light"]);
  await clickBeside("light");
  expect(listOpen()).toEqual(["firm"]);
});
