/** The git hosts that a backend can work with. */
export const ProviderOptions = {
  github: "github",
  gitlab: "gitlab",
  bitbucket: "bitbucket",
  bitbucket_data_center: "bitbucket_data_center",
  azure_devops: "azure_devops",
  forgejo: "forgejo",
} as const;
export type Provider = keyof typeof ProviderOptions;

export function isProvider(value: unknown): value is Provider {
  return typeof value === "string" && Object.hasOwn(ProviderOptions, value);
}
