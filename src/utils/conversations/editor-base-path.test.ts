/*
 * Checks how a base path is brought into one form, and which addresses count as lying below it.
 */
import { expect, test } from "vitest";
import { isEditorUrlOnBasePath, normalizeEditorBasePath } from "./editor-base-path.ts";

test.each([
  ["vscode/", "/vscode"],
  [" /tools/editor// ", "/tools/editor"],
  ["/", "/"],
  ["  ", null],
  [undefined, null],
])("%j is served at %j", (value, path) => expect(normalizeEditorBasePath(value)).toBe(path));

/**
 * Takes the place of window.location, so no browser is needed.
 */
const page = { href: "https://tavrel.example/conversations/1", origin: "https://tavrel.example" };

// "/vscode-evil/" shares the letters but not the folder "/vscode/". The URL parser resolves ".."
// first, which leaves "/settings".
test.each([
  ["https://tavrel.example/vscode?tkn=1", "/vscode", true],
  ["/vscode/?folder=/work", "/vscode", true],
  ["https://tavrel.example/anything", "/", true],
  ["https://tavrel.example/vscode-evil/", "/vscode", false],
  ["https://tavrel.example/vscode/../settings", "/vscode", false],
  ["https://other.example/vscode/", "/vscode", false],
  ["http://[", "/vscode", false],
])("%s lies below %s: %s", (address, basePath, isBelow) => {
  expect(isEditorUrlOnBasePath(address, basePath, page)).toBe(isBelow);
});
