// @vitest-environment jsdom
import { join } from "node:path";
import { expect, test } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { TavrelExtensionsService } from "#/api/tavrel-extensions/tavrel-extensions-service.ts";
import { renderTestHook } from "#/contexts/render-test-hook.tsx";
import { useSetTavrelExtensionEnabled } from "./use-tavrel-extension-changes.ts";

test("the user's trust is for the version that he has seen", async () => {
  const { backend } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  setActiveBackendSelection({ backendId: backend.id, orgId: null });
  const source = join(import.meta.dirname, "../../../platform/extensions/apps/demo-page");
  // The same source is installed twice, so one name has had two install times; `force` lets the
  // second take the place of the first.
  const seen = await TavrelExtensionsService.install({ source });
  const current = await TavrelExtensionsService.install({ source, force: true });
  const { result } = renderTestHook(useSetTavrelExtensionEnabled);
  const enable = ({ name, installed_at }: typeof seen) =>
    result.current.mutateAsync({ name, installed_at, enabled: true });

  // The list holds the second install's time, so nothing matches `seen` and the change throws
  // before it reaches `setEnabled`.
  await expect(enable(seen)).rejects.toThrow("APPS_BACKEND_ERROR");
  // A refusal has to leave the app as it was: still one entry, still disabled.
  expect(await TavrelExtensionsService.listInstalled()).toMatchObject([{ enabled: false }]);
  await enable(current);
  expect(await TavrelExtensionsService.listInstalled()).toMatchObject([{ enabled: true }]);
});
