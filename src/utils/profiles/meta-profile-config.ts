import type { MetaProfileConfig } from "@velquin/agent-server-client";

/** An agent may leave the router open. It then uses the alphabetically first one. */
export const FIRST_ROUTER = "__first__";

const EMPTY_CONFIG: MetaProfileConfig = {
  classifier_model: "",
  classes: [],
  prompt_template: "",
  model_table: "",
};

/** A config whose texts a form can show. What the form doesn't show stays in it. */
export function normalizeMetaProfileConfig(config?: Partial<MetaProfileConfig>) {
  const given = Object.entries(config ?? {}).filter(([, value]) => value != null);
  return { ...EMPTY_CONFIG, ...Object.fromEntries(given) } as MetaProfileConfig & {
    model_table: string;
  };
}

const INSTANCE_TEXT_PATTERN = /\{\{\s*instance_text\s*\}\}/;

/** Whether a classifier would learn of the task. A router with classes can do without a prompt. */
export function canRoute({ classifier_model, prompt_template, classes }: MetaProfileConfig) {
  const needsNoPrompt = classes.length > 0 && prompt_template.trim() === "";
  return (
    classifier_model.trim() !== "" && (needsNoPrompt || INSTANCE_TEXT_PATTERN.test(prompt_template))
  );
}

const differsFromEarlier = (name: string, index: number, names: string[]) =>
  names.findIndex((other) => other.toLowerCase() === name.toLowerCase()) === index;

/** The first word of each list item: "- gpt-5.4: good at coding" names "gpt-5.4". */
function parseModelTableNames(modelTable: string | null): string[] {
  return (modelTable ?? "")
    .split("\n")
    .map((line) => /^\s*-\s+(\S+)/.exec(line)?.[1]?.replace(/:+$/, "") ?? "")
    .filter(Boolean);
}

/** The LLM profiles that a router sends its tasks to, and the one that it asks. */
export function collectRouterModelNames({
  model_table,
  classifier_model,
}: MetaProfileConfig): string[] {
  const classifier = classifier_model.trim();
  return [...parseModelTableNames(model_table), ...(classifier ? [classifier] : [])].filter(
    differsFromEarlier,
  );
}
