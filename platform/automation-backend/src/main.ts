/*
 * Runs the service from the command line: it reads the options, opens the automations and serves
 * their listener until SIGINT or SIGTERM arrives. What goes wrong before listening is thrown to
 * the bottom, printed, and ends the process with 1.
 */
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { setTimeout as pause } from "node:timers/promises";
import { parseArgs } from "node:util";
import { openLogger } from "../../server-kit/src/http/logger.ts";
import { engineOpener } from "./runs/engine-opener.ts";
import { serveAutomations } from "./serve-automations.ts";

const LOG_LEVELS: Record<string, string> = {
  critical: "ERROR",
  error: "ERROR",
  warning: "WARNING",
  info: "INFO",
  debug: "DEBUG",
  trace: "DEBUG",
};

async function start(): Promise<void> {
  const { values } = parseArgs({
    options: {
      host: { type: "string", default: "127.0.0.1" },
      port: { type: "string", default: "8000" },
      "log-level": { type: "string", default: "warning" },
    },
  });
  const level = LOG_LEVELS[values["log-level"]];
  if (!level) {
    throw new Error(
      `--log-level is one of ${Object.keys(LOG_LEVELS).join(", ")}, not "${values["log-level"]}".`,
    );
  }
  const log = openLogger({ level, asJson: false });

  // Handled before anything is opened, the delay first. Both are texts, so an exit code of "0"
  // counts as set and ends the process, too.
  const { STAND_IN_START_DELAY_MS: delay, STAND_IN_EXIT_CODE: exitCode } = process.env;
  if (delay) await pause(Number(delay));
  if (exitCode) process.exit(Number(exitCode));

  const openEngine = engineOpener(process.env, log);
  const automations = serveAutomations({ env: process.env, host: values.host, log, openEngine });
  const server = createServer(automations.listener);
  // Longer than the proxies in front keep a connection: who closes last never cuts a request off.
  server.keepAliveTimeout = 150_000;
  // A port that is taken is reported by this event, not by an exception, so the catch at the end
  // would never see it.
  server.on("error", (error) => {
    log.error(`Cannot listen: ${error.message}`);
    process.exit(1);
  });
  server.listen(Number(values.port), values.host, () => {
    const { port } = server.address() as AddressInfo;
    log.info(`Listening on http://${values.host}:${port}`);
  });
  // Without closing the connections, idle ones could hold the process for as long as the
  // keep-alive time. Nothing calls exit here: the process ends once nothing is left to do.
  const stop = () => {
    server.close();
    server.closeAllConnections();
    void automations.close();
  };
  process.on("SIGINT", stop).on("SIGTERM", stop);
}

try {
  await start();
} catch (error) {
  console.error(error instanceof Error ? error.message : error);
  process.exitCode = 1;
}
