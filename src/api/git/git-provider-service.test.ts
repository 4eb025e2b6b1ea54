// @vitest-environment jsdom
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { expect, onTestFinished, test } from "vitest";
import { setRegisteredBackends } from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { SecretsService } from "#/api/secrets/secrets-service.ts";
import { buildListRequest } from "./git-provider-list.ts";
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

async function openGitHost(rows: unknown[]) {
  const requests: [path: string | undefined, token: unknown][] = [];
  const host = createServer((request, response) => {
    requests.push([request.url, request.headers["private-token"]]);
    response.end(JSON.stringify(rows));
  });
  await new Promise<void>((resolve) => host.listen(0, "127.0.0.1", resolve));
  onTestFinished(() => void host.close());
  return { address: `http://127.0.0.1:${(host.address() as AddressInfo).port}`, requests };
}

test("lists what is open on one's own GitLab, whose token no other host gets", async () => {
  const { backend } = await openTestAgentServer();
  setRegisteredBackends(() => [backend]);
  const row = { id: 70, iid: 7, title: "Mend it", author: { username: "ada" } };
  const own = await openGitHost([row, { id: 71 }, { ...row, web_url: "javascript:alert(1)" }]);
  const foreign = await openGitHost([]);
  await SecretsService.createSecret("GITLAB_HOST", own.address);
  await SecretsService.createSecret("gitlab", "older");
  await SecretsService.createSecret("GL_TOKEN", "token");

  const found = {
    id: 70,
    number: 7,
    title: "Mend it",
    url: `${own.address}/team/tools/app/-/merge_requests/7`,
    authorLogin: "ada",
    updatedAt: null,
  };
  expect(await GitProviderService.listPullRequests("team/tools/app", "gitlab")).toEqual([
    found,
    found,
  ]);
  expect(await GitProviderService.listIssues("team/app", "gitlab", foreign.address)).toEqual([]);
  expect(await GitProviderService.listIssues("app", "github")).toEqual([]);
  const query = "state=opened&per_page=30";
  expect(own.requests).toEqual([
    [`/api/v4/projects/team%2Ftools%2Fapp/merge_requests?${query}`, "token"],
  ]);
  expect(foreign.requests).toEqual([[`/api/v4/projects/team%2Fapp/issues?${query}`, undefined]]);
});

test("asks each public git host in its own way", () => {
  const place = { repository: "acme/app", baseUrl: "https://git.example", token: "key" };
  const ask = (provider: string, kind: "issues" | "pullRequests") =>
    buildListRequest(kind, provider, place);
  expect(ask("github", "pullRequests")).toMatchObject({
    address: "https://api.github.com/repos/acme/app/pulls?state=open&per_page=30",
    headers: { Authorization: "Bearer key" },
  });
  expect(ask("forgejo", "issues")).toMatchObject({
    address: "https://git.example/api/v1/repos/acme/app/issues?state=open&type=issues&limit=30",
    headers: { Authorization: "token key" },
  });
  expect(ask("bitbucket", "issues")).toBeNull();
});
