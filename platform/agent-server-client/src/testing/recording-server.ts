import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { buffer } from "node:stream/consumers";

export type ReceivedRequest = {
  /** Method and target, such as "GET /server_info". */
  line: string;
  headers: IncomingMessage["headers"];
  body: string;
};

/** A server that keeps what it was sent and answers as the test says; null as JSON by default. */
export async function startRecordingServer() {
  const received: ReceivedRequest[] = [];
  const recorder = {
    received,
    answer: (_request: ReceivedRequest, response: ServerResponse): void => {
      response.setHeader("Content-Type", "application/json").end("null");
    },
  };
  const server = createServer((request, response) => {
    void buffer(request).then((body) => {
      const record = {
        line: `${request.method} ${request.url}`,
        headers: request.headers,
        body: body.toString(),
      };
      received.push(record);
      recorder.answer(record, response);
    });
  });
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  return Object.assign(recorder, {
    host: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    close: async () => {
      server.closeAllConnections();
      await new Promise((resolve) => server.close(resolve));
    },
  });
}
