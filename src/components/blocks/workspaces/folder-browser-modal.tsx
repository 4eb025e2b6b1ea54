/*
 * Shows the folders of the agent server's machine one level at a time and hands the one in view to
 * the caller. The host's home gives the starting point and the shortcuts, while `opened` holds the
 * path that the user went to. The folder in view is derived from both and decides which subfolders
 * are asked for. Shortcuts, rows and the up button do no more than set `opened`. The two add
 * buttons report the folder in view, not a selected row, and then close the dialog.
 */
import { ArrowUp } from "lucide-react";
import { useCallback, useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { getBackendScopeKey } from "#/api/backend-scope-key.ts";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { LongList } from "#/components/shared/long-list.tsx";
import { SettingsDialog } from "#/components/shared/modals/settings-dialog.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useHostHome } from "#/hooks/workspaces/use-host-home.ts";
import { useSubdirectories } from "#/hooks/workspaces/use-subdirectories.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgFolder } from "#/icons/folder.tsx";
import type { HostDirectory, HostHome, WorkspaceParent } from "#/types/workspace.ts";
import { dropdownItemClassName } from "#/utils/classes/dropdown-classes.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import {
  folderDisplayName,
  normalizeFolderPath,
  parentFolderPath,
} from "#/utils/conversations/folder-paths.ts";
import { getRequestErrorMessage } from "#/utils/errors/api-error-message.ts";
import { WorkspaceFolderSection } from "./workspace-folder-section.tsx";

/** In the server's own container the home holds nothing of the user's: his folders are mounted here. */
const CONTAINER_HOME = "/home/velquin";
/**
 * Opened first, and offered as a shortcut, when the home is the container's.
 */
const CONTAINER_PROJECTS_DIR = "/projects";

/**
 * Pixels. Goes with the min-h-9 of a row, 9 steps of 4 pixels; change the two together.
 */
const ESTIMATED_ROW_HEIGHT = 36;

/**
 * Outside the component, so the list gets the same function on each render.
 */
const getPath = ({ path }: HostDirectory) => path;

type FolderBrowserModalProps = {
  onClose: () => void;
  onAdd: (folder: WorkspaceParent) => void;
  /** Of the folder whose subfolders are all wanted. */
  onAddParent: (folder: WorkspaceParent) => void;
};

/** Looks for a folder on the machine that runs the agent server. */
export function FolderBrowserModal(props: FolderBrowserModalProps) {
  // Each machine has other folders.
  return <BrowserOfBackend key={getBackendScopeKey(useActiveBackend())} {...props} />;
}

/**
 * A home of /home/velquin without other shortcuts gives two favourites, the home and /projects. If
 * /projects is already a favourite or a location, it isn't added again. Lists that the host leaves
 * out count as empty, and the home comes first in either case.
 */
function getShortcuts({ home, favorites = [], locations = [] }: HostHome, homeLabel: string) {
  const isProjectsDirMissing =
    home === CONTAINER_HOME &&
    ![...favorites, ...locations].some(({ path }) => path === CONTAINER_PROJECTS_DIR);
  return {
    favorites: [
      { label: homeLabel, path: normalizeFolderPath(home) },
      ...favorites,
      ...(isProjectsDirMissing
        ? [{ label: CONTAINER_PROJECTS_DIR, path: CONTAINER_PROJECTS_DIR }]
        : []),
    ],
    locations,
  };
}

/**
 * `opened` lives below the key, so it is dropped when the backend changes, and a path of one
 * machine isn't asked for on another.
 */
