/*
 * Holds the catalogues against their schemas, against the files they are generated from and
 * against one another. The schemas are tested from both sides: the real catalogues must pass, and
 * copies with one spoiled value must be refused. Further tests compare names across catalogues,
 * check that the capabilities contract covers what the templates need, and load the demo app to
 * compare it with its manifest.
 */
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { expect, test } from "vitest";
import type { z } from "zod";
import { automationsRule, capabilitiesRule } from "./automation-rules.ts";
import {
  AUTOMATION_CAPABILITIES_CONTRACT,
  AUTOMATION_CATALOG,
  AUTOMATION_INTERFACE,
} from "./automations.js";
import { buildCatalogues } from "./build-catalogues.js";
import { integrationsRule, skillsRule } from "./catalogue-rules.ts";
import { INTEGRATION_CATALOG } from "./integrations.js";
import { interfaceRule } from "./interface-rule.ts";
import { DEFAULT_ENABLED_SKILL_NAMES, SKILLS_CATALOG } from "./skills.js";

const root = import.meta.dirname;

test("the generated modules say what the files say", () => {
  // The whole folder is compared, so a leftover file fails just like a missing or outdated one.
  // `buildCatalogues` only returns text; after a change to the sources the build script has to be
  // run to bring the folder up to date.
  const written = readdirSync(join(root, "generated")).map((name) => [
    name,
    readFileSync(join(root, "generated", name), "utf8"),
  ]);
  expect(Object.fromEntries(written)).toEqual(buildCatalogues());
});

/**
 * The keys are also the first column of the refusal table below, which looks up rule and data
 * here.
 */
const catalogues: Record<string, [z.ZodType, unknown]> = {
  skills: [skillsRule, SKILLS_CATALOG],
  integrations: [integrationsRule, INTEGRATION_CATALOG],
  automations: [automationsRule, AUTOMATION_CATALOG],
  interface: [interfaceRule, AUTOMATION_INTERFACE],
};

test.each(Object.entries(catalogues))("the %s keep their rules", (_name, [rule, catalogue]) => {
  // Comparing the issues instead of a success flag makes a failure print what is wrong and where.
  expect(rule.safeParse(catalogue).error?.issues).toBeUndefined();
});

type Tree = Record<string, unknown>;

/** A copy with one value changed. In a list, a step of the path is an item's id or name. */
function edit(catalogue: unknown, path: string, value: unknown): unknown {
  // The catalogues are imported objects shared by the tests, so an edit in place would spoil them
  // for the cases that follow.
  const copy = structuredClone(catalogue);
  const steps = path.split("/");
  const last = steps.pop() ?? "";
  // In "linear/connectionOptions/key/auth/credentialSecretName", "linear" and "key" are looked up
  // by id in lists and the steps between are plain properties. A step that finds nothing makes the
  // next access throw, so an outdated path fails visibly. The last step is not looked up: a
  // misspelt one adds a new key, which a strict rule refuses for another reason than the one
  // meant.
  const parent = steps.reduce(
    (node, step) =>
      (Array.isArray(node)
        ? node.find((item: Tree) => item.id === step || item.name === step)
        : node[step]) as Tree,
    copy as Tree,
  );
  parent[last] = value;
  return copy;
}

// Some values are valid by themselves and are refused only beside the other entries: "code-review"
// as a second skill of that name, "github" as a second integration id, and Linear's server address
// under Sentry. An undefined value stands for a missing field.
test.each([
  ["skills", "debugging/name", "code-review"],
  ["skills", "debugging/category", "quality"],
  ["integrations", "slack/id", "github"],
  ["integrations", "slack/name", "<b>Slack</b>"],
  ["integrations", "linear/connectionOptions/key/auth/credentialSecretName", "LINEAR API KEY"],
  ["integrations", "sentry/connectionOptions/sign-in/transport/url", "https://mcp.linear.app/mcp"],
  ["automations", "custom-automation/id", "github-pr-reviewer"],
  ["automations", "custom-automation/description", "<script>"],
  ["automations", "custom-automation/setup/message", undefined],
  ["automations", "github-pr-reviewer/requires/integrations/github/message", undefined],
  ["automations", "github-pr-reviewer/impact/other", "Pull requests reviewed"],
  ["automations", "github-pr-reviewer/setup/prompt", "Review {{form.repo}}."],
  ["automations", "github-pr-reviewer/setup/prompt", "Review {{ form.repository }}."],
  ["automations", "github-pr-reviewer/setup/prompt", undefined],
  ["automations", "github-pr-reviewer/setup/form/triggers", {}],
  ["automations", "github-pr-reviewer/setup/form/args/repository/provider", undefined],
  ["automations", "github-pr-reviewer/setup/form/args/model/hint", "No such key"],
  [
    "automations",
    "github-issue-triage/setup/actions/prompt/args/tone",
    { type: "text", label: "Tone", help: "A second field of that name.", required: false },
  ],
  ["automations", "slack-standup-digest/setup/bundle/setupScript", "install.sh"],
  ["automations", "slack-standup-digest/setup/bundle/files/main.py", "automations/../main.py"],
  ["automations", "slack-standup-digest/setup/bundle/entrypoint", "python3 main.py; rm -r ."],
  ["interface", "routes/list", "/automation"],
  ["interface", "pages/list/overview", undefined],
  ["interface", "endpoints/detail", "/v1"],
  ["interface", "extra", true],
])("refuses %s with %s = %j", (name, path, value) => {
  // A misspelt catalogue name leaves `rule` undefined; the result is then undefined, not false,
  // and the case fails.
  const [rule, catalogue] = catalogues[name] ?? [];
  expect(rule?.safeParse(edit(catalogue, path, value)).success).toBe(false);
});

