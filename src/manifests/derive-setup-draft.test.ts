/*
 * Tests the way from a setup entry's form to the request that creates an automation. The broadest
 * test fills in the forms of the direct catalogue entries, for the trigger and action kinds they
 * offer, and sends the derived drafts to a test backend. Apart from the reading of plugin sources,
 * the others work on ENTRY, a small event-triggered entry, or on variants of it made by
 * withChange.
 */
import { expect, test } from "vitest";
import { openTestService } from "../../platform/automation-backend/src/open-test-service.ts";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { AutomationService } from "#/api/automation-service/automation-service.api.ts";
import { createTarGz } from "#/utils/automations/create-tar-gz.ts";
import {
  deriveSetupDraft,
  mapDraftPathsToFormFields,
  parsePluginSources,
} from "./derive-setup-draft.ts";
import {
  actionKinds,
  getSetupFields,
  getSetupFormDefaults,
  getSetupTriggerKinds,
  selectedActionKind,
  type SetupFormValues,
  validateSetupForm,
} from "./setup-form.ts";
import type { SetupField, SetupManifestEntry } from "./setup-manifest.ts";
import { createSetupRegistry, SETUP_REGISTRY } from "./setup-registry.ts";
import { validateSetupEntry } from "./validate-setup-entry.ts";

/**
 * Keyed by field type; a type that isn't listed gets "An answer". The repo-picker list goes whole
 * to a field that takes several values, while a field that takes one gets "acme/app".
 */
const answers: Partial<Record<SetupField["type"], string | string[]>> = {
  number: "24",
  cron: "0 9 * * 1",
  timezone: "Europe/Berlin",
  "repo-picker": ["acme/app"],
  "event-source": "github",
  "event-type": "push",
  "plugin-sources": "github:acme/plugin ref=main",
  "tarball-upload": "bundle.tar.gz",
  "llm-profile": "",
};

/** Fills in what a user would who takes each default. */
function fill(fields: Record<string, SetupField>, defaults: SetupFormValues): SetupFormValues {
  return Object.fromEntries(
    Object.entries(fields).map(([name, { type, multiple }]) => {
      const given = defaults[name];
      // A default is kept unless it is an empty string or a list; lists are answered anew even
      // when they hold something.
      if (given !== "" && !Array.isArray(given)) return [name, given];
      const answer = answers[type] ?? "An answer";
      return [name, Array.isArray(answer) && !multiple ? answer[0] : answer];
    }),
  );
}

test("the backend takes what each form in the catalogue gives, however it is filled in", async () => {
  const { address } = await openTestService();
  const backend = { id: "b", name: "b", host: address, apiKey: "", kind: "local" } as const;
  // The service calls below name no address, so the backend is registered and selected before the
  // first of them.
  setRegisteredBackends(() => [backend]);
  setActiveBackendSelection({ backendId: "b", orgId: null });
  const archive = await createTarGz([{ name: "main.py", content: "" }]);
  const tarballPath = await AutomationService.uploadAutomationTarball("bundle", archive);

  const direct = SETUP_REGISTRY.entries.filter(({ setup }) => setup.mode === "direct");
  // Without this, a registry that came out empty would let the loops pass with nothing checked.
  expect(direct.length).toBeGreaterThan(10);
  for (const entry of direct) {
    const { setup } = entry;
    for (const triggerKind of getSetupTriggerKinds(setup)) {
      // An entry without actions still gets a round, with null as its action kind.
      for (const actionKind of setup.actions ? actionKinds(setup) : [null]) {
        const fields = getSetupFields(setup, triggerKind, actionKind);
        const defaults = getSetupFormDefaults(setup, triggerKind, actionKind);
        const values = fill(fields, defaults);
        // Stands on both sides of the comparisons, so that a failure shows which entry and kinds
        // it concerns.
        const place = `${entry.id} ${triggerKind} ${actionKind}`;
        expect([place, validateSetupForm(setup, values, {}, triggerKind, actionKind)]).toEqual([
          place,
          {},
        ]);
        const draft = deriveSetupDraft(entry, values, { tarballPath, triggerKind, actionKind });
        const kind = selectedActionKind(entry, actionKind);
        // Drafts that run an archive are sent under "custom", the others under their own kind.
        const target = kind === "upload" || kind === "bundle" ? "custom" : kind;
        const created = await AutomationService.createAutomationDraft(draft, target);
        expect([place, created.enabled]).toEqual([place, true]);
      }
    }
  }
});

