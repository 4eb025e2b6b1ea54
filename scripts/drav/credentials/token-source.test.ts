/*
 * Runs the token source against a local provider and a real credential store in a temporary
 * folder. Each test signs in with a first token of chosen lifetime, which decides whether the next
 * tokenFor returns it or renews it. The tests then look at what the store and the provider hold,
 * since renewals compete with other callers, other processes and new sign-ins.
 */
import { expect, test } from "vitest";
import { runAtOnce } from "../../stack/run-at-once.ts";
import { createCredentialStore } from "./credential-store.ts";
import { folderForTest } from "./folder-for-test.ts";
import { providerForTest } from "./provider-for-test.ts";
import { openSecretStore } from "./secret-store.ts";
import { createTokenSource } from "./token-source.ts";

const NO_TEAM = { uuid: null, name: null, email: null };

/** A sign-in whose first token lasts so many seconds, and the next ones an hour. */
async function start(expiresIn: number) {
  const folder = await folderForTest();
  const provider = await providerForTest();
  await provider.setLifetime(expiresIn);
  const { grant } = await provider.signIn();
  // A lifetime counts for tokens given out afterwards, so the first one keeps expiresIn, and a
  // renewed token isn't due again at once.
  await provider.setLifetime(3600);
  const store = createCredentialStore({
    userDataPath: folder,
    secrets: openSecretStore({ directory: folder, secretKey: "key", env: {} }),
  });
  const { id } = await store.save({ kind: "oauth", label: "DigitalOcean", grant });
  const tokens = createTokenSource({ store, oauth: provider.oauth, clientId: null });
  return { folder, provider, grant, store, id, tokens };
}

test("renews a token shortly before it expires, once for all who need it", async () => {
  // Renewal begins at 60 s before the end: 65 s is still outside that margin, and 55 s is inside.
  const lasting = await start(65);
  expect(await lasting.tokens.tokenFor(lasting.id)).toBe(lasting.grant.token);
  const { tokens, id, grant, provider } = await start(55);
  // The second call finds the promise of the first in the map of renewals. Without it, each would
  // ask for a renewal of its own.
  const [first, second] = await Promise.all([tokens.tokenFor(id), tokens.tokenFor(id)]);
  expect(first).toBe(second);
  expect(first).not.toBe(grant.token);
  expect(await provider.accepts(first ?? "")).toBe(true);
});

test("processes that need the same renewal at once make one", async () => {
  const { folder, provider, store, id } = await start(55);
  const urlOf = (name: string) => new URL(name, import.meta.url);
  // Each process builds its own store and token source over the same folder and key, so only the
  // grant lock keeps them apart. Whoever gets the lock later reads the renewed grant, which isn't
  // due, and returns its token.
  const outputs = await runAtOnce(
    folder,
    urlOf("token-source.ts"),
    `await (async () => {
      const { createCredentialStore } = await import("${urlOf("credential-store.ts").href}");
      const { openSecretStore } = await import("${urlOf("secret-store.ts").href}");
      const { createOAuthClient } = await import("${urlOf("oauth-client.ts").href}");
      const directory = ${JSON.stringify(folder)};
      const secrets = openSecretStore({ directory, secretKey: "key", env: {} });
      const store = createCredentialStore({ userDataPath: directory, secrets });
      const oauth = createOAuthClient(${JSON.stringify(provider.env)});
      const tokens = module.createTokenSource({ store, oauth, clientId: null });
      return tokens.tokenFor("${id}");
    })()`,
  );
  const renewed = (await store.readGrant(id))?.token ?? "";
  // Six equal outputs, the same as the stored token, show that no process has kept an outdated
  // one.
  expect(outputs).toEqual(Array(6).fill(renewed));
  expect(await provider.accepts(renewed)).toBe(true);
});

test("keeps a renewed token that never expires", async () => {
  const { provider, tokens, id } = await start(30);
  // As milliseconds this is about 9e18, beyond the 8.64e15 that a Date can hold. The grant must
  // still be saved, and must not count as due on the next call.
  await provider.setLifetime(Number.MAX_SAFE_INTEGER);
  const renewed = await tokens.tokenFor(id);
  expect(renewed).toMatch(/./);
  expect(await tokens.tokenFor(id)).toBe(renewed);
});

test("only a refusal ends a sign-in", async () => {
  const { provider, store, id, tokens } = await start(30);
  // Renewed tokens also last only 30 s, so they are due at once and each tokenFor below makes a
  // request.
  await provider.setLifetime(30);
  for (const [status, message] of [
    [0, "Could not reach DigitalOcean to sign in."],
    [500, "DigitalOcean refused the sign-in (500)."],
  ] as const) {
    await provider.answerNext(status);
    await expect(tokens.tokenFor(id)).rejects.toThrow(message);
  }
  // The refresh token was kept through both failures, so the same sign-in renews as soon as the
  // provider answers.
  expect(await tokens.tokenFor(id)).toMatch(/./);
  await provider.answerNext(400);
  expect(await tokens.tokenFor(id)).toBeNull();
  // The connection stays in the list without a usable grant, so that the user can sign in anew.
  expect(await store.list()).toMatchObject([{ id, isExpired: true }]);
});

test("a sign-in during a renewal stays, and the renewed token ends", async () => {
  const { provider, store, id } = await start(30);
  let renewed = "";
  let newer = "";
  const oauth = {
    ...provider.oauth,
    // Puts a whole new sign-in between the provider's answer and the moment when the renewal is
    // saved.
    async refreshGrant(clientId: string, refreshToken: string) {
      const grant = await provider.oauth.refreshGrant(clientId, refreshToken);
      renewed = grant.token;
      const { grant: newGrant, team } = await provider.signIn();
      newer = newGrant.token;
      const added = await store.save({ kind: "oauth", label: "DigitalOcean", grant: newGrant });
      // With one team on both connections, the old id leads to the newer grant. updateGrant then
      // no longer finds the refresh token that was renewed and refuses the late result.
      for (const connection of [id, added.id]) await store.setTeam(connection, team ?? NO_TEAM);
      return grant;
    },
  };
  const tokens = createTokenSource({ store, oauth, clientId: null });
  expect(await tokens.tokenFor(id)).toBe(newer);
  // The token source doesn't wait for the revocation, so it may end a little after tokenFor has
  // answered.
  await expect.poll(() => provider.accepts(renewed)).toBe(false);
});

test("ends a grant, also one that is due", async () => {
  // With 30 s left the grant is due, so endGrant renews it first and revokes the new token.
  const { provider, grant, tokens } = await start(30);
  await tokens.endGrant(grant);
  // endGrant swallows its failures, so only the provider can tell whether the refresh token has
  // ended.
  await expect(provider.oauth.refreshGrant("client", grant.refreshToken ?? "")).rejects.toThrow(
    "The refresh token is not valid.",
  );
});
