/*
 * Gives a trigger element a tooltip by cloning it with pointer and focus handlers. The handlers
 * call `plan`, which sets the open state at once or after a delay, and a newer call cancels the
 * one that is still waiting. The popup's module is loaded when the tooltip first opens; from then
 * on the popup stays mounted and learns from `isOpen` whether to show. Its own pointer, blur and
 * close events lead back into the same `plan`.
 */
import {
  cloneElement,
  type FocusEvent,
  type HTMLAttributes,
  isValidElement,
  lazy,
  type ReactNode,
  Suspense,
  useEffect,
  useId,
  useRef,
  useState,
} from "react";
import type { TooltipPopupProps } from "./tooltip-popup.tsx";

const TooltipPopup = lazy(() => import("./tooltip-popup.tsx"));

export type TooltipProps = TooltipPopupProps & {
  /** A single element is the trigger itself and stays as it is; anything else gets a span around it. */
  children: ReactNode;
  delay?: number;
  closeDelay?: number;
  isOpen?: boolean;
  isDisabled?: boolean;
};

type TriggerProps = HTMLAttributes<Element>;

/** Opens and closes after a while; what was planned last holds. */
function useDelayedOpenState() {
  const [isOpen, setIsOpen] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  function plan(open: boolean, delay = 0) {
    // With a `closeDelay` of 200, a pointer that leaves the trigger and reaches the popup after 50
    // ms cancels the planned closing here, so the tooltip stays open.
    clearTimeout(timer.current);
    if (delay > 0) timer.current = setTimeout(setIsOpen, delay, open);
    else setIsOpen(open);
  }
  return [isOpen, plan] as const;
}

export function Tooltip({
  children,
  delay = 0,
  closeDelay = 0,
  isOpen: isHeldOpen,
  isDisabled = false,
  ...popup
}: TooltipProps) {
  const [isPointedAt, plan] = useDelayedOpenState();
  // `isDisabled` wins over everything. An `isOpen` from the caller, even false, overrides pointer
  // and focus, as `??` falls through just for null and undefined.
  const isOpen = !isDisabled && (isHeldOpen ?? isPointedAt);
  const [wasOpen, setWasOpen] = useState(isOpen);
  if (isOpen && !wasOpen) setWasOpen(true);

  const id = useId();
  const trigger = isValidElement<TriggerProps>(children) ? children : <span>{children}</span>;
  const { props } = trigger;

  /** The focus may move on into the tooltip, which can hold links. */
  function closeUnlessEntered({ relatedTarget }: FocusEvent) {
    // When the focus goes nowhere, `relatedTarget` is null, `contains` gives false and the tooltip
    // closes; the same happens while no popup is mounted.
    if (!document.getElementById(id)?.contains(relatedTarget)) plan(false);
  }

  return (
    <>
      {cloneElement<TriggerProps>(trigger, {
        "aria-describedby":
          [props["aria-describedby"], isOpen && id].filter(Boolean).join(" ") || undefined,
        // The cloned props replace the child's own, so each handler here has to call the child's
        // first or it would be lost.
        onPointerEnter(event) {
          props.onPointerEnter?.(event);
          if (event.pointerType !== "touch") plan(true, delay);
        },
        onPointerLeave(event) {
          props.onPointerLeave?.(event);
          plan(false, closeDelay);
        },
        onPointerDown(event) {
          props.onPointerDown?.(event);
          plan(false);
        },
        onFocus(event) {
          props.onFocus?.(event);
          // A mouse click focuses a button too, but normally without `:focus-visible`, so it does
          // not reopen what the press has just closed.
          if (event.currentTarget.matches(":focus-visible")) plan(true);
        },
        onBlur(event) {
          props.onBlur?.(event);
          closeUnlessEntered(event);
        },
      })}
      {wasOpen && (
        <Suspense>
          <TooltipPopup
            {...popup}
            id={id}
            isOpen={isOpen}
            onPointerEnter={() => plan(true)}
            onPointerLeave={() => plan(false, closeDelay)}
            onBlur={closeUnlessEntered}
            onClose={() => plan(false)}
          />
        </Suspense>
      )}
    </>
  );
}
