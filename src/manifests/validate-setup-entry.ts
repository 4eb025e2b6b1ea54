/*
 * Checks an unknown value against the rules for a ready-made automation's manifest and gathers the
 * faults as paths with messages. The checker's methods walk the manifest from the outside in, and
 * a fault is recorded through fail while the walk goes on, so one pass can report many. The form
 * is checked first, because the trigger kinds and field names it yields decide what the setup mode
 * may hold. Direct setup then goes down one of three ways, by prompt, bundle or actions, while
 * assisted setup needs just a message.
 */
import { getOwn } from "#/utils/data/get-own.ts";
import { isFilledText } from "#/utils/data/is-filled-text.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { isOneOf, isSlug, ManifestChecker } from "./manifest-checker.ts";
import type { ManifestValidationResult } from "./validate-interface-manifest.ts";

const MAX_MESSAGE_LENGTH = 2000;

const TRIGGER_KINDS = ["cron", "event"] as const;

const FIELD_TYPES = [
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
];
const GIT_PROVIDERS = ["github", "gitlab", "bitbucket", "bitbucket_data_center", "azure_devops"];

/** What each way of making an automation has to say, besides what all say. */
const ACTION_TEXTS: Record<string, readonly string[]> = {
  prompt: ["prompt"],
  plugin: ["prompt", "plugins"],
  upload: ["tarballPath", "entrypoint", "setupScript"],
};

/** Two opening braces that don't begin a value of the form or of the entry. */
const UNKNOWN_PLACEHOLDER_PATTERN = /\{\{(?!(?:form|automation)\.[A-Za-z0-9_.]+\}\})/;
/**
 * Names of this shape also fit inside a placeholder: a field repoUrl can be written as
 * {{form.repoUrl}}, whereas repo-url would not match the placeholder pattern.
 */
const FIELD_NAME_PATTERN = /^[a-z][A-Za-z0-9]*$/;
/** Semantic Versioning 2.0.0. */
const TEMPLATE_VERSION_PATTERN =
  /^(0|[1-9]\d*)\.(0|[1-9]\d*)\.(0|[1-9]\d*)(-(0|[1-9]\d*|\d*[A-Za-z-][\dA-Za-z-]*)(\.(0|[1-9]\d*|\d*[A-Za-z-][\dA-Za-z-]*))*)?(\+[\dA-Za-z-]+(\.[\dA-Za-z-]+)*)?$/;
/**
 * Refuses a leading or trailing slash and empty segments such as a//b. Dots are in the character
 * class, so .. gets through here and is caught in isRelativePath.
 */
const BUNDLE_PATH_PATTERN = /^[A-Za-z0-9._-]+(\/[A-Za-z0-9._-]+)*$/;
/**
 * Needs at least one segment below the top folder: skills/review/run.py matches, skills alone does
 * not.
 */
const BUNDLE_SOURCE_PATTERN = /^(skills|automations|plugins)\/[A-Za-z0-9._-]+(\/[A-Za-z0-9._-]+)*$/;
/**
 * Quotes, semicolons, pipes, dollar signs and line breaks are outside the class, so a command
 * cannot be chained or expanded by a shell.
 */
const BUNDLE_COMMAND_PATTERN = /^[A-Za-z0-9 ._/-]+$/;

/** Under which a bundle's configuration is packed. */
export const BUNDLE_CONFIG_FILE_NAME = "config.json";

const isFilledRecord = (value: unknown): value is Record<string, unknown> =>
  isRecord(value) && Object.keys(value).length > 0;

/**
 * Number.isInteger is false for anything but a number, so the string "5" fails. Number() is there
 * for the type checker and converts nothing.
 */
const isInteger = (value: unknown, minimum: number): boolean =>
  Number.isInteger(value) && Number(value) >= minimum;

/**
 * The pattern settles which characters and folders are allowed; the segment test then refuses .
 * and .., which would otherwise let skills/../x pass as a path under skills.
 */
const isRelativePath = (value: unknown, pattern: RegExp): value is string =>
  typeof value === "string" &&
  pattern.test(value) &&
  !value.split("/").some((segment) => segment === "." || segment === "..");

