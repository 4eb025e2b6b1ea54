/*
 * Lists the factories of the active backend as links to their pages and offers a dialog for making
 * a new one. Whether the backend supports factories is settled first, and it governs both the
 * button in the header and the query behind the list. The list then goes through error, skeleton,
 * unsupported and empty states before it draws rows. The dialog is tied to the backend and
 * organisation in which it was opened.
 */
import { ChevronRight, Plus } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { AutomationsErrorState } from "#/components/blocks/automations/automation-notices.tsx";
import { ManifestSubpageLayout } from "#/components/blocks/automations/manifest-subpage-layout.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { NavigationLink } from "#/components/shared/navigation-link.tsx";
import { StatusBadge } from "#/components/shared/status-badge.tsx";
import { TruncatedText } from "#/components/shared/truncated-text.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useAutomationPermissions } from "#/hooks/automations/use-automation-permissions.ts";
import { useFactories, useFactoriesSupport } from "#/hooks/factories/use-factories.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { AutomationFactory } from "#/types/automation.ts";
import { Typography } from "#/ui/typography.tsx";
import { factoryPath } from "#/utils/automations/factory-paths.ts";
import { FactoriesUnsupported } from "./factories-unsupported.tsx";
import { ListSkeleton } from "./list-skeleton.tsx";
import { NewFactoryModal } from "./new-factory-modal.tsx";

/**
 * A record without automation_count is shown as having 0. The default covers a missing value only,
 * not null.
 */
function FactoryRow({ id, name, automation_count = 0 }: AutomationFactory) {
  return (
    <li>
      <NavigationLink
        to={factoryPath(id)}
        className="hover:bg-interactive-hover focus-visible:outline-focus flex min-h-11 items-center gap-3 rounded-lg px-3 text-sm focus-visible:outline-2"
      >
        <span className="flex min-w-0 flex-1 items-center">
          <TruncatedText className="text-contrast font-medium">{name}</TruncatedText>
          <StatusBadge count={automation_count} />
        </span>
        <ChevronRight className="text-muted size-4 shrink-0 rtl:-scale-x-100" aria-hidden />
      </NavigationLink>
    </li>
  );
}

/**
 * Each check relies on those before it, so their order has to stay.
 */
function FactoryList() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const support = useFactoriesSupport();
  // Not sent until support is certain, so a backend without factories isn't asked for them.
  const { data, isError, refetch } = useFactories({ enabled: support.isSupported });
  // Two failures share one notice but need different retries: if support is unknown, that question
  // is asked again, otherwise the list is. An error wins here even when older data is present.
  if (support.isUnknown || (support.isSupported && isError)) {
    return (
      <AutomationsErrorState
        title={t(I18nKey.FACTORIES$LOAD_ERROR)}
        onRetry={support.isUnknown ? support.checkAgain : () => void refetch()}
      />
    );
  }
  // Missing data means loading only where factories are supported. The query is disabled
  // elsewhere, and testing for data alone would leave the skeleton up for good.
  if (support.isLoading || (support.isSupported && !data)) return <ListSkeleton />;
  // Without data at this point, support has been answered with no.
  if (!data) return <FactoriesUnsupported />;
  if (data.length === 0) {
    return (
      <div className="flex flex-col items-center gap-2 py-12 text-center text-sm">
        <Typography.H2>{t(I18nKey.FACTORIES$NONE)}</Typography.H2>
        <p className="text-muted">{t(I18nKey.FACTORIES$NONE_DESCRIPTION)}</p>
      </div>
    );
  }
  return (
    <ul aria-label={t(I18nKey.FACTORIES$NAV_LABEL)} className="flex flex-col gap-0.5">
      {data.map((factory) => (
        <FactoryRow key={factory.id} {...factory} />
      ))}
    </ul>
  );
}

/** The groups of automations. */
export function FactoriesListPage() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { backend, orgId } = useActiveBackend();
  const { isSupported } = useFactoriesSupport();
  const { canManage } = useAutomationPermissions();
  // Identifies where the user is working. With backend "a", moving from organisation 1 to 2 turns
  // "a 1" into "a 2".
  const place = `${backend.id} ${orgId}`;
  // Keeps the place in which the dialog was opened instead of a plain boolean. After a switch of
  // backend or organisation the two differ and the dialog goes away, so a form begun in one place
  // isn't submitted in another.
  const [newIn, setNewIn] = useState<string | null>(null);
  return (
    <ManifestSubpageLayout heading="" items={[]}>
      <header className="flex flex-wrap items-start justify-between gap-4">
        <div className="flex min-w-0 flex-1 basis-60 flex-col gap-1">
          <Typography.PageTitle>{t(I18nKey.FACTORIES$NAV_LABEL)}</Typography.PageTitle>
          <p className="text-muted text-sm">{t(I18nKey.FACTORIES$LIST_SUBTITLE)}</p>
        </div>
        {isSupported && canManage && (
          <BrandButton
            type="button"
            variant="primary"
            aria-haspopup="dialog"
            onClick={() => setNewIn(place)}
            startContent={<Plus className="size-4" aria-hidden />}
          >
            {t(I18nKey.FACTORIES$NEW)}
          </BrandButton>
        )}
      </header>
      <FactoryList />
      {newIn === place && <NewFactoryModal onClose={() => setNewIn(null)} />}
    </ManifestSubpageLayout>
  );
}
