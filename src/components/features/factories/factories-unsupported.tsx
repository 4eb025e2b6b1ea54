/*
 * Stands in for the factories where the backend doesn't support them, with a link to the
 * experimental settings if the feature is listed there and switched off.
 */
import { useTranslation } from "react-i18next";
import { NavigationLink } from "#/components/shared/navigation-link.tsx";
import { FACTORIES_FEATURE } from "#/hooks/factories/use-factories.ts";
import { useExperimentalFeatures } from "#/hooks/settings/use-experimental-features.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

/** Leads to the switch where there is one. */
export function FactoriesUnsupported() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data: features } = useExperimentalFeatures();
  // While the features are unread, or if this one is missing or already on, the plain text is
  // shown.
  if (features?.some(({ key, enabled }) => key === FACTORIES_FEATURE && !enabled)) {
    return (
      <NavigationLink
        to="/settings/experimental"
        className="w-fit text-sm underline underline-offset-2"
      >
        {t(I18nKey.PROJECTS$OPEN_EXPERIMENTAL)}
      </NavigationLink>
    );
  }
  return <p className="text-muted text-sm">{t(I18nKey.FACTORIES$UNSUPPORTED)}</p>;
}
