import { I18nKey } from "#/i18n/declaration.ts";
import { isSetupScriptPath } from "#/utils/automation-setup/custom-script.ts";
import { parsePluginList } from "#/utils/automation-setup/plugin-list.ts";
import type { SetupContext } from "../form/use-setup-context.ts";

/** An archive that is there already may have no such script. */
export const isSetupScriptReachable = ({ values, usesExistingBundle }: SetupContext): boolean =>
  (usesExistingBundle && values.setupScriptPath.trim() === "") ||
  isSetupScriptPath(values.setupScriptPath);

/** What the user has to add before anything can run. Null when nothing is missing. */
export function findMissingValue(context: SetupContext): I18nKey | null {
  const { values, isEditing, existingPluginSpec, usesExistingBundle } = context;
  if (existingPluginSpec) return null;
  const isBlank = (text: string) => text.trim() === "";
  if (values.kind !== "custom") {
    if (isBlank(values.prompt)) return I18nKey.AUTOMATION_SETUP$PROMPT_REQUIRED;
    const lacksSource = parsePluginList(values.pluginList).some(
      ({ source, ref }) => isBlank(source) && !isBlank(ref),
    );
    return lacksSource && !isEditing ? I18nKey.AUTOMATION_SETUP$PLUGIN_REQUIRED : null;
  }
  // No change carries a script.
  if (isEditing) return null;
  const lacks = (text: string) => !usesExistingBundle && isBlank(text);
  if (lacks(values.customCode)) return I18nKey.AUTOMATION_SETUP$CODE_REQUIRED;
  if (isBlank(values.entrypoint)) return I18nKey.AUTOMATION_SETUP$ENTRYPOINT_REQUIRED;
  if (!isSetupScriptReachable(context)) return I18nKey.AUTOMATION_SETUP$SETUP_SCRIPT_PATH_REQUIRED;
  return lacks(values.setupScript) ? I18nKey.AUTOMATION_SETUP$SETUP_SCRIPT_REQUIRED : null;
}
