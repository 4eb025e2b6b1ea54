/** How a classifier picks the LLM profile for a task. */
export type MetaProfileConfig = {
  /** An LLM profile. */
  classifier_model: string;
  /** Holds "{{ instance_text }}", and "{{ model_table }}" where the table belongs. */
  prompt_template: string;
  classes: unknown[];
  model_table: string | null;
};

export type MetaProfileSummary = { name: string; classifier_model: string; num_classes: number };

export type MetaProfileList = {
  meta_profiles: MetaProfileSummary[];
  active_meta_profile: string | null;
};

export type MetaProfile = { name: string; config: MetaProfileConfig };

export type ModelRoute = { name: string; profile_name: string; model?: string };

export type ModelRouterSelection = { mode: "auto" | "manual"; manual_route_name?: string | null };

/** The LLM profiles that a running conversation can switch between. */
export type ModelRouter = {
  enabled: boolean;
  routes: ModelRoute[];
  selection: ModelRouterSelection;
  last_route_name?: string | null;
};
