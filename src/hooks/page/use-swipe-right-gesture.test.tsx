// @vitest-environment jsdom
import { cleanup, createEvent, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";
import { useSwipeRightGesture } from "./use-swipe-right-gesture.ts";

// Without this, the surface of the previous case would stay and getByTestId would find more than
// one.
afterEach(cleanup);

function Surface({ onSwipe }: { onSwipe: () => void }) {
  const handlers = useSwipeRightGesture({ enabled: true, onSwipe });
  return (
    <div {...handlers} data-testid="surface">
      <p>text</p>
      <input aria-label="field" />
      <pre style={{ overflowX: "auto" }} data-testid="wide">
        <code>code</code>
      </pre>
    </div>
  );
}

type Place = [x: number, y: number];

/**
 * A lifted finger is no longer among `touches`, only among `changedTouches`, where the hook looks
 * for it at the end. The identifier stays the same, since the hook follows the finger by it.
 */
function touch(kind: "touchStart" | "touchMove" | "touchEnd", element: Element, place: Place) {
  const touches = [{ identifier: 1, clientX: place[0], clientY: place[1] }];
  const isEnd = kind === "touchEnd";
  fireEvent(
    element,
    createEvent[kind](element, { touches: isEnd ? [] : touches, changedTouches: touches }),
  );
}

// From the default start at 100, 100, the first way goes 60 across and 30 down: 60 reaches the
// minimum of 56 and 1.5 × 30 = 45. The steep one fails, as 1.5 × 45 = 67.5 is more than 60. In the
// scrolling case the first move, 5 across and 15 down, ends the tracking, so the 100 across that
// follow count for nothing.
test.each<[string, { on?: string; from?: Place; moves: Place[]; swipes: number }]>([
  ["a way to the right", { moves: [[160, 130]], swipes: 1 }],
  [
    "a long way in many steps",
    {
      moves: [
        [130, 100],
        [160, 100],
        [250, 100],
      ],
      swipes: 1,
    },
  ],
  ["a steep way", { moves: [[160, 145]], swipes: 0 }],
  [
    "scrolling that turns to the side",
    {
      moves: [
        [105, 115],
        [200, 115],
      ],
      swipes: 0,
    },
  ],
  ["a way to the left", { moves: [[40, 100]], swipes: 0 }],
  ["a start at the window's edge", { from: [10, 100], moves: [[90, 100]], swipes: 0 }],
  ["a start far from the edge", { from: [101, 100], moves: [[200, 100]], swipes: 0 }],
  ["a start in a field", { on: "input", moves: [[200, 100]], swipes: 0 }],
  ["a start in what scrolls sideways itself", { on: "code", moves: [[200, 100]], swipes: 0 }],
])("%s", (_name, { on = "p", from = [100, 100], moves, swipes }) => {
  const onSwipe = vi.fn<() => void>();
  render(<Surface onSwipe={onSwipe} />);
  const surface = screen.getByTestId("surface");
  // jsdom lays nothing out, so the box would have no width and no start would be accepted. With
  // 300, a swipe may start from 24 to 100.
  surface.getBoundingClientRect = () => new DOMRect(0, 0, 300, 600);
  // Wider than its clientWidth, which is 0 in jsdom, so the block counts as scrollable for a touch
  // that starts on the code inside.
  Object.defineProperty(screen.getByTestId("wide"), "scrollWidth", { value: 900 });
  const target = surface.querySelector(on);
  if (!target) throw new Error(`There is no ${on}.`);

  touch("touchStart", target, from);
  for (const place of moves) touch("touchMove", target, place);
  // Ends where the last move did. A swipe already reported during a move must not be reported a
  // second time here.
  touch("touchEnd", target, moves.at(-1) ?? from);
  expect(onSwipe).toHaveBeenCalledTimes(swipes);
});
