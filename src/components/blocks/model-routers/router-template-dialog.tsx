/*
 * Offers the starting points for a new router and hands the chosen one to the parent. The starting
 * points are built once, when the module loads, and a click passes the very object from that table
 * to `onChoose`. The dialog keeps no state and doesn't close itself after a choice, so the parent
 * decides what follows and when to stop rendering it.
 */
import type { MetaProfile } from "@velquin/agent-server-client";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { SettingsDialog } from "#/components/shared/modals/settings-dialog.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { normalizeMetaProfileConfig } from "#/utils/profiles/meta-profile-config.ts";
import { ROUTER_FLASH_TEMPLATE, ROUTER_PRO_TEMPLATE } from "#/utils/profiles/router-templates.ts";

/** What the editor begins with. */
export type RouterTemplate = MetaProfile & {
  /** Its models are known, and profiles for them can be created right away. */
  isReady: boolean;
};

/**
 * These objects are shared by every opening of the dialog, and the spreads copy only the top
 * level. Whoever receives a template has to copy it before editing; a change made in place would
 * show up the next time it is chosen. Labels are kept as keys and translated during rendering, so
 * they follow the current language. The custom entry has no name and the default config, hence
 * `isReady` is false.
 */
const TEMPLATES: { testId: string; label: I18nKey; template: RouterTemplate }[] = [
  {
    testId: "router-template-pro",
    label: I18nKey.SETTINGS$META_PROFILE_TEMPLATE_ROUTER_PRO,
    template: { ...ROUTER_PRO_TEMPLATE, isReady: true },
  },
  {
    testId: "router-template-flash",
    label: I18nKey.SETTINGS$META_PROFILE_TEMPLATE_ROUTER_FLASH,
    template: { ...ROUTER_FLASH_TEMPLATE, isReady: true },
  },
  {
    testId: "router-template-custom",
    label: I18nKey.SETTINGS$META_PROFILE_TEMPLATE_CUSTOM,
    template: { name: "", config: normalizeMetaProfileConfig(), isReady: false },
  },
];

export function RouterTemplateDialog({
  onChoose,
  onClose,
}: {
  /**
   * Gets the whole template, `isReady` included, not just its name or config.
   */
  onChoose: (template: RouterTemplate) => void;
  /**
   * Runs for the cancel button as well as for the dialog's own ways of closing. No template is
   * passed then.
   */
  onClose: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <SettingsDialog
      isOpen
      testId="router-template-dialog"
      title={t(I18nKey.SETTINGS$META_PROFILE_TEMPLATE_TITLE)}
      onClose={onClose}
      footer={
        <BrandButton type="button" variant="secondary" onClick={onClose}>
          {t(I18nKey.BUTTON$CANCEL)}
        </BrandButton>
      }
    >
      <div className="flex flex-col gap-2">
        {TEMPLATES.map(({ testId, label, template }) => (
          <BrandButton
            key={testId}
            testId={testId}
            type="button"
            variant="secondary"
            onClick={() => onChoose(template)}
            className="w-full"
          >
            {t(label)}
          </BrandButton>
        ))}
      </div>
    </SettingsDialog>
  );
}
