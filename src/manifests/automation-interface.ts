import { AUTOMATION_INTERFACE } from "@velquin/extensions/automations";
import { isRecord } from "#/utils/data/is-record.ts";

/** Whether the publisher of the ready-made automations gives them a page of their own. */
export const hasAutomationTemplatesPage = (): boolean =>
  isRecord(AUTOMATION_INTERFACE) &&
  isRecord(AUTOMATION_INTERFACE.pages) &&
  isRecord(AUTOMATION_INTERFACE.pages.templates);