test("the catalogues name only what exists", () => {
  const automations = automationsRule.parse(AUTOMATION_CATALOG);
  const automationIds = automations.map((entry) => entry.id);
  const integrationIds = INTEGRATION_CATALOG.map((entry) => entry.id);
  const skillNames = SKILLS_CATALOG.map((skill) => skill.name);
  const manifest = interfaceRule.parse(AUTOMATION_INTERFACE);

  // Compares order as well: the catalogue must list the skills sorted, each under the name of its
  // folder.
  expect(readdirSync(join(root, "skills")).sort()).toEqual(skillNames);
  expect(skillNames).toEqual(expect.arrayContaining([...DEFAULT_ENABLED_SKILL_NAMES]));
  // A template without a skill adds nothing to the list, since `flatMap` drops the empty array.
  expect(skillNames).toEqual(
    expect.arrayContaining(automations.flatMap((entry) => entry.skill ?? [])),
  );
  expect(automationIds).toEqual(expect.arrayContaining(manifest.featuredAutomationIds));
  expect(integrationIds).toEqual(expect.arrayContaining(manifest.responderIntegrationIds));

  // The exact comparison works both ways: another unknown id fails, and so does "pagerduty" once
  // the integration catalogue has it or a second template requires it.
  const required = automations.flatMap((entry) => Object.keys(entry.requires.integrations));
  // One template is for a service that has to be added by hand.
  expect(required.filter((id) => !integrationIds.includes(id))).toEqual(["pagerduty"]);
});

// These ids must stay in the catalogues under exactly these names. New entries do not disturb the
// checks, but renaming or removing a listed one does.
test("the catalogues hold what the page names by itself", () => {
  expect(SKILLS_CATALOG.map((skill) => skill.name)).toContain("add-skill");
  expect(INTEGRATION_CATALOG.map((entry) => entry.id)).toEqual(
    expect.arrayContaining("github gitlab bitbucket slack jira linear atlassian-rovo".split(" ")),
  );
  expect(automationsRule.parse(AUTOMATION_CATALOG).map((entry) => entry.id)).toEqual(
    expect.arrayContaining([
      "slack-channel-monitor",
      "github-issue-to-pr",
      "gitlab-issue-to-mr",
      "jira-issue-to-pr",
      "jira-issue-to-gitlab-mr",
      "jira-issue-to-bitbucket-pr",
      "linear-issue-to-github-pr",
      "linear-issue-to-gitlab-mr",
      "linear-issue-to-bitbucket-pr",
      "slack-standup-digest",
      "github-issue-triage",
      "custom-automation",
      "github-repo-monitor",
      "github-delivery-watchdog",
      "github-stale-ci-pr-closer",
      "github-pr-reviewer",
    ]),
  );
});

test("a deployment that supports everything can run every template", () => {
  const { features, eventTypes, eventSources } = capabilitiesRule.parse(
    AUTOMATION_CAPABILITIES_CONTRACT,
  ).responses.supported.body;
  const offered = new Set<unknown>([...features, ...eventTypes, ...eventSources]);
  // Needs come from three places: the template's features, the features of its setup actions, and
  // the default values of trigger fields that choose an event or its source. The type filter drops
  // the schedule and time zone of a cron trigger, whose defaults are not capabilities.
  const needed = automationsRule.parse(AUTOMATION_CATALOG).flatMap(({ requires, setup }) => [
    ...(requires.features ?? []),
    ...Object.values(setup?.actions ?? {}).flatMap((action) => action?.features ?? []),
    ...Object.values(setup?.form.triggers ?? {})
      .flatMap((group) => Object.values(group ?? {}))
      .filter((field) => ["event-type", "event-source"].includes(field.type))
      .map((field) => field.default),
  ]);
  // Filtering first makes a failure show the names that are not offered.
  expect(needed.filter((name) => !offered.has(name))).toEqual([]);
});

test("the demo app registers the pages that its manifest declares", async () => {
  const folder = join(root, "apps/demo-page");
  const manifest = JSON.parse(readFileSync(join(folder, "manifest.json"), "utf8"));
  // The entry point comes from the manifest, so a wrong path there fails here. Converting it to a
  // file URL keeps the import working for Windows paths with a drive letter.
  const app = await import(pathToFileURL(join(folder, manifest.entrypoint)).href);
  const registered: string[] = [];
  app.activate({ registerPage: (id: string) => registered.push(id) });
  expect(registered).toEqual(manifest.contributes.pages.map((page: { id: string }) => page.id));
});
