/*
 * Lists the entries of one worklog, joining the pages read so far and offering a button for the
 * next one. A failed first load takes the place of the list, whereas a failed further page adds an
 * error below it.
 */
import { useTranslation } from "react-i18next";
import { AutomationsErrorState } from "#/components/blocks/automations/automation-notices.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { useWorklogEntries } from "#/hooks/factories/use-worklogs.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { Worklog } from "#/types/worklog.ts";
import { uniqueById } from "#/utils/data/unique-by-id.ts";
import { ListSkeleton } from "../list-skeleton.tsx";
import { WorklogEntryItem } from "./worklog-entry-item.tsx";

type WorklogEntryListProps = { factoryId: string; worklog: Worklog; includesJson: boolean };

export function WorklogEntryList({ factoryId, worklog, includesJson }: WorklogEntryListProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const query = useWorklogEntries(factoryId, worklog, includesJson);
  // A further page that fails sets `isError` too; `isFetchNextPageError` tells that case from a
  // failed first load or refetch.
  const { data, isPending, isError, isFetchNextPageError } = query;
  if (isPending) return <ListSkeleton />;
  // The caller names what to repeat: the whole query, or just the page that failed.
  const errorState = (retry: () => unknown) => (
    <AutomationsErrorState title={t(I18nKey.WORKLOGS$LOAD_ERROR)} onRetry={() => void retry()} />
  );
  // What has been read stays when only older entries can't be.
  if (!data || (isError && !isFetchNextPageError)) return errorState(query.refetch);

  // An entry that turns up in two pages is shown once. Twice, it would also give two items the
  // same React key.
  const entries = uniqueById(data.pages.flatMap(({ items }) => items));
  if (entries.length === 0) {
    return <p className="text-muted py-12 text-center text-sm">{t(I18nKey.WORKLOGS$EMPTY)}</p>;
  }
  // The error and the button exclude each other: after a failed page, its retry is the one way to
  // go on. The button is disabled while a page is on its way, so a second click can't ask again.
  return (
    <>
      <ul aria-label={t(I18nKey.WORKLOGS$ENTRIES_LABEL)} className="flex min-w-0 flex-col">
        {entries.map((entry) => (
          <WorklogEntryItem key={entry.id} entry={entry} />
        ))}
      </ul>
      {isFetchNextPageError && errorState(query.fetchNextPage)}
      {query.hasNextPage && !isFetchNextPageError && (
        <BrandButton
          type="button"
          variant="secondary"
          isDisabled={query.isFetchingNextPage}
          onClick={() => void query.fetchNextPage()}
          className="self-center"
        >
          {t(I18nKey.WORKLOGS$LOAD_MORE)}
        </BrandButton>
      )}
    </>
  );
}
