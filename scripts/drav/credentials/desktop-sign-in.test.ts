/*
 * Runs whole sign-ins against a test provider, with a callback in the browser's place that
 * receives the authorize address and fetches it.
 */
import { expect, test } from "vitest";
import { providerForTest } from "./provider-for-test.ts";

test("signs in through the browser, whatever else comes to the same port", async () => {
  const provider = await providerForTest();
  let page = "";
  const { grant, team } = await provider.signIn(async (address) => {
    const back = new URL(address).searchParams.get("redirect_uri") ?? "";
    // Neither stray request may end the sign-in: an unknown path gets 404, a state that was never
    // issued gets 400, and the real visit below still succeeds.
    expect((await fetch(new URL("/favicon.ico", back))).status).toBe(404);
    expect((await fetch(`${back}?code=guessed&state=guessed`)).status).toBe(400);
    page = await (await fetch(address)).text();
  });
  expect(await provider.accepts(grant.token)).toBe(true);
  expect(team).toMatchObject({ name: "Mock Team A" });
  expect(page).toContain("<h1>Signed in to DigitalOcean (Mock Team A)</h1>");
});

test("tells why nothing has come of it", async () => {
  const provider = await providerForTest();
  const denied = provider.signIn((address) => fetch(`${address}&decision=deny`));
  await expect(denied).rejects.toThrow("The user denied the request.");
  // An opener that fails must reject the sign-in itself, without waiting for the time limit.
  const unopened = provider.signIn(() => Promise.reject(new Error("There is no browser.")));
  await expect(unopened).rejects.toThrow("There is no browser.");
});
