/*
 * Renders one row of the checklist: a link to where the item is done, with a mark for its state
 * and a tooltip that holds the longer preview. The row and the preview's action link share one
 * handler, which reports the click and then tells the parent, so both ways count the same. The
 * preview's documentation link is tracked but not passed to the parent, since reading about an
 * item isn't going there.
 */
import { useRef } from "react";
import { useTranslation } from "react-i18next";
import { StepMark } from "#/components/shared/step-mark.tsx";
import { Tooltip } from "#/components/shared/tooltip.tsx";
import { useTracking } from "#/hooks/use-tracking.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import { type ChecklistItem, isExternalDestination } from "./checklist-items.ts";
import { DestinationLink } from "./destination-link.tsx";
import { SidebarOnboardingChecklistPreview } from "./sidebar-onboarding-checklist-preview.tsx";

type SidebarOnboardingChecklistItemProps = {
  item: ChecklistItem;
  isComplete: boolean;
  /** The user goes to where the item is done. */
  onActivate: (item: ChecklistItem) => void;
};

export function SidebarOnboardingChecklistItem({
  item,
  isComplete,
  onActivate,
}: SidebarOnboardingChecklistItemProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { trackOnboardingLinkClicked } = useTracking();
  const rowRef = useRef<HTMLLIElement>(null);

  // Ignores the click event, so neither tracking nor the parent's callback can hold up the link's
  // own navigation.
  function activate() {
    trackOnboardingLinkClicked({
      surface: "landing_checklist",
      linkId: item.linkId,
      checklistItem: item.linkId,
      destinationType: item.destinationType,
      isExternal: isExternalDestination(item),
    });
    onActivate(item);
  }
  // Here linkId names the documentation link and checklistItem the row it belongs to, whereas
  // activate sends item.linkId for both.
  const trackDocumentation = () =>
    trackOnboardingLinkClicked({
      surface: "landing_checklist",
      linkId: "open_docs",
      checklistItem: item.linkId,
      destinationType: "documentation",
      isExternal: true,
    });

  return (
    <li ref={rowRef}>
      <Tooltip
        placement="right-start"
        closeDelay={100}
        offset={12}
        container={rowRef}
        className="border-border-subtle bg-tertiary w-72 rounded-lg border p-4 shadow-lg"
        content={
          <SidebarOnboardingChecklistPreview
            item={item}
            onActionClick={activate}
            onDocsClick={trackDocumentation}
          />
        }
      >
        <DestinationLink
          item={item}
          data-testid={`sidebar-onboarding-checklist-item-${item.id}`}
          onClick={activate}
          className={cn(
            "text-foreground hover:bg-interactive-hover hover:text-contrast flex items-center gap-2.5 rounded-md px-2 py-1.5 text-sm pointer-coarse:min-h-11",
            isComplete && "text-muted line-through",
          )}
        >
          <StepMark isDone={isComplete} />
          {t(item.titleKey)}
        </DestinationLink>
      </Tooltip>
    </li>
  );
}
