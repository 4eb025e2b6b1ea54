import { expect, test } from "vitest";
import { mcpCredentials } from "./mcp-credentials.ts";

test("hides what gives access, and not what a conversation needs to name", () => {
  const secret = {
    GITHUB_TOKEN: "word",
    GITHUB_PAT: "another",
    DATABASE: "postgres://ada:lovelace@localhost/books",
    FIGMA: "figd_8Kx2mPq7Rt5Vw9Yz1Bc3",
  };
  const open = {
    GIT_AUTHOR_NAME: "Ada Lovelace",
    ROOT: "/home/ada/Projects/2026-books",
    MODEL: "large-model-4-5-20250929",
  };
  const found = mcpCredentials({ command: "run", env: { ...secret, ...open } });
  expect(new Set(found)).toEqual(new Set(Object.values(secret)));

  const args = ["--api-key", "spaced", "--token=joined", "--folder", "/home/ada"];
  expect(mcpCredentials({ command: "run", args })).toEqual([
    "spaced",
    "spaced",
    "joined",
    "joined",
  ]);

  const remote = { url: "https://example.com/mcp", headers: { Accept: "application/json" } };
  const auth = { strategy: "api_key", header_name: "X-Reader", value: "plain words" };
  expect(mcpCredentials({ ...remote, auth })).toContain("plain words");
  const headers = { ...remote.headers, Authorization: "Bearer abc" };
  expect(mcpCredentials({ ...remote, headers })).toEqual(["Bearer abc", "abc"]);
  const url = "https://ada:lovelace@example.com/mcp?api_key=difference&page=2";
  const basic = { strategy: "basic", username: "ada", password: "engine" };
  const hidden = new Set(mcpCredentials({ url, auth: basic }));
  expect(hidden).toEqual(
    new Set(["lovelace", "difference", "engine", "Basic YWRhOmVuZ2luZQ==", "YWRhOmVuZ2luZQ=="]),
  );

  const signIn = {
    id: "1",
    tokens: { access_token: "for an hour", refresh_token: "for a year" },
    expiresAt: null,
    client: { client_id: "reader", client_secret: "registered" },
    issuer: "https://example.com",
  };
  const authentication = { client_secret: "typed" };
  const oauth2 = {
    strategy: "oauth2",
    authentication,
    state: { sign_in: JSON.stringify(signIn) },
  };
  const words = ["for an hour", "for a year", "registered", "typed"];
  expect(mcpCredentials({ ...remote, auth: oauth2 })).toEqual(expect.arrayContaining(words));
});
