/*
 * Builds the screen on which apps are added, enabled and uninstalled. One piece of state, `task`,
 * says which dialog is open: the header button and the callbacks given to AppList set it, and each
 * dialog gets `close`, which sets it back to null. Whether the user may manage apps decides if the
 * add button and the uninstall action are offered at all. The list is loaded by a hook that
 * AppList calls too, so the two must agree on it.
 */
import type { TavrelExtension } from "@velquin/agent-server-client";
import { ExternalLink } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { ConfirmationModal } from "#/components/shared/modals/confirmation-modal.tsx";
import { BUILD_APPS_DOCS_URL } from "#/constants/product-url.ts";
import { useCanManageTavrelExtensions } from "#/hooks/tavrel-extensions/use-can-manage-tavrel-extensions.ts";
import { useInstalledTavrelExtensions } from "#/hooks/tavrel-extensions/use-installed-tavrel-extensions.ts";
import { useTavrelExtensionsSupport } from "#/hooks/tavrel-extensions/use-tavrel-extensions-support.ts";
import { useUninstallTavrelExtension } from "#/hooks/tavrel-extensions/use-tavrel-extension-changes.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { Typography } from "#/ui/typography.tsx";
import { ExtensionsPageHeader } from "../extensions-page-header.tsx";
import { AddAppDialog } from "./add-app-dialog.tsx";
import { AppList } from "./app-list.tsx";
import { EnableAppDialog } from "./enable-app-dialog.tsx";
import { getAppTitle } from "./get-app-title.ts";

/**
 * One value for all dialogs, so two can't be open at once. The extension is part of the enable and
 * uninstall tasks, which makes it impossible to open those dialogs without one.
 */
type AppTask = { kind: "add" } | { kind: "enable" | "uninstall"; extension: TavrelExtension };

/**
 * Asks before uninstalling. The dialog closes only when the request has succeeded; after a failure
 * it stays open, so the user can confirm again or cancel.
 */
function UninstallDialog({
  extension,
  onClose,
}: {
  extension: TavrelExtension;
  onClose: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { mutate: uninstall, isPending } = useUninstallTavrelExtension();
  return (
    <ConfirmationModal
      text={t(I18nKey.SETTINGS$APPS_UNINSTALL_CONFIRM, { name: getAppTitle(extension) })}
      isConfirming={isPending}
      onConfirm={() => uninstall(extension.name, { onSuccess: onClose })}
      onCancel={onClose}
    />
  );
}

/** The apps of the active backend. */
export function AppsScreen() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Support and a loaded list are both needed before the add button works. It is disabled, not
  // hidden, while either is lacking; hiding is left to `canManage`.
  const { isSupported } = useTavrelExtensionsSupport();
  const canManage = useCanManageTavrelExtensions();
  const { isSuccess } = useInstalledTavrelExtensions();
  // Null means no dialog. The task keeps the extension as it was when clicked, so a list that
  // reloads meanwhile doesn't change what an open dialog shows.
  const [task, setTask] = useState<AppTask | null>(null);
  const close = () => setTask(null);
  return (
    <>
      <ExtensionsPageHeader
        title={I18nKey.SETTINGS$APPS_PAGE_TITLE}
        addButton={
          canManage && {
            testId: "tavrel-extensions-add-button",
            text: I18nKey.SETTINGS$APPS_ADD_BUTTON,
            isDisabled: !isSupported || !isSuccess,
            onClick: () => setTask({ kind: "add" }),
          }
        }
      >
        <Typography.Paragraph className="text-muted">
          {t(I18nKey.SETTINGS$APPS_PAGE_DESCRIPTION)}{" "}
          <a
            href={BUILD_APPS_DOCS_URL}
            target="_blank"
            rel="noopener noreferrer"
            className="text-contrast inline-flex items-center gap-1 underline underline-offset-2"
          >
            {t(I18nKey.SETTINGS$APPS_BUILD_LINK)}
            <ExternalLink className="size-3.5" aria-hidden />
          </a>
        </Typography.Paragraph>
      </ExtensionsPageHeader>
      <p className="border-warning/40 bg-warning/10 text-contrast rounded-md border p-3 text-sm">
        {t(I18nKey.SETTINGS$APPS_TRUST_NOTICE)}
      </p>
      <section className="flex flex-col gap-3">
        <h2 className="text-contrast text-sm font-semibold">
          {t(I18nKey.SETTINGS$APPS_INSTALLED)}
        </h2>
        <AppList
          onEnable={(extension) => setTask({ kind: "enable", extension })}
          onUninstall={
            canManage ? (extension) => setTask({ kind: "uninstall", extension }) : undefined
          }
        />
      </section>
      {task?.kind === "add" && <AddAppDialog onClose={close} />}
      {task?.kind === "enable" && <EnableAppDialog extension={task.extension} onClose={close} />}
      {task?.kind === "uninstall" && <UninstallDialog extension={task.extension} onClose={close} />}
    </>
  );
}
