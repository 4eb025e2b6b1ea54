/*
 * Renders the logo as a link to the conversations page. The link carries a translated label, while
 * the image is hidden from assistive technology so that the name is read once. Paths of the image
 * that are not transparent take the link's text colour.
 */
import { useTranslation } from "react-i18next";
import { SvgVelquinLogo } from "#/assets/branding/velquin-logo.tsx";
import { NavigationLink } from "#/components/shared/navigation-link.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

export function SidebarLogoLink() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <NavigationLink
      to="/conversations"
      // The row below it is the one that tells where the user is.
      aria-current={undefined}
      aria-label={t(I18nKey.BRANDING$VELQUIN_LOGO)}
      className="text-contrast focus-visible:outline-focus rounded-sm focus-visible:outline-2 focus-visible:outline-offset-4"
    >
      <SvgVelquinLogo
        width={34}
        height={22}
        aria-hidden
        className="[&_path:not([fill=transparent])]:fill-current"
      />
    </NavigationLink>
  );
}
