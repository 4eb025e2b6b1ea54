/*
 * Offers LLM providers in a dropdown, with the verified ones in one section and the others in a
 * second. The names come from a query; a memo filters them, adds the current value where it is
 * missing, sorts them and gives them labels. The selection itself is held by the caller and goes
 * back through onChange.
 */
import { type ComponentProps, useMemo } from "react";
import { useTranslation } from "react-i18next";
import { SettingsDropdownInput } from "#/components/shared/inputs/settings-dropdown-input.tsx";
import type { ProviderItem } from "#/api/llm-profiles/config-service.ts";
import { useSearchProviders } from "#/hooks/llm-profiles/use-search-providers.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  compareProviderLabels,
  mapProvider,
  REHEARSAL_PROVIDER,
} from "#/utils/profiles/providers.ts";
import { toCatalogSections } from "./catalog-sections.ts";

/**
 * One array for all renders: a new [] as the default would change the memo's input on each render
 * while there is no data.
 */
const NO_PROVIDERS: ProviderItem[] = [];

type ProviderInputProps = Pick<
  ComponentProps<typeof SettingsDropdownInput>,
  "testId" | "name" | "label" | "ariaLabel" | "isDisabled"
> & {
  /** An id, also one that the backend doesn't list. */
  provider: string | null;
  /** Called with null once the user has emptied the field. */
  onChange: (provider: string | null) => void;
  /** Leaves out what needs no key. */
  isForKey?: boolean;
};

/** Chooses one of the providers that the active backend knows. */
export function ProviderInput({
  provider,
  onChange,
  isForKey = false,
  ...props
}: ProviderInputProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data: providers = NO_PROVIDERS } = useSearchProviders();
  const sections = useMemo(() => {
    const listed = providers.filter(({ name }) => !isForKey || name !== REHEARSAL_PROVIDER);
    // A provider that isn't among the listed ones, be it unknown to the backend or filtered out
    // above, is added as unverified, so that the selected key has an item to show. With "a" and
    // "b" listed and "c" selected, "c" appears in the second section. No selection adds nothing.
    const isKnown = !provider || listed.some(({ name }) => name === provider);
    const all = isKnown ? listed : [...listed, { name: provider, verified: false }];
    const toItems = (isVerified: boolean) =>
      all
        .filter(({ verified }) => verified === isVerified)
        .map(({ name }) => name)
        .toSorted(compareProviderLabels)
        .map((name) => ({
          key: name,
          label: mapProvider(name),
          tag: name === REHEARSAL_PROVIDER && (
            <span className="text-muted ms-auto text-xs">
              {t(I18nKey.SETTINGS$REHEARSAL_NO_KEY)}
            </span>
          ),
        }));
    return toCatalogSections(t, toItems(true), toItems(false));
  }, [providers, provider, isForKey, t]);
  return (
    <SettingsDropdownInput
      {...props}
      sections={sections}
      selectedKey={provider}
      onSelectionChange={onChange}
      isClearable={false}
      required
    />
  );
}
