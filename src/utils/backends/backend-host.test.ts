/*
 * Pins which scheme a typed host gets and what counts as a host at all. Each address in the table
 * must also pass isValidHostUrl, so completing and checking are held together, while the later
 * tests cover rejected input and bare local names.
 */
import { expect, test } from "vitest";
import { isLocalAddress, isValidHostUrl, normalizeHost } from "./backend-host.ts";

test.each([
  ["localhost:3000", "http://localhost:3000"],
  [" example.com:8443/ ", "https://example.com:8443"],
  ["HTTPS://Example.com///", "HTTPS://Example.com"],
  ["192.168.1.20:8000/base", "http://192.168.1.20:8000/base"],
  ["10.0.0.5", "http://10.0.0.5"],
  ["172.16.0.1", "http://172.16.0.1"],
  ["172.31.255.1", "http://172.31.255.1"],
  ["172.32.0.1", "https://172.32.0.1"],
  ["100.64.0.1", "https://100.64.0.1"],
  ["[::1]:8000", "http://[::1]:8000"],
  ["[fd00::1]", "http://[fd00::1]"],
  ["[::ffff:127.0.0.1]:80", "http://[::ffff:127.0.0.1]:80"],
  ["[2001:db8::1]", "https://[2001:db8::1]"],
  ["devbox:8000", "http://devbox:8000"],
  ["printer.local:631", "http://printer.local:631"],
  // Public names, to which a key must not travel in the clear.
  ["10.evil.example", "https://10.evil.example"],
  ["127.0.0.1.evil.example", "https://127.0.0.1.evil.example"],
  ["192.168.evil.example", "https://192.168.evil.example"],
  ["localhost:x@evil.example", "https://localhost:x@evil.example"],
  ["//evil.example", "https:////evil.example"],
])("%s is reached at %s", (typed, address) => {
  expect(normalizeHost(typed)).toBe(address);
  expect(isValidHostUrl(typed)).toBe(true);
});

// Without brackets the colons of "::1" do not parse as a host, and 99999 is above the highest
// port, 65535.
test.each(["", "  ", "exa mple.com", "::1", "localhost:99999"])("%j is no host", (typed) =>
  expect(isValidHostUrl(typed)).toBe(false),
);

test("an address is local in every way of writing it", () => {
  const names = [
    "LOCALHOST",
    "::",
    "0.0.0.0",
    "127.8.9.1",
    "FE80::1",
    "fc12::1",
    "::ffff:127.0.0.1",
  ];
  // Comparing the filtered list with an empty one makes a failure name the addresses at fault.
  expect(names.filter((name) => !isLocalAddress(name))).toEqual([]);
  expect(["fe8.example", "fd.example", "127.example"].filter(isLocalAddress)).toEqual([]);
});
