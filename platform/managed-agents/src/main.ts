/*
 * Starts the provider with settings from the environment and closes it on a signal.
 */
import { openLogger } from "../../server-kit/src/http/logger.ts";
import { startManagedAgents } from "./start-managed-agents.ts";

const {
  STAND_IN_PORT = "18011",
  STAND_IN_GUEST,
  STAND_IN_STEP_MS = "500",
  STAND_IN_CONTROL,
  LOG_LEVEL = "INFO",
} = process.env;

const log = openLogger({ level: LOG_LEVEL, asJson: false });
const provider = await startManagedAgents({
  port: Number(STAND_IN_PORT),
  guest: STAND_IN_GUEST || null,
  stepMs: Number(STAND_IN_STEP_MS),
  isControlled: STAND_IN_CONTROL === "1",
  log,
});
log.info(`The provider of managed agents answers on ${provider.address}`);

for (const signal of ["SIGINT", "SIGTERM"] as const) {
  // The handler is gone after its first call, so the same signal again ends the process even if
  // closing hangs.
  process.once(signal, () => void provider.close());
}
