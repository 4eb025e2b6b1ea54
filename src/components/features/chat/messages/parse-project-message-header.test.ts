/*
 * Runs the parser over sample texts twice: with a conversation as the sender, where the header or
 * null is expected, and with no sender, an empty one or a user, where the same texts must give
 * null.
 */
import { expect, test } from "vitest";
import { I18nKey } from "#/i18n/declaration.ts";
import { parseProjectMessageHeader } from "./parse-project-message-header.ts";

const ID = "0f0d2a34-5b6c-4d7e-8f90-a1b2c3d4e5f6";
const conversationId = ID.replaceAll("-", "");
/**
 * The title holds a comma on purpose: a linked title keeps it, while a plain one ends there, so
 * "Release, at noon" gives "Release".
 */
const LINK = `[Release, part 2](conversation:${ID})`;
const label = I18nKey.PROJECTS$HEADER_SENT_BY;

// "update from" in lower case matches the pattern but not the label table, which is exact, so the
// label falls back to the "Sent by" one.
test.each([
  [
    `[Sent by ${LINK}, which waits]\n\nRead [this]\nnow`,
    { label, title: "Release, part 2", conversationId, body: "Read [this]\nnow" },
  ],
  [
    "[Paused by the user: Release, at noon] ",
    {
      label: I18nKey.PROJECTS$HEADER_PAUSED,
      title: "Release",
      conversationId: null,
      body: "",
    },
  ],
  ["[update from Release] Done", { label, title: "Release", conversationId: null, body: "Done" }],
  ["[Sent by\nsomebody]", null],
  [`Hello. [Sent by ${LINK}]`, null],
  [`[Written by ${LINK}]`, null],
])("reads who has sent %j", (text, header) => {
  expect(parseProjectMessageHeader(text, `conversation:${ID}`)).toEqual(header);
  for (const sender of [undefined, "", "user"]) {
    expect(parseProjectMessageHeader(text, sender)).toBeNull();
  }
});
