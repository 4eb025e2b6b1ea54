import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { buffer } from "node:stream/consumers";
import { gunzipSync } from "node:zlib";

/** Chromium itself asks there what the fields of a form are for, on every site. */
const BROWSERS_OWN_HOST = "content-autofill.googleapis.com:443";

export type OutsideRequest = { address: string; body: string };

/** A proxy for a browser, which lets nothing through and keeps what it was asked for. */
export async function recordOutsideRequests() {
  const requests: OutsideRequest[] = [];
  const proxy = createServer((request, response) => {
    void buffer(request).then((body) => {
      const isCompressed = body[0] === 0x1f;
      const text = (isCompressed ? gunzipSync(body) : body).toString();
      requests.push({ address: request.url ?? "", body: text });
      response.setHeader("Access-Control-Allow-Origin", "*").end();
    });
  });
  proxy.on("connect", ({ url }, socket) => {
    if (url !== BROWSERS_OWN_HOST) requests.push({ address: `https://${url}`, body: "" });
    socket.destroy();
  });
  await new Promise<void>((resolve) => proxy.listen(0, "127.0.0.1", resolve));
  return {
    requests,
    server: `http://127.0.0.1:${(proxy.address() as AddressInfo).port}`,
    close() {
      proxy.close();
      proxy.closeAllConnections();
    },
  };
}
