/*
 * Works out which models the dropdown lists and which entry is selected, from the form's fields
 * and what the agent offered. The selected key is either a model's id or one of two reserved keys,
 * which the dropdown has to turn back into fields.
 */
import type { AcpModelOption } from "#/utils/acp/models.ts";
import { getAcpPreferredDefaultModel } from "#/utils/acp/providers.ts";
import type { AcpAgentFields } from "./acp-agent-fields.ts";

/** Choices that are no model's id. */
export const CUSTOM_MODEL_KEY = "__custom_model__";
export const AGENT_DEFAULT_MODEL_KEY = "__agent_default_model__";

type ModelChoices = {
  /** Whether the agent can choose by itself. */
  hasAgentDefault: boolean;
  models: AcpModelOption[];
  selectedKey: string;
};

/** The models to choose from, and which of them is chosen. */
export function getAcpModelChoices(
  { acpModel, isCustomAcpModel }: AcpAgentFields,
  presetKey: string | null,
  offered: { models: AcpModelOption[]; defaultModelId: string | null },
): ModelChoices {
  const model = acpModel.trim();
  const isOffered = offered.models.some(({ id }) => id === model);
  // A chosen model that isn't offered is added under its own id, unless it is typed.
  const models =
    isCustomAcpModel || !model || isOffered
      ? offered.models
      : [...offered.models, { id: model, label: model }];
  // A preset with a preferred model can't be left to choose; an unknown agent can once it has
  // reported something.
  const hasAgentDefault = presetKey
    ? getAcpPreferredDefaultModel(presetKey) === null
    : offered.models.length > 0 || offered.defaultModelId !== null;
  const isListed = models.some(({ id }) => id === model);
  const isLeftToAgent = hasAgentDefault && !isCustomAcpModel && !model;
  return {
    hasAgentDefault,
    models,
    selectedKey: isLeftToAgent
      ? AGENT_DEFAULT_MODEL_KEY
      : isCustomAcpModel || !isListed
        ? CUSTOM_MODEL_KEY
        : model,
  };
}
