/*
 * Compares the translation source with the supported languages and reports three kinds of fault:
 * languages that lack a text, languages that aren't supported, and English copied everywhere.
 * checkTranslations collects the faults by kind and key and prints nothing, and describeFaults
 * turns them into one text for each kind. Started as a program, the module sends the real source
 * through both, writes the texts to stderr and sets the exit code.
 */
import { resolve } from "node:path";
import { readTranslationSource, type TranslationSource } from "./make-i18n-translations.ts";
import { isStartedProgram } from "./node-program.ts";
import { getSupportedLanguageCodes } from "./supported-languages.ts";

/**
 * Import and export stand apart because the program at the end calls the function, too: a mere
 * "export … from" would give it no local name.
 */
export { getSupportedLanguageCodes };

const root = resolve(import.meta.dirname, "..");

/** Keys whose English text is right in every language: names, technical terms, mere placeholders. */
export const IDENTICAL_VALUE_ALLOWLIST = new Set([
  "ACTION_MESSAGE$ACP_TOOL",
  "API$TAVILY_KEY_EXAMPLE",
  "API$TVLY_KEY_EXAMPLE",
  "AUTOMATIONS$DOWNLOAD_TARBALL",
  "AUTOMATIONS$EVENTS$SOURCE_PLACEHOLDER",
  "AUTOMATIONS$SERVICE_ACCOUNT_BADGE",
  "AUTOMATIONS$GIT_SYNC$BRANCH_PLACEHOLDER",
  "AUTOMATION_SETUP$MODEL_PLACEHOLDER",
  "AUTOMATION_SETUP$PLUGIN_REF_PLACEHOLDER",
  "AUTOMATION_SETUP$PLUGIN_SOURCE_PLACEHOLDER",
  "LAUNCH$TRIGGER_SCHEDULE_PLACEHOLDER",
  "LAUNCH$TRIGGER_TIMEZONE_PLACEHOLDER",
  "AUTOMATION_SETUP$TEST_DISPATCHED",
  "AUTOMATIONS$GIT_SYNC$PATH_PLACEHOLDER",
  "AUTOMATIONS$GIT_SYNC$REPO_URL_PLACEHOLDER",
  "BACKEND$CLOUD_TITLE",
  "COMMON$WORKSPACE_MODE_DOCKER_CONTAINER",
  "BACKEND$VERSION_LABEL",
  "BRANDING$VELQUIN",
  "COMMAND_MENU$SHORTCUT",
  "CONVERSATION$ACP_AGENT_GENERIC",
  "CONVERSATION$BUDGET_USAGE_FORMAT",
  "CONVERSATION$OVERVIEW_DIFF_ADDITIONS",
  "CONVERSATION$OVERVIEW_DIFF_DELETIONS",
  "CONVERSATION$OVERVIEW_GIT",
  "CONVERSATION$OVERVIEW_UNAVAILABLE",
  "CONVERSATION_PANEL$PREVIEW_GIT",
  "DO_AGENTS$BADGE",
  "FILES$VSCODE",
  "GITHUB$AUTH_SCOPE",
  "LAUNCH$PLUGIN_PATH",
  "LAUNCH$PLUGIN_REF",
  "MCP$MCP_TAB",
  "SCHEMA$LLM$SECTION_LABEL",
  "SCHEMA$LLM$TOP_K$LABEL",
  "SCHEMA$LLM$TOP_P$LABEL",
  "SCHEMA$SECURITY_ANALYZER$CHOICE$LLM",
  "SCHEMA$VERIFICATION$SECURITY_ANALYZER$CHOICE$LLM",
  "SETTINGS$AGENT_SERVER_URL_PLACEHOLDER",
  "SETTINGS$AGENT_TYPE_VELQUIN",
  "SETTINGS$APP_UPDATE_CARD_TITLE",
  "SETTINGS$AZURE_DEVOPS",
  "SETTINGS$CLOUD_SETTINGS_LINK",
  "SETTINGS$VERSION_DOCKER",
  "SETTINGS$VERSION_NPM_RECOMMENDED",
  "SETTINGS$VERSION_PRODUCT_NAME",
  "SETTINGS$GITHUB",
  "SETTINGS$GITLAB",
  "SETTINGS$MCP_AUTH_MODE_OAUTH",
  "SETTINGS$MCP_DEFAULT_CONFIG",
  "SETTINGS$MCP_HEADERS_PLACEHOLDER",
  "SETTINGS$MCP_OAUTH_CLIENT_ID_PLACEHOLDER",
  "SETTINGS$MCP_OAUTH_CLIENT_SECRET_PLACEHOLDER",
  "SETTINGS$MCP_OAUTH_SCOPES_PLACEHOLDER",
  "SETTINGS$MCP_SERVER_TYPE_SHTTP",
  "SETTINGS$MCP_SERVER_TYPE_SSE",
  "SETTINGS$MCP_SERVER_TYPE_STDIO",
  "SETTINGS$NAV_LLM",
  "SETTINGS$VELQUIN_API_KEY_HELP_LINK",
  "SETTINGS$SKILLS_PILLS_MORE",
  "SETTINGS$SKILLS_VERSION",
  "SETTINGS$SLACK",
  "SETTINGS$TITLE_GENERATION_PROFILE_OPTION",
  "SETUP$AZURE_DEVOPS_REPOSITORY_PLACEHOLDER",
  "SETUP$BITBUCKET_DATA_CENTER_REPOSITORY_PLACEHOLDER",
  "SETUP$REPOSITORY_PLACEHOLDER",
  "VSCODE$TITLE",
  "WORKSPACE$JUPYTER_TAB_LABEL",
  "SCHEMA$DEFAULT_RUNTIME$CHOICE$DOCKER",
  "AUTOMATION_SETUP$CUSTOM_WEBHOOK_SIGNATURE_SCHEME_SLACK",
  "AUTOMATION_SETUP$CUSTOM_WEBHOOK_SIGNATURE_SCHEME_STANDARD",
  "COMMON$PLAN_MD",
  "DO_AGENTS$TITLE",
  "RECOMMENDED_AUTOMATIONS$TRIGGER_CRON",
]);

