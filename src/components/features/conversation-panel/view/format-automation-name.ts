/*
 * Turns the marker for unnamed automations into translated text and leaves other names as they
 * are.
 */
import type { TFunction } from "i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { UNNAMED_AUTOMATION } from "../grouping/automation-filter.ts";

export const formatAutomationName = (name: string, t: TFunction): string =>
  name === UNNAMED_AUTOMATION ? t(I18nKey.CONVERSATION_PANEL$AUTOMATION_UNNAMED) : name;