/** No shell, no program outside of the archive. */
function isPlainCommand(value: unknown): boolean {
  if (typeof value !== "string" || !BUNDLE_COMMAND_PATTERN.test(value)) return false;
  // Splitting at single spaces leaves empty strings where spaces are doubled; filter drops them. A
  // command of spaces alone matches the pattern but ends up with no words and is refused.
  const words = value.split(" ").filter(Boolean);
  // Arguments are held to the same rule as the program: "python run.py" passes, "python /run.py"
  // and "python ../run.py" do not.
  return (
    words.length > 0 &&
    words.every((word) => !word.startsWith("/") && !word.split("/").includes(".."))
  );
}

/**
 * Gives false for anything that isn't a record, so callers can hand over parts of the manifest
 * that have failed their own checks.
 */
const hasFieldOfType = (fields: unknown, type: string): boolean =>
  isRecord(fields) && Object.values(fields).some((field) => isRecord(field) && field.type === type);

const hasRepoPicker = (action: unknown): boolean =>
  isRecord(action) && hasFieldOfType(action.args, "repo-picker");

/** Whether an event always has a source, whatever the user chooses. */
function setupSuppliesEventSource(setup: Record<string, unknown>, triggerKinds: string[]): boolean {
  // Runs even when the form had faults, so the shape of each part is tested again before it is
  // read.
  const { args, triggers } = isRecord(setup.form) ? setup.form : {};
  const event = isRecord(triggers) ? triggers.event : undefined;
  const { actions } = setup;
  // A repository picker among the event's own fields counts just when event is the sole trigger
  // kind, while one among the form's args counts regardless. A picker inside actions counts only
  // if all of them have one, since the user may choose any. The filled test matters there: every()
  // is true for an empty object.
  return (
    hasFieldOfType(event, "event-source") ||
    (isRecord(event) && Object.hasOwn(event, "source")) ||
    (triggerKinds.length === 1 && hasFieldOfType(event, "repo-picker")) ||
    hasFieldOfType(args, "repo-picker") ||
    (isFilledRecord(actions) && Object.values(actions).every(hasRepoPicker))
  );
}

/**
 * Paths are built up by the callers and passed down, so a message names the exact spot, as in
 * setup.form.args.repo.type. Methods that return a boolean or narrow a type let the caller stop
 * before it reads a value of the wrong shape.
 */
class SetupChecker extends ManifestChecker {
  placeholders(value: string, path: string): boolean {
    return (
      !UNKNOWN_PLACEHOLDER_PATTERN.test(value) ||
      this.fail(path, "uses an unknown placeholder namespace")
    );
  }

  /** For what goes into a request and is never shown. */
  templateValue(value: unknown, path: string): boolean {
    // An empty value ends here, so it gets one message and the placeholder test can count on a
    // string.
    if (!isFilledText(value)) return this.fail(path, "must be a non-empty string");
    return this.placeholders(value, path);
  }

  /**
   * As a type guard it lets the caller read members after a true result; on false the fault has
   * already been recorded.
   */
  filledRecord(value: unknown, path: string): value is Record<string, unknown> {
    return isFilledRecord(value) || this.fail(path, "must be a non-empty object");
  }

  texts(values: unknown, path: string): void {
    if (!this.filledList(values, path)) return;
    for (const [index, value] of values.entries()) {
      if (!isFilledText(value)) this.fail(`${path}[${index}]`, "must be a non-empty string");
    }
  }

  /**
   * Both requires and its integrations must be records, even if empty, whereas features and
   * builtInIntegrations may be left out.
   */
  requires(requires: unknown): void {
    if (!this.record(requires, "requires")) return;
    const { integrations } = requires;
    if (this.record(integrations, "requires.integrations")) {
      for (const [name, integration] of Object.entries(integrations)) {
        const path = `requires.integrations.${name}`;
        // Skips just the broken integration, so the remaining ones still get checked.
        if (!this.record(integration, path)) continue;
        this.copy(integration.message, `${path}.message`);
        // Leaving required out is the way to say that an integration is needed; writing true is
        // refused.
        if (integration.required !== undefined && integration.required !== false) {
          this.fail(`${path}.required`, "may only be false");
        }
        this.closed(integration, ["message", "required"], path);
      }
    }
    for (const name of ["features", "builtInIntegrations"]) {
      if (requires[name] !== undefined) this.texts(requires[name], `requires.${name}`);
    }
  }

