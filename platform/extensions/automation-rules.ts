/*
 * Checks the catalogue of automations and the answer in which a deployment states its
 * capabilities. Small rules for fields, field groups, bundles and actions build up to setup, which
 * automationsRule uses for each entry. Strict objects reject unknown keys, and the refinements
 * then check what one field demands of another, such as how an automation is built, what starts it
 * and where its events come from. Last, each entry's placeholders are compared with the fields
 * that its form declares.
 */
import { z } from "zod";
import { caption, listOf, slug, text, texts } from "./catalogue-rules.ts";

/**
 * Three numbers without leading zeros: "1.10.2" passes, while "1.0", "01.0.0" and "1.0.0-beta"
 * don't.
 */
const semanticVersion = z.string().regex(/^(0|[1-9]\d*)(\.(0|[1-9]\d*)){2}$/);
export const icon = z.enum([
  "layout-dashboard",
  "sparkles",
  "library",
  "bot",
  "circle-alert",
  "activity",
  "timer",
  "shield-check",
]);

/**
 * A repo-picker must name its provider and no other type may; only a repo-picker can allow
 * multiple choices. A select needs options and a default among their values: with the options
 * brief and friendly, the default "brief" passes, while "formal" or no default fails. Other types
 * must have no options. The path of each refinement puts the error at the field concerned.
 */
const formField = z
  .strictObject({
    type: z.enum([
      "text",
      "textarea",
      "select",
      "number",
      "cron",
      "timezone",
      "repo-picker",
      "llm-profile",
      "event-source",
      "event-type",
      "plugin-sources",
      "tarball-upload",
    ]),
    label: caption,
    help: caption,
    required: z.boolean(),
    placeholder: caption.optional(),
    default: z.union([z.string(), z.number()]).optional(),
    provider: z.enum(["github", "gitlab", "bitbucket"]).optional(),
    multiple: z.literal(true).optional(),
    options: listOf(
      z.strictObject({ value: text, label: caption }),
      (option) => option.value,
    ).optional(),
    constraints: z
      .strictObject({
        minLength: z.int().min(0).optional(),
        maxLength: z.int().min(1).optional(),
        min: z.int().min(0).optional(),
        max: z.int().min(1).optional(),
        format: z.literal("safeExpressionLiteral").optional(),
      })
      .optional(),
  })
  .refine(({ type, provider }) => (type === "repo-picker") === Boolean(provider), {
    path: ["provider"],
  })
  .refine(({ type, multiple }) => !multiple || type === "repo-picker", { path: ["multiple"] })
  .refine(
    ({ type, options, default: chosen }) =>
      type === "select" ? options?.some(({ value }) => value === chosen) : !options,
    { path: ["options"] },
  );

/**
 * Names start with a small letter and hold only letters and digits. They thus contain no dot,
 * which the placeholder check below needs when it splits "form.name". An empty group is refused,
 * so a form without trigger fields leaves the group out.
 */
const fieldGroup = z
  .record(z.string().regex(/^[a-z][A-Za-z0-9]*$/), formField)
  .refine((group) => Object.keys(group).length > 0);

/**
 * A relative path with no "." or ".." as a segment, so it can't climb out of its folder.
 * "lib/main.py" and ".env" pass; "../main.py", "lib/./main.py" and "/main.py" don't.
 */
const packedPath = z.string().regex(/^(?!.*(^|\/)\.\.?(\/|$))[\w.-]+(\/[\w.-]+)*$/);

/**
 * files maps a name in the bundle to its source, as in "main.py" to
 * "automations/slack-standup-digest/main.py", and sources must lie in one of three folders. A
 * setupScript must be one of the names in files, and config.json can't be, as the settings have
 * their own field config. The entrypoint may contain spaces, so "python3 main.py" passes, but no
 * quotes, semicolons or other shell signs.
 */
