import { loadAgentServerInfo } from "./agent-server-compatibility/agent-server-info.ts";

/** What a deployment tells the page before anything else. */
export type WebClientConfig = {
  feature_flags: { hide_llm_settings: boolean; hide_users_page: boolean };
  providers_configured: string[];
  maintenance_start_time: string | null;
  recaptcha_site_key: string | null;
  /** Models that are failing at present. */
  faulty_models: string[];
  /** A notice for everybody: a translation key or a text. */
  error_message: string | null;
  updated_at: string;
};

export const OptionService = {
  /**
   * Today's backends have no such record, so it is always the same one. To get it is how the page finds
   * out whether it can work with the active agent server: it fails as `loadAgentServerInfo` does.
   */
  async getConfig(): Promise<WebClientConfig> {
    await loadAgentServerInfo();
    return {
      feature_flags: { hide_llm_settings: false, hide_users_page: true },
      providers_configured: [],
      maintenance_start_time: null,
      recaptcha_site_key: null,
      faulty_models: [],
      error_message: null,
      updated_at: new Date().toISOString(),
    };
  },
};
