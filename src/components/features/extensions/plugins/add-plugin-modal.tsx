/*
 * Asks for the source of a plugin, with an optional look at its labels for ref and folder, and
 * installs what the dialog submits. The dialog closes only after the installation has succeeded,
 * so a failed one leaves it open with the input still at hand for another try.
 */
import { useInstallPlugin } from "#/hooks/plugins/use-plugin-changes.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { AddFromSourceDialog } from "../add-from-source-dialog.tsx";

/** Installs a plugin that no catalogue knows. */
export function AddPluginModal({ onClose }: { onClose: () => void }) {
  const { mutate: install, isPending } = useInstallPlugin();
  return (
    <AddFromSourceDialog
      testId="add-plugin"
      title={I18nKey.SETTINGS$PLUGINS_ADD_MODAL_TITLE}
      intro={I18nKey.SETTINGS$PLUGINS_ADD_MODAL_INTRO}
      fields={{
        source: {
          label: I18nKey.SETTINGS$PLUGINS_SOURCE_LABEL,
          placeholder: I18nKey.SETTINGS$PLUGINS_SOURCE_PLACEHOLDER,
        },
        ref: { label: I18nKey.SETTINGS$PLUGINS_REF_LABEL },
        "repo-path": { label: I18nKey.SETTINGS$PLUGINS_REPO_PATH_LABEL },
      }}
      isPending={isPending}
      onSubmit={(source) => install(source, { onSuccess: onClose })}
      onClose={onClose}
    />
  );
}
