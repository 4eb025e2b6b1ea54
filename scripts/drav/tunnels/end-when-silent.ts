import type { WebSocket } from "ws";

/**
 * Pings as long as a socket is open, and ends it when nothing has come since the last ping. A
 * connection that was lost while the machine slept would else look alive for many minutes.
 */
export function endWhenSilent(upstream: WebSocket, pingIntervalMs: number): void {
  upstream.on("upgrade", ({ socket }) => {
    const look = () => ({
      read: socket.bytesRead,
      sent: socket.bytesWritten - socket.writableLength,
      isSending: socket.writableLength > 0,
      isPaused: upstream.isPaused,
    });
    let last: ReturnType<typeof look> | undefined;

    function check(): void {
      const now = look();
      const isAlive =
        !last ||
        now.read > last.read ||
        // Someone here reads slowly, and the answer to the ping waits with the rest.
        last.isPaused ||
        // Someone there does, and the ping itself waits behind a long upload.
        (last.isSending && now.sent > last.sent);
      if (!isAlive) {
        upstream.terminate();
        return;
      }
      last = now;
      if (upstream.readyState === upstream.OPEN) upstream.ping();
    }

    // After a sleep the timer comes first, before what has arrived was read.
    const timer = setInterval(() => setImmediate(check), pingIntervalMs);
    upstream.on("close", () => clearInterval(timer));
  });
}
