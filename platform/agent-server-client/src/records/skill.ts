export type SkillRecord = {
  name: string;
  type?: "agentskills" | "knowledge" | "repo";
  /** A path, or a word such as "public", "user" or "project". */
  source?: string | null;
  description?: string | null;
  content?: string | null;
  triggers?: string[] | null;
  category?: string | null;
  license?: string | null;
  compatibility?: string | null;
  version?: string | null;
  disable_model_invocation?: boolean;
  allowed_tools?: string[] | null;
  metadata?: Record<string, unknown> | null;
  /** Only in the catalogue. */
  origin?: "public" | "user";
};

export type LoadSkillsRequest = {
  load_public: boolean;
  load_user: boolean;
  load_project: boolean;
  load_org: boolean;
  project_dir?: string;
};
