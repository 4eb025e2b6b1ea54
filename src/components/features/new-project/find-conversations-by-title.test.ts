/*
 * Checks the title search with capitals and stray spaces, with no match, and with an empty query.
 */
import { expect, test } from "vitest";
import { findConversationsByTitle } from "./find-conversations-by-title.ts";

/**
 * Eight titles, so that the empty query matches more than the six it may return; null is a
 * conversation without a title.
 */
const titles = ["New plan", "Plan the news", "Other", null, "a", "b", "c", "d"];
const conversations = titles.map((title) => ({ title }));

test.each([
  [" PLAN new ", ["New plan", "Plan the news"]],
  ["nothing", []],
  ["", titles.slice(0, 6)],
])("%j finds the first that have every word", (query, found) => {
  expect(findConversationsByTitle(conversations, query).map(({ title }) => title)).toEqual(found);
});
