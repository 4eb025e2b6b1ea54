/*
 * Checks the form of a server in both directions: which single error a draft gets, and what is
 * stored for a draft without one. Two helpers build valid drafts, so a row shows only what it
 * changes. The last table sends stored servers through the form and back, and expects them
 * unaltered.
 */
import { expect, test } from "vitest";
import { I18nKey } from "#/i18n/declaration.ts";
import type { InstalledMcpServer } from "./mcp-config.ts";
import {
  findMcpServerError,
  type McpServerDraft,
  toInstalledMcpServer,
  toMcpServerDraft,
} from "./mcp-server-form.ts";

const url = "https://a.example/mcp";

/**
 * The texts are merged last, over a valid address, so a row can replace the url but needn't give
 * one.
 */
const remote = (
  texts: McpServerDraft["texts"],
  fields: Partial<McpServerDraft> = {},
): McpServerDraft => ({
  type: "shttp",
  authMode: "none",
  clientAuthMethod: "auto",
  ...fields,
  texts: { url, ...texts },
});
/**
 * Keeps the url of the remote draft, which the checks for a program never read.
 */
const local = (texts: McpServerDraft["texts"]) =>
  remote({ name: "a", command: "npx", ...texts }, { type: "stdio" });

// A bearer mode without a key is no error, while a header mode without headers is. The limits of
// the timeout are tried from both sides: 3600 passes and 3600.5 doesn't. In the last row the blank
// line is skipped, A gets an empty value, and B gets "1=2".
test.each<[I18nKey | undefined, McpServerDraft]>([
  [undefined, remote({})],
  [I18nKey.SETTINGS$MCP_ERROR_URL_REQUIRED, remote({ url: " " })],
  [I18nKey.SETTINGS$MCP_ERROR_URL_INVALID, remote({ url: "a.example" })],
  [I18nKey.SETTINGS$MCP_ERROR_URL_INVALID_PROTOCOL, remote({ url: "ftp://a.example" })],
  [I18nKey.SETTINGS$MCP_ERROR_NAME_INVALID, remote({ name: "a b" })],
  [I18nKey.SETTINGS$MCP_ERROR_TIMEOUT_INVALID_NUMBER, remote({ timeout: "?" })],
  [I18nKey.SETTINGS$MCP_ERROR_TIMEOUT_POSITIVE, remote({ timeout: "0" })],
  [I18nKey.SETTINGS$MCP_ERROR_TIMEOUT_MIN, remote({ timeout: "0.5" })],
  [undefined, remote({ timeout: "3600" })],
  [I18nKey.SETTINGS$MCP_ERROR_TIMEOUT_MAX_EXCEEDED, remote({ timeout: "3600.5" })],
  [undefined, remote({}, { authMode: "bearer" })],
  [I18nKey.SETTINGS$MCP_ERROR_HEADER_REQUIRED, remote({}, { authMode: "header" })],
  [
    I18nKey.SETTINGS$MCP_ERROR_HEADER_INVALID_FORMAT,
    remote({ headers: "A=1\nB" }, { authMode: "header" }),
  ],
  [
    I18nKey.SETTINGS$MCP_ERROR_OAUTH_SECRET_REQUIRES_ID,
    remote({ oauth_client_secret: "s" }, { authMode: "oauth2" }),
  ],
  [I18nKey.SETTINGS$MCP_ERROR_NAME_REQUIRED, local({ name: "" })],
  [I18nKey.SETTINGS$MCP_ERROR_COMMAND_NO_SPACES, local({ command: "npx -y" })],
  [I18nKey.SETTINGS$MCP_ERROR_ENV_INVALID_FORMAT, local({ env: "A=1\n =2" })],
  [undefined, local({ env: "A=\n\nB=1=2" })],
])("finds %s", (error, draft) => {
  expect(findMcpServerError(draft, {})).toBe(error);
});

// Programs are compared by name and remote servers by address, each only with their own kind. The
// server being edited may keep what it has.
test("a server has a name and an address of its own, among those of its kind", () => {
  const files: InstalledMcpServer = { id: "a", name: "a", type: "stdio", command: "x" };
  const docs: InstalledMcpServer = { id: "docs", name: "docs", type: "sse", url };
  const existing = [files, docs];
  const find = (draft: McpServerDraft, edited?: InstalledMcpServer) =>
    findMcpServerError(draft, { existing, edited });
  expect(find(local({}))).toBe(I18nKey.SETTINGS$MCP_ERROR_NAME_DUPLICATE);
  // The name is taken, but by a remote server, so a program may use it.
  expect(find(local({ name: "docs" }))).toBeUndefined();
  expect(find(local({}), files)).toBeUndefined();
  // The form would refuse the space in a new name, yet accepts it as long as it is unchanged.
  expect(find(local({ name: "a b" }), { ...files, name: "a b" })).toBeUndefined();
  expect(find(remote({}))).toBe(I18nKey.SETTINGS$MCP_ERROR_URL_DUPLICATE);
  // Addresses are compared as plain text, so a slash at the end makes another one.
  expect(find(remote({ url: `${url}/` }))).toBeUndefined();
  expect(find(remote({}), docs)).toBeUndefined();
});

test("reads what the user has typed", () => {
  // Covers Windows line ends, blank lines and spaces at the edges. A occurs twice: its first value
  // is "1=2", and the later 3 replaces it.
  const texts = { args: " -y \r\n\r\nserver", env: "A= 1=2 \nB=\nA=3" };
  // The strict comparison also fails on a property that is present but undefined, such as enabled.
  expect(toInstalledMcpServer(local(texts))).toStrictEqual({
    id: "",
    name: "a",
    type: "stdio",
    command: "npx",
    args: ["-y", "server"],
    env: { A: "3", B: "" },
  });
  // Seconds become milliseconds, 1.5 to 1500. Without a key the bearer mode leaves no auth, while
  // an absent name is stored as an empty one.
  expect(toInstalledMcpServer(remote({ timeout: "1.5" }, { authMode: "bearer" }))).toStrictEqual({
    id: "",
    name: "",
    type: "shttp",
    url,
    timeout: 1500,
  });
});

// Several rows hold something the form can't show: enabled, headers beside the credential, the
// header name of a key, a basic sign-in, and the state of an oauth2 one.
test.each<InstalledMcpServer>([
  { id: "a", name: "a", type: "stdio", command: "x", args: ["b"], env: { A: "1" }, enabled: false },
  { id: "a", name: "a", type: "sse", url, headers: { A: "1" } },
  {
    id: "a",
    name: "a",
    type: "shttp",
    url,
    timeout: 1500,
    auth: { strategy: "api_key", value: "k", header_name: "X-Key" },
  },
  {
    id: "a",
    name: "a",
    type: "shttp",
    url,
    auth: { strategy: "header", headers: { A: "1", B: "2" } },
  },
  {
    id: "a",
    name: "a",
    type: "sse",
    url,
    auth: { strategy: "basic", username: "u", password: "p" },
  },
  {
    id: "a",
    name: "a",
    type: "shttp",
    url,
    auth: {
      strategy: "oauth2",
      authentication: { type: "oauth", client_auth_method: "none", scopes: "read write" },
      state: { tokens: { access_token: "t" } },
    },
  },
])("a stored server leaves its form as it came: %j", (server) => {
  // The stored server goes in twice, since whatever the draft has no place for is taken from the
  // second argument.
  expect(toInstalledMcpServer(toMcpServerDraft(server), server)).toStrictEqual(server);
});
