/*
 * Turns whatever a route has thrown into a title, an optional message and optional details, and
 * shows them with a way home and a reload. `getTexts` tells three cases apart: a response from the
 * router, an ordinary `Error` and anything else.
 */
import { useTranslation } from "react-i18next";
import { isRouteErrorResponse } from "react-router";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { BackNavButton } from "#/components/shared/buttons/back-nav-button.tsx";
import { MessageScreen } from "#/components/shared/message-screen.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgExclamationCircle } from "#/icons/exclamation-circle.tsx";
import { Typography } from "#/ui/typography.tsx";

/**
 * Without `details` the code block is left out altogether.
 */
type ErrorTexts = { title: string; message?: string; details?: string };

/**
 * `error` is unknown because JavaScript can throw any value, so each case has to be narrowed
 * before its fields are read.
 */
export function RouteErrorScreen({ error }: { error: unknown }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);

  function getTexts(): ErrorTexts {
    if (isRouteErrorResponse(error)) {
      const data: unknown = error.data;
      // Text is shown as it is, not in JSON quotes; other data is indented by two spaces. For
      // undefined, `JSON.stringify` returns undefined, and there are no details.
      const details = typeof data === "string" ? data : JSON.stringify(data, null, 2);
      // A 404 gets the title "404" and its status text as the message.
      return { title: String(error.status), message: error.statusText, details };
    }
    if (error instanceof Error) return { title: t(I18nKey.ERROR$GENERIC), details: error.message };
    // Reached by thrown strings or plain objects, for example, whose content is not shown.
    return { title: t(I18nKey.ERROR$UNKNOWN) };
  }

  const { title, message, details } = getTexts();
  return (
    <MessageScreen
      testId="route-error-screen"
      icon={SvgExclamationCircle}
      title={title}
      message={message}
    >
      {details && (
        <Typography.CodeBlock className="bg-surface max-h-60 basis-full overflow-auto rounded-lg px-4 py-3 text-start text-xs wrap-break-word">
          {details}
        </Typography.CodeBlock>
      )}
      <BackNavButton to="/">{t(I18nKey.BUTTON$HOME)}</BackNavButton>
      {/* Loads code anew, too, which may be what has failed. */}
      <BrandButton variant="secondary" type="button" onClick={() => window.location.reload()}>
        {t(I18nKey.BUTTON$REFRESH)}
      </BrandButton>
    </MessageScreen>
  );
}
