import type { QueryClient } from "@tanstack/react-query";
import type { AgentProfile } from "@velquin/agent-server-client";
import {
  AgentProfilesService,
  WELL_KNOWN_DEFAULT_AGENT_PROFILE_NAME,
} from "#/api/agent-profiles/agent-profiles-service.ts";
import { getActiveBackend } from "#/api/backend-registry/active-backend-store.ts";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { type ActiveBackend, isNoBackend } from "#/api/backend-registry/backend.ts";
import { connect, type Connected } from "#/api/connect.ts";
import { AGENT_PROFILES_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import type { AgentProfileChange } from "#/utils/profiles/agent-profile-changes.ts";
import { editStoredProfile } from "#/utils/profiles/edit-stored-profile.ts";
import { runInTurn } from "#/utils/data/run-in-turn.ts";
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";
import { settleAll } from "#/utils/data/settle-all.ts";
import { reportFailedChange } from "#/hooks/report-failed-change.ts";

type JobOptions = {
  /**
   * Where the names in the change belong. Whoever waits for a request before the job hands in the
   * backend that it began with; absent, it is the one that is active now.
   */
  environment?: ActiveBackend;
  /** Takes the place of the message to the user. */
  onError?: (error: unknown) => void;
  /** Lets the job's promise fail, without a message to the user. */
  throwOnError?: boolean;
};

type Profiles = Connected<typeof AgentProfilesService>;

/**
 * A save replaces the whole profile, so two changes of one profile at the same time would lose one of
 * them. All that read, change and save profiles in the background take turns here.
 */
export function takeAgentProfileTurn<Result>(job: () => Promise<Result>): Promise<Result> {
  return runInTurn("agent-profiles", job);
}

/** The write tells whether it has saved anything. */
async function enqueue(
  queryClient: QueryClient,
  write: (profiles: Profiles) => Promise<boolean>,
  { environment = getActiveBackend(), onError, throwOnError = false }: JobOptions,
): Promise<void> {
  if (isNoBackend(environment.backend)) return;
  try {
    const connected = connect(environment, AgentProfilesService);
    const hasSaved = await takeAgentProfileTurn(() => write(connected));
    if (!hasSaved) return;
    await queryClient.invalidateQueries({ queryKey: AGENT_PROFILES_QUERY_KEYS.all });
  } catch (error) {
    console.error("Failed to update agent profiles:", error);
    if (throwOnError) throw error;
    if (onError) return onError(error);
    const message = i18n.t(I18nKey.SETTINGS$DEFAULT_PROFILE_NOT_UPDATED);
    reportFailedChange(queryClient, new Error(message));
  }
}

/** As it is stored, so that it can be saved again; null when there is none of that name. */
export async function readProfile(name: string, profiles: Profiles): Promise<AgentProfile | null> {
  try {
    const { profile } = await profiles.getProfile(name, "encrypted");
    return profile;
  } catch (error) {
    if (isSdkHttpStatusError(error, 404)) return null;
    throw error;
  }
}

async function changeProfile(
  name: string,
  change: AgentProfileChange,
  profiles: Profiles,
): Promise<boolean> {
  const stored = await readProfile(name, profiles);
  const patch = stored && change(stored);
  if (!patch) return false;
  await profiles.saveProfile(name, editStoredProfile(stored, patch));
  return true;
}

/** Changes one profile, on a backend of any kind. */
export async function updateAgentProfile(
  queryClient: QueryClient,
  name: string,
  change: AgentProfileChange,
  options: JobOptions = {},
): Promise<void> {
  await enqueue(queryClient, (profiles) => changeProfile(name, change, profiles), options);
}

/** What the settings say holds for conversations only once the profiles repeat it. */
const mustFollowSettings = ({ environment = getActiveBackend() }: JobOptions) =>
  offers(environment.backend, "profilesOnly");

/** Changes the profile "default" of an agent server, which follows the settings. */
export async function updateDefaultAgentProfile(
  queryClient: QueryClient,
  change: AgentProfileChange,
  options: JobOptions = {},
): Promise<void> {
  if (!mustFollowSettings(options)) return;
  await updateAgentProfile(queryClient, WELL_KNOWN_DEFAULT_AGENT_PROFILE_NAME, change, options);
}

/** Changes every profile of an agent server. */
export async function updateAllAgentProfiles(
  queryClient: QueryClient,
  change: AgentProfileChange,
  options: JobOptions = {},
): Promise<void> {
  if (!mustFollowSettings(options)) return;
  const changeAll = async (connected: Profiles) => {
    const { profiles } = await connected.listProfiles();
    const changes = await settleAll(
      profiles.map(({ name }) => changeProfile(name, change, connected)),
    );
    return changes.includes(true);
  };
  await enqueue(queryClient, changeAll, options);
}
