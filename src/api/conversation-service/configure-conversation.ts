/*
 * Reads and changes what a conversation works with: its LLM profiles and model router, its
 * secrets, its MCP servers and its ACP model. Router and profile calls go to the runtime of the
 * conversation, which the caller may pass along. ACP changes go through the cloud's proxy when a
 * cloud is active, and otherwise straight to the agent server. The router has to know a profile as
 * a route before it can switch to it, and a profile saved on a cloud may first borrow a key from
 * another one.
 */
import type {
  ConversationClient,
  ConversationInfo,
  LlmProfileList,
  ModelRouter,
  ProfileChange,
  ProfilesClient,
  SaveLlmProfileRequest,
} from "@velquin/agent-server-client";
import { isCloudActive } from "#/api/cloud/active-cloud-backend.ts";
import { callCloudProxy } from "#/api/cloud/proxy.ts";
import { ProfilesService } from "#/api/llm-profiles/profiles-service.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { isVelquinProviderModel } from "#/utils/profiles/is-velquin-provider-model.ts";
import {
  type ConversationRuntime,
  getConversationProfilesClient,
  getConversationRuntimeClient,
  openActiveClient,
} from "./conversation-runtime.ts";

export async function getModelRouter(
  conversationId: string,
  runtime?: ConversationRuntime,
): Promise<ModelRouter> {
  const client = await getConversationRuntimeClient(conversationId, runtime);
  return client.getModelRouter(conversationId);
}

/** A route has the name of its LLM profile. */
async function ensureRoute(
  client: ConversationClient,
  conversationId: string,
  profileName: string,
): Promise<ModelRouter> {
  const router = await client.getModelRouter(conversationId);
  // Looking first makes a repeated call harmless: a known name returns the router as it is,
  // without a second route.
  if (router.routes.some(({ name }) => name === profileName)) return router;
  return client.addModelRouterRoute(conversationId, profileName, profileName);
}

export async function addModelRouterRoute(
  conversationId: string,
  profileName: string,
  runtime?: ConversationRuntime,
): Promise<ModelRouter> {
  const client = await getConversationRuntimeClient(conversationId, runtime);
  return ensureRoute(client, conversationId, profileName);
}

/**
 * Only names the profile, so that its key stays on the server. Without a conversation the profile is
 * the one of the next conversation.
 */
export async function switchProfile(
  conversationId: string | null | undefined,
  profileName: string,
  runtime?: ConversationRuntime,
): Promise<void> {
  // Null, undefined and an empty id all mean that there is no conversation yet.
  if (!conversationId) {
    await ProfilesService.activateProfile(profileName);
    return;
  }
  const client = await getConversationRuntimeClient(conversationId, runtime);
  // Must be finished before the switch, which picks a route by name. The first switch to a profile
  // adds that route, later ones find it.
  await ensureRoute(client, conversationId, profileName);
  await client.switchModelRouter(conversationId, profileName);
}

export async function listConversationLlmProfiles(
  conversationId: string,
  runtime?: ConversationRuntime,
): Promise<LlmProfileList> {
  return (await getConversationProfilesClient(conversationId, runtime)).listProfiles();
}

export async function saveConversationLlmProfile(
  conversationId: string,
  profileName: string,
  request: SaveLlmProfileRequest,
  runtime?: ConversationRuntime,
): Promise<ProfileChange> {
  // Read before the wait for the client, so that a switch of backend during it doesn't change how
  // this request is treated.
  const isCloud = isCloudActive();
  const client = await getConversationProfilesClient(conversationId, runtime);
  const completed = isCloud
    ? await addRuntimeVelquinCredentialIfNeeded(client, profileName, request)
    : request;
  return client.saveProfile(profileName, completed);
}

/**
 * The key for the product's own models comes from the cloud, so the user has none to type. Another
 * profile of the same runtime may hold it.
 */
async function addRuntimeVelquinCredentialIfNeeded(
  client: ProfilesClient,
  profileName: string,
  request: SaveLlmProfileRequest,
): Promise<SaveLlmProfileRequest> {
  const { llm } = request;
  // A key that the user did type is kept, but one of mere spaces counts as missing.
  if (!isVelquinProviderModel(llm.model) || llm.api_key?.trim()) return request;
  // The search is a help and no condition: if the list or a profile can't be read, the save still
  // goes on.
  const list = await client.listProfiles().catch(() => null);
  const others = list?.profiles.map(({ name }) => name).filter((name) => name !== profileName);
  // The active profile is tried first, and the set keeps it from being read again among the
  // others. If the list failed, the one entry is undefined and is passed over. The active profile
  // may be the one being saved, whose stored key is then used again.
  for (const name of new Set([list?.active_profile, ...(others ?? [])])) {
    // The key is asked for in encrypted form and goes into the new profile that way, so its plain
    // text isn't needed here.
    const profile = name
      ? await client.getProfile(name, { exposeSecrets: "encrypted" }).catch(() => null)
      : null;
    const { model, api_key, base_url } = profile?.config ?? {};
    if (!isVelquinProviderModel(model) || !api_key?.trim()) continue;
    // An address in the request wins. Otherwise the key brings along the address it was stored
    // with, and if both are blank the request's field stays untouched.
    const address = llm.base_url?.trim() ? llm.base_url : base_url?.trim();
    return {
      ...request,
      llm: { ...llm, api_key: api_key.trim(), ...(address && { base_url: address }) },
    };
  }
  // Nothing fitting was found, so the profile is saved without a key instead of being refused.
  return request;
}

/** The saved secrets that the agent may use. */
export async function getConversationSecretRefs(
  conversationId: string,
  runtime?: ConversationRuntime,
): Promise<{ names: string[]; includesAllSavedSecrets: boolean }> {
  const client = await getConversationRuntimeClient(conversationId, runtime);
  const info: Partial<ConversationInfo> = await client.getConversation(conversationId);
  const sources = info.secret_registry?.secret_sources;
  // A registry is the final word even when it is empty: {} means no secrets, and the profile isn't
  // asked.
  if (sources) return { names: Object.keys(sources), includesAllSavedSecrets: false };
  // Null and undefined differ here. Null stands for all saved secrets, a list for just those
  // names, and a missing field for none.
  const references = info.launched_agent_profile?.secret_refs;
  return { names: references ?? [], includesAllSavedSecrets: references === null };
}

/** By name. Empty for a cloud, which doesn't tell. */
export async function getConversationMcpConfig(
  conversationId: string,
): Promise<Record<string, unknown>> {
  if (isCloudActive()) return {};
  const info: Partial<ConversationInfo> = await openActiveClient().getConversation(conversationId);
  return info.agent?.mcp_config ?? {};
}

/** The cloud also takes a change while the conversation's sandbox doesn't run. */
export function postToCloud(conversationId: string, action: string, body: object) {
  // The id is encoded because it becomes one part of the path, where a slash would lead to another
  // address. The action is put in as it is, so callers pass fixed names.
  const path = `/api/v1/app-conversations/${encodePathSegment(conversationId)}/${action}`;
  return callCloudProxy({ method: "POST", path, body });
}

export async function switchAcpModel(conversationId: string, model: string): Promise<void> {
  await (isCloudActive()
    ? postToCloud(conversationId, "switch_acp_model", { model })
    : openActiveClient().switchAcpModel(conversationId, model));
}

export async function switchAcpEffort(conversationId: string, effort: string): Promise<void> {
  await (isCloudActive()
    ? postToCloud(conversationId, "switch_acp_effort", { effort })
    : openActiveClient().switchAcpEffort(conversationId, effort));
}
