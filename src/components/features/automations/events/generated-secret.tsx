/*
 * Displays a new source's secret in a warning banner with buttons to copy and to dismiss it. It
 * keeps no state: the parent copies the text, supplies the copy status and removes the banner on
 * onDone.
 */
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { CustomWebhook } from "#/types/automation.ts";
import { statusToneBannerClassName } from "#/utils/classes/status-tone-classes.ts";
import { cn } from "#/utils/cn.ts";

type GeneratedSecretProps = {
  webhook: CustomWebhook;
  /**
   * Looked up by the copied text itself, so this has to be asked with the very string given to
   * onCopy.
   */
  getCopyStatus: (text: string) => string | null;
  onCopy: (text: string) => void;
  onDone: () => void;
};

/** The secret with which a new source signs its events. */
export function GeneratedSecret({ webhook, getCopyStatus, onCopy, onDone }: GeneratedSecretProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The secret is optional on the type, and the default makes it a plain string for copying. The
  // panel passes in only sources whose secret is not empty.
  const { name, source, webhook_secret: secret = "" } = webhook;
  return (
    <section
      role="alert"
      data-testid="generated-secret"
      className={cn(
        "flex flex-col gap-3 rounded-lg p-4 text-sm",
        statusToneBannerClassName.warning,
      )}
    >
      <h2 className="font-medium wrap-anywhere">
        {t(I18nKey.AUTOMATIONS$EVENTS$SECRET_TITLE)} · <bdi>{name}</bdi> ·{" "}
        <bdi className="font-mono">{source}</bdi>
      </h2>
      <p>{t(I18nKey.AUTOMATIONS$EVENTS$SECRET_ONCE)}</p>
      <code dir="ltr" className="wrap-anywhere select-all">
        {secret}
      </code>
      <div className="flex flex-wrap items-center gap-2">
        <BrandButton type="button" variant="secondary" onClick={() => onCopy(secret)}>
          {t(I18nKey.BUTTON$COPY)}
        </BrandButton>
        <BrandButton type="button" variant="secondary" onClick={onDone}>
          {t(I18nKey.AUTOMATIONS$EVENTS$DONE)}
        </BrandButton>
        <span role="status">{getCopyStatus(secret)}</span>
      </div>
    </section>
  );
}
