/*
 * Draws the dropdown that limits the MCP page to one of its sections. One tuple gives the options,
 * the type and the keys of the labels, and the chosen value itself is held by the caller.
 */
import { useTranslation } from "react-i18next";
import { EnumFilterDropdown } from "#/components/shared/menu/enum-filter-dropdown.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

const MCP_SECTION_FILTERS = ["all", "installed", "library"] as const;

export type McpSection = (typeof MCP_SECTION_FILTERS)[number];

/**
 * The Record type demands a label for each section, so a new one doesn't compile without it.
 */
const LABELS: Record<McpSection, I18nKey> = {
  all: I18nKey.MCP$SECTION_FILTER_ALL,
  installed: I18nKey.MCP$INSTALLED_TITLE,
  library: I18nKey.MCP$LIBRARY_TITLE,
};

export function McpSectionFilter({
  value,
  onChange,
}: {
  value: McpSection;
  onChange: (value: McpSection) => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <EnumFilterDropdown
      testId="mcp-section-filter"
      ariaLabel={t(I18nKey.MCP$SECTION_FILTER_LABEL)}
      value={value}
      onChange={onChange}
      options={MCP_SECTION_FILTERS}
      labelKeyByValue={LABELS}
    />
  );
}
