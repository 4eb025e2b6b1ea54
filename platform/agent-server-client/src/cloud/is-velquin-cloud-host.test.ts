/*
 * Checks that only the host name decides, whatever the scheme, port, path or letter case.
 */
import { expect, test } from "vitest";
import { isVelquinCloudHost } from "./is-velquin-cloud-host.ts";

// Text before an `@` is user information, so that address belongs to `evil.example`.
test.each([
  ["https://cloud.velquin.example", true],
  ["https://app.cloud.velquin.example:8443/verify", true],
  ["CLOUD.velquin.example", true],
  ["https://cloud.velquin.example.evil.example", false],
  ["https://evil-cloud.velquin.example", false],
  ["https://cloud.velquin.example@evil.example", false],
  ["not an address", false],
  ["", false],
])("%s", (address, belongs) => {
  expect(isVelquinCloudHost(address)).toBe(belongs);
});
