type CloudBackend = { host: string };

/** A page of the cloud's own settings, opened on the organisation that this tab works with. */
export function cloudSettingsUrl(
  { host }: CloudBackend,
  path: string,
  orgId: string | null,
): string {
  const query = orgId ? `?org=${encodeURIComponent(orgId)}` : "";
  return host.replace(/\/+$/, "") + path + query;
}

export function cloudIntegrationsUrl(backend: CloudBackend, orgId: string | null): string {
  return cloudSettingsUrl(backend, "/settings/integrations", orgId);
}