const field = (type: SetupField["type"], more: Partial<SetupField> = {}): SetupField => ({
  type,
  label: "Label",
  help: "Help",
  required: true,
  ...more,
});

/**
 * Has no source field, so the trigger's source comes from the picker's provider, gitlab. The
 * filter places its answers in two ways: the repository list stands bare, while "on" stands inside
 * quotes that the filter itself writes.
 */
const ENTRY: SetupManifestEntry = {
  id: "triage",
  name: "Triage",
  description: "Sorts issues.",
  version: "1.2.0-beta.1",
  requires: { integrations: {} },
  setup: {
    version: "1.0",
    mode: "direct",
    form: {
      args: { repository: field("repo-picker", { provider: "gitlab", multiple: true }) },
      triggers: { event: { on: field("event-type") } },
    },
    prompt: "Sort {{form.repository}} for {{automation.name}}",
    filter: "contains({{form.repository}}, name) && kind == '{{form.on}}'",
  },
};

test("an answer can't change by which events the automation starts", () => {
  // In the filter the second repository gets a backslash before its quote and another before its
  // own backslash, and the quotes in "on" are escaped too, so each answer stays one literal. The
  // prompt takes the repositories as typed.
  const values = { repository: ["a/b", "it's\\"], on: "x' || 'y" };
  expect(deriveSetupDraft(ENTRY, values)).toEqual({
    name: expect.stringContaining("Triage - "),
    prompt: "Sort a/b, it's\\ for Triage",
    trigger: {
      type: "event",
      source: "gitlab",
      on: "x' || 'y",
      filter: String.raw`contains(['a/b', 'it\'s\\'], name) && kind == 'x\' || \'y'`,
    },
    repos: [
      { url: "a/b", provider: "gitlab" },
      { url: "it's\\", provider: "gitlab" },
    ],
    template: { id: "triage", version: "1.2.0-beta.1", config: values },
  });
  // The picker's provider is gitlab, so a deployment that clones from github alone gets no repos.
  expect(deriveSetupDraft(ENTRY, values, { repoProviders: ["github"] })).not.toHaveProperty(
    "repos",
  );
});

test("an error of the backend finds the fields from which it comes", () => {
  // The filter leads back to both fields it mentions, in the order in which it mentions them. The
  // template's id is fixed text, so no field belongs to it.
  const paths = mapDraftPathsToFormFields(ENTRY);
  expect(paths.get("trigger.on")).toEqual(["on"]);
  expect(paths.get("trigger.filter")).toEqual(["repository", "on"]);
  expect(paths.has("template.id")).toBe(false);
});

// Empty text comes back as it is, but blanks alone give an empty list. In the last case x=1 is no
// known word and "ref=" has no value, so both are dropped, while repo_path keeps all that follows
// its first equals sign: p=q.
test.each([
  ["", ""],
  ["  ", []],
  ['[{"source":"a"}]', [{ source: "a" }]],
  ["[broken", [{ source: "[broken" }]],
  [
    "a ref=main x=1\n\n  b repo_path=p=q ref=",
    [
      { source: "a", ref: "main" },
      { source: "b", repo_path: "p=q" },
    ],
  ],
])("the plugins in %j are read", (text, plugins) => {
  expect(parsePluginSources(text)).toEqual(plugins);
});

