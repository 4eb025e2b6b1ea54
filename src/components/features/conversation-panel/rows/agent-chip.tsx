/*
 * Labels a conversation with the agent or model that it runs on, as a chip with an icon. Both
 * chips prefer a readable name and fall back to something less exact when there is none, so the
 * label isn't left out.
 */
import { useTranslation } from "react-i18next";
import { AgentBrandIcon } from "#/components/shared/agent-brand-icon.tsx";
import { useRememberedAcpModels } from "#/hooks/acp/remembered-acp-models.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useFreeModels } from "#/stores/free-models-store.ts";
import { type AcpModelOption, resolveAcpModelLabel } from "#/utils/acp/models.ts";
import { getAcpProviderDisplayName, getAcpProviderIcon } from "#/utils/acp/providers.ts";
import { formatModelDisplayName } from "#/utils/profiles/model-id.ts";
import { MetadataChip } from "./metadata-chip.tsx";

type AcpAgentChipProps = {
  server?: string | null;
  model?: string | null;
  /** What the conversation's agent offers; older conversations don't say. */
  models?: AcpModelOption[] | null;
};

export function AcpAgentChip({ server, model, models }: AcpAgentChipProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // A hook can't be called conditionally, so null is passed when the conversation brings its own
  // models. An empty list counts as none, here and below.
  const remembered = useRememberedAcpModels(models?.length ? null : server);
  const provider = getAcpProviderDisplayName(server) ?? t(I18nKey.CONVERSATION$ACP_AGENT_GENERIC);
  // With a known model the chip shows just its label, and the title adds the provider before it;
  // without one, both show the provider alone.
  const modelLabel = resolveAcpModelLabel(model, models?.length ? models : remembered);
  return (
    <MetadataChip
      icon={<AgentBrandIcon kind={getAcpProviderIcon(server)} />}
      label={modelLabel ?? provider}
      title={modelLabel ? `${provider} · ${modelLabel}` : provider}
    />
  );
}

/**
 * The title keeps the full id, which the shortened label may hide.
 */
export function ModelChip({ model }: { model: string }) {
  const freeModels = useFreeModels();
  return (
    <MetadataChip
      icon={<AgentBrandIcon kind="velquin" />}
      label={formatModelDisplayName(model, freeModels) ?? model}
      title={model}
    />
  );
}
