/*
 * Builds a help line with two links, the first to the page for API keys and the second to a guide,
 * from translated pieces that HelpLink puts together.
 */
import { useTranslation } from "react-i18next";
import { HelpLink } from "#/components/shared/help-link.tsx";
import { API_KEY_GUIDE_URL, CLOUD_API_KEYS_URL } from "#/constants/product-url.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useFullStop } from "#/i18n/use-full-stop.ts";

/** Where the key for the product's own models is found. */
export function VelquinApiKeyHelp({ testId }: { testId: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // useFullStop is a hook even though it is called among the props, so this element can't be put
  // behind a condition without moving the call above it.
  return (
    <HelpLink
      testId={testId}
      text={t(I18nKey.SETTINGS$VELQUIN_API_KEY_HELP_TEXT)}
      linkText={t(I18nKey.SETTINGS$VELQUIN_API_KEY_HELP_LINK)}
      href={CLOUD_API_KEYS_URL}
      suffix={` ${t(I18nKey.SETTINGS$VELQUIN_API_KEY_HELP_SUFFIX)}`}
      suffixLinkText={t(I18nKey.SETTINGS$SEE_HERE_FOR_MORE_DETAILS)}
      suffixLinkHref={API_KEY_GUIDE_URL}
      trailing={useFullStop()}
      size="settings"
      linkColor="white"
    />
  );
}
