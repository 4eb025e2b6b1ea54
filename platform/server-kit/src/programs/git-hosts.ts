import { ApiError } from "../http/route.ts";

type GitHost = {
  address: string;
  /** Saved secrets that may hold the user's token there; the first one that exists counts. */
  tokenNames: string[];
  /** With which the token opens repositories as a password. */
  username: string;
};

const GITLAB = "https://gitlab.com";

/** By the name of the provider. */
export const GIT_HOSTS: Record<string, GitHost> = {
  github: {
    address: "https://github.com",
    tokenNames: ["GITHUB_TOKEN", "GH_TOKEN", "github"],
    username: "x-access-token",
  },
  forgejo: {
    address: "https://codeberg.org",
    tokenNames: ["FORGEJO_TOKEN", "forgejo"],
    username: "token",
  },
  gitlab: {
    address: GITLAB,
    tokenNames: ["GITLAB_TOKEN", "GL_TOKEN", "gitlab"],
    username: "oauth2",
  },
  bitbucket: {
    address: "https://bitbucket.org",
    tokenNames: ["BITBUCKET_TOKEN", "bitbucket"],
    username: "x-token-auth",
  },
};

/** Where GitLab is for a user who has saved an address of his own under this name. */
export const GITLAB_HOST = "GITLAB_HOST";

export function gitlabAddress(host: string | null): string {
  const configured = host?.trim().replace(/\/+$/, "");
  if (!configured) return GITLAB;
  const address = configured.includes("://") ? configured : `https://${configured}`;
  if (!URL.canParse(address)) throw new ApiError(422, "The secret GITLAB_HOST holds no address.");
  return address;
}
