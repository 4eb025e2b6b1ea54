/*
 * Builds the record that a conversation begins with, from the start request and the settings.
 * `launch` first settles the agent: a request with an `agent` describes its own, any other names a
 * stored profile. `newRecord` then adds the models to choose from, keeps the secrets that the
 * profile admits, and seals those and the secret fields of the request. It returns the record
 * without storing it.
 */
import type { ConversationInfo } from "@velquin/agent-server-client";
import { sealSecrets } from "../../../server-kit/src/secrets/sealed-secrets.ts";
import { secretFields } from "../settings/secret-fields.ts";
import type { ConversationContext } from "./conversation-context.ts";
import type { ConversationRecord, StartRequest } from "./conversation-record.ts";
import { sealValues } from "./conversation-secrets.ts";
import { availableLlmProfiles } from "./open-llm-profiles.ts";

/**
 * Each secret field `f` gives two paths, `agent.llm.f` and `agent.condenser.llm.f`, as both models
 * bring credentials of their own.
 */
const PLANNER_SECRETS = secretFields.llm.flatMap((field) => [
  `agent.llm.${field}`,
  `agent.condenser.llm.${field}`,
]);

/** The record of a conversation that begins. Throws an `ApiError` 422 when its profile is gone. */
export function newRecord(
  start: StartRequest,
  id: string,
  context: ConversationContext,
): ConversationRecord {
  // The first message and the secrets are taken out, so the `request` kept in the record holds
  // neither; the secrets get their own sealed place below.
  const { initial_message: _, secrets = {}, ...request } = start;
  const { agent, profile } = launch(start, context);
  const own = profile && context.settings.ownAgentProfile(profile.agent_profile_id);
  const routes = availableLlmProfiles(own, context.settings).map((name) => ({
    name,
    profile_name: name,
    model: context.settings.modelName(name),
  }));
  const refs = profile?.secret_refs;
  // Without a list every secret stays, while an empty list admits none. With the list ["A"] and
  // the secrets A and B, just A is kept.
  const attached = Object.entries(secrets).filter(([name]) => refs?.includes(name) ?? true);
  // Read once, so that both times in the record are equal.
  const now = new Date().toISOString();
  // `hasOwnPolicy` compares the kinds alone: a policy of the same kind with other details does not
  // count as the conversation's own.
  return {
    info: {
      id,
      title: null,
      created_at: now,
      updated_at: now,
      execution_status: "idle",
      sandbox_status: null,
      agent,
      workspace: { working_dir: start.workspace.working_dir },
      tags: {
        ...start.tags,
        ...(profile && {
          agentprofileid: profile.agent_profile_id,
          agentprofilerevision: String(profile.revision),
        }),
      },
      max_budget_per_run: start.max_budget_per_run ?? null,
      parent_conversation_id: start.parent_conversation_id ?? null,
      sub_conversation_ids: [],
      launched_agent_profile: profile,
      secret_registry: { secret_sources: {} },
    },
    request: sealSecrets(request, {
      fields: PLANNER_SECRETS,
      stored: null,
      secrets: context.secrets,
    }) as StartRequest,
    profile: own,
    hasOwnPolicy:
      start.confirmation_policy.kind !== context.settings.runRules().confirmation_policy.kind,
    secrets: sealValues(Object.fromEntries(attached), context),
    router: { enabled: true, routes, selection: { mode: "auto" } },
  };
}

/** What a request says about the agent. */
export function launch(start: StartRequest, context: ConversationContext): Launch {
  // The two shapes of a request are told apart by the presence of the `agent` key, not by its
  // value.
  return "agent" in start ? planner(start) : profileAgent(start, context);
}

type Launch = {
  agent: ConversationInfo["agent"];
  profile: ConversationInfo["launched_agent_profile"];
};

function planner({ agent }: Extract<StartRequest, { agent: unknown }>): Launch {
  const model = String(agent.llm.model);
  return { agent: { kind: "Agent", llm: { model }, mcp_config: {} }, profile: null };
}

function profileAgent(
  request: Extract<StartRequest, { agent_profile_id: string }>,
  { settings }: ConversationContext,
): Launch {
  const { agent_profile_id: id, agent_launch_additions: additions } = request;
  // Has to come before the lookup, so that a missing profile is reported to the client as such,
  // and not by the plain error below.
  settings.checkAgentProfile(id);
  const profile = settings.agentProfile(id);
  if (!profile) throw new Error(`There is no agent profile ${id}.`);
  const { acpServer, acpModel, revision, secretRefs } = profile;
  // A model profile selected for this start wins over the model of the agent profile.
  const chosen = additions?.selected_llm_profile_ref;
  return {
    agent: {
      kind: profile.agentKind === "acp" ? "ACPAgent" : "Agent",
      llm: { model: chosen ? settings.modelName(chosen) : profile.model },
      ...(acpServer && { acp_server: acpServer }),
      ...(acpModel && { acp_model: acpModel }),
      mcp_config: profile.mcpConfig,
    },
    profile: { agent_profile_id: id, revision, secret_refs: secretRefs },
  };
}
