export type GitCredentials = { username: string; password: string };

/**
 * The variables with which git can open a repository: on a command line others could read the password,
 * and in an address git would keep it. Only the host of the address gets it, and none of the user's own
 * helpers stores it.
 */
export function withGitCredentials(
  environment: Record<string, string>,
  address: string,
  credentials: GitCredentials | null | undefined,
): Record<string, string> {
  if (!credentials) return environment;
  const count = Number(environment.GIT_CONFIG_COUNT);
  const answer = `printf 'username=%s\\npassword=%s\\n' "$GIT_ANSWER_USERNAME" "$GIT_ANSWER_PASSWORD"`;
  return {
    ...environment,
    GIT_CONFIG_COUNT: String(count + 2),
    [`GIT_CONFIG_KEY_${count}`]: "credential.helper",
    [`GIT_CONFIG_VALUE_${count}`]: "",
    [`GIT_CONFIG_KEY_${count + 1}`]: `credential.${new URL(address).origin}.helper`,
    [`GIT_CONFIG_VALUE_${count + 1}`]: `!f() { test "$1" = get && ${answer}; }; f`,
    GIT_ANSWER_USERNAME: credentials.username,
    GIT_ANSWER_PASSWORD: credentials.password,
  };
}
