/*
 * Runs the logger in a process of its own, whose output the test can close while it still writes.
 */
import { spawn } from "node:child_process";
import { once } from "node:events";
import { expect, test } from "vitest";

test("goes on quietly when nobody reads the lines any more", async () => {
  // An error that nobody catches sets the exit code to 1, which is how the test learns of it.
  const program = `
    import { openLogger } from "${new URL("logger.ts", import.meta.url).href}";
    const log = openLogger({ level: "INFO", asJson: false });
    process.on("uncaughtException", (error) => {
      process.exitCode = 1;
      log.error(String(error));
    });
    log.info("ready");
    process.stdin.resume().once("end", () => {
      log.info("unread");
      setTimeout(() => process.exit(), 200);
    });
  `;
  const server = spawn(
    process.execPath,
    ["--import", "tsx", "--input-type=module", "--eval", program],
    { stdio: ["pipe", "pipe", "ignore"] },
  );
  await once(server.stdout, "data");
  // The output closes first; the end of the input then makes the program write "unread".
  server.stdout.destroy();
  server.stdin.end();
  expect(await once(server, "exit")).toEqual([0, null]);
});
