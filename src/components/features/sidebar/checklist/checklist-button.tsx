/*
 * Shows a newcomer's progress as a ring on a button, which opens the whole list in a popover.
 * Whether the list is offered is asked first, and the component that reads the checklist is
 * mounted just if it is. Button and list work on the same checklist object, so their counts agree,
 * while the open state is kept beside the button.
 */
import { Popover } from "@base-ui/react/popover";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { useAppearancePortalProps } from "#/components/shared/appearance-portal.tsx";
import { PHONE_LAYOUT_MAX_WIDTH, useBreakpoint } from "#/hooks/use-breakpoint.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SidebarOnboardingChecklist } from "./sidebar-onboarding-checklist.tsx";
import { useIsChecklistOffered } from "./use-is-checklist-offered.ts";
import { useSidebarOnboardingChecklist } from "./use-sidebar-onboarding-checklist.ts";

/**
 * `pathLength` makes the circle's length count as `total`, so dashes are measured in items: with 3
 * of 7 the pattern "3 7" paints three sevenths, and the gap of 7 covers the rest. The quarter turn
 * back makes the arc start at the top instead of at the right. Screen readers skip the ring, as
 * the button's label tells the progress.
 */
function ProgressRing({ completed, total }: { completed: number; total: number }) {
  return (
    <span aria-hidden className="relative flex size-8 items-center justify-center">
      <svg viewBox="0 0 32 32" className="absolute inset-0 -rotate-90" fill="none" strokeWidth={2}>
        <circle cx="16" cy="16" r="15" className="stroke-border" />
        <circle
          cx="16"
          cy="16"
          r="15"
          pathLength={total}
          strokeDasharray={`${completed} ${total}`}
          className="stroke-status-success"
        />
      </svg>
      <span className="text-[11px] font-medium tabular-nums">
        {completed}/{total}
      </span>
    </span>
  );
}

function OfferedChecklist() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const portalProps = useAppearancePortalProps();
  // Decides where the list opens: below the button at a distance of 8 pixels, or else to its right
  // at 20.
  const isBar = useBreakpoint(PHONE_LAYOUT_MAX_WIDTH);
  const checklist = useSidebarOnboardingChecklist();
  // Held here rather than in the popover, because the list also has to close it, through
  // `onLeave`.
  const [isOpen, setIsOpen] = useState(false);
  const { completedCount, totalCount } = checklist;
  // Stands after the hooks, which have to run in the same order on each render. Equal counts, 0 of
  // 0 included, remove the button along with an open popover, so the ring is never drawn with a
  // total of zero.
  if (completedCount === totalCount) return null;

  const title = t(I18nKey.SIDEBAR$ONBOARDING_CHECKLIST_TITLE);
  const progress = t(I18nKey.SIDEBAR$ONBOARDING_CHECKLIST_PROGRESS, { completed: completedCount });
  return (
    <Popover.Root
      open={isOpen}
      onOpenChange={(open) => {
        // Runs when the popover itself asks to open or close. `onLeave` sets the state directly
        // and doesn't pass through here.
        setIsOpen(open);
        // Whoever opens it wants to see more than its head.
        if (open) checklist.setMinimized(false);
      }}
    >
      <Popover.Trigger
        data-testid="sidebar-onboarding-checklist-button"
        title={title}
        aria-label={`${title}, ${progress}`}
        className="text-muted hover:text-contrast data-popup-open:text-contrast cursor-pointer rounded-full"
      >
        <ProgressRing completed={completedCount} total={totalCount} />
      </Popover.Trigger>
      <Popover.Portal {...portalProps}>
        <Popover.Positioner
          side={isBar ? "bottom" : "right"}
          align="end"
          sideOffset={isBar ? 8 : 20}
          collisionPadding={8}
          className="z-50"
        >
          <Popover.Popup
            aria-label={title}
            className="border-border-subtle bg-tertiary w-72 rounded-lg border shadow-lg outline-none"
          >
            <SidebarOnboardingChecklist checklist={checklist} onLeave={() => setIsOpen(false)} />
          </Popover.Popup>
        </Popover.Positioner>
      </Popover.Portal>
    </Popover.Root>
  );
}

/** The list for newcomers, behind a button that tells how far they are. */
export function ChecklistButton() {
  return useIsChecklistOffered() ? <OfferedChecklist /> : null;
}