function BrowserOfBackend({ onClose, onAdd, onAddParent }: FolderBrowserModalProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const host = useHostHome();
  const home = host.data?.home;
  const [opened, setOpened] = useState<string | null>(null);
  // Undefined while the host hasn't answered or has failed.
  const start = home === CONTAINER_HOME ? CONTAINER_PROJECTS_DIR : home;
  // Null until the home is known. With a home of /home/velquin and nothing opened this is
  // /projects; once a folder was opened, its path wins.
  const current = opened ?? (start ? normalizeFolderPath(start) : null);
  // Where this is empty the up button is disabled. Pressed then, it would set `opened` to null and
  // lead back to the start.
  const parent = current && parentFolderPath(current);

  const folders = useSubdirectories(current);
  const isLoading = host.isLoading || folders.isLoading;
  // The host's error goes first: without a home there is no folder to list.
  const error = host.error ?? folders.error;
  // True only while the container's own home is in view and the host named no favourites. An empty
  // list then gets a hint about mounting instead of the plain message.
  const isHomeUnmounted =
    home === CONTAINER_HOME && !host.data?.favorites?.length && current === home;

  // Depends on the translation alone, so opening a folder doesn't give the list a new renderer.
  const renderFolder = useCallback(
    ({ name, path }: HostDirectory) => (
      <button
        type="button"
        onClick={() => setOpened(path)}
        className={cn(dropdownItemClassName, "min-h-9")}
      >
        <SvgFolder aria-hidden className="text-muted size-4 shrink-0" />
        <span title={name} className="min-w-0 flex-1 truncate">
          {name}
        </span>
        <span className="text-muted w-16 shrink-0 text-xs">{t(I18nKey.HOME$FOLDER)}</span>
      </button>
    ),
    [t],
  );

  const listRef = useRef<HTMLDivElement>(null);
  // Effects run after the page has changed, so the ref already points to the new list. Focus that
  // is still on a shortcut or the up button stays there.
  useEffect(() => {
    // The folder that was pressed is gone from the list, and the focus with it.
    if (document.activeElement === document.body) listRef.current?.focus();
  }, [current]);

  // Serves both add buttons, which differ only in whom they report to. The path is the id as well,
  // so the same folder has the same id whenever it is chosen.
  function choose(report: (folder: WorkspaceParent) => void) {
    if (!current) return;
    report({ id: current, name: folderDisplayName(current), path: current });
    onClose();
  }

  // Missing until the host has answered, and the column of shortcuts with it.
  const shortcuts = host.data && getShortcuts(host.data, t(I18nKey.HOME$HOME_FOLDER));
  // In a folder that the server can't read, no agent can work.
  const isChoosable = folders.isSuccess;
  return (
    <SettingsDialog
      isOpen
      onClose={onClose}
      title={t(I18nKey.HOME$ADD_WORKSPACES_TITLE)}
      width="xl"
      testId="folder-browser"
      initialFocusRef={listRef}
      footer={
        <>
          <BrandButton type="button" variant="secondary" onClick={onClose}>
            {t(I18nKey.HOME$CANCEL)}
          </BrandButton>
          <BrandButton
            type="button"
            variant="secondary"
            isDisabled={!isChoosable}
            onClick={() => choose(onAddParent)}
          >
            {t(I18nKey.HOME$ADD_ALL_SUBDIRECTORIES)}
          </BrandButton>
          <BrandButton
            type="button"
            variant="primary"
            isDisabled={!isChoosable}
            onClick={() => choose(onAdd)}
          >
            {t(I18nKey.HOME$ADD_THIS_DIRECTORY)}
          </BrandButton>
        </>
      }
    >
      <div className="flex min-w-0 flex-col gap-4 sm:flex-row">
        {shortcuts && (
          <div className="flex shrink-0 flex-col gap-3 sm:w-40">
            <WorkspaceFolderSection
              label={t(I18nKey.HOME$FAVORITES)}
              folders={shortcuts.favorites}
              current={current}
              onOpen={setOpened}
            />
            <WorkspaceFolderSection
              label={t(I18nKey.HOME$LOCATIONS)}
              folders={shortcuts.locations}
              current={current}
              onOpen={setOpened}
            />
          </div>
        )}
        <div className="border-border flex min-w-0 flex-1 flex-col rounded-lg border">
          <div className="border-border flex items-center gap-2 border-b p-1">
            <button
              type="button"
              aria-label={t(I18nKey.COMMON$UP)}
              disabled={!parent}
              onClick={() => setOpened(parent)}
              className={cn(
                formControlMutedIconButtonClassName,
                "size-7 shrink-0 disabled:cursor-not-allowed disabled:opacity-50",
              )}
            >
              <ArrowUp aria-hidden className="size-4" />
            </button>
            <span className="max-h-16 min-w-0 flex-1 overflow-y-auto text-sm wrap-anywhere">
              <bdi>{current}</bdi>
            </span>
          </div>
          <div className="text-muted flex gap-2 px-3 pt-2 text-xs" aria-hidden>
            <span className="flex-1">{t(I18nKey.HOME$NAME)}</span>
            <span className="w-16">{t(I18nKey.HOME$KIND)}</span>
          </div>
          {/* Another folder begins at its top. */}
          <div
            key={current}
            ref={listRef}
            tabIndex={-1}
            data-testid="folder-browser-list"
            className="custom-scrollbar h-72 max-h-[40dvh] overflow-y-auto p-1 outline-none"
          >
            {folders.isSuccess && folders.data.length > 0 ? (
              <LongList
                items={folders.data}
                getKey={getPath}
                renderItem={renderFolder}
                estimatedItemHeight={ESTIMATED_ROW_HEIGHT}
              />
            ) : (
              <p role="status" className="text-muted p-2 text-sm wrap-anywhere">
                {describeEmptyList()}
              </p>
            )}
          </div>
        </div>
      </div>
    </SettingsDialog>
  );

  // A function declaration, so the markup above can already call it. Loading goes before an error,
  // and an error before the two texts for a folder without subfolders.
  function describeEmptyList(): string {
    if (isLoading) return t(I18nKey.HOME$LOADING);
    if (error) return getRequestErrorMessage(error, t(I18nKey.COMMON$FAILED_TO_LOAD));
    return t(
      isHomeUnmounted ? I18nKey.HOME$HOST_HOME_NOT_MOUNTED_HINT : I18nKey.HOME$NO_WORKSPACES,
    );
  }
}
