/*
 * Holds the fixed list of things for a new user to try, as plain data: translation keys for the
 * texts, where an item leads, where it is documented and what analytics calls it. Whoever draws an
 * item translates the keys, and can ask `isExternalDestination` which kind of link it needs.
 */
import { DOCUMENTATION_URL, SLACK_INVITE_URL } from "#/constants/product-url.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { toAgentSectionSearch } from "#/utils/extensions/agent-section-address.ts";

/**
 * Not to be derived from `linkId` or the other way round: "start-conversation" is "start_chat"
 * there, and the rest differ in hyphens and underscores.
 */
export type ChecklistItemId =
  | "configure-llm"
  | "configure-subscription-agent"
  | "connect-mcp"
  | "start-conversation"
  | "schedule-task"
  | "customize-agent"
  | "join-slack";

export type ChecklistItem = {
  id: ChecklistItemId;
  /**
   * A key rather than a text, since the list is built once when the module loads and a translated
   * text would keep the language of that moment.
   */
  titleKey: I18nKey;
  descriptionKey: I18nKey;
  actionKey: I18nKey;
  /** A path of this app, or an address outside of it. */
  destination: string;
  /**
   * Each item builds this from `DOCUMENTATION_URL`, so it isn't a path of this app as
   * `destination` can be.
   */
  documentation: string;
  /** What analytics calls the item, and the place that it leads to. */
  linkId: string;
  /**
   * Tells apart items that share a destination: three lead to "/agents", as "llm_settings",
   * "agent_settings" and "agent_profiles".
   */
  destinationType: string;
};

/** What a new user should try, in this order. */
export const CHECKLIST_ITEMS: readonly ChecklistItem[] = [
  {
    id: "configure-llm",
    titleKey: I18nKey.SIDEBAR$ONBOARDING_CHECKLIST_CONFIGURE_LLM,
    descriptionKey: I18nKey.SIDEBAR$ONBOARDING_CHECKLIST_CONFIGURE_LLM_DESC,
    actionKey: I18nKey.SIDEBAR$ONBOARDING_CHECKLIST_ACTION_CONFIGURE_LLM,
    destination: "/agents",
    documentation: `${DOCUMENTATION_URL}/settings/llm#llm-profiles`,
    linkId: "configure_llm",
    destinationType: "llm_settings",
  },
  {
    id: "configure-subscription-agent",
    titleKey: I18nKey.SIDEBAR$ONBOARDING_CHECKLIST_CONFIGURE_SUBSCRIPTION_AGENT,
    descriptionKey: I18nKey.SIDEBAR$ONBOARDING_CHECKLIST_CONFIGURE_SUBSCRIPTION_AGENT_DESC,
    actionKey: I18nKey.SIDEBAR$ONBOARDING_CHECKLIST_ACTION_CONFIGURE_SUBSCRIPTION_AGENT,
    destination: "/agents",
    documentation: `${DOCUMENTATION_URL}/agents/acp`,
    linkId: "configure_subscription_agent",
    destinationType: "agent_settings",
  },
  {
    id: "connect-mcp",
    titleKey: I18nKey.SIDEBAR$ONBOARDING_CHECKLIST_CONNECT_MCP,
    descriptionKey: I18nKey.SIDEBAR$ONBOARDING_CHECKLIST_CONNECT_MCP_DESC,
    actionKey: I18nKey.SIDEBAR$ONBOARDING_CHECKLIST_ACTION_CONNECT_MCP,
    destination: `/mcp${toAgentSectionSearch("mcp")}`,
    documentation: `${DOCUMENTATION_URL}/mcp`,
    linkId: "connect_mcp",
    destinationType: "mcp_marketplace",
  },
  {
    id: "start-conversation",
    titleKey: I18nKey.SIDEBAR$ONBOARDING_CHECKLIST_START_CHAT,
    descriptionKey: I18nKey.SIDEBAR$ONBOARDING_CHECKLIST_START_CHAT_DESC,
    actionKey: I18nKey.SIDEBAR$ONBOARDING_CHECKLIST_ACTION_START_CHAT,
    destination: "/",
    documentation: `${DOCUMENTATION_URL}/usage/backends`,
    linkId: "start_chat",
    destinationType: "new_conversation",
  },
  {
    id: "schedule-task",
    titleKey: I18nKey.SIDEBAR$ONBOARDING_CHECKLIST_SCHEDULE_TASK,
    descriptionKey: I18nKey.SIDEBAR$ONBOARDING_CHECKLIST_SCHEDULE_TASK_DESC,
    actionKey: I18nKey.SIDEBAR$ONBOARDING_CHECKLIST_ACTION_SCHEDULE_TASK,
    destination: "/automations",
    documentation: `${DOCUMENTATION_URL}/automations`,
    linkId: "schedule_task",
    destinationType: "automations",
  },
  {
    id: "customize-agent",
    titleKey: I18nKey.SIDEBAR$ONBOARDING_CHECKLIST_CUSTOMIZE,
    descriptionKey: I18nKey.SIDEBAR$ONBOARDING_CHECKLIST_CUSTOMIZE_DESC,
    actionKey: I18nKey.SIDEBAR$ONBOARDING_CHECKLIST_ACTION_CUSTOMIZE,
    destination: "/agents",
    documentation: `${DOCUMENTATION_URL}/settings/customization`,
    linkId: "customize_agent",
    destinationType: "agent_profiles",
  },
  {
    id: "join-slack",
    titleKey: I18nKey.SIDEBAR$ONBOARDING_CHECKLIST_JOIN_SLACK,
    descriptionKey: I18nKey.SIDEBAR$ONBOARDING_CHECKLIST_JOIN_SLACK_DESC,
    actionKey: I18nKey.SIDEBAR$ONBOARDING_CHECKLIST_ACTION_JOIN_SLACK,
    destination: SLACK_INVITE_URL,
    documentation: `${DOCUMENTATION_URL}/community`,
    linkId: "join_slack",
    destinationType: "slack_invite",
  },
];

/**
 * The first character decides: "/" and "/agents" are inside the app, anything else is outside. A
 * path written without its slash, such as "agents", would therefore count as external. Just
 * `destination` is looked at, not `documentation`.
 */
export const isExternalDestination = ({ destination }: ChecklistItem): boolean =>
  !destination.startsWith("/");
