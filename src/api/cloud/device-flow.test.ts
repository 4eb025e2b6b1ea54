/*
 * Checks which addresses the page may open for a sign-in, and which of them get the parameter that
 * names this program as a new user's source.
 */
import { expect, test } from "vitest";
import { isValidVerificationUrl, withLocalSignupSource } from "./device-flow.ts";

const CLOUD = "https://cloud.velquin.example";

// A value already there is replaced, not doubled. Both host and address must belong to the cloud,
// or the address comes back unchanged.
test.each([
  [CLOUD, `${CLOUD}/activate?step=2`, `${CLOUD}/activate?step=2&signup_entry_source=local_tavrel`],
  [CLOUD, `${CLOUD}/?signup_entry_source=elsewhere`, `${CLOUD}/?signup_entry_source=local_tavrel`],
  [CLOUD, "https://other.example/activate", "https://other.example/activate"],
  ["https://own.example", `${CLOUD}/activate`, `${CLOUD}/activate`],
])("only Velquin Cloud learns where a user comes from (case %#)", (host, address, opened) => {
  expect(withLocalSignupSource(address, host)).toBe(opened);
});

test("only an encrypted page may ask the user", () => {
  // The last two don't parse as absolute addresses, and must give false instead of a throw.
  const addresses = [CLOUD, "http://cloud.velquin.example", "javascript:alert(1)", "/verify", ""];
  expect(addresses.filter(isValidVerificationUrl)).toEqual([CLOUD]);
});
