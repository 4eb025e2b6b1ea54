/*
 * Lists the agents that a kind of backend offers in onboarding: the platform's own first, then the
 * external providers for that backend. The id of an option is also what its icon is found by, with
 * "velquin" handled apart from the providers.
 */
import type { BackendKind } from "#/api/backend-registry/backend.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { getAcpProviderIcon, getAcpProvidersForBackend } from "#/utils/acp/providers.ts";

type AgentOption = {
  /** "velquin" for the platform's own agent, else the key of the external one. */
  id: string;
  label: string;
  /**
   * Left off altogether, not set to undefined, for a provider that has no description.
   */
  descriptionKey?: I18nKey;
};

export function getAgentOptions(backendKind: BackendKind): AgentOption[] {
  return [
    {
      id: "velquin",
      label: "Velquin",
      descriptionKey: I18nKey.ONBOARDING$AGENT_VELQUIN_DESCRIPTION,
    },
    ...getAcpProvidersForBackend(backendKind).map(({ key, display_name, description_key }) => ({
      id: key,
      label: display_name,
      ...(description_key && { descriptionKey: description_key }),
    })),
  ];
}

/** For `AgentBrandIcon`. */
export function getAgentOptionIcon(id: string): string {
  return id === "velquin" ? id : getAcpProviderIcon(id);
}
