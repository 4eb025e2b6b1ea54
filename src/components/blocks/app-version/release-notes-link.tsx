/*
 * Renders a link that opens the release notes in a new tab, without giving that page access to
 * this window.
 */
import { useTranslation } from "react-i18next";
import { RELEASE_NOTES_ADDRESS } from "#/constants/distribution.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

export function ReleaseNotesLink({ testId }: { testId?: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Callers can place the link unconditionally, as it vanishes without an address.
  if (!RELEASE_NOTES_ADDRESS) return null;
  return (
    <a
      data-testid={testId}
      href={RELEASE_NOTES_ADDRESS}
      target="_blank"
      rel="noopener noreferrer"
      className="text-link underline underline-offset-2"
    >
      {t(I18nKey.SETTINGS$VERSION_RELEASE_NOTES)}
    </a>
  );
}
