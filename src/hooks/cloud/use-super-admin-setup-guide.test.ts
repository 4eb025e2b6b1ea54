// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import { openTestCloud } from "#/api/cloud/open-test-cloud.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { useSuperAdminSetupGuide } from "./use-super-admin-setup-guide.ts";

test("only a super admin's page asks how far the cloud has been set up", async () => {
  const { setState, getRequests } = await openTestCloud({ orgId: "org-2" });
  const setup = { guide_org_id: "org-2", guide_steps: { org_llm: true } };
  // This permission lets a member edit the organisation but isn't the one that opens the guide.
  await setState({ setup, me: { "org-2": { permissions: ["edit_org_settings"] } } });
  const paths = async () => (await getRequests()).map(({ path }) => path);

  const member = renderTestHook(() => useSuperAdminSetupGuide());
  // The guide is hidden before the membership is read too, so the checks below mean something only
  // after this request has gone out and loading has ended.
  await vi.waitFor(async () => expect(await paths()).toContain("/api/organizations/org-2/me"));
  await vi.waitFor(() => expect(member.result.current.isLoading).toBe(false));
  expect(member.result.current.visible).toBe(false);
  expect(await paths()).not.toContain("/api/admin/setup-state");

  await setState({ me: { "org-2": { permissions: ["manage_super_admins"] } } });
  const admin = renderTestHook(() => useSuperAdminSetupGuide());
  await vi.waitFor(() => expect(admin.result.current.visible).toBe(true));
  // Of the five required steps only `org_llm` is recorded as done, which gives a count of 1 and
  // leaves connecting git as the next.
  expect(admin.result.current).toMatchObject({
    completedCount: 1,
    totalCount: 5,
    nextStep: { id: "connect-git" },
  });

  admin.result.current.dismiss();
  await vi.waitFor(() => expect(admin.result.current.visible).toBe(false));
  const requests = await getRequests();
  // Exactly two requests: the guide disappears through the answer to the PATCH, without a second
  // GET.
  expect(requests.filter(({ path }) => path === "/api/admin/setup-state")).toMatchObject([
    { method: "GET" },
    { method: "PATCH", body: { guide_dismissed: true } },
  ]);
});
