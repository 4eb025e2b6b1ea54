/*
 * Shows the catalogue of ready-made automations under a title and a search field. The query and
 * the filters are kept here and passed down with their setters, so the field and the launcher
 * share one query: the field changes it, and the launcher can clear it. The texts and the
 * navigation are made anew on each render with the current translation function.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import {
  EMPTY_TEMPLATE_FILTERS,
  type TemplateFilters,
} from "#/components/blocks/automation-templates/template-filters.ts";
import { getAutomationsNavigation } from "#/components/blocks/automations/automations-navigation.ts";
import { ManifestSubpageLayout } from "#/components/blocks/automations/manifest-subpage-layout.tsx";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { SearchInput } from "#/components/shared/inputs/search-input.tsx";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { getAutomationTemplatesPageSpec } from "#/manifests/automation-interface.ts";
import { Typography } from "#/ui/typography.tsx";

// The catalogue weighs more than all pages that it shares its frame with.
const RecommendedAutomationsLauncher = createLaterComponent(
  async () =>
    (await import("#/components/blocks/automation-templates/recommended-automations-launcher.tsx"))
      .RecommendedAutomationsLauncher,
  { isContent: true },
);

/** All ready-made automations, to search and to start. */
export function AutomationTemplatesPage() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { currentSearch } = useNavigation();
  // The address counts for the first render only: "?q=mail" starts the search with "mail", and
  // without q it starts empty. Typing changes this state alone and leaves the address as it is.
  const [query, setQuery] = useState(() => new URLSearchParams(currentSearch).get("q") ?? "");
  const [filters, setFilters] = useState<TemplateFilters>(EMPTY_TEMPLATE_FILTERS);
  const copy = getAutomationTemplatesPageSpec(t);
  const navigation = getAutomationsNavigation(t);
  // This has to stay below the hooks, since React needs the same ones on each render.
  if (!copy || !navigation) return null;
  return (
    <ManifestSubpageLayout {...navigation}>
      <header className="flex flex-col gap-1">
        <Typography.PageTitle>{copy.title}</Typography.PageTitle>
        <p className="text-muted text-sm">{copy.description}</p>
      </header>
      <SearchInput
        testId="template-search"
        value={query}
        onChange={setQuery}
        className="flex-none"
      />
      <RecommendedAutomationsLauncher
        query={query}
        onClearQuery={() => setQuery("")}
        filters={filters}
        onFiltersChange={setFilters}
      />
    </ManifestSubpageLayout>
  );
}
