/*
 * Reads a file's text, parses it as JSON and leaves the checking of its shape to
 * parseAutomationFile.
 */
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import { parseAutomationFile } from "#/manifests/automation-file.ts";
import type { AutomationImportSpec } from "#/types/automation.ts";

/** Fails with words for the user. */
export async function readAutomationFile(file: File): Promise<AutomationImportSpec> {
  const text = await file.text();
  let content: unknown;
  try {
    content = JSON.parse(text);
  } catch {
    // Replaces the parser's technical message; errors from parseAutomationFile pass through
    // unchanged.
    throw new Error(i18n.t(I18nKey.AUTOMATIONS$IMPORT_INVALID_JSON));
  }
  return parseAutomationFile(content);
}
