/*
 * Checks how automations are grouped by tag and by owner: which sections come out, in what order,
 * and which automations each holds. Both tests build sparse automations with make and compare the
 * sections in the short form that describe gives them.
 */
import type { TFunction } from "i18next";
import { expect, it } from "vitest";
import type { Automation } from "#/types/automation.ts";
import { type AutomationSection, groupByTag } from "./automation-sections.ts";
import { groupByOwner } from "./use-owner-sections.ts";

/**
 * Returns the key with the owner appended, so an expected title shows both which text was asked
 * for and whose name went into it.
 */
const t = ((key: string, { owner = "" } = {}) => key + owner) as unknown as TFunction;
const make = (id: string, fields: Partial<Automation>) =>
  ({ id, name: id, ...fields }) as Automation;
/**
 * Joins the ids without a separator, so "13" means automations 1 and 3. Ids of one character keep
 * that readable.
 */
const describe = (sections: AutomationSection[]) =>
  sections.map(({ title, automations }) => [title, automations.map(({ id }) => id).join("")]);

it("lists an automation below each of its tags, and those without one last", () => {
  const automations = [make("1", { tags: ["b", "a"] }), make("2", {}), make("3", { tags: ["b"] })];
  expect(describe(groupByTag(automations, t))).toEqual([
    ["a", "1"],
    ["b", "13"],
    ["AUTOMATIONS$NO_TAGS", "2"],
  ]);
});

it("lists the user's own first, and service accounts without a name together", () => {
  const service = { run_as_kind: "service" };
  // Automations 2, 4 and 6 belong to accounts x and y, which accountNames lacks, so they share one
  // section; 7 belongs to "robot", whose name is known, and gets its own. Number 1 has no user at
  // all.
  const automations = [
    make("1", {}),
    make("2", { ...service, user_id: "x" }),
    make("3", { user_id: "zoe" }),
    make("4", { ...service, user_id: "y" }),
    make("5", { user_id: "me" }),
    make("6", { ...service, user_id: "x" }),
    make("7", { ...service, user_id: "robot" }),
    make("8", { user_id: "ann" }),
  ];
  const sections = groupByOwner(
    automations,
    {
      currentUserId: "me",
      emails: {
        me: { email: "me@x.org", isLoading: false },
        zoe: { email: "a@x.org", isLoading: false },
        ann: { isLoading: true },
      },
      accountNames: new Map([["robot", "A robot"]]),
    },
    t,
  );
  expect(describe(sections)).toEqual([
    ["AUTOMATIONS$OWNER_YOUme@x.org", "5"],
    ["a@x.org", "3"],
    ["HOME$LOADING", "8"],
    ["A robot", "7"],
    ["AUTOMATIONS$SERVICE_ACCOUNT_LABEL", "246"],
    ["AUTOMATIONS$NO_OWNER", "1"],
  ]);
});
