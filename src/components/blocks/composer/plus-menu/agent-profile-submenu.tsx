import { useState } from "react";
import { useTranslation } from "react-i18next";
import { AgentProfileMenuItems } from "#/components/blocks/composer/pickers/agent-profile-menu-items.tsx";
import {
  findRows,
  moveThroughRows,
} from "#/components/blocks/composer/pickers/move-through-rows.ts";
import { IconMenuLabel } from "#/components/shared/menu/icon-menu-label.tsx";
import { Submenu } from "#/components/shared/menu/submenu.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgAgent } from "#/icons/agent.tsx";

const focusFirstRow = (menu: HTMLElement | null) => {
  if (menu) findRows(menu)[0]?.focus();
};

/**
 * Its rows stand in popovers as well, and so are no items that the menu knows: the keys that lead to
 * those, and through them, have to be seen to here.
 */
export function AgentProfileSubmenu({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [isOpenedByKey, setIsOpenedByKey] = useState(false);
  return (
    <Submenu
      label={
        <IconMenuLabel
          icon={<SvgAgent className="size-4" />}
          text={t(I18nKey.CHAT$SWITCH_AGENT_PROFILE)}
        />
      }
      onOpenChange={(_isOpen, { event }) => {
        const isClickOfKey = event instanceof MouseEvent && event.type === "click" && !event.detail;
        setIsOpenedByKey(event instanceof window.KeyboardEvent || isClickOfKey);
      }}
    >
      <div ref={isOpenedByKey ? focusFirstRow : undefined} onKeyDown={moveThroughRows}>
        <AgentProfileMenuItems onClose={onClose} />
      </div>
    </Submenu>
  );
}
