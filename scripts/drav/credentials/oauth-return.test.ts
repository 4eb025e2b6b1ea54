/*
 * Checks that a return is read alike from a full address, a path or a bare query, and that
 * messages are escaped in the page.
 */
import { expect, test } from "vitest";
import { readCallback, renderReturnPage } from "./oauth-return.ts";

test.each(["http://127.0.0.1:5/drav/oauth/callback?", " /drav/oauth/callback?", "?", "#", ""])(
  "reads a return that begins with '%s'",
  (start) => {
    expect(readCallback(`${start}code=a%2Fb&state=s`)).toEqual({
      code: "a/b",
      state: "s",
      error: null,
    });
    // The description wins over the bare error code, and its plus sign becomes a space.
    const refusal = `${start}error=access_denied&error_description=No+thanks`;
    expect(readCallback(refusal)).toEqual({ code: null, state: null, error: "No thanks" });
  },
);

test("the page shows a foreign text as text", () => {
  const page = renderReturnPage({ ok: false, message: `<b title="&'">` });
  expect(page).toContain(
    "<p>&lt;b title=&quot;&amp;&#39;&quot;&gt; Go back to Velquin and try again.</p>",
  );
});
