export type TavrelExtensionPage = { id: string; title: string; path: string; nav_label?: string };

export type TavrelExtensionManifest = {
  schema_version: 1;
  name: string;
  display_name?: string;
  version: string;
  description?: string;
  entrypoint: string;
  icon?: string;
  backend?: { secret_refs: string[] };
  contributes: { pages: TavrelExtensionPage[] };
};

/** An installed app. */
export type TavrelExtension = {
  name: string;
  version: string;
  description?: string | null;
  enabled: boolean;
  source: string;
  requested_ref?: string | null;
  resolved_ref?: string | null;
  repo_path?: string | null;
  /** Changes with every install. */
  installed_at: string;
  install_path?: string | null;
  manifest: TavrelExtensionManifest;
};

export type InstallTavrelExtensionRequest = {
  source: string;
  ref?: string | null;
  repo_path?: string | null;
  force?: boolean;
};

/** The user's word that this revision of an app's backend may read these secrets. */
export type TavrelExtensionConsent = { revision: string; secret_refs: string[] };

/** The grant is current when both revisions are equal and not empty. */
export type TavrelExtensionBackendStatus = {
  state: string;
  revision: string | null;
  secret_grant_revision: string | null;
  secret_refs: string[];
};

export type AppBackendSession = {
  ingress_url: string;
  expires_at: string;
  /** Words of a frame's `sandbox` attribute, separated by blanks. */
  iframe_sandbox: string;
};
