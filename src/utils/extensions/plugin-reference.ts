import { hideAddressSecrets } from "./hide-address-secrets.ts";

/** Where a plugin comes from: a GitHub repository, another address, or a folder. */
export type PluginReference = {
  source: string;
  ref?: string | null;
  repo_path?: string | null;
  name?: string | null;
};

const GITHUB_PREFIX = "github:";

const withoutGitHubPrefix = (source: string) =>
  source.startsWith(GITHUB_PREFIX) ? source.slice(GITHUB_PREFIX.length) : source;

/** The same for two references to the same plugin. */
export const pluginReferenceKey = ({ source, ref, repo_path }: PluginReference): string =>
  [source, ref ?? "", repo_path ?? ""].join(" ");

export function getPluginDisplayName({ name, source, repo_path }: PluginReference): string {
  if (name) return name;
  const folder = repo_path?.split("/").findLast(Boolean);
  if (folder) return folder;
  if (source.startsWith(GITHUB_PREFIX)) return withoutGitHubPrefix(source);
  return (
    source
      .split("/")
      .at(-1)
      ?.replace(/\.git$/, "") || source
  );
}

export const isLocalPluginSource = ({ source }: PluginReference): boolean =>
  !source.startsWith(GITHUB_PREFIX) && !/^[a-z][a-z\d+.-]*:\/\//i.test(source);

export const formatPluginSource = ({ source, ref }: PluginReference): string =>
  withoutGitHubPrefix(hideAddressSecrets(source)) + (ref ? ` @ ${ref}` : "");
