// @vitest-environment jsdom
import { expect, test } from "vitest";
import { setRegisteredBackends } from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { SecretsService } from "#/api/secrets-service.ts";
import { GitProviderService } from "./git-provider-service.ts";

test("the address of one's own GitLab comes from the secrets, and nothing else with it", async () => {
  const { backend, setFaults } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  const resolve = () => GitProviderService.resolveConfiguredBaseUrl("gitlab");
  expect(await resolve()).toBeNull();
  for (const [value, address] of [
    [" Git.example/ ", "https://git.example"],
    ["http://user:key@git.example:8080/lab//?token=1", "http://git.example:8080/lab"],
    ["ftp://git.example", null],
    ["no address", null],
  ] as const) {
    await SecretsService.createSecret("GITLAB_HOST", value);
    expect(await resolve()).toBe(address);
  }

  await SecretsService.createSecret("GITLAB_HOST", "git.example");
  expect(await GitProviderService.detectConfiguredProvider("GIT.example")).toBe("gitlab");
  expect(await GitProviderService.detectConfiguredProvider("example")).toBeNull();
  await setFaults({ method: "GET", path: "/api/settings/secrets", status: 500 });
  expect(await resolve()).toBeNull();
});
