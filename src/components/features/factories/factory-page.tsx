/*
 * Frames the routes of one factory: it looks up the factory named in the address and puts heading,
 * navigation and actions around content that the route supplies as a render function. Until the
 * factory is there, or when it can't be shown, a plain layout with the way back stands in and says
 * which case it is. The deletion is created in the outer component because it serves the dialogs
 * and also switches off the query. Which dialog is open is state of the loaded part, so that the
 * actions and the route's content can both set it.
 */
import { ScrollText, Workflow } from "lucide-react";
import { type ReactNode, useState } from "react";
import { useTranslation } from "react-i18next";
import { useParams } from "react-router";
import { AutomationCardSkeleton } from "#/components/blocks/automations/automation-card-skeleton.tsx";
import { AutomationsErrorState } from "#/components/blocks/automations/automation-notices.tsx";
import { ManifestSubpageLayout } from "#/components/blocks/automations/manifest-subpage-layout.tsx";
import { BackNavButton } from "#/components/shared/buttons/back-nav-button.tsx";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { useAutomationPermissions } from "#/hooks/automations/use-automation-permissions.ts";
import { useIsSameBackend } from "#/hooks/backends/use-is-same-backend.ts";
import {
  useDeleteFactory,
  useFactoriesSupport,
  useFactory,
} from "#/hooks/factories/use-factories.ts";
import { useWorklogsSupport } from "#/hooks/factories/use-worklogs.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { AutomationFactory } from "#/types/automation.ts";
import { Typography } from "#/ui/typography.tsx";
import {
  FACTORIES_PATH,
  factoryPath,
  factoryWorklogsPath,
} from "#/utils/automations/factory-paths.ts";
import { getHttpStatus } from "#/utils/errors/transient-error-retry.ts";
import { FactoriesUnsupported } from "./factories-unsupported.tsx";
import type { FactoryDialog } from "./factory-actions.tsx";

// Its menu and dialogs weigh more than the page.
const FactoryActions = createLaterComponent(
  async () => (await import("./factory-actions.tsx")).FactoryActions,
);

function BackToFactories() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return <BackNavButton to={FACTORIES_PATH}>{t(I18nKey.FACTORIES$BACK)}</BackNavButton>;
}

/** Without `onAdd`, the user may not put automations into the factory. */
type RenderFactory = (factoryId: string, onAdd: (() => void) | undefined) => ReactNode;

type LoadedFactoryProps = {
  factory: AutomationFactory;
  /**
   * Owned by `FactoryPage`, whose query has to learn of its success.
   */
  deletion: ReturnType<typeof useDeleteFactory>;
  children: RenderFactory;
};

function LoadedFactory({ factory, deletion, children }: LoadedFactoryProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { canManage } = useAutomationPermissions();
  // Without support for worklogs the navigation keeps just the entry for the automations.
  const hasWorklogs = useWorklogsSupport().isSupported;
  const { id, name } = factory;
  // Null while no dialog is open. `FactoryActions` reads and sets it, and `onAdd` sets it to
  // "add", so a button in the route's content opens a dialog it doesn't have to know.
  const [open, setOpen] = useState<FactoryDialog | null>(null);
  const automations = {
    to: factoryPath(id),
    label: t(I18nKey.FACTORIES$AUTOMATIONS_NAV),
    Icon: Workflow,
  };
  const worklogs = {
    to: factoryWorklogsPath(id),
    label: t(I18nKey.WORKLOGS$NAV_LABEL),
    Icon: ScrollText,
  };
  return (
    <ManifestSubpageLayout
      heading={name}
      items={hasWorklogs ? [automations, worklogs] : [automations]}
    >
      <div className="flex items-center justify-between gap-4">
        <BackToFactories />
        {canManage && (
          <FactoryActions factory={factory} open={open} setOpen={setOpen} deletion={deletion} />
        )}
      </div>
      <Typography.PageTitle className="line-clamp-3 wrap-anywhere">
        <bdi>{name}</bdi>
      </Typography.PageTitle>
      {children(id, canManage ? () => setOpen("add") : undefined)}
    </ManifestSubpageLayout>
  );
}

/** One factory, with what the route has to show of it. */
export function FactoryPage({ children }: { children: RenderFactory }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { factoryId = "" } = useParams();
  const isSameBackend = useIsSameBackend(factoryId);
  const support = useFactoriesSupport();
  const deletion = useDeleteFactory();
  const factory = useFactory(factoryId, {
    // The page stays for a moment after its factory has gone.
    enabled: support.isSupported && isSameBackend && !deletion.isSuccess,
  });
  // A 404 and a backend that isn't the same both count as missing. Data that the query still holds
  // from before is then not shown either, because the next check wants `!isMissing` as well.
  const isMissing = !isSameBackend || getHttpStatus(factory.error) === 404;

  // Data goes before errors: when a refetch fails with, say, a 500, the factory already read stays
  // on the page. The key mounts the loaded part anew for another id, which closes a dialog left
  // open for the former one.
  if (support.isSupported && factory.data && !isMissing) {
    return (
      <LoadedFactory key={factoryId} factory={factory.data} deletion={deletion}>
        {children}
      </LoadedFactory>
    );
  }

  // The order of the checks matters. Support that is still loading or unknown is answered first,
  // so that only a settled "no" leads to the unsupported notice, and "not found" is left for a
  // supported backend.
  function describe() {
    if (support.isLoading) return <AutomationCardSkeleton />;
    // The retry goes to what has failed: the check for support, or the factory's own query.
    if (support.isUnknown || (support.isSupported && !isMissing && factory.isError)) {
      return (
        <AutomationsErrorState
          title={t(I18nKey.FACTORIES$LOAD_ERROR)}
          onRetry={support.isUnknown ? support.checkAgain : () => void factory.refetch()}
        />
      );
    }
    // Supported, not missing and without an error, yet without data: the skeleton stands until
    // there is an answer.
    if (support.isSupported && !isMissing) return <AutomationCardSkeleton />;
    if (!support.isSupported) return <FactoriesUnsupported />;
    return <p className="text-muted text-sm">{t(I18nKey.FACTORIES$NOT_FOUND)}</p>;
  }
  return (
    <ManifestSubpageLayout heading="" items={[]}>
      <BackToFactories />
      <Typography.H1 className="sr-only">{t(I18nKey.FACTORIES$NAV_LABEL)}</Typography.H1>
      {describe()}
    </ManifestSubpageLayout>
  );
}
