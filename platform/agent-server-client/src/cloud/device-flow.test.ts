/*
 * Runs the device sign-in against a local server that plays the cloud. Each test sets the server's
 * `answer` before it calls the code, and that answer stays until the next one replaces it. The
 * record of requests is shared too, so tests look at its end or at how much it grew.
 */
import { afterAll, expect, test } from "vitest";
import { startRecordingServer } from "../testing/recording-server.ts";
import { pollForToken, startDeviceFlow } from "./device-flow.ts";

const server = await startRecordingServer();
afterAll(() => server.close());

/**
 * Each request takes the next answer off the list. One with an `error` goes out with status 400,
 * the others with 200.
 */
function answerInTurn(...answers: Record<string, unknown>[]) {
  server.answer = (_request, response) => {
    const answer = answers.shift();
    response.writeHead(answer?.error ? 400 : 200, { "Content-Type": "application/json" });
    response.end(JSON.stringify(answer));
  };
}

test("polls as often as the cloud allows, until the user has approved", async () => {
  answerInTurn(
    { error: "authorization_pending" },
    { error: "slow_down" },
    { error: "authorization_pending" },
    { access_token: "token", token_type: "Bearer" },
  );
  const pauses: number[] = [];
  // Notes each pause and returns at once, so the test doesn't spend the 18 seconds that the pauses
  // add up to.
  const token = await pollForToken(server.host, "code", { interval: 2 }, async (milliseconds) => {
    pauses.push(milliseconds);
  });
  expect(token).toEqual({ access_token: "token" });
  // One pause precedes each of the four requests. The second answer is `slow_down`, so 2 seconds
  // become 2 + 5 = 7 from the third pause on.
  expect(pauses).toEqual([2000, 2000, 7000, 7000]);
  expect(server.received.at(-1)).toMatchObject({
    line: "POST /oauth/device/token",
    body: "grant_type=urn%3Aietf%3Aparams%3Aoauth%3Agrant-type%3Adevice_code&device_code=code",
  });
});

test("a cancelled sign-in stops at once, between two requests and within one", async () => {
  // Never answers, so a request that gets through stays open until the signal ends it.
  server.answer = () => {};
  const earlier = server.received.length;
  // The signal fires during the wait for 60 and 1e9 seconds, and within the open request for 0.01.
  // Uncapped, a timer for 1e9 seconds would fire at once.
  for (const interval of [60, 1e9, 0.01]) {
    const signal = AbortSignal.timeout(200);
    await expect(pollForToken(server.host, "code", { interval, signal })).rejects.toMatchObject({
      name: "DeviceFlowError",
      code: "cancelled",
    });
  }
  // Only the round with 0.01 seconds got a request as far as the server.
  expect(server.received).toHaveLength(earlier + 1);
});

test("a sign-in that fails says why", async () => {
  answerInTurn({ error: "access_denied", error_description: "You denied the request." });
  await expect(pollForToken(server.host, "code", { interval: 0.01 })).rejects.toMatchObject({
    code: "access_denied",
    message: "You denied the request.",
  });

  // Whatever answers at a mistyped address.
  answerInTurn({ title: "Welcome" });
  await expect(startDeviceFlow(server.host)).rejects.toMatchObject({
    code: "request_failed",
    message: `${server.host} offers no sign-in. Check the address, or try again later.`,
  });
});
