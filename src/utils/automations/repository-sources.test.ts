/*
 * Pins how a provider and a path become a clone address, and how named repositories are matched
 * with saved ones or with a host that the user has set. The table exercises buildRepositoryUrl
 * alone; the second test sends one list of texts through toRepositorySources and reuses its saved
 * entry for the change check.
 */
import { expect, test } from "vitest";
import {
  buildRepositoryUrl,
  getRepositoryDisplayName,
  repositorySourcesChanged,
  toRepositorySources,
} from "./repository-sources.ts";

const OWN = "https://git.acme.example";

test.each([
  ["github", "acme/app", undefined, "acme/app"],
  ["github", "acme/app", "git.acme.example/", `${OWN}/acme/app`],
  ["gitlab", "acme/app", undefined, null],
  ["gitlab", "acme/app", OWN, `${OWN}/acme/app`],
  ["azure_devops", "org/a b/x/y", OWN, "https://dev.azure.com/org/a%20b/_git/x%2Fy"],
  ["azure_devops", "org/project", undefined, "org/project"],
  ["bitbucket_data_center", "ENG/pay", OWN, `${OWN}/scm/ENG/pay.git`],
  ["bitbucket", "acme/app", undefined, "https://bitbucket.org/acme/app"],
  ["other", "acme/app", undefined, "acme/app"],
])("%s %s is cloned from %s: %s", (provider, path, base, url) => {
  expect(buildRepositoryUrl(provider, path, base)).toBe(url);
});

test("a repository keeps what is known of it, and its host tells the provider", () => {
  // The GitLab base is a prefix of the Bitbucket one, so "/team/x" fits both and the longer must
  // win, while "/a" fits GitLab alone.
  const bases = { github: "github.com", gitlab: OWN, bitbucket: `${OWN}/team` };
  // The empty provider has to vanish from the result instead of being kept as text.
  const known = [{ url: "acme/app", ref: "next", provider: "" }];
  const texts = [
    "acme/app",
    "acme/other",
    `${OWN}/team/x`,
    `${OWN}/a`,
    "https://github.com/a/b",
    "git@x:a/b",
  ];
  expect(toRepositorySources(texts, known, bases)).toEqual([
    { url: "acme/app", ref: "next" },
    { url: "acme/other", provider: "github" },
    { url: `${OWN}/team/x`, provider: "bitbucket" },
    { url: `${OWN}/a`, provider: "gitlab" },
    { url: "https://github.com/a/b" },
    { url: "git@x:a/b" },
  ]);
  expect(repositorySourcesChanged(["acme/app"], known)).toBe(false);
  const server = { url: `${OWN}/scm/ENG/pay.git`, provider: "bitbucket_data_center" };
  expect(getRepositoryDisplayName(server)).toBe("ENG/pay");
});
