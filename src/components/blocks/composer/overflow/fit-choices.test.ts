import { expect, test } from "vitest";
import { type Choice, fitChoices } from "./fit-choices.ts";

const ALL = { mode: 90, model: 120, agent: 110 };

test.each([
  { space: 344, widths: ALL, inline: ["mode", "model", "agent"] },
  // The agent's profile needs no menu when it is left out.
  { space: 343, widths: ALL, inline: ["mode", "model"] },
  { space: 222, widths: ALL, inline: ["mode", "model"] },
  { space: 221, widths: ALL, inline: ["mode"] },
  // The menu's button takes the room that the switch would just have had.
  { space: 129, widths: ALL, inline: [] },
  { space: 120, widths: { mode: 0, model: 120, agent: 0 }, inline: ["model"] },
  { space: 0, widths: { mode: 0, model: 0, agent: 0 }, inline: [] },
])("$space pixels have room for $inline of $widths", ({ space, widths, inline }) => {
  const fitting = fitChoices(space, new Map(Object.entries(widths) as [Choice, number][]));
  expect([...fitting]).toEqual(inline);
});
