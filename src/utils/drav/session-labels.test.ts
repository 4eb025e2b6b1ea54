/*
 * Checks which parts the labels of an account and a session are built from, and what stands in for
 * a part that is missing or blank.
 */
import type { TFunction } from "i18next";
import { expect, test } from "vitest";
import { connectionLabel, getSessionDisplayName } from "./session-labels.ts";

/**
 * Echoes the key and the id it was given, so an assertion shows both which text was looked up and
 * how far the id was cut.
 */
const t = ((key: string, { id }: { id: string }) => `${key} ${id}`) as unknown as TFunction;

test.each([
  [{ teamName: "Team", label: "Token", email: "a@b.c" }, "Team · a@b.c"],
  [{ teamName: null, label: "Token", email: "a@b.c" }, "Token · a@b.c"],
  [{ teamName: null, label: "Token", email: null }, "Token"],
])("tells whose account %j is", (connection, label) => {
  expect(connectionLabel(connection)).toBe(label);
});

test("calls a session without a name by the beginning of its id", () => {
  expect(getSessionDisplayName({ session_id: "12345678-9abc", name: " " }, t)).toBe(
    "DO_AGENTS$SESSION_NAME_FALLBACK 12345678",
  );
  expect(getSessionDisplayName({ session_id: "12345678-9abc", name: " mine " }, t)).toBe("mine");
});
