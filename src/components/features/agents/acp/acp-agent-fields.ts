import {
  formatAcpCommandLine,
  parseAcpCommandLine,
  readAcpCommand,
} from "#/utils/acp/command-line.ts";
import { getAcpEffort, realAcpModel } from "#/utils/acp/models.ts";
import {
  type AcpProvider,
  getAcpPreferredDefaultModel,
  getAcpProvider,
} from "#/utils/acp/providers.ts";

/** What the user can change of an external agent. */
export type AcpAgentFields = {
  commandText: string;
  /** Empty leaves the choice to the agent. */
  acpModel: string;
  /** The model is typed, whatever the agent offers. */
  isCustomAcpModel: boolean;
  acpEffort: string;
};

const NO_FIELDS: AcpAgentFields = {
  commandText: "",
  acpModel: "",
  isCustomAcpModel: false,
  acpEffort: "",
};

/** Of a profile, in the form in which the settings hold an agent. */
export function toAcpAgentFields(settings: Record<string, unknown> | null): AcpAgentFields {
  if (settings?.agent_kind !== "acp") return NO_FIELDS;
  const { acp_server, acp_command, acp_args, acp_model } = settings;
  const provider = typeof acp_server === "string" ? getAcpProvider(acp_server) : undefined;
  const command = readAcpCommand(acp_command);
  const words = [
    ...(command.length > 0 ? command : (provider?.default_command ?? [])),
    ...readAcpCommand(acp_args),
  ];
  const storedModel = realAcpModel(acp_model);
  return {
    commandText: formatAcpCommandLine(words),
    acpModel: storedModel ?? getAcpPreferredDefaultModel(provider?.key) ?? "",
    isCustomAcpModel: storedModel !== null && !provider,
    acpEffort: getAcpEffort(settings) ?? "",
  };
}

/** The agent that a command line starts. It is never stored beside it, so the two can't differ. */
export function findAcpPreset(
  commandText: string,
  providers: readonly AcpProvider[],
): AcpProvider | undefined {
  const words = parseAcpCommandLine(commandText);
  return providers.find(
    ({ default_command }) =>
      default_command.length === words.length &&
      default_command.every((word, at) => word === words[at]),
  );
}

const withDefaultModelOf = (provider: AcpProvider | undefined) => ({
  acpModel: getAcpPreferredDefaultModel(provider?.key) ?? "",
  isCustomAcpModel: false,
});

/** Null for a command that the user is going to write. */
export function choosePreset(provider: AcpProvider | null): Partial<AcpAgentFields> {
  if (!provider) return { commandText: "", acpModel: "", isCustomAcpModel: true };
  return {
    commandText: formatAcpCommandLine(provider.default_command),
    ...withDefaultModelOf(provider),
  };
}

/** Another agent has other models. */
export function editCommand(
  fields: AcpAgentFields,
  commandText: string,
  providers: readonly AcpProvider[],
): Partial<AcpAgentFields> {
  const preset = findAcpPreset(commandText, providers);
  const isSameAgent = preset === findAcpPreset(fields.commandText, providers);
  return { commandText, ...(!isSameAgent && withDefaultModelOf(preset)) };
}
