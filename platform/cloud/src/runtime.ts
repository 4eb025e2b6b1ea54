import {
  AgentProfilesClient,
  BashClient,
  ConversationClient,
  HttpError,
  LLMMetadataClient,
  ProfilesClient,
  ServerClient,
  SkillsClient,
} from "@velquin/agent-server-client";
import { forward, ProxyRequest } from "../../server-kit/src/http/forward.ts";
import { ApiError, type ApiAnswer, type ApiRequest } from "../../server-kit/src/http/route.ts";

export type Runtime = ReturnType<typeof openRuntime>;

/** The agent server that plays every sandbox. */
export function openRuntime({ host, apiKey }: { host: string; apiKey: string }) {
  const options = { host, apiKey };
  return {
    host,
    apiKey,
    conversations: new ConversationClient(options),
    agentProfiles: new AgentProfilesClient(options),
    bash: new BashClient(options),
    models: new LLMMetadataClient(options),
    llmProfiles: new ProfilesClient(options),
    server: new ServerClient(options),
    skills: new SkillsClient(options),

    /** Lets the runtime answer a request of the cloud. */
    async pass(
      { signal }: ApiRequest,
      request: { method?: string; path: string; body?: unknown },
    ): Promise<ApiAnswer> {
      const headers = { "X-Session-API-Key": apiKey };
      const wanted = ProxyRequest.parse({ ...request, host, headers });
      const answer = await forward(wanted, { headers: {}, signal });
      // A page takes a 401 of the cloud for the end of its own sign-in.
      if (answer.status === 401) throw new ApiError(502, "The sandbox refused the cloud's key.");
      return answer;
    },
  };
}

/** A sentence for the user on why the runtime did not do what it should. */
export function describeFailure(error: unknown): string {
  if (error instanceof HttpError) {
    const { detail } = Object(error.response) as { detail?: unknown };
    return typeof detail === "string" ? detail : `The sandbox answered ${error.status}.`;
  }
  return error instanceof Error ? error.message : String(error);
}

export function refuse(error: unknown): never {
  throw new ApiError(502, describeFailure(error));
}
