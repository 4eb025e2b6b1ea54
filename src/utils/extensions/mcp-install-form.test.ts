/*
 * Follows the install form from an option to the stored server: the fields are made first, then
 * the same option, fields and texts go to the search for errors and to the conversion. The rows
 * name only what differs from a plain remote server.
 */
import type {
  IntegrationAuth,
  IntegrationField,
  IntegrationTransport,
} from "@velquin/extensions/integrations";
import type { TFunction } from "i18next";
import { expect, test } from "vitest";
import {
  findInstallErrors,
  getInstallFields,
  type InstallTexts,
  toServerToInstall,
} from "./mcp-install-form.ts";

/**
 * Gives back the key itself, so no translations have to be loaded.
 */
const t = ((key: string) => key) as TFunction;
const entry = { id: "git.hub", name: "A", description: "", connectionOptions: [] };
const url = "https://a.example/mcp";
const remote = { kind: "shttp", url } as const;
const field = (key: string, required = false): IntegrationField => ({ key, label: key, required });
const withHeader = { ...remote, headerFields: [field("X-Team")] };
const local: IntegrationTransport = {
  kind: "stdio",
  command: "npx",
  args: ["-y", "a"],
  serverName: "a",
  envFields: [field("TOKEN", true), field("TEAM")],
  argFields: [field("folders", true)],
};

/**
 * Fields depend on both transport and sign-in, so both functions under test must get the fields
 * made from this very option.
 */
const open = (transport: IntegrationTransport, auth: IntegrationAuth) => {
  const option = { id: "o", provider: "mcp", transport, auth };
  return { option, fields: getInstallFields(option, t) };
};

// An empty optional key leaves the extra headers as the only credential, so they move into auth.
// With a key they stay beside it under headers. With neither, the server has no auth at all.
test.each<[IntegrationTransport, IntegrationAuth, InstallTexts, server: object]>([
  [remote, { strategy: "bearer" }, { api_key: "k" }, { auth: { strategy: "bearer", value: "k" } }],
  [
    withHeader,
    { strategy: "api_key", apiKeyHeaderName: "X-Key" },
    { api_key: "k", "X-Team": "t" },
    { auth: { strategy: "api_key", value: "k", header_name: "X-Key" }, headers: { "X-Team": "t" } },
  ],
  [
    withHeader,
    { strategy: "bearer", apiKeyOptional: true },
    { api_key: "", "X-Team": "t" },
    { auth: { strategy: "header", headers: { "X-Team": "t" } } },
  ],
  [remote, { strategy: "bearer", apiKeyOptional: true }, { api_key: "" }, {}],
  [
    { ...remote, urlEditable: true },
    { strategy: "oauth2", oauth: { scopes: ["read"] } },
    { url: "http://mine" },
    {
      url: "http://mine",
      auth: { strategy: "oauth2", authentication: { type: "oauth", scopes: ["read"] } },
    },
  ],
])("%j with %j and %j is installed as %j", (transport, auth, texts, server) => {
  const { option, fields } = open(transport, auth);
  expect(findInstallErrors(option, fields, texts)).toEqual({});
  // The dot in the entry's id becomes an underscore in the name. The row is spread last, so its
  // own url can replace the usual one.
  const expected = { id: "", type: "shttp", name: "git_hub", url, ...server };
  expect(toServerToInstall(entry, option, fields, texts)).toEqual(expected);
});

test("a program gets each word as an argument", () => {
  const { option, fields } = open(local, { strategy: "none" });
  // Two spaces still part just two arguments, and the empty TEAM doesn't reach the environment.
  const texts = { TOKEN: "k", TEAM: "", folders: "/a  /b" };
  expect(toServerToInstall(entry, option, fields, texts)).toEqual({
    id: "",
    type: "stdio",
    name: "a",
    command: "npx",
    args: ["-y", "a", "/a", "/b"],
    env: { TOKEN: "k" },
  });
});

// The local program is opened with a bearer sign-in too, yet api_key isn't among its missing
// fields, because programs get no credential field. An emptied url counts as missing and doesn't
// fall back to the address of the transport.
test.each<[IntegrationTransport, InstallTexts, wrong: string[]]>([
  [local, { TOKEN: "", folders: "" }, ["TOKEN", "folders"]],
  [remote, { url: "", api_key: "" }, ["url", "api_key"]],
  [remote, { url: "ftp://a", api_key: "k" }, ["url"]],
])("%j can't be installed with %j", (transport, texts, wrong) => {
  const { option, fields } = open(transport, { strategy: "bearer" });
  // The order matters here: the address comes first, then the fields as the form lists them.
  expect(Object.keys(findInstallErrors(option, fields, texts))).toEqual(wrong);
});
