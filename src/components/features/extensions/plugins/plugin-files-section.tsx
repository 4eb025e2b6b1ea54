/*
 * Shows the files of a plugin as a tree and the content of the chosen one below it.
 * PluginFilesSection holds the choice and checks it against the current list on each render.
 * PluginFile is mounted only while a listed file is chosen, so nothing is read before the user
 * picks one.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { FileTreeView } from "#/components/blocks/files/file-tree-view.tsx";
import { HighlightedSourceView } from "#/components/shared/highlighted-source-view.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { usePluginFile } from "#/hooks/plugins/use-plugin-file.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

function PluginFile({ folder, path }: { folder: string; path: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The result has three outcomes once loading is over: a string is the text, null stands for a
  // file that can't be shown as text, and undefined means that reading failed.
  const { data: text, isLoading } = usePluginFile(folder, path);
  if (isLoading) return <LoadingSpinner size="small" className="m-auto" />;
  // Tested by type and not by truthiness, so that an empty file is shown as an empty file and not
  // as an error.
  if (typeof text === "string") return <HighlightedSourceView path={path} text={text} />;
  return (
    <p role="status" className="text-muted m-auto p-4 text-sm">
      {t(text === null ? I18nKey.FILES$BINARY_FALLBACK : I18nKey.FILES$LOAD_ERROR)}
    </p>
  );
}

/** The files of a plugin, of which one can be read. */
export function PluginFilesSection({ folder, files }: { folder: string; files: string[] }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Holds the last click, not necessarily what is shown: everything below uses the checked path
  // derived from it.
  const [chosenPath, setChosenPath] = useState<string | null>(null);
  // An update may have taken it away.
  const path = chosenPath !== null && files.includes(chosenPath) ? chosenPath : null;
  // Choosing the open file again closes it: with "a.md" open, a click on "a.md" sets null, a click
  // on "b.md" switches over. The comparison is with the checked path, so a file no longer listed
  // doesn't count as open.
  return (
    <section data-testid="plugin-files-section" className="flex flex-col gap-3">
      <h3 className="text-contrast text-sm font-medium">{t(I18nKey.COMMON$FILES)}</h3>
      <div className="border-border grid max-h-52 grid-rows-[minmax(0,1fr)] rounded-lg border">
        <FileTreeView
          treeId={folder}
          paths={files}
          selectedPath={path}
          onSelectFile={(selected) => setChosenPath(selected === path ? null : selected)}
        />
      </div>
      {path !== null && (
        <div
          data-testid="plugin-file-content"
          className="border-border flex h-80 flex-col overflow-hidden rounded-lg border"
        >
          <p
            title={path}
            className="border-border text-muted truncate border-b px-3 py-1.5 text-xs"
          >
            <bdi>{path}</bdi>
          </p>
          <div className="flex min-h-0 flex-1 flex-col">
            <PluginFile folder={folder} path={path} />
          </div>
        </div>
      )}
    </section>
  );
}
