import { existsSync } from "node:fs";
import { createServer } from "node:http";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { parseArgs } from "node:util";
import { openLogger } from "../../server-kit/src/http/logger.ts";
import { endPrograms } from "../../server-kit/src/programs/end-with-server.ts";
import { startServer } from "./start-server.ts";

/** The launcher kills what is still there 3 s after it has asked for a stop. */
const STOP_WITHIN_MS = 2500;

const environment = process.env;
const log = openLogger({
  level: environment.LOG_LEVEL ?? "WARNING",
  asJson: environment.LOG_JSON === "true",
});

/** This server knows the module's tools by itself; whoever forgot to bring it has to hear of it. */
function checkModules(names: string): void {
  for (const name of names.split(",").filter(Boolean)) {
    const file = join(environment.VQ_EXTRA_PYTHON_PATH ?? ".", `${name}.py`);
    if (!existsSync(file)) throw new Error(`The tool module ${file} does not exist.`);
  }
}

async function start(): Promise<void> {
  const { values } = parseArgs({
    options: {
      host: { type: "string", default: "127.0.0.1" },
      port: { type: "string", default: "8000" },
      "import-modules": { type: "string", default: "" },
    },
  });
  const port = Number(values.port);
  checkModules(values["import-modules"]);

  const [condition, value] = (environment.VQ_STAND_IN_START ?? "").split("=");
  if (condition === "exit") process.exit(Number(value));
  if (condition === "delay") await sleep(Number(value));
  if (condition === "silent") {
    createServer(() => {}).listen(port, values.host);
    return;
  }

  const server = await startServer({ host: values.host, port, environment, log });
  log.info(`The agent server answers on ${server.address}`);

  let isStopping = false;
  const stop = async () => {
    // A second request must not cut the stop short: the wrapper around this program passes on its own.
    if (isStopping) return;
    isStopping = true;
    setTimeout(() => process.exit(), STOP_WITHIN_MS).unref();
    await server.close();
    await endPrograms();
    process.exit();
  };
  process.on("SIGTERM", () => void stop()).on("SIGINT", () => void stop());
}

// One request that goes wrong must not end the work of every conversation.
const reportUnexpected = (error: unknown) => {
  log.error(`Unexpected: ${error instanceof Error ? error.stack : String(error)}`);
};
process.on("unhandledRejection", reportUnexpected);
process.on("uncaughtException", reportUnexpected);

try {
  await start();
} catch (error) {
  log.error(error instanceof Error ? error.message : String(error));
  process.exit(1);
}
