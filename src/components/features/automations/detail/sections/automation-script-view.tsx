/*
 * Shows the entrypoint command of a script automation above a list of the files in its tarball.
 * The files come from a query, lose their macOS metadata entries and are sorted with regard to the
 * entrypoint's file. A row can then be opened to read its source, which is drawn by a component
 * loaded separately.
 */
import { ChevronRight } from "lucide-react";
import { useId, useState } from "react";
import { useTranslation } from "react-i18next";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { Automation } from "#/types/automation.ts";
import type { TarballFile } from "#/utils/automations/parse-tarball.ts";
import { cn } from "#/utils/cn.ts";
import { findEntrypointFile, isMacMetadataPath, sortScriptFiles } from "./script-files.ts";
import { useAutomationTarballFiles } from "./use-automation-tarball-files.ts";

/**
 * Loaded by dynamic import, so the highlighter isn't part of the code needed to show the list
 * itself.
 */
const HighlightedSourceView = createLaterComponent(
  async () =>
    (await import("#/components/shared/highlighted-source-view.tsx")).HighlightedSourceView,
);

/**
 * Holds its own open state, so several files can be open at once.
 */
function ScriptFileRow({ file, isEntrypoint }: { file: TarballFile; isEntrypoint: boolean }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [isOpen, setIsOpen] = useState(false);
  // Ties the button to its panel for assistive technology; useId keeps it distinct between the
  // rows.
  const panelId = useId();
  const { path, text } = file;
  // Null marks a file without readable text. An empty string is still text, so an empty file can
  // be opened.
  const isBinary = text === null;
  // A binary file's button is disabled and has no expanded state, as there is nothing to open. Its
  // chevron turns invisible but keeps its room, so that the paths line up. The button refers to
  // the panel just while open, because the panel isn't in the DOM otherwise; this also delays
  // mounting the source view until the row is opened.
  return (
    <li className="border-border-subtle border-b last:border-b-0">
      <button
        type="button"
        disabled={isBinary}
        aria-expanded={isBinary ? undefined : isOpen}
        aria-controls={isOpen ? panelId : undefined}
        onClick={() => setIsOpen(!isOpen)}
        className="enabled:hover:bg-interactive-hover flex w-full items-center gap-2 px-3 py-2 text-start text-sm enabled:cursor-pointer"
      >
        <ChevronRight
          aria-hidden
          className={cn(
            "text-muted size-4 shrink-0 rtl:rotate-180",
            isOpen && "rotate-90!",
            isBinary && "invisible",
          )}
        />
        <bdi title={path} className="text-contrast min-w-0 flex-1 truncate font-mono text-xs">
          {path}
        </bdi>
        {isEntrypoint && (
          <span className="bg-surface-raised text-muted shrink-0 rounded-full px-2 py-0.5 text-xs">
            {t(I18nKey.AUTOMATIONS$DETAIL$SCRIPT_ENTRYPOINT)}
          </span>
        )}
        {isBinary && (
          <span className="text-muted shrink-0 text-xs">
            {t(I18nKey.AUTOMATIONS$DETAIL$SCRIPT_BINARY_FILE)}
          </span>
        )}
      </button>
      {isOpen && !isBinary && (
        <div id={panelId} className="border-border-subtle flex max-h-96 flex-col border-t">
          <HighlightedSourceView path={path} text={text} />
        </div>
      )}
    </li>
  );
}

/** The command of a script automation, and the files that it finds. */
export function AutomationScriptView({ automation }: { automation: Automation }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data, isPending } = useAutomationTarballFiles(automation);
  const { entrypoint } = automation;
  // Filtering comes before the search for the entrypoint, so a metadata file can't be taken for
  // it. No data yet yields an empty list.
  const files = data?.filter(({ path }) => !isMacMetadataPath(path)) ?? [];
  // The rows below recognize this file by identity, not by path, so sorting has to pass on the
  // same objects; copies would lose the entrypoint badge.
  const entrypointFile = findEntrypointFile(files, entrypoint);
  // An empty list gets a sentence instead: loading while the query is pending, otherwise
  // unavailable. The latter also appears when the archive held nothing but metadata. Rows are
  // keyed by path, which must therefore be unique within the list, and an open row stays open when
  // its position changes.
  return (
    <>
      {entrypoint && (
        <code
          dir="ltr"
          className="bg-surface-raised text-contrast rounded-md px-3 py-2 font-mono text-xs wrap-anywhere"
        >
          {entrypoint}
        </code>
      )}
      {files.length > 0 ? (
        <ul
          data-testid="automation-script-files"
          className="border-border-subtle overflow-hidden rounded-lg border"
        >
          {sortScriptFiles(files, entrypointFile).map((file) => (
            <ScriptFileRow key={file.path} file={file} isEntrypoint={file === entrypointFile} />
          ))}
        </ul>
      ) : (
        <p className="text-muted text-sm">
          {t(
            isPending
              ? I18nKey.AUTOMATIONS$DETAIL$SCRIPT_LOADING
              : I18nKey.AUTOMATIONS$DETAIL$SCRIPT_UNAVAILABLE,
          )}
        </p>
      )}
    </>
  );
}
