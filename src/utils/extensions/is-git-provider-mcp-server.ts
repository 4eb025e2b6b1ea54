/** Told by the name that the catalogue gives it. A second one has a number behind it. */
export const isGitProviderMcpServer = (name: string): boolean =>
  /^(github|gitlab|bitbucket)(_|$)/.test(name);
