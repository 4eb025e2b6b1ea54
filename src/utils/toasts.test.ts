// @vitest-environment jsdom
import { renderHook } from "@testing-library/react";
import { HttpError } from "@velquin/agent-server-client";
import { toast, useToasterStore } from "react-hot-toast";
import { expect, test } from "vitest";
import {
  displayErrorToast,
  displayRequestErrorToast,
  displaySuccessToast,
  displayWarningToast,
} from "./toasts.tsx";

/**
 * Repeats one letter, so that the length of a text, and with it the expected duration, can be read
 * off each case.
 */
const letters = (count: number) => "a".repeat(count);

// At 90 ms a letter, 10 letters give 900 ms, raised to the minimum of 4000 for errors; 50 give
// 4500, within the limits; 200 give 18,000, cut to 10,000.
test.each<[show: () => void, message: string, duration: number]>([
  [() => displayErrorToast(letters(10)), letters(10), 4000],
  [() => displayErrorToast(letters(50)), letters(50), 4500],
  [() => displayErrorToast(letters(200)), letters(200), 10_000],
  [() => displaySuccessToast("Saved"), "Saved", 5000],
  [() => displayWarningToast("Saved, but"), "Saved, but", 6000],
  // Texts of the page come in the user's language; here they are their keys.
  [() => displayErrorToast(""), "STATUS$ERROR", 4000],
  [
    () => displayRequestErrorToast(new TypeError("Failed to fetch"), "No"),
    "ERROR$CORS_OR_NETWORK",
    4000,
  ],
  [
    () => displayRequestErrorToast(new HttpError(502, "Bad Gateway"), "No"),
    "ERROR$CORS_OR_NETWORK",
    4000,
  ],
  [
    () => displayRequestErrorToast(new HttpError(502, { detail: "Network error" }), "No"),
    "Network error",
    4000,
  ],
])("%o shows %j for %i ms", (show, message, duration) => {
  // The toasts live in one store for the whole module, so those of the case before would still be
  // listed.
  toast.remove();
  show();
  const { result, unmount } = renderHook(() => useToasterStore().toasts);
  // The array must match in length, too: a second toast would fail the case.
  expect(result.current).toMatchObject([{ message, duration }]);
  unmount();
});
