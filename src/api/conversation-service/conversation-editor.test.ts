/*
 * Checks the pure address helpers of the editor, with the page's host passed in instead of a
 * browser's.
 */
import { expect, test } from "vitest";
import {
  getEditorToken,
  rewriteLocalhostEditorUrl,
  withEditorToken,
} from "./conversation-editor.ts";

test("the editor's address works for the page that shows it", () => {
  const address = "http://localhost:8001/?tkn=old&folder=/app";
  const rewrite = (url: string, hostname: string) => rewriteLocalhostEditorUrl(url, { hostname });
  expect(rewrite(address, "box.example")).toBe("http://box.example:8001/?tkn=old&folder=/app");
  expect(rewrite(address, "localhost")).toBe(address);
  // The empty text is no address. The other two can be parsed but are refused for their protocol.
  for (const other of ["", "ws://localhost/", "javascript:alert(1)"]) {
    expect(rewrite(other, "box.example")).toBeNull();
  }
  // The ampersand must be encoded, or the token would end at "a b".
  expect(getEditorToken(withEditorToken(address, "a b&c"))).toBe("a b&c");
  expect(withEditorToken(address, "")).toBeNull();
  expect(getEditorToken("http://localhost/")).toBeNull();
});