  /** Returns the kinds of triggers, and the names of all fields. */
  form(form: unknown): { triggerKinds: string[]; fieldNames: string[] } {
    const triggerKinds: string[] = [];
    const path = "setup.form";
    if (!this.record(form, path)) return { triggerKinds, fieldNames: [] };
    if (form.note !== undefined) this.copy(form.note, `${path}.note`);
    // These names come back even when some were refused, so that repeats are still found below.
    const fieldNames = this.fields(form.args, `${path}.args`);
    const { triggers } = form;
    // Missing triggers are no fault here, because assisted setup may go without them; mode demands
    // them for direct setup.
    if (triggers !== undefined && this.filledRecord(triggers, `${path}.triggers`)) {
      for (const [kind, fields] of Object.entries(triggers)) {
        const place = `${path}.triggers.${kind}`;
        if (!isOneOf(TRIGGER_KINDS, kind)) {
          this.fail(place, "is not a trigger kind");
          continue;
        }
        // Added before the fields are checked: a trigger with faulty fields still counts as
        // declared, and mode doesn't also complain that there is none.
        triggerKinds.push(kind);
        fieldNames.push(...this.fields(fields, place));
      }
    }
    // Args and both triggers share one set of names. With repo, time, repo the last has index 2
    // but is first found at 0, so it is kept as a repeat. The Set below reports a name once,
    // however often it recurs.
    const repeated = fieldNames.filter((name, index) => fieldNames.indexOf(name) < index);
    for (const name of new Set(repeated)) {
      this.fail(`${path}.${name}`, "is declared more than once");
    }
    return { triggerKinds, fieldNames };
  }

  /**
   * Returns the names of all declared fields, faulty ones included, or an empty list if there is
   * no filled record to read.
   */
  fields(fields: unknown, path: string): string[] {
    if (!this.filledRecord(fields, path)) return [];
    for (const [name, field] of Object.entries(fields)) {
      const place = `${path}.${name}`;
      if (!FIELD_NAME_PATTERN.test(name)) this.fail(place, "is not a valid field name");
      if (this.record(field, place)) this.field(field, place);
    }
    return Object.keys(fields);
  }

  field(field: Record<string, unknown>, path: string): void {
    const { type, placeholder, required, provider, multiple, options, constraints } = field;
    if (!isOneOf(FIELD_TYPES, type)) this.fail(`${path}.type`, "is not a supported field type");
    // Placeholder joins the list only when present, so that a field without one isn't faulted for
    // it.
    this.copies(
      field,
      placeholder === undefined ? ["label", "help"] : ["label", "help", "placeholder"],
      path,
    );
    // typeof null is "object", which is why null is let through by its own test below. Arrays and
    // objects are refused.
    const isPlain = ["string", "number", "boolean"].includes(typeof field.default);
    if (field.default !== undefined && field.default !== null && !isPlain) {
      this.fail(`${path}.default`, "must be a string, number, boolean or null");
    }
    // Must be spelled out: a field that leaves required out is refused, not taken as optional.
    if (typeof required !== "boolean") this.fail(`${path}.required`, "must be a boolean");
    if (provider !== undefined && !isOneOf(GIT_PROVIDERS, provider)) {
      this.fail(`${path}.provider`, "is not a supported provider");
    }
    const isRepoPicker = type === "repo-picker";
    if (isRepoPicker && provider === undefined) {
      this.fail(`${path}.provider`, "is required for a repository field");
    }
    // Even false is refused, on a repository field too; a single choice is expressed by leaving
    // multiple out.
    if (multiple !== undefined && !(multiple === true && isRepoPicker)) {
      this.fail(`${path}.multiple`, "may only be true, and only on a repository field");
    }
    // Called with undefined as well, so a select that has no options is looked at rather than
    // passed over.
    if (type === "select") this.options(options, `${path}.options`);
    else if (options !== undefined) {
      this.fail(`${path}.options`, "is only allowed on a select field");
    }
    if (constraints !== undefined) this.constraints(constraints, `${path}.constraints`);
  }

  options(options: unknown, path: string): void {
    if (!this.filledList(options, path)) return;
    for (const [index, option] of options.entries()) {
      const place = `${path}[${index}]`;
      if (!this.record(option, place)) continue;
      if (!isFilledText(option.value)) this.fail(`${place}.value`, "must be a non-empty string");
      this.copies(option, ["label"], place);
    }
  }