/**
 * A key stands in a record only if it has that fault, so three empty records mean that all is
 * well. One key can stand in extraLanguages and in one of the others, but not in both of the
 * others: a missing text is never equal to the English one.
 */
export interface TranslationFaults {
  /** Key to the supported languages that it lacks. */
  missingTranslations: Record<string, string[]>;
  /** Key to the languages that it has and that are not supported. */
  extraLanguages: Record<string, string[]>;
  /** Key to the English text that stands in every language. */
  untranslatedKeys: Record<string, string>;
}

/**
 * Expects a list with at least one language besides English. With "en" alone, each key that has an
 * English text and isn't on the allowlist would count as untranslated.
 */
export function checkTranslations(
  translationJson: TranslationSource,
  supportedLanguageCodes: string[],
): TranslationFaults {
  const faults: TranslationFaults = {
    missingTranslations: {},
    extraLanguages: {},
    untranslatedKeys: {},
  };
  for (const [key, texts] of Object.entries(translationJson)) {
    // Only an absent text is missing. An empty one counts as present, so { en: "Yes", ja: "", de:
    // "Ja" } passes.
    const missing = supportedLanguageCodes.filter((code) => texts[code] === undefined);
    if (missing.length > 0) faults.missingTranslations[key] = missing;

    const extra = Object.keys(texts).filter((code) => !supportedLanguageCodes.includes(code));
    if (extra.length > 0) faults.extraLanguages[key] = extra;

    const english = texts.en;
    // One differing language is enough to pass: "Name" in English and German is fine as long as
    // Japanese has its own text. Only supported languages are compared, so a differing text in an
    // unsupported one doesn't hide the copy. Without the first condition, a key with no text in
    // any supported language would count as untranslated, since undefined equals undefined.
    if (
      english !== undefined &&
      !IDENTICAL_VALUE_ALLOWLIST.has(key) &&
      supportedLanguageCodes.every((code) => texts[code] === english)
    ) {
      faults.untranslatedKeys[key] = english;
    }
  }
  return faults;
}

/** One text for each kind of fault that was found. */
export function describeFaults(faults: TranslationFaults): string[] {
  // Gives a list of one text, or an empty list when nothing was found, so that spreading it below
  // leaves no gap for that kind. The type parameter lets the same function take lists of codes and
  // single texts; describe puts either into words.
  const section = <Fault>(
    found: Record<string, Fault>,
    heading: string,
    summary: string,
    describe: (fault: Fault) => string,
    advice: string,
  ) => {
    const entries = Object.entries(found);
    if (entries.length === 0) return [];
    return [
      [
        `\x1b[31m${heading}\x1b[0m`,
        `Found ${entries.length} translation keys ${summary}:`,
        ...entries.map(([key, fault]) => `- Key "${key}" ${describe(fault)}`),
        "",
        advice,
      ].join("\n"),
    ];
  };
  // The order is fixed, whatever the order of the keys: missing, extra, untranslated.
  return [
    ...section(
      faults.missingTranslations,
      "ERROR: Missing translations detected",
      "with missing languages",
      (codes) => `is missing translations for: ${codes.join(", ")}`,
      "Please add the missing translations before committing.",
    ),
    ...section(
      faults.extraLanguages,
      "ERROR: Extra languages detected",
      "with extra languages not in AvailableLanguages",
      (codes) => `has translations for unsupported languages: ${codes.join(", ")}`,
      "Please remove the extra languages before committing.",
    ),
    ...section(
      faults.untranslatedKeys,
      "ERROR: Untranslated keys detected",
      "where the English value is copied to every language",
      (text) => `has the same value ("${text}") for all languages`,
      "Please translate the values before committing. If a value is intentionally identical in every language (brand name, technical term, format string), add the key to IDENTICAL_VALUE_ALLOWLIST in scripts/check-translation-completeness.",
    ),
  ];
}

// The test imports this module, and that alone must not read the real translations or set the exit
// code of the test run.
if (isStartedProgram(import.meta.filename)) {
  const sections = describeFaults(
    checkTranslations(readTranslationSource(root), getSupportedLanguageCodes()),
  );
  for (const section of sections) console.error(section);
  if (sections.length === 0) {
    console.log("\x1b[32mAll translation keys have complete language coverage!\x1b[0m");
  }
  // Setting the code instead of calling process.exit() lets Node finish writing the texts before
  // it ends.
  process.exitCode = sections.length === 0 ? 0 : 1;
}
