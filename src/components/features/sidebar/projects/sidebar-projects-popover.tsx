import { Popover } from "@base-ui/react/popover";
import { type RefObject, useRef } from "react";
import { useTranslation } from "react-i18next";
import { PopoverSurface } from "#/components/shared/popover-surface.tsx";
import { useProjectSummaries } from "#/hooks/projects/use-project-summaries.ts";
import { useEscapeBoundary } from "#/hooks/page/use-close-on-escape.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SidebarProjectsHeader } from "./sidebar-projects-header.tsx";
import { SidebarProjectsList } from "./sidebar-projects-list.tsx";
import type { ProjectDialog } from "./use-project-dialog.tsx";

type SidebarProjectsPopoverProps = {
  buttonRef: RefObject<HTMLButtonElement | null>;
  onOpenDialog: (dialog: ProjectDialog) => void;
  onClose: () => void;
};

/** The projects beside a sidebar that has no room for them. */
export function SidebarProjectsPopover({
  buttonRef,
  onOpenDialog,
  onClose,
}: SidebarProjectsPopoverProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { items, isReady } = useProjectSummaries();
  const popupRef = useRef<HTMLDivElement>(null);
  useEscapeBoundary(true);
  if (!isReady) return null;

  return (
    <Popover.Root
      open
      onOpenChange={(_open, { event }) => {
        const isOnButton =
          event.target instanceof Node && buttonRef.current?.contains(event.target);
        // The button closes what it has opened itself.
        if (!isOnButton) onClose();
      }}
    >
      <PopoverSurface
        ref={popupRef}
        anchor={buttonRef}
        side="inline-end"
        align="start"
        aria-label={t(I18nKey.PROJECTS$TITLE)}
        // A row that has the focus hides how much of it waits for the user.
        initialFocus={popupRef}
        finalFocus={buttonRef}
        className="flex w-68 flex-col rounded-lg"
      >
        <SidebarProjectsHeader onCreate={onClose} />
        <SidebarProjectsList
          summaries={items}
          onNavigate={onClose}
          onOpenDialog={(dialog) => {
            onClose();
            // The dialog gives the focus back to what has it then: the button.
            setTimeout(onOpenDialog, 0, dialog);
          }}
        />
      </PopoverSurface>
    </Popover.Root>
  );
}
