/*
 * Shows the loading screen with a line of text and a button that opens the management of backends.
 * Whether that dialog is open is the only state kept here.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { BootstrapLoading } from "./bootstrap-loading.tsx";
import { LaterManageBackendsModal } from "./later-manage-backends-modal.tsx";

/** A hosted agent takes up to some minutes to wake. Whoever can't wait goes to another backend. */
export function WakingAgentScreen() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The dialog is rendered beside the loading screen and doesn't replace it, so closing it leads
  // back to the same wait.
  const [isManaging, setIsManaging] = useState(false);
  return (
    <>
      <BootstrapLoading>
        <p className="text-muted text-sm">{t(I18nKey.DO_AGENTS$STAGE_TUNNEL)}</p>
        <BrandButton type="button" variant="secondary" onClick={() => setIsManaging(true)}>
          {t(I18nKey.BACKEND$MANAGE)}
        </BrandButton>
      </BootstrapLoading>
      {isManaging && <LaterManageBackendsModal onClose={() => setIsManaging(false)} />}
    </>
  );
}
