/*
 * Turns calls from the screens into named analytics events. Each entry of a table builds an
 * event's name and properties from typed fields, mostly through two small factories, and by hand
 * where a value is computed or keys need another form. createProductTracking wraps every entry in
 * a function that builds the event and passes it to the given sender. The table is also the source
 * of the public type, so a new entry needs no further declaration. Nothing here checks consent or
 * sends by itself; that is left to the sender.
 */
import type { BackendKind } from "#/api/backend-registry/backend.ts";
import { isTaskConversationId } from "#/utils/conversations/conversation-local-storage.ts";
import {
  type BackendTelemetryInput,
  type EventProperties,
  getBackendTelemetryProperties,
} from "./event-properties.ts";

type ProductEvent = { name: string; properties: EventProperties };

/** "conversationId" becomes "conversation_id". What a screen doesn't know is left out. */
function toProperties(fields: object): EventProperties {
  // Only undefined and the empty string are dropped. False, 0 and null go through, so
  // hasRepository: false is sent as has_repository: false, and a taskId of null as null.
  const known = Object.entries(fields).filter(([, value]) => value !== undefined && value !== "");
  // Each capital gets its own underscore: "llmApiKeySet" becomes "llm_api_key_set", but a run such
  // as "userID" would become "user_i_d". Field names therefore decide the property names, and
  // renaming a field renames what is reported.
  return Object.fromEntries(
    known.map(([name, value]) => [
      name.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`),
      value,
    ]),
  );
}

/**
 * Called in two steps so that the table can state the type of the fields while the name is given
 * as a value. The type isn't checked at run time: an extra field on the passed object would be
 * sent as well.
 */
const event =
  <Fields extends object>(name: string) =>
  (fields: Fields): ProductEvent => ({ name, properties: toProperties(fields) });

const bareEvent = (name: string) => (): ProductEvent => ({ name, properties: {} });

type ConversationStart = {
  /** Or that of the task which prepares the conversation. */
  conversationId: string;
  taskId?: string | null;
  hasRepository: boolean;
  gitProvider?: string | null;
  hasWorkspace: boolean;
  workspaceMode?: string | null;
  hasInitialQuery: boolean;
  agentType?: string | null;
  hasParentConversation: boolean;
  entryPoint?: string;
};

type SavedSettings = {
  llmModel?: string;
  /**
   * Tells only whether a key is set. The key itself must not be put in here, as every field is
   * sent.
   */
  llmApiKeySet: "SET" | "UNSET";
  searchApiKeySet: "SET" | "UNSET";
  remoteRuntimeResourceFactor?: number;
};

type AddedBackend = BackendTelemetryInput & { hasApiKey: boolean; source?: string };
type OnBackend = { backendKind: BackendKind };
type InSetup = { automationId: string };
type SetupEnd = InSetup & { setupMode: string };
type OnboardingStep = {
  step: string;
  stepIndex: number;
  totalSteps: number;
  agent?: string | null;
};

/** All that screens tell of what users do. The names are those of the analytics project. */
const productEvents = {
  trackLoginButtonClick: event<{ provider: string }>("login_button_clicked"),
  // A function rather than a fixed object, so the time is taken at each call and not when the
  // module loads.
  trackUserSignupCompleted: () => ({
    name: "user_signup_completed",
    properties: { signup_timestamp: new Date().toISOString() },
  }),
  // These property names are in capitals: llmModel turns into llm_model and then LLM_MODEL. Empty
  // values are already gone by then.
  trackSettingsSaved: (settings: SavedSettings) => ({
    name: "settings_saved",
    properties: Object.fromEntries(
      Object.entries(toProperties(settings)).map(([name, value]) => [name.toUpperCase(), value]),
    ),
  }),
  // A count of 0 passes the filter and is reported as 0.
  trackMcpConfigUpdated: (counts: { sseServersCount: number; stdioServersCount: number }) => ({
    name: "mcp_config_updated",
    properties: { has_mcp_config: true, ...toProperties(counts) },
  }),
  // The key flag and the source are split off first, so that only the description of the backend
  // reaches getBackendTelemetryProperties. They are spread last and would win over a property of
  // the same name.
  trackBackendAdded: ({ hasApiKey, source, ...backend }: AddedBackend) => ({
    name: "backend_added",
    properties: {
      ...getBackendTelemetryProperties(backend),
      ...toProperties({ hasApiKey, source }),
    },
  }),

  // is_start_task is worked out from the id, because the id may be that of a preparing task
  // instead of a conversation.
  trackConversationCreated: (start: ConversationStart) => ({
    name: "conversation_start_requested",
    properties: {
      ...toProperties(start),
      is_start_task: isTaskConversationId(start.conversationId),
    },
  }),
  trackInitialQuerySubmitted: event<{
    entryPoint: string;
    queryCharacterLength: number;
    replayJsonSize?: number;
  }>("initial_query_submitted"),
  trackUserMessageSent: event<{ sessionMessageCount: number; currentMessageLength: number }>(
    "user_message_sent",
  ),
  trackPushButtonClick: bareEvent("push_button_clicked"),
  trackPullButtonClick: bareEvent("pull_button_clicked"),
  trackCreatePrButtonClick: bareEvent("create_pr_button_clicked"),
  trackDownloadVsCodeButtonClicked: bareEvent("download_via_vscode_button_clicked"),
  trackDownloadTrajectoryButtonClicked: bareEvent("download_trajectory_button_clicked"),
  // The format skips toProperties, so an empty string would be sent as it is.
  trackConversationExported: (format: string) => ({
    name: "conversation_exported",
    properties: { format },
  }),

  trackPrebuiltAutomationEnabled: event<{
    /** None yet while an agent still has to set it up. */
    automationId?: string;
    automationName?: string;
    automationCategory?: string;
  }>("prebuilt_automation_enabled"),
  trackAutomationSetupOpened: event<InSetup & { entryPoint?: string }>("automation_setup_opened"),
  trackAutomationSetupBlocked: event<
    InSetup & { stage: string; reason: string; field?: string; errorCode?: string }
  >("automation_setup_blocked"),
  trackAutomationSetupValidated: event<InSetup>("automation_setup_validated"),
  trackAutomationSetupCreated: event<SetupEnd>("automation_setup_created"),
  trackAutomationSetupFailed: event<SetupEnd>("automation_setup_failed"),
  trackAutomationCreatedButton: event<OnBackend>("automation_created_button"),
  trackAutomationExecuted: event<OnBackend>("automation_executed"),
  trackAutomationDeleted: event<OnBackend>("automation_deleted"),
  trackAutomationDisableButton: event<OnBackend>("automation_disable_button"),
  trackAutomationEdited: event<OnBackend>("automation_edited"),
  trackAutomationExported: event<OnBackend>("automation_exported"),
  trackAutomationActivityLogExported: event<OnBackend & { format: string }>(
    "automation_activity_log_exported",
  ),
  trackAutomationImported: event<OnBackend>("automation_imported"),
  trackGitSyncConfigUpdated: event<OnBackend>("git_sync_config_updated"),
  trackGitSyncTriggered: event<OnBackend>("git_sync_triggered"),

  trackOnboardingStarted: bareEvent("onboarding_started"),
  trackOnboardingStepViewed: event<OnboardingStep>("onboarding_step_viewed"),
  trackOnboardingCompleted: event<{ agent?: string | null }>("onboarding_completed"),
  trackOnboardingSkipped: event<OnboardingStep>("onboarding_skipped"),
  trackOnboardingLinkClicked: event<{
    linkId: string;
    destinationType: string;
    surface: string;
    checklistItem?: string;
    stepId?: string;
    isExternal: boolean;
  }>("onboarding_link_clicked"),
};

type ProductEvents = typeof productEvents;

/** One function for each product event, which hands it on. */
export type ProductTracking = {
  /**
   * Takes the parameters of each builder but returns nothing, so screens can't get at the built
   * event or wait for it to be sent.
   */
  [Name in keyof ProductEvents]: (...fields: Parameters<ProductEvents[Name]>) => void;
};

/**
 * An error thrown by the sender reaches the calling screen, since nothing is caught here.
 */
export function createProductTracking(send: (event: ProductEvent) => void): ProductTracking {
  // Object.entries loses which parameters belong to which name, so the builders share this loose
  // type inside. The cast on the result gives callers the exact types back.
  type Build = (...fields: unknown[]) => ProductEvent;
  const functions = Object.entries(productEvents as Record<string, Build>).map(([name, build]) => [
    name,
    (...fields: unknown[]) => send(build(...fields)),
  ]);
  return Object.fromEntries(functions) as ProductTracking;
}
