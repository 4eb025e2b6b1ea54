/*
 * Runs one-entry catalogues through the functions that pick ways to install an MCP server, and
 * arbitrary values through the check for catalogue entries. The tables share a few transports and
 * sign-ins, so a row differs from its neighbours only in how these are paired.
 */
import type {
  IntegrationAuth,
  IntegrationConnectionOption,
  IntegrationTransport,
} from "@velquin/extensions/integrations";
import { expect, test } from "vitest";
import {
  getInstallableMcpConnectionOptions,
  getMcpOAuthAuthenticationConfig,
  isMcpInstallableEntry,
} from "./mcp-connection-options.ts";
import { isMcpCatalogEntry } from "./is-mcp-catalog-entry.ts";

const remote = { kind: "shttp", url: "http://a" } as const;
const local = { kind: "stdio", command: "x", args: [], serverName: "x" } as const;
/**
 * The token address alone is enough to rule this sign-in out for a local install; the scopes play
 * no part in that.
 */
const hosted = { strategy: "oauth2", oauth: { tokenUrl: "http://b", scopes: ["c"] } } as const;
const open = { strategy: "oauth2", oauth: {} } as const;
const key = { strategy: "bearer" } as const;

const entryOf = (...connectionOptions: IntegrationConnectionOption[]) => ({
  id: "a",
  name: "A",
  description: "",
  connectionOptions,
});

// A row lists pairs of transport and sign-in, then the sign-ins expected to remain, in the same
// order. Where only hosted sign-ins exist for a remote server, the first such option returns with
// a bare oauth2, so neither address nor scopes get through.
test.each<[name: string, options: [IntegrationTransport, IntegrationAuth][], offered: unknown[]]>([
  [
    "all that need no program of their own",
    [
      [local, key],
      [remote, open],
    ],
    [key, open],
  ],
  [
    "no hosted sign-in beside another way",
    [
      [remote, hosted],
      [remote, key],
    ],
    [key],
  ],
  ["a hosted sign-in only as one for everybody", [[remote, hosted]], [{ strategy: "oauth2" }]],
  [
    "a sign-in without details likewise",
    [[remote, { strategy: "oauth2" }]],
    [{ strategy: "oauth2" }],
  ],
  ["no hosted sign-in for a local program", [[local, hosted]], []],
])("the dialog offers %s", (_name, options, offered) => {
  const entry = entryOf(
    ...options.map(([transport, auth]) => ({ id: "o", provider: "mcp", transport, auth })),
  );
  expect(getInstallableMcpConnectionOptions(entry).map(({ auth }) => auth)).toEqual(offered);
  // Holds even for the row that offers nothing: this check asks for provider, transport and auth,
  // not whether the sign-in suits a local install.
  expect(isMcpInstallableEntry(entry)).toBe(true);
});

test("an entry without a server can't be installed", () => {
  expect(isMcpInstallableEntry(entryOf({ id: "o", provider: "openapi" }))).toBe(false);
});

// An empty oauth object has neither a method nor scopes, so there is nothing to tell beforehand.
// One of the two is enough for a config, and the other is then left out.
test.each<[IntegrationAuth, unknown]>([
  [key, undefined],
  [open, undefined],
  [
    { strategy: "oauth2", oauth: { clientAuthentication: "body" } },
    { type: "oauth", client_auth_method: "client_secret_post" },
  ],
  [
    { strategy: "oauth2", oauth: { clientAuthentication: "basic", scopes: ["a"] } },
    { type: "oauth", client_auth_method: "client_secret_basic", scopes: ["a"] },
  ],
])("%j asks for %j", (auth, config) => {
  const option = { id: "o", provider: "mcp", transport: remote, auth };
  expect(getMcpOAuthAuthenticationConfig(option)).toEqual(config);
});

/**
 * A valid option that the rows below spoil in one place at a time. It has no id, and the accepted
 * row shows that none is needed.
 */
const option = { provider: "mcp", transport: remote, auth: key };

test.each<[isOne: boolean, value: unknown]>([
  [true, { id: "a", name: "A", connectionOptions: [option, { provider: "openapi" }] }],
  [false, { id: "a", name: "A", connectionOptions: [{ ...option, auth: {} }] }],
  [false, { id: "a", name: "A", connectionOptions: [{ ...option, transport: { kind: "ftp" } }] }],
  [false, { id: "a", name: "A", connectionOptions: [{ provider: "mcp", transport: remote }] }],
  [false, { id: "a", connectionOptions: [] }],
  [false, { id: "a", name: "A", connectionOptions: [option], iconBg: 5 }],
  [false, [option]],
])("%s: %j is an entry of a catalogue", (isOne, value) => {
  expect(isMcpCatalogEntry(value)).toBe(isOne);
});
