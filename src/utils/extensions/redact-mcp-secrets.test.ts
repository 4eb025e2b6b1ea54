import { expect, test } from "vitest";
import type { InstalledMcpServer } from "./mcp-config.ts";
import { redactMcpSecrets } from "./redact-mcp-secrets.ts";

const MASK = "**********";

const local = (env: Record<string, string>, args: string[] = []) =>
  ({ id: "", name: "", type: "stdio", command: "x", env, args }) as const;
const remote = (fields: object) =>
  ({ id: "", name: "", type: "shttp", url: "http://a", ...fields }) as InstalledMcpServer;

test.each<[text: string, server: InstalledMcpServer, shown: string]>([
  ["refused hush-hush", local({ A: "hush", B: "hush-hush" }), `refused ${MASK}`],
  ["the cat sat", local({ A: "cat" }), "the cat sat"],
  [`stored as ${MASK}`, local({ A: MASK }), `stored as ${MASK}`],
  ["no such user: anna", local({}, ["db://anna:hush@host"]), `no such user: ${MASK}`],
  ["X-Key is wordy", remote({ headers: { "X-Key": "wordy" } }), `X-Key is ${MASK}`],
  ["wordy", remote({ auth: { strategy: "api_key", value: "wordy" } }), MASK],
  ["anna", remote({ auth: { strategy: "basic", username: "anna", password: "b" } }), MASK],
  ["wordy", remote({ auth: { strategy: "header", headers: { A: "wordy" } } }), MASK],
  ["wordy", remote({ auth: { strategy: "header" } }), "wordy"],
  [
    "client wordy has token opaque",
    remote({
      auth: {
        strategy: "oauth2",
        authentication: { client_id: "client", client_secret: "wordy" },
        state: { tokens: { access_token: "opaque", expires_in: 3600 } },
      },
    }),
    `client ${MASK} has token ${MASK}`,
  ],
  ["user a%40b or a@bc", remote({ url: "http://a%40bc@host" }), `user a%40b or ${MASK}`],
  ["no page wordy", remote({ url: "http://a?page=wordy" }), "no page wordy"],
  ["no key wordy", remote({ url: "http://a?api_key=wordy" }), `no key ${MASK}`],
  ["GET http://a:b@c/d?page=1&Access_Token=x", remote({}), ""],
  ["ssh://git@host/a", remote({}), "ssh://git@host/a"],
  ["ssh://git:hush@host/a", remote({}), `ssh://${MASK}@host/a`],
  [
    "https://ghp@host/a.git?sig=x&design=y",
    remote({}),
    `https://${MASK}@host/a.git?sig=${MASK}&design=y`,
  ],
  ["sent bearer  12345678", remote({}), `sent Bearer ${MASK}`],
  [`ghp_${"a1".repeat(9)}, github_pat_${"a_".repeat(9)}b1`, remote({}), `${MASK}, ${MASK}`],
  [`xoxb-12-ab lin_api_${"a1".repeat(5)}`, remote({}), `${MASK} ${MASK}`],
  [`eyJ${"a-".repeat(5)}.abcde.abcde!`, remote({}), `${MASK}!`],
])("%j is shown without what %j keeps secret", (text, server, shown) => {
  const expected = shown || `GET http://${MASK}@c/d?page=1&Access_Token=${MASK}`;
  expect(redactMcpSecrets(text, server)).toBe(expected);
});
