// @vitest-environment jsdom
import { QueryClient } from "@tanstack/react-query";
import { expect, test, vi } from "vitest";
import { setRegisteredBackends } from "#/api/backend-registry/active-backend-store.ts";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import {
  openTestConversation,
  readTurn,
} from "#/api/conversation-service/open-test-conversation.ts";
import { EventService } from "#/api/event-service.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { conversationHistoryQuery } from "./conversation-history-query.ts";

/**
 * A new client for each read keeps earlier answers out of the cache. The backend is looked up at
 * the call, so it has to be registered before. Only the wait before another attempt is cut to 1
 * ms; whether there is one is still decided by the query's own retry rule.
 */
const read = (id: string, record: Parameters<typeof conversationHistoryQuery>[1]) =>
  new QueryClient().fetchQuery({
    ...conversationHistoryQuery(id, record, getActiveBackend()),
    retryDelay: 1,
  });

test("the newest page ends where the live stream goes on", async () => {
  const { id, backend } = await openTestConversation({ initialUserMsg: "run: echo one" });
  const events = await readTurn(id);
  const page = await read(id, {
    conversation_url: `${backend.host}/api/conversations/${id}`,
    session_api_key: backend.apiKey,
    sandbox_status: null,
  });
  // The request asks for the newest first and the query turns the answer round, so the ids have to
  // come out in the order of the turn.
  expect(page.events.map((event) => event.id)).toEqual(events.map((event) => event.id));
  // Places count from 0: with 5 events and no overlap, afterSeq is max(-1, 5 - 1 - 0) = 4, the
  // place of the last event on the page.
  expect(page).toMatchObject({ hasMore: false, nextPageId: null, afterSeq: events.length - 1 });
});

test("a count that fails leaves the place open, and a broken history is told at once", async () => {
  const { backend, setFaults, getRequests } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  const record = {
    conversation_url: `${backend.host}/api/conversations/a`,
    session_api_key: backend.apiKey,
    sandbox_status: null,
  };
  const search = {
    method: "GET",
    path: "/api/conversations/a/events/search",
    status: 200,
    body: { items: [], next_page_id: null },
  };
  const count = { method: "GET", path: "/api/conversations/a/events/count", status: 500 };
  await setFaults(search, count);
  // A 500 that doesn't tell of a corrupt history is swallowed by the count, so the page still
  // arrives, with null for its place.
  expect(await read("a", record)).toMatchObject({ events: [], afterSeq: null });

  await setFaults(search, { ...count, body: { exception: "Missing event file: 7.json" } });
  await expect(read("a", record)).rejects.toThrow("HTTP 500");
  const counts = (await getRequests()).filter(({ path }) => path.endsWith("/events/count"));
  // One count for each of the two reads. A retry after the corrupt history would make it three.
  expect(counts).toHaveLength(2);
});

test("a read that outlives a switch of the backend ends at once and changes nothing", async () => {
  const { backend, setFaults, getRequests } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  const path = "/api/conversations/a/events/search";
  // The delay keeps the search open for long enough to switch the backend meanwhile.
  await setFaults({ method: "GET", path, status: 200, body: { items: [] }, delay_ms: 100 });
  // Without an address no count is asked for, so the read goes straight to the search.
  const record = { conversation_url: null, session_api_key: null, sandbox_status: null };
  const query = conversationHistoryQuery("a", record, getActiveBackend());
  const queryClient = new QueryClient();
  const known = { events: [], hasMore: true, nextPageId: "older", afterSeq: 7 };
  queryClient.setQueryData(query.queryKey, known);

  const reading = queryClient.fetchQuery({ ...query, retryDelay: 1 });
  // The switch waits until the request has arrived. Made earlier, it could be caught by a check
  // before the search, and the one after the answer would go untested.
  await vi.waitFor(async () =>
    expect((await getRequests()).filter((request) => request.path === path)).toHaveLength(1),
  );
  setRegisteredBackends(() => [{ ...backend, connectionRevision: 1 }]);
  // The cancelled query goes back to the data it held, and the pending fetch resolves with that
  // instead of rejecting.
  expect(await reading).toEqual(known);
  expect(queryClient.getQueryState(query.queryKey)).toMatchObject({
    data: known,
    status: "success",
    fetchStatus: "idle",
  });
});

test("a cloud that refuses to page ends the history, one that fails does not", async () => {
  const { planAnswer } = await openTestCloud();
  const path = "/api/v1/conversation/a/events/search";
  const readOlder = () => EventService.searchEvents("a", null, null, { pageId: "p", limit: 500 });
  await planAnswer("GET", path, 422, { detail: "unknown parameter" });
  // A 422 for an older page is turned into an empty last page, so paging stops; the 503 below has
  // to stay an error.
  expect(await readOlder()).toEqual({ items: [], next_page_id: null });
  await planAnswer("GET", path, 503, {});
  await expect(readOlder()).rejects.toThrow("HTTP 503");
});
