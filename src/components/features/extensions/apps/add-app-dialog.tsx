/*
 * Fills the shared source dialog with the texts and the three fields for an app, and passes the
 * source read from them to the install mutation. It calls onClose by itself only when that
 * succeeds, so after a failure what the user typed is still there to be corrected.
 */
import { useInstallTavrelExtension } from "#/hooks/tavrel-extensions/use-tavrel-extension-changes.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { AddFromSourceDialog } from "../add-from-source-dialog.tsx";

/** Installs an app from wherever the agent server can read it. */
export function AddAppDialog({ onClose }: { onClose: () => void }) {
  const { mutate: install, isPending } = useInstallTavrelExtension();
  return (
    <AddFromSourceDialog
      testId="add-tavrel-extension"
      dismissTestId="add-tavrel-extension-dismiss"
      title={I18nKey.SETTINGS$APPS_ADD_BUTTON}
      intro={I18nKey.SETTINGS$APPS_ADD_MODAL_INTRO}
      fields={{
        source: {
          label: I18nKey.SETTINGS$APPS_SOURCE_LABEL,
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