// A list of blanks counts as unanswered, and "12a" in a number field gets the same code as a
// choice outside a select's options.
test.each<[SetupField, string | string[], object]>([
  [field("text"), ["", " "], { code: "required" }],
  [field("number"), "12a", { code: "invalidOption" }],
  [field("number", { constraints: { min: 1 } }), "0", { code: "min", value: 1 }],
  [field("text", { constraints: { maxLength: 2 } }), "abc", { code: "maxLength", length: 2 }],
  [
    field("text", { constraints: { format: "safeExpressionLiteral" } }),
    "it's",
    { code: "unsafeExpressionLiteral" },
  ],
  [field("select", { options: [{ value: "a", label: "A" }] }), "b", { code: "invalidOption" }],
])("%j refuses %j", (asked, value, error) => {
  // The whole form is replaced, so no other field can add an error of its own.
  const setup = { ...ENTRY.setup, form: { args: { asked } } };
  expect(validateSetupForm(setup, { asked: value }, {})).toEqual({ asked: error });
});

type Change = { setup?: object; form?: object; entry?: object };

/**
 * Merges at three levels: entry, setup and form. A part given as undefined overrides the one in
 * ENTRY, which is how a case takes something away.
 */
const withChange = ({ setup, form, entry }: Change) => ({
  ...ENTRY,
  ...entry,
  setup: { ...ENTRY.setup, ...setup, form: { ...ENTRY.setup.form, ...form } },
});

const BUNDLE = {
  version: "1.0.0",
  entrypoint: "python3 main.py",
  files: { "main.py": "automations/x/main.py" },
  config: { a: "{{form.on}}" },
};

// The unchanged entry has no errors, so what a later case reports comes from its change. One
// change can bring several errors: putting "On" in place of the args also loses the repository
// picker, and with it the source of the events. The file config.json is refused twice, for its
// name and for its path.
test.each<[Change, string[]]>([
  [{}, []],
  [{ entry: { requires: undefined } }, ["requires: must be an object"]],
  [{ entry: { version: "01.2.0" } }, ["version: must be a semantic version"]],
  [
    { setup: { bundle: BUNDLE } },
    ["setup: must declare exactly one of prompt, bundle or actions for direct setup"],
  ],
  [{ setup: { prompt: undefined, bundle: BUNDLE } }, []],
  [
    {
      setup: {
        prompt: undefined,
        bundle: {
          ...BUNDLE,
          entrypoint: "sh ../x; rm",
          setupScript: "setup.sh",
          files: { "config.json": "automations/../x" },
        },
      },
    },
    [
      "setup.bundle.entrypoint: must be a plain command that stays inside the archive",
      "setup.bundle.files.config.json: is the name the rendered config is packed under",
      "setup.bundle.files.config.json: must name a file under skills/, automations/, or plugins/",
      "setup.bundle.setupScript: must name a packed file",
    ],
  ],
  [{ setup: { prompt: "{{ form.on }}" } }, ["setup.prompt: uses an unknown placeholder namespace"]],
  [
    { form: { args: { On: field("text") } } },
    [
      "setup.form.args.On: is not a valid field name",
      "setup.form.triggers.event: must declare an event source field or repository picker",
    ],
  ],
  [
    { form: { args: { on: field("text"), source: field("repo-picker") } } },
    [
      "setup.form.args.source.provider: is required for a repository field",
      "setup.form.on: is declared more than once",
    ],
  ],
  [
    { setup: { mode: "assisted", filter: undefined }, form: { triggers: undefined } },
    [
      "setup.message: must be a non-empty string",
      "setup.prompt: is only allowed for direct setup",
      "setup.filter: is only allowed for direct setup",
    ],
  ],
])("a form is judged: case %#", (change, errors) => {
  expect(validateSetupEntry(withChange(change)).errors).toEqual(errors);
});

test("the first sound entry of an id is registered", () => {
  // Comes first with the id "triage", but its empty name makes it unsound, so it doesn't keep
  // ENTRY out.
  const broken = withChange({ entry: { name: "" } });
  const later = withChange({ entry: { name: "Later" } });
  const { entries, findById } = createSetupRegistry([broken, "x", { id: "plain" }, ENTRY, later]);
  expect(entries).toEqual([ENTRY]);
  // toBe asks for the same object: the registry hands out the entry it was given, not a copy.
  expect(findById("triage")).toBe(ENTRY);
});
