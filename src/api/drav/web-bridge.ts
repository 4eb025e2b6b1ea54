import OPERATIONS from "../../../config/drav-operations.json";
import { isServedOriginHost } from "#/api/agent-server-config.ts";
import {
  getEffectiveLocalBackend,
  getRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import type { Backend } from "#/api/backend-registry/backend.ts";
import { getBakedSessionApiKey } from "#/api/backend-registry/page-config.ts";
import { type DravBridge, getDravBridge } from "./get-drav-bridge.ts";

const DRAV_WEB_HEALTH_PATH = "/drav/health";
const DRAV_WEB_RPC_PATH = "/drav/rpc/";
const DRAV_WEB_PROBE_TIMEOUT_MS = 1500;

/** In place of "signInWithOAuth", which would open a window on the machine of the server. */
const SIGN_IN_STEPS = ["beginSignIn", "awaitSignIn", "completeSignIn", "cancelSignIn"];

type DravOperation = (...args: unknown[]) => Promise<unknown>;
type DravWebBridgeClient = Record<string, DravOperation> & DravBridge;

export class DravWebBridgeError extends Error {
  override readonly name = "DravWebBridgeError";
  /** Like that of an HTTP answer. */
  readonly status: number;

  constructor(message: string, status: number) {
    super(message);
    this.status = status;
  }
}

/** Whether the server at this address can work with managed agents. "" is the page's own origin. */
export async function probeDravWebBridge(
  baseAddress = "",
  timeout = DRAV_WEB_PROBE_TIMEOUT_MS,
): Promise<boolean> {
  try {
    const signal = AbortSignal.timeout(timeout);
    const response = await fetch(baseAddress + DRAV_WEB_HEALTH_PATH, { signal });
    const health = (await response.json()) as { ok?: unknown } | null;
    return response.ok && health?.ok === true;
  } catch {
    return false;
  }
}

function readServedOriginKey(backend: Backend | null): string {
  const isServed = backend?.kind === "local" && isServedOriginHost(backend.host);
  return isServed ? backend.apiKey.trim() : "";
}

/** The session key belongs to the page's own origin and goes nowhere else. */
export function getDravWebBridgeHeaders(baseAddress = ""): Record<string, string> {
  if (baseAddress && !isServedOriginHost(baseAddress)) return {};
  const key =
    getBakedSessionApiKey() ??
    [getEffectiveLocalBackend(), ...getRegisteredBackends()].map(readServedOriginKey).find(Boolean);
  return key ? { "X-Session-API-Key": key } : {};
}

type DravRpcAnswer = {
  result?: unknown;
  error?: { message?: string; status?: number };
};

async function callDravWebBridge(baseAddress: string, operation: string, args: unknown[]) {
  const response = await fetch(baseAddress + DRAV_WEB_RPC_PATH + operation, {
    method: "POST",
    headers: { "Content-Type": "application/json", ...getDravWebBridgeHeaders(baseAddress) },
    body: JSON.stringify({ args }),
  });
  const answer = (await response.json().catch(() => null)) as DravRpcAnswer | null;
  if (response.ok) return answer?.result;
  throw new DravWebBridgeError(
    answer?.error?.message ?? `${response.status} ${response.statusText}`,
    answer?.error?.status ?? response.status,
  );
}

/** Offers what the desktop window's bridge offers, over HTTP. */
export function createDravWebBridgeClient(baseAddress = ""): DravWebBridgeClient {
  const operations = [...OPERATIONS, ...SIGN_IN_STEPS].map((operation): [string, DravOperation] => [
    operation,
    (...args) => callDravWebBridge(baseAddress, operation, args),
  ]);
  const bridge = Object.fromEntries(operations) as DravWebBridgeClient;
  bridge.signInWithOAuth = async () => {
    throw new DravWebBridgeError("Use beginSignIn in the browser.", 400);
  };
  return bridge;
}

/** Gives the page its managed agents where the server has them. A desktop window brings its own. */
export async function installDravWebBridge(): Promise<boolean> {
  if (getDravBridge() || !(await probeDravWebBridge())) return false;
  globalThis.dravBridge = createDravWebBridgeClient();
  return true;
}
