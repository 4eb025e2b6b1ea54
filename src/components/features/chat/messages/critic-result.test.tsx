// @vitest-environment jsdom
import { screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { expect, test } from "vitest";
import { renderTestElement } from "#/contexts/render-test-hook.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { CriticResult } from "./critic-result.tsx";

// The scores try the edges: 0.5 makes 2.5 stars, which round up to three, 1.2 is cut to 1, and NaN
// counts as 0.
test.each([
  [0.5, "★★★☆☆", "50.0%", "text-warning"],
  [1.2, "★★★★★", "100.0%", "text-success"],
  [NaN, "☆☆☆☆☆", "0.0%", "text-danger"],
])("a score of %d", (score, stars, percent, look) => {
  renderTestElement(<CriticResult criticResult={{ score }} />);
  const shown = screen.getByLabelText(`Score: ${percent}`);
  expect([shown.textContent, shown.className]).toEqual([stars, look]);
  expect(screen.queryByRole("button")).toBeNull();
});

test("what the critic has noticed can be opened, as far as it can be read", async () => {
  // Unreadable values are mixed in, a string among the features and another in place of a list.
  // They have to be dropped without losing the features beside them.
  const features = {
    other: [{ name: "tone", probability: 0.69 }, "?"],
    agent_behavioral_issues: [{ display_name: "Repeats itself", probability: 0.7 }],
    infrastructure_issues: "none",
  };
  const rating = { score: 0.4, metadata: { categorized_features: features } };
  renderTestElement(<CriticResult criticResult={rating} />);
  await userEvent.click(screen.getByRole("button", { name: I18nKey.BUTTON$EXPAND_DETAILS }));
  const groups = [...document.querySelectorAll("p")].map(({ textContent }) => textContent);
  // The component sets the order, not the data, where the other group comes first. Only two
  // paragraphs are compared, as a hint may follow them.
  expect(groups.slice(0, 2)).toEqual([
    `${I18nKey.CRITIC$POTENTIAL_ISSUES} Repeats itself (70%)`,
    `${I18nKey.CRITIC$OTHER} tone (69%)`,
  ]);
});
