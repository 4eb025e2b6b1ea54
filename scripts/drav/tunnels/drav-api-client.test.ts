/*
 * Runs the API client against the address that openSessionForTest supplies. Through control, a
 * test sets the status and body of coming GET answers, so failures and malformed lists can be
 * played to an unchanged client. The first test covers rejections, the second covers paging and
 * the cleaning of lists.
 */
import { expect, test } from "vitest";
import { createDravApiClient } from "./drav-api-client.ts";
import { openSessionForTest } from "./open-session-for-test.ts";

test("says what went wrong, with the provider's words where it has some", async () => {
  const { api, apiUrl, control } = await openSessionForTest();
  const answer = (status: number, body: unknown) =>
    control("POST", "answers", { method: "GET", path: "*", status, body });

  await expect(api.getSession("a/../b?c")).rejects.toMatchObject({
    status: 404,
    message: "There is no such session.",
  });
  // Two dots are refused by encodeId before a request goes out, so this 400 is the client's own,
  // unlike the 404 above.
  await expect(api.getSession("..")).rejects.toMatchObject({ status: 400 });
  await answer(503, "<html>");
  await expect(api.getAccount()).rejects.toMatchObject({
    status: 503,
    message: "503 Service Unavailable",
  });
  // With no answer the status stays undefined, which startSession takes as uncertain rather than
  // as a refusal.
  await answer(0, null);
  await expect(api.getAccount()).rejects.toMatchObject({
    status: undefined,
    message: "Could not reach DigitalOcean: other side closed",
  });
  const signedOut = createDravApiClient({ getToken: () => null, baseUrl: apiUrl });
  await expect(signedOut.verifyAccess()).rejects.toMatchObject({
    status: 401,
    message: "Not signed in to DigitalOcean.",
  });
});

test("reads lists page by page, and takes a missing one for empty", async () => {
  const { api, sessionId, control } = await openSessionForTest();
  const [config] = (await api.listAgentConfigs()).configs;
  await api.createSessionFromConfig(config?.id ?? "", "second");
  const first = await api.listConfigSessions(config?.id ?? "", { pageSize: 1, pageToken: "" });
  expect(first.sessions).toMatchObject([{ session_id: sessionId, name: "test" }]);
  const last = await api.listSessions({ pageSize: 1, pageToken: first.nextPageToken ?? "" });
  expect(last).toMatchObject({ sessions: [{ name: "second" }], nextPageToken: null });

  // Null and the record without an id are dropped. The third keeps its id and the unknown member,
  // but loses its name, since 5 is no text.
  const odd = { sessions: [null, { name: "no id" }, { session_id: "a", name: 5, more: 5 }] };
  await control("POST", "answers", { method: "GET", path: "*", status: 200, body: odd });
  expect((await api.listSessions()).sessions).toEqual([{ session_id: "a", more: 5 }]);
  await control("POST", "answers", { method: "GET", path: "*", status: 200, body: {}, times: 2 });
  expect(await api.listSandboxSizes()).toEqual([]);
  expect(await api.listSessions()).toEqual({ sessions: [], nextPageToken: null });
});