  constraints(constraints: unknown, path: string): void {
    if (!this.filledRecord(constraints, path)) return;
    // Each row holds a name, the smallest value allowed and the word for the message. So minLength
    // 0 passes, but maxLength 0 gives "must be a positive integer".
    for (const [name, minimum, kind] of [
      ["minLength", 0, "non-negative"],
      ["maxLength", 1, "positive"],
      ["min", 0, "non-negative"],
      ["max", 1, "positive"],
    ] as const) {
      const value = constraints[name];
      if (value !== undefined && !isInteger(value, minimum)) {
        this.fail(`${path}.${name}`, `must be a ${kind} integer`);
      }
    }
    const { format } = constraints;
    if (format !== undefined && format !== "safeExpressionLiteral") {
      this.fail(`${path}.format`, "is not a supported format");
    }
  }

  /**
   * Takes what form returned, so it has to run after it. Faults in the chosen way don't stop the
   * later trigger and filter checks.
   */
  mode(setup: Record<string, unknown>, triggerKinds: string[], fieldNames: string[]): void {
    const { mode, prompt, bundle, actions, message, filter } = setup;
    if (mode === "assisted") {
      this.message(message);
      // The in operator looks for the key itself, so a key holding undefined is refused too. The
      // return below skips the trigger rules, which hold for direct setup alone.
      for (const name of ["prompt", "bundle", "actions", "filter"]) {
        if (name in setup) this.fail(`setup.${name}`, "is only allowed for direct setup");
      }
      return;
    }
    if (mode !== "direct") {
      this.fail("setup.mode", "is not a supported mode");
      return;
    }
    // Counts the ways that are present. With prompt and bundle both given the count is 2, so one
    // fault is recorded and neither is looked into.
    if ([prompt, bundle, actions].filter((way) => way !== undefined).length !== 1) {
      const reason = "must declare exactly one of prompt, bundle or actions for direct setup";
      this.fail("setup", reason);
    } else if (bundle !== undefined) this.bundle(bundle, "setup.bundle");
    else if (actions !== undefined) this.actions(actions, fieldNames);
    else this.templateValue(prompt, "setup.prompt");
    // Optional here, unlike in assisted setup, but held to the same rules once given.
    if (message !== undefined) this.message(message);

    if (triggerKinds.length === 0) {
      this.fail("setup.form.triggers", "must declare at least one trigger kind");
    }
    const hasEvents = triggerKinds.includes("event");
    if (hasEvents && !setupSuppliesEventSource(setup, triggerKinds)) {
      const reason = "must declare an event source field or repository picker";
      this.fail("setup.form.triggers.event", reason);
    }
    // Last in the method, so this early return skips nothing but the filter's own checks.
    if (filter === undefined) return;
    if (hasEvents) this.templateValue(filter, "setup.filter");
    else this.fail("setup.filter", "is only allowed for an event trigger");
  }

  message(message: unknown): void {
    const path = "setup.message";
    // The copy check comes first, since the placeholder test and the length below need a string.
    if (!this.copy(message, path) || !this.placeholders(message, path)) return;
    // Length counts UTF-16 units, so an emoji outside the basic plane takes two. Exactly 2000
    // passes, 2001 does not.
    if (message.length > MAX_MESSAGE_LENGTH) {
      this.fail(path, `must be at most ${MAX_MESSAGE_LENGTH} characters`);
    }
  }

  actions(actions: unknown, fieldNames: readonly string[]): void {
    if (!this.filledRecord(actions, "setup.actions")) return;
    for (const [kind, action] of Object.entries(actions)) {
      const path = `setup.actions.${kind}`;
      if (this.record(action, path)) this.action(action, kind, fieldNames, path);
    }
  }

  action(
    action: Record<string, unknown>,
    kind: string,
    fieldNames: readonly string[],
    path: string,
  ): void {
    this.copies(action, ["label", "help"], path);
    this.texts(action.features, `${path}.features`);
    // An action's names are compared with the form's, not with those of other actions: prompt and
    // plugin may both declare repo, unless the form has it already.
    for (const name of this.fields(action.args, `${path}.args`)) {
      if (fieldNames.includes(name)) {
        this.fail(`${path}.args.${name}`, "is already declared by the form");
      }
    }
    // An unknown kind yields no texts, which skips the loop below after the fault is recorded.
    const texts = getOwn(ACTION_TEXTS, kind);
    if (!texts) this.fail(path, "is not a supported action kind");
    for (const name of texts ?? []) {
      // The one optional text: left out it is skipped, but once present it must be filled like the
      // rest.
      if (name !== "setupScript" || action[name] !== undefined) {
        this.templateValue(action[name], `${path}.${name}`);
      }
    }
    this.closed(action, texts ? ["label", "help", "features", "args", ...texts] : [], path);
  }

