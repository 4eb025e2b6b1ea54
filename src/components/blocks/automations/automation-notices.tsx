/*
 * Offers two centred notices with a retry button: one for data that failed to load, one for a
 * backend that can't be reached. Neither retries or keeps state by itself; the button only calls
 * onRetry, and the caller removes the notice once there is something to show. Both have the alert
 * role, so screen readers announce them as they appear.
 */
import { CircleAlert, TriangleAlert } from "lucide-react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { Typography } from "#/ui/typography.tsx";

const frameClassName =
  "flex flex-col items-center justify-center gap-4 px-4 py-16 text-center text-sm";

type NoticeProps = {
  onRetry: () => void;
  /** There is nothing else on the page, so that its title is the page's. */
  isWholePage?: boolean;
};

/** In place of what could not be read. */
export function AutomationsErrorState({
  onRetry,
  isWholePage = false,
  title,
}: NoticeProps & { title?: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // An h1 only where no other heading names the page. Within a page that has its own, a plain
  // paragraph leaves the outline as it was.
  const Title = isWholePage ? "h1" : "p";
  return (
    <div role="alert" data-testid="automations-error" className={frameClassName}>
      <CircleAlert className="text-status-error size-8" aria-hidden />
      <Title className="text-contrast">{title ?? t(I18nKey.AUTOMATIONS$ERROR_TITLE)}</Title>
      <BrandButton type="button" variant="tertiary" onClick={onRetry}>
        {t(I18nKey.AUTOMATIONS$ERROR_RETRY)}
      </BrandButton>
    </div>
  );
}

/** In place of a page while the program that runs automations doesn't answer. */
export function AutomationsBackendUnavailable({ onRetry, isWholePage = false }: NoticeProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Within a page this title steps down to the h2 variant, not to a paragraph as in the error
  // state.
  return (
    <div role="alert" data-testid="automations-unavailable" className={frameClassName}>
      <TriangleAlert className="text-warning size-8" aria-hidden />
      <Typography
        variant={isWholePage ? "h1" : "h2"}
        className="tracking-heading text-xl leading-6"
      >
        {t(I18nKey.AUTOMATIONS$BACKEND_UNAVAILABLE_TITLE)}
      </Typography>
      <p className="text-muted max-w-120">{t(I18nKey.AUTOMATIONS$BACKEND_UNAVAILABLE_MESSAGE)}</p>
      <BrandButton type="button" variant="secondary" onClick={onRetry}>
        {t(I18nKey.AUTOMATIONS$BACKEND_UNAVAILABLE_RETRY)}
      </BrandButton>
    </div>
  );
}
