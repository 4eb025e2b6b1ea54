import {
  type AgentRequestMethod,
  type AgentRequestParamsByMethod,
  type AgentRequestResponsesByMethod,
  client,
  type InitializeResponse,
  methods,
  ndJsonStream,
  PROTOCOL_VERSION,
  RequestError,
  type RequestPermissionRequest,
  type RequestPermissionResponse,
  type SessionUpdate,
} from "@agentclientprotocol/sdk";
import {
  startProgram,
  type ProgramOptions,
} from "../../../server-kit/src/programs/start-program.ts";
import { AgentFailure } from "../agent-failure.ts";
import { VERSION } from "../http/information-routes.ts";

/** The first start may have to download the program. */
const HANDSHAKE_MS = 180_000;
/** So many of an agent's updates may wait to be recorded. Then its next words wait in its own pipe. */
const MAX_WAITING_UPDATES = 100;
/** The protocol's code for an agent that wants a sign-in first. */
const AUTHENTICATION_REQUIRED = -32000;

/** Who follows a session of the agent. */
type SessionListener = {
  /** May settle later, but never fails. */
  update(update: SessionUpdate): Promise<void> | void;
  askPermission(request: RequestPermissionRequest): Promise<RequestPermissionResponse>;
};

type Limits = {
  /** The code of the failure that the user gets to see. */
  code: "ACPInitError" | "ACPPromptError";
  signal?: AbortSignal;
  withinMs?: number;
};

export type ConnectedAgent = {
  about: InitializeResponse;
  /** Whatever goes wrong becomes an `AgentFailure`, unless the signal has fired. */
  request<Method extends AgentRequestMethod>(
    method: Method,
    params: AgentRequestParamsByMethod[Method],
    limits: Limits,
  ): Promise<AgentRequestResponsesByMethod[Method]>;
  /** Asks the agent to end its turn. */
  cancel(sessionId: string): void;
  listen(sessionId: string, listener: SessionListener): () => void;
  isRunning(): boolean;
  end(): Promise<void>;
};

/** Starts an agent's program and greets it. Ends the program again when that fails. */
export async function connectAgent(
  options: ProgramOptions,
  signal: AbortSignal,
): Promise<ConnectedAgent> {
  signal.throwIfAborted();
  const { name } = options;
  const program = await startProgram(options).catch((error: unknown) => {
    throw new AgentFailure("ACPSpawnError", describe(error));
  });
  const listeners = new Map<string, SessionListener>();
  const waiting = new Set<Promise<void>>();
  const paced = new TransformStream<Uint8Array, Uint8Array>({
    async transform(chunk, controller) {
      if (waiting.size > MAX_WAITING_UPDATES) await Promise.all(waiting);
      controller.enqueue(chunk);
    },
  });
  const connection = client({ name: "agent-tavrel" })
    .onNotification(methods.client.session.update, ({ params }) => {
      const taken = listeners.get(params.sessionId)?.update(params.update);
      if (!taken) return;
      waiting.add(taken);
      void taken.then(() => waiting.delete(taken));
    })
    .onRequest(
      methods.client.session.requestPermission,
      ({ params }) =>
        listeners.get(params.sessionId)?.askPermission(params) ?? {
          outcome: { outcome: "cancelled" },
        },
    )
    .connect(ndJsonStream(program.input, program.output.pipeThrough(paced)));

  const request: ConnectedAgent["request"] = async (method, params, limits) => {
    const { code, withinMs } = limits;
    const time = withinMs === undefined ? undefined : AbortSignal.timeout(withinMs);
    const signals = [limits.signal, time].filter((each) => each !== undefined);
    try {
      return await connection.agent.request(method, params, {
        cancellationSignal: AbortSignal.any(signals),
        stopWaitingOnCancel: true,
      });
    } catch (error) {
      // Without its connection the program is of no more use.
      if (connection.signal.aborted) await program.end();
      limits.signal?.throwIfAborted();
      if (error instanceof RequestError && error.code === AUTHENTICATION_REQUIRED) {
        throw new AgentFailure(
          "ACPAuthRequired",
          `${name} is not signed in. Sign in to it in a terminal on this machine, or save its credentials in the agent's settings. Then send your message again.`,
        );
      }
      if (!connection.signal.aborted && !time?.aborted) {
        throw new AgentFailure(code, `${name} reports: ${describe(error)}`);
      }
      const reason = connection.signal.aborted
        ? `${name} has stopped unexpectedly.`
        : `${name} gave no answer within ${(withinMs ?? 0) / 1000} seconds.`;
      throw new AgentFailure(code, `${reason} ${program.describeEnd()}`.trim());
    }
  };

  try {
    const greeting = {
      protocolVersion: PROTOCOL_VERSION,
      clientInfo: { name: "agent-tavrel", title: "Agent Tavrel", version: VERSION },
      clientCapabilities: {},
    };
    const limits = { code: "ACPInitError", signal, withinMs: HANDSHAKE_MS } as const;
    const about = await request(methods.agent.initialize, greeting, limits);
    if (about.protocolVersion !== PROTOCOL_VERSION) {
      throw new AgentFailure(
        "ACPInitError",
        `${name} speaks version ${about.protocolVersion} of the protocol, this server version ${PROTOCOL_VERSION}.`,
      );
    }
    return {
      about,
      request,
      cancel: (sessionId) =>
        void connection.agent.notify(methods.agent.session.cancel, { sessionId }).catch(() => {}),
      listen(sessionId, listener) {
        listeners.set(sessionId, listener);
        return () => listeners.delete(sessionId);
      },
      isRunning: program.isRunning,
      end: program.end,
    };
  } catch (error) {
    await program.end();
    throw error;
  }
}

function describe(error: unknown): string {
  if (!(error instanceof Error)) return String(error);
  // Many agents put what really happened into the data.
  const data = error instanceof RequestError ? error.data : undefined;
  if (!data) return error.message;
  return `${error.message} (${typeof data === "string" ? data : JSON.stringify(data)})`;
}
