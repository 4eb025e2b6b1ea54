import type { TavrelExtensionBackendStatus } from "@velquin/agent-server-client";

/** Whether the user has allowed this very revision of an app's backend to read its secrets. */
export const hasCurrentGrant = ({
  revision,
  secret_grant_revision,
}: TavrelExtensionBackendStatus) => Boolean(revision) && revision === secret_grant_revision;
