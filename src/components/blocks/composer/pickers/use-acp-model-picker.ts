/*
 * Works out which model and reasoning effort an ACP agent has, what else can be chosen, and the
 * labels to show. In an ACP conversation the settings come from its record, on the home page from
 * the home agent's profile or else the general agent settings. They name a server, the server
 * decides whether models can be discovered, and choices that the running conversation reports go
 * before discovered ones. Nothing is changed here: the state is derived anew on each render.
 */
import { useTranslation } from "react-i18next";
import { offers } from "#/api/backend-registry/backend-offers.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useAcpContext } from "#/hooks/acp/use-acp-context.ts";
import { useAcpConversationChoices } from "#/hooks/acp/use-acp-conversation-choices.ts";
import { useAcpModelDiscovery } from "#/hooks/acp/use-acp-model-discovery.ts";
import { useHomeAgentProfile } from "#/hooks/agent-profiles/use-home-agent-profile.ts";
import { useCanManageOrgProfiles } from "#/hooks/cloud/use-can-manage-org-profiles.ts";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { readAcpCommand } from "#/utils/acp/command-line.ts";
import {
  getAcpEffort,
  resolveAcpEffortLabel,
  resolveAcpModelLabel,
  resolveEffectiveAcpModel,
} from "#/utils/acp/models.ts";
import {
  ACP_CUSTOM_PROVIDER_KEY,
  getAcpPreferredDefaultModel,
  getAcpProvider,
} from "#/utils/acp/providers.ts";

/** The model and the reasoning effort of an external agent, in the open conversation or the next one. */
export function useAcpModelPicker() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { backend } = useActiveBackend();
  const { isAcpConversation, isHomeAcp, isAcpContext } = useAcpContext();
  const { data: record } = useConversationRecord();
  const { data: settings } = useSettings();
  const homeAgent = useHomeAgentProfile();
  const canManage = useCanManageOrgProfiles();

  // Also null while the record of an ACP conversation is still missing, so the tests of
  // `conversation` below can't tell that case from the home page; `isHomeAcp` can.
  const conversation = isAcpConversation ? (record ?? null) : null;
  const homeProfile =
    isHomeAcp && homeAgent.profile?.agent_kind === "acp" ? homeAgent.profile : null;
  const configured = homeProfile ?? settings?.agent_settings;
  // Once there is a conversation only its own record counts, even if it names no server. An empty
  // name becomes null like a missing one.
  const server =
    (conversation ? conversation.acp_server : isHomeAcp && configured?.acp_server) || null;
  const provider = getAcpProvider(server)?.key;
  const isCustom = isHomeAcp && server === ACP_CUSTOM_PROVIDER_KEY;
  const command = isCustom ? readAcpCommand(homeProfile?.acp_command) : [];
  // A server without a known provider can be asked only by way of a custom command; with neither,
  // discovery gets null for the server.
  const canDiscover = Boolean(provider) || command.length > 0;
  const discovery = useAcpModelDiscovery(canDiscover ? server : null, {
    enabled: Boolean(conversation ?? homeProfile),
    secretRefs: (conversation?.launched_agent_profile ?? homeProfile)?.secret_refs,
    command,
    args: (isCustom && homeProfile?.acp_args) || [],
  });

  const running = useAcpConversationChoices(conversation);
  // The two lists are never mixed: a single model reported by the conversation is enough to set
  // the discovered ones aside.
  const models = running.models.length > 0 ? running.models : discovery.models;
  const preferred = getAcpPreferredDefaultModel(provider);
  // The record names the model as the agent does, by its id or by its label.
  const runningModel = models.find(({ id, label }) =>
    [id, label].includes(conversation?.llm_model ?? ""),
  );
  // With a model of id "m1" and label "Fast", a record that says "Fast" gives "m1". A name that
  // matches no model is kept as it stands, and the preferred default steps in only when the record
  // has none.
  const selectedModelId = conversation
    ? (runningModel?.id ?? conversation.llm_model ?? preferred)
    : resolveEffectiveAcpModel({ configured: configured?.acp_model, providerDefault: preferred });
  // `selectedModelId` stays empty when the choice is left to the agent; this one fills in the
  // discovered default, so that the label can still name a model.
  const currentModelId = selectedModelId ?? (conversation ? null : discovery.defaultModelId);

  const agentDefault = (label: string | null | undefined) =>
    label
      ? t(I18nKey.SETTINGS$AGENT_MODEL_AGENT_DEFAULT_IS, { model: label })
      : t(I18nKey.SETTINGS$AGENT_MODEL_AGENT_DEFAULT);
  const efforts = conversation ? running.efforts : discovery.effortsFor(selectedModelId);
  const configuredEffort = getAcpEffort(configured);
  // A configured effort that the selected model doesn't list counts as no selection.
  const selectedEffort = conversation
    ? running.currentEffort
    : (efforts.find(({ value }) => value === configuredEffort)?.value ?? null);
  // The discovered default effort is named only together with the default model; for another model
  // the label says just that the agent decides.
  const isDefaultModel = !selectedModelId || selectedModelId === discovery.defaultModelId;
  const defaultEffort = isDefaultModel
    ? resolveAcpEffortLabel(discovery.defaultEffort, efforts)
    : null;

  const modelLabel =
    resolveAcpModelLabel(currentModelId, models) ??
    (isHomeAcp ? t(I18nKey.SETTINGS$AGENT_MODEL_AGENT_DEFAULT) : null);
  const effortLabel = resolveAcpEffortLabel(selectedEffort, efforts);

  // On a backend that offers accounts, the home page shows the picker only to those who may manage
  // the organization's profiles. An open conversation isn't held to that.
  const showAcpPicker =
    isAcpContext && models.length > 0 && !(isHomeAcp && offers(backend, "accounts") && !canManage);
  // The labels "Fast" and "High" are shown as "Fast · High", and "Fast" alone if there is no
  // effort. Without a model label the effort isn't shown either.
  return {
    displayModel: modelLabel && [modelLabel, effortLabel].filter(Boolean).join(" · "),
    selectedModelId,
    availableAcpModels: models,
    agentDefaultLabel:
      isHomeAcp && canDiscover && !preferred
        ? agentDefault(resolveAcpModelLabel(discovery.defaultModelId, models))
        : null,
    effortChoices: showAcpPicker ? efforts : [],
    selectedEffort,
    agentDefaultEffortLabel: isHomeAcp ? agentDefault(defaultEffort) : null,
    showAcpPicker,
    switchConversationId: conversation?.id ?? null,
    isLoading: isHomeAcp && homeAgent.isLoading,
  };
}

export type AcpModelPickerState = ReturnType<typeof useAcpModelPicker>;
