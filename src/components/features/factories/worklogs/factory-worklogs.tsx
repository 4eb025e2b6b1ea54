/*
 * Shows the worklogs of a factory: tabs to choose one, a switch for JSON entries and the entries
 * themselves. The chosen worklog is kept in the address and not in state, so it outlives a reload;
 * a tab rewrites the query parameter and the section reads it back. Support is checked before the
 * worklogs are asked for, and the section then has a separate view for loading, failure, no
 * worklogs and data.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { AutomationCardSkeleton } from "#/components/blocks/automations/automation-card-skeleton.tsx";
import { AutomationsErrorState } from "#/components/blocks/automations/automation-notices.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { HorizontalScrollFade } from "#/components/shared/horizontal-scroll-fade.tsx";
import { TabButton } from "#/components/shared/tab-button.tsx";
import { TabList } from "#/components/shared/tab-list.tsx";
import { useWorklogs, useWorklogsSupport } from "#/hooks/factories/use-worklogs.ts";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { Worklog } from "#/types/worklog.ts";
import { getHttpStatus } from "#/utils/errors/transient-error-retry.ts";
import { WorklogEntryList } from "./worklog-entry-list.tsx";

const WORKLOG_QUERY_PARAM = "worklog";

/** What a cloud answers that keeps no worklogs, or whose service for them is away. */
const WORKLOG_UNAVAILABLE_STATUSES = [403, 404, 503];

/**
 * The default worklog comes first, the others follow by name. If `other` is the default and `one`
 * isn't, 1 - 0 = 1 puts `other` ahead; two that aren't default give 0, and `||` moves on to the
 * names. `toSorted` returns a copy, so the array held by the query keeps its order.
 */
const sortWorklogs = (worklogs: readonly Worklog[]): Worklog[] =>
  worklogs.toSorted(
    (one, other) =>
      Number(other.is_default) - Number(one.is_default) || one.name.localeCompare(other.name),
  );

function WorklogTabs({ worklogs, shown }: { worklogs: Worklog[]; shown: Worklog }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { currentPath, currentSearch, navigate } = useNavigation();
  function show(slug: string) {
    // Starts from the present query string, so that other parameters keep their values.
    const query = new URLSearchParams(currentSearch);
    query.set(WORKLOG_QUERY_PARAM, slug);
    // Replaces the history entry, so that Back leaves the page and doesn't step through the tabs
    // visited.
    void navigate(`${currentPath}?${query}`, { replace: true });
  }
  return (
    <HorizontalScrollFade className="border-divider border-b">
      <TabList aria-label={t(I18nKey.WORKLOGS$NAV_LABEL)} className="flex text-sm">
        {worklogs.map(({ slug, name }) => (
          <TabButton
            key={slug}
            isActive={slug === shown.slug}
            onClick={() => show(slug)}
            className="px-3 whitespace-nowrap"
          >
            <bdi>{name}</bdi>
          </TabButton>
        ))}
      </TabList>
    </HorizontalScrollFade>
  );
}

function WorklogsSection({ factoryId }: { factoryId: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { currentSearch } = useNavigation();
  const { data, error, isLoading, refetch } = useWorklogs(factoryId);
  // Held above the keyed list, so the choice survives a change of worklog.
  const [wantsJson, setWantsJson] = useState(false);

  if (isLoading) return <AutomationCardSkeleton />;
  if (error) {
    // An error without an HTTP status becomes 0, which isn't in the list, so it gets the error
    // view with a retry. The listed statuses get a plain notice without one.
    return WORKLOG_UNAVAILABLE_STATUSES.includes(getHttpStatus(error) ?? 0) ? (
      <p role="status" className="text-muted text-sm">
        {t(I18nKey.WORKLOGS$UNAVAILABLE)}
      </p>
    ) : (
      <AutomationsErrorState
        title={t(I18nKey.WORKLOGS$LOAD_ERROR)}
        onRetry={() => void refetch()}
      />
    );
  }
  const worklogs = sortWorklogs(data ?? []);
  const wantedSlug = new URLSearchParams(currentSearch).get(WORKLOG_QUERY_PARAM);
  // A slug that is absent or matches nothing falls back to the first worklog, which is the default
  // one if there is any. The result is undefined just for an empty list.
  const shown = worklogs.find(({ slug }) => slug === wantedSlug) ?? worklogs[0];
  if (!shown) {
    return <p className="text-muted py-12 text-center text-sm">{t(I18nKey.WORKLOGS$NONE)}</p>;
  }
  // At a count of 0 the switch is gone, and a `wantsJson` still on from another worklog is ignored
  // for the list too. The slug as key gives each worklog a list of its own instead of reusing the
  // one before.
  const { slug, json_entry_count: count } = shown;
  return (
    <>
      {worklogs.length > 1 && <WorklogTabs worklogs={worklogs} shown={shown} />}
      {count > 0 && (
        <BrandButton
          type="button"
          variant="secondary"
          aria-pressed={wantsJson}
          onClick={() => setWantsJson(!wantsJson)}
          className="self-start"
        >
          {wantsJson ? t(I18nKey.WORKLOGS$HIDE_JSON) : t(I18nKey.WORKLOGS$SHOW_JSON, { count })}
        </BrandButton>
      )}
      <WorklogEntryList
        key={slug}
        factoryId={factoryId}
        worklog={shown}
        includesJson={wantsJson && count > 0}
      />
    </>
  );
}

/** What has been done in a factory, as its automations and people write it down. */
export function FactoryWorklogs({ factoryId }: { factoryId: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return useWorklogsSupport().isSupported ? (
    <WorklogsSection factoryId={factoryId} />
  ) : (
    <p className="text-muted text-sm">{t(I18nKey.WORKLOGS$UNSUPPORTED)}</p>
  );
}