  bundle(bundle: unknown, path: string): void {
    if (!this.record(bundle, path)) return;
    const { version, entrypoint, setupScript, timeout, files, config } = bundle;
    if (!isSemanticVersion(version)) this.fail(`${path}.version`, "must be a semantic version");
    if (!isPlainCommand(entrypoint)) {
      this.fail(`${path}.entrypoint`, "must be a plain command that stays inside the archive");
    }
    if (setupScript !== undefined && !isRelativePath(setupScript, BUNDLE_PATH_PATTERN)) {
      this.fail(`${path}.setupScript`, "must be a relative path");
    }
    if (timeout !== undefined && !isInteger(timeout, 1)) {
      this.fail(`${path}.timeout`, "must be a positive integer");
    }
    if (this.filledRecord(files, `${path}.files`)) {
      this.packedFiles(files, `${path}.files`);
      // Asked only once files is known to be a record. A setupScript of setup.sh needs the key
      // setup.sh in files; hasOwn keeps inherited names such as constructor from counting.
      if (typeof setupScript === "string" && !Object.hasOwn(files, setupScript)) {
        this.fail(`${path}.setupScript`, "must name a packed file");
      }
    }
    if (this.filledRecord(config, `${path}.config`)) this.config(config, `${path}.config`);
  }

  /**
   * Keys are paths inside the archive and values are where the contents come from, as in
   * lib/run.py from skills/review/run.py. Each side has its own pattern.
   */
  packedFiles(files: Record<string, unknown>, path: string): void {
    for (const [name, source] of Object.entries(files)) {
      const place = `${path}.${name}`;
      if (!isRelativePath(name, BUNDLE_PATH_PATTERN)) this.fail(place, "is not a packed path");
      // Compares the whole path, so only the top-level name is reserved; conf/config.json is
      // allowed.
      if (name === BUNDLE_CONFIG_FILE_NAME) {
        this.fail(place, "is the name the rendered config is packed under");
      }
      if (!isRelativePath(source, BUNDLE_SOURCE_PATTERN)) {
        this.fail(place, "must name a file under skills/, automations/, or plugins/");
      }
    }
  }

  /**
   * Calls itself for each member and lengthens the path, giving for instance
   * setup.bundle.config.repos[0].name. Strings at any depth must be filled and use known
   * placeholders, while nested arrays and objects may be empty.
   */
  config(value: unknown, path: string): void {
    if (typeof value === "string") this.templateValue(value, path);
    else if (Array.isArray(value)) {
      for (const [index, item] of value.entries()) this.config(item, `${path}[${index}]`);
    } else if (isRecord(value)) {
      for (const [name, member] of Object.entries(value)) this.config(member, `${path}.${name}`);
    } else if (value !== null && typeof value !== "number" && typeof value !== "boolean") {
      this.fail(path, "must be a string, number, boolean, null, array or object");
    }
  }
}

/**
 * Declared after the class that uses it, which works because the methods run only once the module
 * has been evaluated.
 */
const isSemanticVersion = (value: unknown): boolean =>
  typeof value === "string" && TEMPLATE_VERSION_PATTERN.test(value);

/** Tells everything that is wrong with a ready-made automation's form. One fault refuses the form. */
export function validateSetupEntry(candidate: unknown): ManifestValidationResult {
  // A new checker for each call keeps the faults of one manifest out of the next result.
  const checker = new SetupChecker();
  // A function, so that validity is worked out at the moment of returning and not before the
  // checks have run.
  const result = () => ({ valid: checker.errors.length === 0, errors: checker.errors });
  if (!checker.record(candidate, "manifest") || !checker.record(candidate.setup, "setup")) {
    return result();
  }
  const { id, version, skill, setup } = candidate;
  // Other versions stop here with a single message, since the rules below are meant for "1.0". The
  // number 1 is refused as well.
  if (setup.version !== "1.0") {
    checker.fail("setup.version", 'must be "1.0"');
    return result();
  }
  if (!isSlug(id)) checker.fail("id", "must be a lowercase slug");
  checker.copy(candidate.name, "name");
  checker.copy(candidate.description, "description");
  if (version !== undefined && !isSemanticVersion(version)) {
    checker.fail("version", "must be a semantic version");
  }
  if (skill !== undefined && !isSlug(skill)) checker.fail("skill", "must be a lowercase slug");
  checker.requires(candidate.requires);
  const { triggerKinds, fieldNames } = checker.form(setup.form);
  checker.mode(setup, triggerKinds, fieldNames);
  return result();
}
