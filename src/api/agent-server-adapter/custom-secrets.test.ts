// @vitest-environment jsdom
import { renderHook } from "@testing-library/react";
import { useToasterStore } from "react-hot-toast";
import { expect, test } from "vitest";
import { setRegisteredBackends } from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { SecretsService } from "#/api/secrets/secrets-service.ts";
import { readSecretsForStart } from "./custom-secrets.ts";

// The first read succeeds, which shows that the empty list further down comes from the fault and
// not from an empty store.
test("who starts a conversation hears that its agent lacks the secrets", async () => {
  const { backend, setFaults } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  await SecretsService.createSecret("TOKEN", "hunter2");
  expect(await readSecretsForStart()).toMatchObject([{ name: "TOKEN" }]);

  // From here on the server refuses the list. The start must still get an array, so the failure
  // can be noticed only through the toast.
  await setFaults({ method: "GET", path: "/api/settings/secrets", status: 503 });
  expect(await readSecretsForStart()).toEqual([]);
  // The toasts live in a store outside React, so a hook that is rendered afterwards still finds
  // them.
  const { result } = renderHook(() => useToasterStore().toasts);
  // Texts come in the user's language; here they are their keys.
  expect(result.current).toMatchObject([
    { message: "COMMON$FAILED_TO_LOAD: SETTINGS$NAV_SECRETS" },
  ]);
});
