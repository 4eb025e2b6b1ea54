/*
 * Puts the search field and the section filter side by side. It keeps no state: values come in as
 * props and each change goes straight back to the owner, who has to pass the new value down for
 * the controls to show it.
 */
import { SearchInput } from "#/components/shared/inputs/search-input.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { type McpSection, McpSectionFilter } from "./mcp-section-filter.tsx";

type McpToolbarProps = {
  search: string;
  onSearchChange: (search: string) => void;
  section: McpSection;
  onSectionChange: (section: McpSection) => void;
};

/** Narrows what the page shows. */
export function McpToolbar({ search, onSearchChange, section, onSectionChange }: McpToolbarProps) {
  return (
    <div data-testid="mcp-toolbar" className="flex items-center gap-2">
      <SearchInput
        testId="mcp-search"
        value={search}
        onChange={onSearchChange}
        placeholderKey={I18nKey.MCP$SEARCH_PLACEHOLDER}
        clearLabelKey={I18nKey.MCP$SEARCH_CLEAR}
      />
      <McpSectionFilter value={section} onChange={onSectionChange} />
    </div>
  );
}
