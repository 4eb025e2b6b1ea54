/*
 * Draws the setup guide as a card: a link to the cloud's own setup page, a progress bar, the list
 * of steps and a footer for the next one. What is done and what comes next arrives ready in the
 * guide prop, and the panel keeps no state of its own. Clicks go back to the caller through
 * callbacks, so the caller decides what starting a tour, collapsing and closing mean.
 */
import { ExternalLink, X } from "lucide-react";
import { useTranslation } from "react-i18next";
import { StepMark } from "#/components/shared/step-mark.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import type { useSuperAdminSetupGuide } from "#/hooks/cloud/use-super-admin-setup-guide.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { buildCloudGuideUrl } from "./build-cloud-guide-url.ts";
import { CloudGuideLink } from "./cloud-guide-link.tsx";
import { SetupStepLink } from "./setup-step-link.tsx";

/**
 * A path in the cloud's web app, not a route of this app, so it is joined to the backend's host.
 * The header's link passes null for both org and step, which leaves the address without a query.
 */
const SUPER_ADMIN_SETUP_PAGE_PATH = "/super-admin/setup";

type SetupGuidePanelProps = {
  /**
   * Follows the return type of the hook, so a change there shows up here at compile time. The
   * panel doesn't call the hook itself.
   */
  guide: ReturnType<typeof useSuperAdminSetupGuide>;
  onStartTour: (stepId: string) => void;
  /**
   * Runs on a click on the footer's link, even one with a modifier key, and before a tour starts.
   * The links in the list don't call it.
   */
  onCollapse: () => void;
  /**
   * Reports the X button. The panel doesn't hide itself.
   */
  onClose: () => void;
};

function Progress({ completed, total }: { completed: number; total: number }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The bar and aria-valuenow share this rounded number, while the text keeps the exact counts: 2
  // of 3 gives 67 and "2/3". Needs a total above 0, since 0 / 0 is NaN and no usable width.
  const percent = Math.round((completed / total) * 100);
  return (
    <div className="flex items-center gap-3">
      <div
        role="progressbar"
        aria-label={t(I18nKey.ONBOARDING$SETUP_GUIDE_TITLE)}
        aria-valuemin={0}
        aria-valuemax={100}
        aria-valuenow={percent}
        className="bg-interactive-hover h-1.5 flex-1 overflow-hidden rounded-full"
      >
        <div className="bg-status-success h-full" style={{ width: `${percent}%` }} />
      </div>
      <span className="text-muted text-xs tabular-nums">
        {completed}/{total}
      </span>
    </div>
  );
}

/** The steps of setting a cloud up, with the next one to take. */
export function SetupGuidePanel({ guide, onStartTour, onCollapse, onClose }: SetupGuidePanelProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Serves the header's link only; each SetupStepLink reads the host for itself.
  const { host } = useActiveBackend().backend;
  // Without a nextStep no row is highlighted and the footer is left out. guideOrgId is merely
  // passed on, because SetupStepLink decides by the step's destination whether the address carries
  // it.
  const { steps, nextStep, completedCount, totalCount, guideOrgId } = guide;
  // Names the section, the heading and the header's link, which holds nothing but a hidden icon
  // and would otherwise have no accessible name.
  const title = t(I18nKey.ONBOARDING$SETUP_GUIDE_TITLE);
  return (
    <section
      data-testid="super-admin-setup-guide-panel"
      aria-label={title}
      className="border-border bg-base-secondary flex w-80 max-w-full flex-col gap-3 rounded-xl border p-4 text-sm shadow-lg"
    >
      <header className="flex items-center gap-1">
        <h2 className="text-contrast me-auto font-medium">{title}</h2>
        <CloudGuideLink
          data-testid="super-admin-setup-guide-page"
          href={buildCloudGuideUrl(host, SUPER_ADMIN_SETUP_PAGE_PATH, null, null)}
          aria-label={title}
          title={title}
          className={cn(formControlMutedIconButtonClassName, "size-7 rounded-md")}
        >
          <ExternalLink className="size-4" aria-hidden />
        </CloudGuideLink>
        <button
          type="button"
          aria-label={t(I18nKey.BUTTON$CLOSE)}
          onClick={onClose}
          className={cn(formControlMutedIconButtonClassName, "size-7 rounded-md")}
        >
          <X className="size-4" aria-hidden />
        </button>
      </header>
      <Progress completed={completedCount} total={totalCount} />
      <ol className="-mx-2 flex flex-col gap-0.5">
        {steps.map(({ done, ...step }) => (
          <li key={step.id}>
            <SetupStepLink
              step={step}
              guideOrgId={guideOrgId}
              onStartTour={onStartTour}
              data-testid={`super-admin-setup-guide-step-${step.id}`}
              className={cn(
                "text-foreground hover:bg-interactive-hover flex items-center gap-2.5 rounded-md px-2 py-1.5",
                done && "text-muted line-through",
                step.id === nextStep?.id && "bg-surface-raised text-contrast",
              )}
            >
              <StepMark isDone={done} />
              {t(step.labelKey)}
            </SetupStepLink>
          </li>
        ))}
      </ol>
      {nextStep && (
        <footer className="flex items-center justify-between gap-3">
          <p data-testid="super-admin-setup-guide-next" className="text-muted min-w-0 truncate">
            {t(I18nKey.ONBOARDING$SETUP_GUIDE_NEXT, { step: t(nextStep.labelKey) })}
          </p>
          <SetupStepLink
            step={nextStep}
            guideOrgId={guideOrgId}
            withTour
            onStartTour={onStartTour}
            onClick={onCollapse}
            data-testid="super-admin-setup-guide-start"
            className="bg-primary text-on-accent shrink-0 rounded-lg px-3 py-1.5 font-medium hover:opacity-80"
          >
            {t(I18nKey.ONBOARDING$SETUP_GUIDE_START)}
          </SetupStepLink>
        </footer>
      )}
    </section>
  );
}