const bundle = z
  .strictObject({
    version: semanticVersion,
    entrypoint: z.string().regex(/^[\w.-][\w./ -]*$/),
    setupScript: text.optional(),
    timeout: z.int().min(1).optional(),
    files: z.record(packedPath, packedPath.regex(/^(skills|automations|plugins)\//)),
    config: z.record(text, z.json()),
  })
  .refine(({ setupScript, files }) => !setupScript || setupScript in files)
  .refine(({ files }) => !("config.json" in files));

/**
 * Builds the rule for one kind of action: the parts that the kinds share, plus the keys that are
 * passed in. The result is strict and optional, so an entry offers only the kinds it wants.
 */
const actionOf = <Keys extends z.core.$ZodLooseShape>(keys: Keys) =>
  z
    .strictObject({ label: caption, help: caption, features: texts, args: fieldGroup, ...keys })
    .optional();

/**
 * A direct setup is built from the form and needs a trigger; an assisted one hands a message over
 * instead. The object rule checks each part by itself, and superRefine then checks how they fit
 * together.
 */
const setup = z
  .strictObject({
    version: z.literal("1.0"),
    mode: z.enum(["direct", "assisted"]),
    form: z.strictObject({
      note: caption.optional(),
      args: fieldGroup,
      triggers: z
        .strictObject({ cron: fieldGroup.optional(), event: fieldGroup.optional() })
        .optional(),
    }),
    prompt: text.optional(),
    bundle: bundle.optional(),
    actions: z
      .strictObject({
        prompt: actionOf({ prompt: text }),
        plugin: actionOf({ prompt: text, plugins: text }),
        upload: actionOf({ tarballPath: text, entrypoint: text }),
      })
      .optional(),
    message: caption.max(2000).optional(),
    filter: text.optional(),
  })
  .superRefine(({ mode, form, prompt, bundle: script, actions, message, filter }, context) => {
    // Adds an issue and carries on, so one pass can report several broken demands of the same
    // setup.
    const demand = (holds: boolean, sentence: string) => {
      if (!holds) context.addIssue(sentence);
    };
    const { cron, event } = form.triggers ?? {};
    // Counts which of prompt, bundle and actions are present. Direct needs exactly one, so a
    // prompt beside a bundle counts 2 and fails; assisted needs 0. A set of several actions counts
    // as one way.
    const ways = [prompt, script, actions].filter(Boolean).length;
    demand(ways === (mode === "direct" ? 1 : 0), "must build in one way if direct, else in none");
    demand(mode === "assisted" ? Boolean(message) : Boolean(cron ?? event), "never starts");
    demand(!filter || Boolean(event), "filters events without an event trigger");

    // Only the fields of each action matter here. They are kept apart by action, so that the loop
    // can compare one action at a time with the common form.
    const actionFields = Object.values(actions ?? {}).map((action) => action?.args ?? {});
    // Two actions may declare the same name, because each is checked alone against the form and
    // the triggers. Without actions, the single empty group makes the loop run once, so the form
    // and triggers are still compared.
    for (const extra of actionFields.length > 0 ? actionFields : [{}]) {
      const names = [form.args, cron, event, extra].flatMap((group) => Object.keys(group ?? {}));
      // A set drops repeats, so a smaller size shows a clash. Fields repository, on, source and
      // rules give 4 and 4; a second repository in the event group would give 5 names but a set of
      // 4.
      demand(new Set(names).size === names.length, "declares a field twice");
    }

    const picksRepository = (group: z.output<typeof fieldGroup>) =>
      Object.values(group).some((field) => field.type === "repo-picker");
    // An event trigger needs a source field or a repository to watch. A repo-picker in the common
    // form always counts, while one among the event fields counts only if there is no cron trigger
    // beside it.
    demand(
      !event ||
        "source" in event ||
        picksRepository(form.args) ||
        (!cron && picksRepository(event)),
      "does not tell where its events come from",
    );
  });

/**
 * An entry may do without a setup, and then the placeholder check has nothing to find. In impact,
 * "one" must contain no opening brace and "other" exactly one {{count}}, as in "{{count}} pull
 * requests reviewed".
 */
export const automationsRule = listOf(
  z
    .strictObject({
      id: slug,
      name: caption,
      description: caption,
      category: caption,
      version: semanticVersion.optional(),
      popularityRank: z.number().optional(),
      skill: slug.optional(),
      icon: icon.optional(),
      triggers: z.array(z.enum(["cron", "event"])).optional(),
      requires: z.strictObject({
        integrations: z.record(
          slug,
          z.strictObject({ message: caption, required: z.literal(false).optional() }),
        ),
        features: texts.optional(),
      }),
      impact: z
        .strictObject({
          basis: z.literal("completed-runs"),
          one: caption.regex(/^[^{]*$/),
          other: caption.regex(/^[^{]*\{\{count\}\}[^{]*$/),
        })
        .optional(),
      diagram: text.startsWith("flowchart ").optional(),
      setup: setup.optional(),
    })
    .superRefine((entry, context) => {
      const actions = Object.values(entry.setup?.actions ?? {});
      // Merges the fields of the form, the triggers and all actions into one object. Only its
      // names are used, so it doesn't matter which field wins when two actions share a name. A
      // placeholder may thus name a field of any action.
      const form = Object.assign(
        {},
        entry.setup?.form.args,
        ...Object.values(entry.setup?.form.triggers ?? {}),
        ...actions.map((action) => action?.args),
      ) as object;
      // Searches the setup as JSON text, so prompts, messages, filters and config values are
      // covered without naming each. A placeholder that isn't closed is matched as well, up to
      // later braces or the end, and is reported because its name fits no field.
      for (const [, placeholder = ""] of JSON.stringify(entry.setup ?? "").matchAll(
        /\{\{(.*?)(?:\}\}|$)/g,
      )) {
        // "form.repository" gives the namespace form and the name repository; "form.a.b" leaves a
        // rest and is refused.
        const [namespace, name = "", ...rest] = placeholder.split(".");
        // form looks among the declared fields and automation among the entry's own keys, so
        // {{automation.name}} is valid. Another namespace gets an empty object, in which its name
        // isn't found.
        const known = namespace === "form" ? form : namespace === "automation" ? entry : {};
        if (rest.length > 0 || !(name in known)) {
          context.addIssue(`has no value for {{${placeholder}}}`);
        }
      }
    }),
  (entry) => entry.id,
);

/**
 * Names only the parts of the answer that are needed. These objects aren't strict, so further keys
 * such as status, ready or repoProviders are accepted and left out of the result.
 */
export const capabilitiesRule = z.object({
  responses: z.object({
    supported: z.object({
      body: z.object({
        features: texts,
        eventTypes: texts,
        eventSources: texts,
        triggers: z.object({ cron: z.object({ timezones: texts }) }),
      }),
    }),
  }),
});
