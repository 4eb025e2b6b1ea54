/*
 * Floats a toggle button with the guide's panel above the page, and asks before the guide is
 * dismissed. The guide's data comes from useSuperAdminSetupGuide, while the shared tour store
 * tells whether a tour is active. During a tour the button and panel give way to the tour's
 * popover, and they come back when the store turns inactive.
 */
import { ListChecks } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import { useTranslation } from "react-i18next";
import { ConfirmationModal } from "#/components/shared/modals/confirmation-modal.tsx";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useSuperAdminSetupGuide } from "#/hooks/cloud/use-super-admin-setup-guide.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SetupGuidePanel } from "./setup-guide-panel.tsx";
import { useSetupTourStore } from "./tour/run-setup-tour.ts";
import { SetupTourPopover } from "./tour/setup-tour-popover.tsx";
import { useSetupGuideTours } from "./use-setup-guide-tours.ts";

/** Leads a super admin through the first steps of a new cloud, over every page. */
export function SuperAdminSetupGuide() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { currentPath } = useNavigation();
  const guide = useSuperAdminSetupGuide();
  const { visible, refetch, dismiss } = guide;
  const [isOpen, setIsOpen] = useState(true);
  const [isConfirming, setIsConfirming] = useState(false);
  const startTour = useSetupGuideTours(guide, setIsOpen);
  const isTourActive = useSetupTourStore((state) => state.isActive);
  const isShown = visible && !isTourActive;
  // React permits setting state during render when the condition ends it, as here. Otherwise a
  // question left open when the guide gave way would reappear together with the guide.
  if (!isShown && isConfirming) setIsConfirming(false);

  // The user may have done a step on the page that is left.
  const readAgain = useEffectEvent(() => {
    if (visible) void refetch();
  });
  // Runs on mount and whenever visible or the path changes. The effect event sees the newest
  // refetch without being a dependency, so a new function alone causes no request.
  useEffect(() => readAgain(), [visible, currentPath]);

  if (!isShown) return <SetupTourPopover />;
  const title = t(I18nKey.ONBOARDING$SETUP_GUIDE_TITLE);
  return (
    <div
      data-testid="super-admin-setup-guide"
      className="fixed end-4 bottom-4 z-40 flex max-w-[calc(100vw-2rem)] flex-col items-end gap-2"
    >
      {isOpen && (
        <SetupGuidePanel
          guide={guide}
          onStartTour={startTour}
          onCollapse={() => setIsOpen(false)}
          onClose={() => {
            // The panel closes along with the question being asked, so cancelling leaves the
            // toggle button alone, from which the panel can be opened again.
            setIsOpen(false);
            setIsConfirming(true);
          }}
        />
      )}
      <button
        type="button"
        data-testid="super-admin-setup-guide-toggle"
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
        className="border-border bg-base-secondary text-contrast hover:bg-surface-raised flex cursor-pointer items-center gap-2 rounded-full border px-4 py-2 text-sm shadow-lg"
      >
        <ListChecks className="size-4" aria-hidden />
        {title}
      </button>
      {isConfirming && (
        <ConfirmationModal
          text={t(I18nKey.ONBOARDING$SETUP_GUIDE_DISMISS_CONFIRM)}
          onConfirm={() => {
            // Takes the question away at once, without relying on when dismiss takes effect.
            setIsConfirming(false);
            dismiss();
          }}
          onCancel={() => setIsConfirming(false)}
        />
      )}
    </div>
  );
}
