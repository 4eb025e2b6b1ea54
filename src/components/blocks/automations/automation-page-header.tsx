/*
 * Lays out the bar at the top of an automation's page: back link, title and badge at one end,
 * actions at the other. Actions arrive in two ways, as children or through actionsRef, which hands
 * the same container to another part of the page. On a narrow screen the two groups wrap.
 */
import { ArrowLeft } from "lucide-react";
import type { ReactNode, Ref } from "react";
import { useTranslation } from "react-i18next";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { NavigationLink } from "#/components/shared/navigation-link.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";

type AutomationPageHeaderProps = {
  title: string;
  backTo: string;
  /**
   * Stands beside the h1, not in it, so it isn't read as part of the heading.
   */
  badge?: ReactNode;
  children?: ReactNode;
  /** Where a part of the page puts its own buttons. */
  actionsRef?: Ref<HTMLDivElement>;
};

/** Stays above a page that is about one automation. */
export function AutomationPageHeader({
  title,
  backTo,
  badge,
  children,
  actionsRef,
}: AutomationPageHeaderProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Serves as tooltip and as accessible name, because the link holds nothing but a hidden icon.
  const back = t(I18nKey.COMMON$BACK);
  // A long title is cut off, and its title attribute still gives the whole. The arrow is mirrored
  // in right-to-left languages, where back points the other way.
  return (
    <header className="border-border-subtle flex flex-wrap items-center justify-between gap-x-4 gap-y-2 border-b px-4 py-3 md:px-6">
      <div className="flex max-w-full min-w-0 items-center gap-2">
        <StyledTooltip content={back} placement="bottom">
          <NavigationLink
            to={backTo}
            aria-label={back}
            className={cn(formControlMutedIconButtonClassName, "size-8 shrink-0 rounded-md")}
          >
            <ArrowLeft className="size-4 rtl:-scale-x-100" aria-hidden />
          </NavigationLink>
        </StyledTooltip>
        <h1 title={title} className="text-contrast truncate text-lg font-medium">
          {title}
        </h1>
        {badge}
      </div>
      <div ref={actionsRef} className="flex max-w-full flex-wrap items-center gap-2">
        {children}
      </div>
    </header>
  );
}
