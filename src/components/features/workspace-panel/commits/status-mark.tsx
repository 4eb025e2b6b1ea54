/*
 * Draws the mark at the start of a file's row: a spinner while its diff loads, otherwise a sign
 * for its status.
 */
import { FileMinus, FilePen, FilePlus, LoaderCircle } from "lucide-react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { GitChange } from "#/types/git-change.ts";

type StatusMarkProps = { status: GitChange["status"]; isLoading: boolean };

/** What happened to a file. */
export function StatusMark({ status, isLoading }: StatusMarkProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Loading comes first, so the spinner takes the place of the status until the fetch ends, also
  // when data is fetched again.
  if (isLoading) {
    return (
      <LoaderCircle
        role="status"
        aria-label={t(I18nKey.HOME$LOADING)}
        className="text-muted size-4 shrink-0 animate-spin"
      />
    );
  }
  // Colour and shape alone say nothing to a screen reader, so each icon carries a label. A rename
  // is written out and needs none.
  switch (status) {
    case "A":
      return <FilePlus aria-label="Added" className="text-status-success size-4 shrink-0" />;
    case "D":
      return <FileMinus aria-label="Deleted" className="text-status-error size-4 shrink-0" />;
    case "M":
      return <FilePen aria-label="Modified" className="text-warning size-4 shrink-0" />;
    case "R":
      return <span className="text-muted shrink-0 text-xs">Renamed</span>;
  }
}
