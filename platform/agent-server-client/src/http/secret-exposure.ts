/** Without it, secrets come masked; "encrypted" brings ciphertext that the server takes back. */
export type SecretExposure = { exposeSecrets?: "encrypted" };

export function exposureHeaders({ exposeSecrets }: SecretExposure = {}): Record<string, string> {
  return exposeSecrets ? { "X-Expose-Secrets": exposeSecrets } : {};
}
