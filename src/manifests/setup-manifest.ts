import type { AutomationCatalogEntry } from "#/utils/automations/automation-catalogue.ts";

export type SetupFieldType =
  | "text"
  | "textarea"
  | "select"
  | "number"
  | "cron"
  | "timezone"
  | "repo-picker"
  | "llm-profile"
  | "event-source"
  | "event-type"
  | "plugin-sources"
  | "tarball-upload";

export type SetupFieldOption = { value: string; label: string };

/** A question that the form of a ready-made automation asks. */
export type SetupField = {
  type: SetupFieldType;
  label: string;
  help: string;
  placeholder?: string;
  default?: string | number | boolean | null;
  required: boolean;
  /** Whose repositories can be picked. */
  provider?: string;
  multiple?: true;
  options?: SetupFieldOption[];
  constraints?: {
    minLength?: number;
    maxLength?: number;
    min?: number;
    max?: number;
    format?: "safeExpressionLiteral";
  };
};

export type SetupFields = Record<string, SetupField>;
export type SetupTriggerKind = "cron" | "event";
export type SetupActionKind = "prompt" | "plugin" | "upload";

type SetupActionBase = { label: string; help: string; features: string[]; args: SetupFields };

export type SetupActions = {
  prompt?: SetupActionBase & { prompt: string };
  plugin?: SetupActionBase & { prompt: string; plugins: string };
  upload?: SetupActionBase & { tarballPath: string; entrypoint: string; setupScript?: string };
};

export type SetupBundle = {
  version: string;
  entrypoint: string;
  setupScript?: string;
  timeout?: number;
  /** By where they lie in the archive. */
  files: Record<string, string>;
  config: Record<string, unknown>;
};

/** How an automation is made of the answers: by a template, a script, or one of several ways. */
export type SetupBlock = {
  version: "1.0";
  mode: "direct" | "assisted";
  form: {
    note?: string;
    args: SetupFields;
    triggers?: Partial<Record<SetupTriggerKind, SetupFields>>;
  };
  prompt?: string;
  bundle?: SetupBundle;
  actions?: SetupActions;
  /** What an agent is told that helps to set it up. */
  message?: string;
  /** A JMESPath expression, in which answers stand. */
  filter?: string;
};

/** A ready-made automation with a form that has been found sound. */
export type SetupManifestEntry = Omit<
  AutomationCatalogEntry,
  "setup" | "description" | "version" | "requires"
> & {
  description: string;
  version?: string;
  skill?: string;
  /** The text of a diagram. */
  diagram?: unknown;
  requires: {
    integrations: Record<string, { message: string; required?: false }>;
    features?: string[];
    builtInIntegrations?: string[];
  };
  setup: SetupBlock;
};
