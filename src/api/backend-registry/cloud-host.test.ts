/*
 * Checks which spellings of an address count as one cloud host, such as the old domain or an
 * explicit port 443 under https, and which differences keep two apart: scheme, another port, a
 * domain that merely ends alike, or no address.
 */
import { expect, test } from "vitest";
import { isSameCloudHost } from "./cloud-host.ts";

test.each([
  ["cloud.velquin.example//", "HTTPS://Cloud.Velquin.Example", true],
  ["https://app.velquin-cloud.example", "https://cloud.velquin.example:443", true],
  ["https://app.cloud.velquin.example", "https://velquin-cloud.example", true],
  ["https://eu.velquin-cloud.example", "https://eu.cloud.velquin.example", true],
  ["http://cloud.velquin.example", "https://cloud.velquin.example", false],
  ["https://cloud.velquin.example:8443", "https://cloud.velquin.example", false],
  ["https://evilvelquin-cloud.example", "https://cloud.velquin.example", false],
  ["", "", false],
])("%s and %s: %s", (host, other, isSame) => {
  expect(isSameCloudHost(host, other)).toBe(isSame);
});
