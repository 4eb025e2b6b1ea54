/*
 * Tests what callers get back from several clients, and the request details that a plain
 * comparison of routes can't show. The tests share one recording server and run in order: they
 * read its record of requests, and the later ones replace its `answer`, which stays replaced.
 */
import { afterAll, expect, test } from "vitest";
import {
  ConversationClient,
  FileClient,
  ProfilesClient,
  SharedConversationsClient,
  WorkspaceClient,
  WorkspacesClient,
} from "../main.ts";
import { startRecordingServer } from "../testing/recording-server.ts";

const server = await startRecordingServer();
afterAll(() => server.close());

test("asking for no conversations doesn't bring all of them", async () => {
  expect(await new ConversationClient(server).getConversations([])).toEqual([]);
  // Holds only while this test runs first, because the record is not emptied anywhere in these
  // tests.
  expect(server.received).toEqual([]);
});

test("a file is uploaded as a form, to the path that was asked for", async () => {
  await new FileClient(server).fileUpload(new File(["text"], "a.txt"), "/work/ä.txt");
  const request = server.received.at(-1);
  // The destination goes into the query, where "ä" becomes its two UTF-8 bytes, %C3%A4. The form
  // keeps the file's own name, "a.txt".
  expect(request?.line).toBe("POST /api/file/upload?path=%2Fwork%2F%C3%A4.txt");
  expect(request?.headers["content-type"]).toMatch(/^multipart\/form-data; boundary=/);
  expect(request?.body).toMatch(/name="file"; filename="a\.txt"[^]*\r\n\r\ntext\r\n/);
});

test("secrets come as ciphertext only on request", async () => {
  const client = new ProfilesClient(server);
  await client.getProfile("p");
  await client.getProfile("p", { exposeSecrets: "encrypted" });
  // Takes the last two requests, in the order they were sent: first without an exposure, then with
  // one.
  const exposures = server.received.slice(-2).map(({ headers }) => headers["x-expose-secrets"]);
  expect(exposures).toEqual([undefined, "encrypted"]);
});

test("a workspace session gives the address in front of the files", async () => {
  const address = await new WorkspaceClient(server).startWorkspaceSession("c");
  expect(address).toBe(`${server.host}/api/conversations/c/workspace/`);
  expect(server.received.at(-1)?.line).toBe("POST /api/auth/workspace-session");
});

test("a shared conversation that nobody knows is null", async () => {
  server.answer = (_request, response) => {
    response.setHeader("Content-Type", "application/json").end("[null]");
  };
  expect(await new SharedConversationsClient(server).getSharedConversation("c")).toBeNull();
});

test("a server without workspaces is reported with its version", async () => {
  // Every route but the server info gives 404, so the client can learn the version only by asking
  // for it separately.
  server.answer = ({ line }, response) => {
    response.writeHead(line === "GET /server_info" ? 200 : 404, {
      "Content-Type": "application/json",
    });
    response.end('{"version":"1.64.2"}');
  };
  await expect(new WorkspacesClient(server).listWorkspaces()).rejects.toMatchObject({
    name: "UnsupportedAgentServerVersionError",
    requiredVersion: "1.65.0",
    actualVersion: "1.64.2",
  });
});
