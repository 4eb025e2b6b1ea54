/*
 * Starts the cloud with settings from the environment, each with a default or an off state, and
 * closes it on a signal to stop.
 */
import { openLogger } from "../../server-kit/src/http/logger.ts";
import { startCloud } from "./start-cloud.ts";

const {
  STAND_IN_PORT = "18010",
  STAND_IN_PUBLIC_URL = "https://cloud.velquin.example",
  STAND_IN_KEYS = "cloud-key-personal=org-1,cloud-key-team=org-2,cloud-key-legacy=",
  STAND_IN_RUNTIME_URL = "http://127.0.0.1:18000",
  STAND_IN_RUNTIME_KEY = "",
  STAND_IN_WEB_URL,
  STAND_IN_CONTROL,
  LOG_LEVEL = "INFO",
} = process.env;

const log = openLogger({ level: LOG_LEVEL, asJson: false });
/**
 * An entry such as k=org-1 ties a key to an organisation; with nothing after the equals sign the
 * key gets null.
 */
const keys = STAND_IN_KEYS.split(",").map((entry): [string, string | null] => {
  const [key = "", organization = ""] = entry.split("=");
  return [key, organization || null];
});

const cloud = await startCloud({
  port: Number(STAND_IN_PORT),
  publicUrl: STAND_IN_PUBLIC_URL,
  keys: new Map(keys),
  runtime: { host: STAND_IN_RUNTIME_URL, apiKey: STAND_IN_RUNTIME_KEY },
  webUrl: STAND_IN_WEB_URL ?? null,
  isControlled: STAND_IN_CONTROL === "1",
  log,
});
log.info(`The cloud answers on ${cloud.address}`);

// Each handler runs once, so a second signal of the same kind ends the process at once, even if
// closing hangs.
for (const signal of ["SIGINT", "SIGTERM"] as const) process.once(signal, () => void cloud.close());
