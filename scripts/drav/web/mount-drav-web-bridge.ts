import { join } from "node:path";
import { DEFAULT_BIND_HOST, isLoopbackBind } from "../../bind-host.ts";
import { messageOf } from "../../stack/errors.ts";
import { resolveStateDirectory } from "../../stack/state-directory.ts";
import { openSecretStore } from "../credentials/secret-store.ts";
import { createDravTunnelBridge } from "../drav-tunnel-bridge.ts";
import { createDravWebBridge, type DravWebBridge } from "./drav-web-bridge.ts";

const warn = (message: string) => console.warn(`[drav-web] ${message}`);

type Options = {
  env?: NodeJS.ProcessEnv;
  /** The address that the server listens on. */
  host?: string;
  sessionApiKey?: string | null;
};

/** Gives a server of the page its managed agents: when asked with DRAV_WEB=1, and behind a key. */
export function mountDravWebBridge({
  env = process.env,
  host = DEFAULT_BIND_HOST,
  sessionApiKey = null,
}: Options = {}): DravWebBridge | null {
  if (env.DRAV_WEB !== "1") {
    warnOfMistakes(env);
    return null;
  }
  const key = env.DRAV_WEB_KEY?.trim() || sessionApiKey?.trim();
  if (!key) {
    const reason = isLoopbackBind(host) ? "no key" : `no key and bind host ${host} is not loopback`;
    warn(`${reason}; not mounting /drav/* (set DRAV_WEB_KEY or --session-api-key).`);
    return null;
  }

  const stateDirectory = findStateDirectory(env);
  const directory = stateDirectory && join(stateDirectory, "digitalocean");
  const secretKey = env.VQ_SECRET_KEY?.trim() || null;
  const service = createDravTunnelBridge({
    userDataPath: directory,
    secrets: openSecretStore({ directory, secretKey, env }),
    env,
  });
  if (env.DRAV_TOKEN) {
    service
      .savePat({ token: env.DRAV_TOKEN, label: "DRAV_TOKEN" })
      .catch((error: unknown) => warn(`DRAV_TOKEN was not accepted: ${messageOf(error)}`));
  }
  return createDravWebBridge({ service, key, host, env });
}

/** Servers that were never meant to have it say nothing. */
function warnOfMistakes({ DRAV_WEB = "", DRAV_TOKEN }: NodeJS.ProcessEnv): void {
  const advice = `is not "1"; not mounting /drav/* (set DRAV_WEB=1).`;
  if (DRAV_WEB) {
    if (DRAV_WEB.trim() !== "0") warn(`DRAV_WEB=${JSON.stringify(DRAV_WEB)} ${advice}`);
  } else if (DRAV_TOKEN?.trim()) {
    warn(`DRAV_TOKEN is set but DRAV_WEB ${advice}`);
  }
}

/** Some containers run as a user without a home: sign-ins then end with the process. */
function findStateDirectory(env: NodeJS.ProcessEnv): string | null {
  if (env.DRAV_STATE_DIR?.trim()) return env.DRAV_STATE_DIR.trim();
  try {
    return resolveStateDirectory(env);
  } catch {
    return null;
  }
}
