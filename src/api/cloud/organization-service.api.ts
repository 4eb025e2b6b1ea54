/*
 * Reads what a cloud knows of organisations and of the account's place in them, from the list down
 * to membership, budget and service accounts. Callers may name a backend; otherwise the active
 * cloud is asked. getTarget settles backend and selected organisation, get sends the request as a
 * question, and several readers replace absent fields with null or empty values.
 * getUsableCloudOrganizations joins the list with the reach of the key.
 */
import type { ActiveBackend, Backend } from "#/api/backend-registry/backend.ts";
import { encodePathSegment } from "#/utils/data/encode-path-segment.ts";
import { isSdkHttpStatusError } from "#/utils/errors/sdk-http-error.ts";
import { activeOrgForBackend, getActiveCloudBackend } from "./active-cloud-backend.ts";
import { fetchAllPages } from "./fetch-all-pages.ts";
import { callCloudProxy } from "./proxy.ts";

export type CloudOrganization = {
  id: string;
  name: string;
  is_personal: boolean;
  /** Absent: true. */
  is_visible?: boolean;
  /** Absent: true. */
  enable_shared_conversation_discovery?: boolean;
};

export type CloudOrganizationList = {
  items: CloudOrganization[];
  /** Where the account works at present, for all programs that it signs in. */
  currentOrgId: string | null;
};

/** The organisation whose id equals the user's is the user's personal workspace. */
export type CloudMembership = {
  orgId: string;
  /** Empty when the cloud names none. */
  userId: string;
  role: "owner" | "admin" | "member" | null;
  /** Null from older clouds: the role then decides. */
  permissions: string[] | null;
};

type CloudOrganizationMember = { user_id: string; email?: string | null };

type CloudBudget = {
  enabled: boolean;
  monthly_limit: number | null;
  org_monthly_limit: number | null;
  limit_reached_instructions: string | null;
};

type CloudServiceAccount = { id: string; name: string; is_disabled: boolean };

/**
 * The organisation found here is the one selected on the backend and goes into the X-Org-Id
 * header. It may differ from the orgId that a caller puts into the path.
 */
function getTarget(backend: Backend | undefined): ActiveBackend {
  if (backend) return { backend, orgId: activeOrgForBackend(backend) };
  return getActiveCloudBackend(
    "Cloud organization calls require a cloud backend. Active backend is local.",
  );
}

/**
 * A question is queued under its backend's id and may get the limit of 10 seconds instead of 30,
 * so that a silent cloud holds up less of the user's work.
 */
function get<Answer>(path: string, backend: Backend | undefined): Promise<Answer> {
  return callCloudProxy({ ...getTarget(backend), method: "GET", path, isQuestion: true });
}

const organizationPath = (orgId: string) => `/api/organizations/${encodePathSegment(orgId)}`;

export async function getCloudOrganizations(backend?: Backend): Promise<CloudOrganizationList> {
  const answer = await get<{ items?: CloudOrganization[]; current_org_id?: string | null }>(
    "/api/organizations",
    backend,
  );
  return { items: answer.items ?? [], currentOrgId: answer.current_org_id ?? null };
}

export type CloudApiKey = {
  /** The only organisation that the key may act in. */
  orgId: string | null;
  /** From before keys were bound to an organisation. */
  isLegacyKey: boolean;
};

export async function getCurrentCloudApiKey(backend?: Backend): Promise<CloudApiKey> {
  try {
    const key = await get<{ org_id?: string | null }>("/api/keys/current", backend);
    return { orgId: key.org_id ?? null, isLegacyKey: false };
  } catch (error) {
    // The cloud answers 400 for a legacy key. Its orgId is null, as for a key without a bound
    // organisation, so only isLegacyKey tells the two apart.
    if (isSdkHttpStatusError(error, 400)) return { orgId: null, isLegacyKey: true };
    throw error;
  }
}

/** The organisations that the backend's account can work in, as far as its key reaches. */
export async function getUsableCloudOrganizations(
  backend: Backend,
): Promise<CloudOrganizationList> {
  // A cookie sign-in has no key to ask about, and null then sets no limit. If either request fails
  // the whole call fails, since a list without the key's limit could offer organisations that the
  // key can't act in.
  const [{ items, currentOrgId }, keyOrgId] = await Promise.all([
    getCloudOrganizations(backend),
    backend.authMode === "cookie"
      ? null
      : getCurrentCloudApiKey(backend).then(({ orgId }) => orgId),
  ]);
  // With a key bound to "org-2", only "org-2" remains of "org-1" and "org-2"; with a null key
  // organisation both do, unless is_visible is exactly false. The currentOrgId is passed on
  // unfiltered, so it may be missing from the items.
  const isUsable = ({ id, is_visible }: CloudOrganization) =>
    is_visible !== false && (!keyOrgId || id === keyOrgId);
  return { items: items.filter(isUsable), currentOrgId };
}

export async function getCloudOrganizationMe(
  orgId: string,
  backend?: Backend,
): Promise<CloudMembership> {
  const me = await get<{
    org_id?: string;
    user_id?: string;
    role?: CloudMembership["role"];
    permissions?: unknown;
  }>(`${organizationPath(orgId)}/me`, backend);
  // Permissions that are not an array become null. The entries of an array are not checked.
  return {
    orgId: me.org_id ?? orgId,
    userId: me.user_id ?? "",
    role: me.role ?? null,
    permissions: Array.isArray(me.permissions) ? me.permissions : null,
  };
}

export async function getCloudOrganizationMember(
  orgId: string,
  userId: string,
  backend?: Backend,
): Promise<CloudOrganizationMember> {
  return get(`${organizationPath(orgId)}/members/${encodePathSegment(userId)}`, backend);
}

export async function getCloudOrganizationBudget(
  orgId: string,
  backend?: Backend,
): Promise<CloudBudget> {
  return get(`${organizationPath(orgId)}/budgets/me`, backend);
}

export async function listCloudServiceAccounts(
  orgId: string,
  backend?: Backend,
): Promise<CloudServiceAccount[]> {
  // These requests are not marked as questions, unlike the others here, so they get the ordinary
  // time limit for each page.
  return fetchAllPages(getTarget(backend), `${organizationPath(orgId)}/service-accounts`);
}
