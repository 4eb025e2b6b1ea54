import { BashClient } from "@velquin/agent-server-client";
import { type ClientOverrides, getAgentServerClientOptions } from "#/api/agent-server-config.ts";
import { parseGitRemoteUrl } from "#/utils/git/parse-git-remote-url.ts";
import { GitProviderService } from "./git-provider-service.ts";

export type LocalGitInfo = {
  /** The full name. */
  repository: string | null;
  provider: string | null;
  host: string | null;
  branch: string | null;
};

const PROBE_TIMEOUT_SECONDS = 10;

/**
 * Prints the remote's address, without a password that may stand in it, and the branch. Where an agent has cloned into its folder, the
 * repository lies below it; of several, none is the one.
 */
const PROBE_SCRIPT = `
look() {
  remote=$(git -C "$1" remote get-url origin 2>/dev/null | sed 's|//[^/]*@|//|' | head -n 1)
  branch=$(git -C "$1" rev-parse --abbrev-ref HEAD 2>/dev/null)
}
look .
if [ -z "$remote$branch" ]; then
  found=$(find . -mindepth 2 -maxdepth 4 -name .git -prune 2>/dev/null)
  [ "$(printf '%s' "$found" | grep -c .)" = 1 ] && look "\${found%/.git}"
fi
printf '%s\\n%s' "$remote" "$branch"
`;

/** What the folder of a conversation tells of its repository. */
export const LocalGitService = {
  async detectLocalGitInfo(
    workingDir: string,
    conversation: ClientOverrides = {},
  ): Promise<LocalGitInfo> {
    const client = new BashClient(getAgentServerClientOptions(conversation));
    const { exit_code, stdout } = await client.executeCommand({
      command: PROBE_SCRIPT,
      cwd: workingDir,
      timeout: PROBE_TIMEOUT_SECONDS,
    });
    const [address = "", branch = ""] = exit_code === 0 ? stdout.split("\n") : [];
    const { host = null, provider, repository = null } = parseGitRemoteUrl(address) ?? {};
    return {
      repository,
      provider: provider ?? (host && (await GitProviderService.detectConfiguredProvider(host))),
      host,
      // Git's word for no branch at all.
      branch: branch && branch !== "HEAD" ? branch : null,
    };
  },
};
