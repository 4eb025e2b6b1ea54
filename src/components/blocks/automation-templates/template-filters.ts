/*
 * Holds the choice of at most one integration and one trigger kind, where null means that this
 * side doesn't filter.
 */
import type { TriggerKind } from "#/utils/automations/automation-catalogue.ts";

export type TemplateFilters = { integrationId: string | null; trigger: TriggerKind | null };

export const EMPTY_TEMPLATE_FILTERS: TemplateFilters = { integrationId: null, trigger: null };

export const hasActiveTemplateFilter = ({ integrationId, trigger }: TemplateFilters): boolean =>
  integrationId !== null || trigger !== null;
