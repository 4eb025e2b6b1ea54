import { I18nKey } from "#/i18n/declaration.ts";
import { isMacPlatform } from "./device.ts";

/** The keys that open the command menu, as this machine names them. */
export const commandMenuShortcutLabelKey = (): I18nKey =>
  isMacPlatform() ? I18nKey.COMMAND_MENU$SHORTCUT : I18nKey.COMMAND_MENU$SHORTCUT_CTRL;
