// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from "@testing-library/react";
import type { ComponentProps } from "react";
import { afterEach, expect, test } from "vitest";
import { I18nKey } from "#/i18n/declaration.ts";
import { AlertBanner } from "./alert-banner.tsx";

afterEach(cleanup);

/**
 * Mounts a new banner and returns its paragraphs, or [] when it renders nothing. The cleanup comes
 * first, or lines of the previous banner would be counted too.
 */
function readLines(notice: Partial<ComponentProps<typeof AlertBanner>>): string[] {
  cleanup();
  const none = { maintenanceStartTime: null, faultyModels: [], errorMessage: null };
  render(<AlertBanner {...none} updatedAt="1" {...notice} />);
  return [...document.querySelectorAll("p")].map(({ textContent }) => textContent);
}

test("shows each notice until the user has dismissed it", () => {
  const faultyModels = ["a", "b"];
  // An error message of blanks alone counts as no notice.
  expect(readLines({ errorMessage: " " })).toEqual([]);
  const all = { maintenanceStartTime: "2030-01-01T10:00:00Z", faultyModels, errorMessage: "Slow." };
  expect(readLines(all)).toEqual([
    I18nKey.MAINTENANCE$SCHEDULED_MESSAGE,
    `${I18nKey.ALERT$FAULTY_MODELS_MESSAGE} a, b`,
    "Slow.",
  ]);

  fireEvent.click(screen.getByTestId("dismiss-button"));
  expect(screen.queryByTestId("alert-banner")).toBeNull();
  // A new mount has no state of the old one, so the dismissal must have come from the storage.
  expect(readLines(all)).toEqual([]);
  // The lines are the same, but "2" isn't the dismissed "1".
  expect(readLines({ ...all, updatedAt: "2" })).toHaveLength(3);
});
