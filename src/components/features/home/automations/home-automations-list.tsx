/*
 * Draws the home page's list of automations, with a state and a menu in each row. It loads none of
 * them itself: automations, run states and pins come from the caller, and `getState` serves both
 * the sorting and the rows, so the order fits what is shown. The list grows once, from a short
 * start to a fixed maximum, and past that a link leads to the page with the full list.
 */
import { Plus } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { AutomationRow } from "#/components/blocks/automations/automation-row.tsx";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { NavigationLink } from "#/components/shared/navigation-link.tsx";
import type { useHomePinnedAutomations } from "#/hooks/automations/use-home-pinned-automations.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { automationDetailPath, automationListPath } from "#/manifests/automation-routes.ts";
import type { Automation } from "#/types/automation.ts";
import type { AutomationRunState } from "#/utils/automations/run-labels.ts";
import { Typography } from "#/ui/typography.tsx";
import { HomeAutomationMenu } from "./home-automation-menu.tsx";
import { moreButtonClassName } from "./more-button-class.ts";
import { orderHomeAutomations } from "./order-home-automations.ts";

/**
 * "View more" appears above this number only: 10 automations get no button, 11 do.
 */
const SHOWN_AT_FIRST = 10;
/**
 * The most rows the home page shows, however many automations there are.
 */
const MAX_SHOWN = 20;

type HomeAutomationsListProps = {
  automations: readonly Automation[];
  /**
   * Has to answer for every automation passed in, since sorting asks for all of them and not just
   * for the rows shown.
   */
  getState: (id: string) => AutomationRunState;
  /**
   * Typed by the hook's result, but the hook runs in the caller; the import is for the type alone.
   * That way the list works on the same pins as the rest of the section.
   */
  pins: ReturnType<typeof useHomePinnedAutomations>;
};

/** What works for the user while he does something else. */
export function HomeAutomationsList({ automations, getState, pins }: HomeAutomationsListProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Nothing here sets it back, so the list stays long until it is mounted anew.
  const [isExpanded, setIsExpanded] = useState(false);
  // Sorted before it is cut, so that a running automation from far down the input still comes into
  // view. Of 14 automations 10 are shown at first and then all 14; of 25, 10 and then 20. Filling
  // all 20 rows is also what brings up the link to the full list, so 14 never do.
  const rows = orderHomeAutomations(automations, getState).slice(
    0,
    isExpanded ? MAX_SHOWN : SHOWN_AT_FIRST,
  );
  // Tooltip and accessible name share this text, since the link itself shows just a short "add"
  // label.
  const manage = t(I18nKey.FEATURED_AUTOMATIONS$MANAGE);
  return (
    <section data-testid="running-automations-list" className="flex flex-col gap-3">
      <div className="flex min-h-8 items-center justify-between gap-2">
        <Typography.H2 className="text-base font-medium">
          {t(I18nKey.FEATURED_AUTOMATIONS$SECTION_TITLE)}
        </Typography.H2>
        <StyledTooltip content={manage} placement="bottom">
          <NavigationLink
            to={automationListPath()}
            aria-label={manage}
            data-testid="home-automations-manage"
            className={moreButtonClassName}
          >
            <Plus className="me-1 size-4" aria-hidden />
            {t(I18nKey.BUTTON$ADD)}
          </NavigationLink>
        </StyledTooltip>
      </div>
      {rows.length === 0 ? (
        <p data-testid="running-automations-empty-hint" className="text-muted text-sm">
          {t(I18nKey.FEATURED_AUTOMATIONS$EMPTY_HINT)}
        </p>
      ) : (
        <ul
          aria-label={t(I18nKey.FEATURED_AUTOMATIONS$RECENT_GROUP_LABEL)}
          className="@container -mx-3 flex flex-col"
        >
          {rows.map((automation) => {
            const { id } = automation;
            // Row and menu get the same state, so the menu refuses another run as long as the
            // row's latest one is active.
            const state = getState(id);
            // Where pins can't be kept, `onToggle` is undefined, which disables the pin entry and
            // doesn't hide it. The id in the test ids keeps rows apart.
            return (
              <li key={id}>
                <AutomationRow
                  automation={automation}
                  address={automationDetailPath(id)}
                  state={state}
                  testId={`running-automation-row-${id}`}
                >
                  <HomeAutomationMenu
                    automation={automation}
                    latestRun={state.latestRun}
                    buttonTestId={`running-automation-menu-button-${id}`}
                    pin={{
                      isPinned: pins.pinnedIds.includes(id),
                      onToggle: pins.canPin ? () => pins.togglePin(id) : undefined,
                    }}
                  />
                </AutomationRow>
              </li>
            );
          })}
        </ul>
      )}
      {!isExpanded && automations.length > SHOWN_AT_FIRST && (
        <button
          type="button"
          data-testid="home-automations-view-more"
          onClick={() => setIsExpanded(true)}
          className={moreButtonClassName}
        >
          {t(I18nKey.COMMON$VIEW_MORE)}
        </button>
      )}
      {isExpanded && rows.length === MAX_SHOWN && (
        <NavigationLink
          to={automationListPath()}
          data-testid="home-automations-view-all"
          className={moreButtonClassName}
        >
          {t(I18nKey.FEATURED_AUTOMATIONS$VIEW_ALL)}
        </NavigationLink>
      )}
    </section>
  );
}
