/*
 * Checks how loaded conversation pages are brought up to date, by what comes out and by how much
 * is read for it. Lists are written as short texts: openList serves one as a paging server and
 * notes the limit of each request, and write turns the refreshed pages back into text for
 * comparison. The tests start from the same three known pages, except for the one about a whole
 * list, and the last ones replace the server with one whose cursors never end.
 */
import { expect, test } from "vitest";
import type { AppConversation } from "#/types/app-conversation.ts";
import { type ConversationPage, refreshConversationPages } from "./refresh-conversation-pages.ts";

/** Conversations that are told apart by their ids and by how often they changed. */
const createRow = (text: string) => {
  // "c'2" becomes id "c" with title "2", while a plain "c" gets an empty title and so equals the
  // known row.
  const [id = "", title = ""] = text.split("'");
  return { id, title } as AppConversation;
};

function openList(text: string) {
  const rows = text.split(" ").map(createRow);
  const limits: number[] = [];
  return {
    limits,
    async readPage(limit: number, pageId: string | null): Promise<ConversationPage> {
      limits.push(limit);
      const start = pageId === null ? 0 : rows.findIndex(({ id }) => id === pageId);
      const end = start + limit;
      // The cursor is the id of the first row not served: from "a b c d" a limit of 2 gives a and
      // b, then "c". At the end it is null.
      return { items: rows.slice(start, end), next_page_id: rows[end]?.id ?? null };
    },
  };
}

const known: ConversationPage[] = [
  { items: ["a", "b"].map(createRow), next_page_id: "c" },
  { items: ["c", "d"].map(createRow), next_page_id: "e" },
  { items: ["e", "f"].map(createRow), next_page_id: "g" },
];

/**
 * Commas join the rows of a page, blanks the pages, and the last cursor follows. A null cursor is
 * joined as nothing, which leaves the blank at the end of "a ".
 */
const write = (pages: ConversationPage[]) =>
  [
    ...pages.map(({ items }) => items.map(({ id, title }) => (title ? `${id}'${title}` : id))),
    pages.at(-1)?.next_page_id,
  ].join(" ");

// In the last case g, the known cursor, turns up in the first answer, so what follows is no longer
// known. The refresh reads on for the 6 - 2 = 4 rows still wanted, hence the limits 2 and 4.
test.each([
  ["nothing has changed", "a b c d e f g", "a,b c,d e,f g", [2]],
  ["one is new", "n a b c d e f g", "n,a,b c,d e,f g", [2]],
  ["one further down has changed", "e'2 a b c d f g", "e'2,a,b c,d f g", [2]],
  ["more than a page have changed", "c'2 a'2 b d e f g", "c'2,a'2,b d e,f g", [2, 2]],
  ["one of the first is gone", "b c d e f g", "b c,d e,f g", [2]],
  ["only the first is left", "a", "a ", [2]],
  ["one that was to follow comes to the top", "g'2 a b c d e f h", "g'2,a,b c,d e f", [2, 4]],
])("reads as little as it takes when %s", async (_case, now, expected, limits) => {
  const list = openList(now);
  const pages = await refreshConversationPages(known, { ...list, pageSize: 2, isThorough: false });
  expect(write(pages)).toBe(expected);
  expect(list.limits).toEqual(limits);
});

test("a thorough refresh notices in one request what has been deleted further down", async () => {
  const list = openList("a b c f g h");
  const pages = await refreshConversationPages(known, { ...list, pageSize: 2, isThorough: true });
  expect(write(pages)).toBe("a,b c f,g,h ");
  // Three known pages of two give a capacity of 6, which is asked for at once.
  expect(list.limits).toEqual([6]);
});

test("a list that was whole stays whole when one is new", async () => {
  const whole = [{ items: [createRow("a")], next_page_id: null }];
  for (const isThorough of [false, true]) {
    const pages = await refreshConversationPages(whole, {
      ...openList("n a"),
      pageSize: 2,
      isThorough,
    });
    // One known row on a page of two leaves room for another. With a capacity of 1 the thorough
    // refresh would stop after n and no longer be whole.
    expect(write(pages)).toBe("n,a ");
  }
});

test.each([
  ["in a circle", () => "b"],
  ["for ever on to the same", (pageId: string | null) => `${pageId}b`],
])("a server that leads %s takes nothing away", async (_case, getNextPageId) => {
  const readPage = async (_limit: number, pageId: string | null) => ({
    items: [createRow(pageId ? "b'2" : "a'2")],
    next_page_id: getNextPageId(pageId),
  });
  const pages = await refreshConversationPages(known, { readPage, pageSize: 2, isThorough: true });
  // The circle is noticed by a cursor seen before, the endless lead by an answer that adds no row.
  // Either way the rows after b are kept from what was known, with the old cursor g.
  expect(write(pages)).toBe("a'2,b'2 c,d e,f g");
});
