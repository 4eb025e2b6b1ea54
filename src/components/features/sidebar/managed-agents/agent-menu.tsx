/*
 * Renders the menu behind the agent switcher: a radio group of agents, and below it an entry for
 * managing them. It keeps no selection of its own: the checked agent follows currentConfigId, and
 * a choice is reported to the parent, which does the switching. The props that concern the button
 * and closing go on to ButtonMenu untouched.
 */
import { Menu } from "@base-ui/react/menu";
import { Settings } from "lucide-react";
import type { RefObject } from "react";
import { useTranslation } from "react-i18next";
import type { DravAgentGroup } from "#/api/drav/fetch-drav-agents.ts";
import { ButtonMenu } from "#/components/shared/menu/button-menu.tsx";
import { MenuEntry, menuItemClassName } from "#/components/shared/menu/menu-entry.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgCheckmark } from "#/icons/checkmark.tsx";
import { agentLabel } from "#/utils/drav/session-labels.ts";

type AgentMenuProps = {
  /**
   * This and the other props not picked out by AgentMenu reach ButtonMenu through the rest spread,
   * so a prop added here ends up there too unless it is destructured.
   */
  buttonRef: RefObject<HTMLButtonElement | null>;
  buttonId: string;
  isOpenedByKey: boolean;
  groups: DravAgentGroup[];
  /**
   * Undefined when no group was found for the open session.
   */
  currentConfigId: string | undefined;
  /** False while something is on its way already. */
  canSwitch: boolean;
  onSwitch: (group: DravAgentGroup) => void;
  onManage: () => void;
  onClose: () => void;
};

/** Leads to the team's other agents. */
export function AgentMenu({
  groups,
  currentConfigId,
  canSwitch,
  onSwitch,
  onManage,
  ...menu
}: AgentMenuProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <ButtonMenu
      {...menu}
      align="start"
      sections={[
        [
          <Menu.RadioGroup
            key="agents"
            value={currentConfigId}
            onValueChange={(id) => {
              // The radio group hands back just the id, while the parent expects the whole group,
              // so it is looked up again. An id that matches no group is ignored.
              const group = groups.find(({ config }) => config.id === id);
              if (group) onSwitch(group);
            }}
          >
            <Menu.GroupLabel className="text-muted px-2 py-1 text-xs">
              {t(I18nKey.DO_AGENTS$AGENTS_HEADING)}
            </Menu.GroupLabel>
            {groups.map(({ config }) => (
              <Menu.RadioItem
                key={config.id}
                value={config.id}
                closeOnClick
                disabled={!canSwitch}
                className={menuItemClassName}
              >
                <span className="min-w-0 flex-1 truncate">{agentLabel(config)}</span>
                <Menu.RadioItemIndicator>
                  <SvgCheckmark className="size-3.5 shrink-0" aria-hidden />
                </Menu.RadioItemIndicator>
              </Menu.RadioItem>
            ))}
          </Menu.RadioGroup>,
        ],
        [
          <MenuEntry
            key="manage"
            icon={Settings}
            label={t(I18nKey.DO_AGENTS$MANAGE)}
            onSelect={onManage}
          />,
        ],
      ]}
    />
  );
}
