/*
 * Shows why a launch has failed, with a fixed text for each kind of error and, below it, whatever
 * detail the caller has. The kinds join those that the link parser returns with two that arise
 * after the user has agreed. It keeps no state: the caller decides what going home and trying
 * again do.
 */
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { MessageScreen } from "#/components/shared/message-screen.tsx";
import { RevealedText } from "#/components/shared/revealed-text.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgExclamationCircle } from "#/icons/exclamation-circle.tsx";
import type { LaunchLinkError } from "./parse-launch-link.ts";

type LaunchErrorType = LaunchLinkError | "creation_failed" | "install_failed";

/**
 * Typed as a full record, so a new kind of error does not compile until it has a text here.
 */
const TEXTS: Record<LaunchErrorType, I18nKey> = {
  invalid_format: I18nKey.LAUNCH$ERROR_INVALID_FORMAT,
  no_plugins: I18nKey.LAUNCH$ERROR_NO_PLUGINS,
  creation_failed: I18nKey.LAUNCH$ERROR_CREATION_FAILED,
  install_failed: I18nKey.LAUNCH$ERROR_INSTALL_UNKNOWN,
};

type LaunchErrorScreenProps = {
  errorType: LaunchErrorType;
  /** What the backend says of it, which may repeat the link's own words. */
  detail?: string;
  onGoHome: () => void;
  /**
   * Left out where another try would give the same result, as with a link that cannot be read; the
   * button is then not shown.
   */
  onTryAgain?: () => void;
};

export function LaunchErrorScreen({
  errorType,
  detail,
  onGoHome,
  onTryAgain,
}: LaunchErrorScreenProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <MessageScreen
      testId="launch-error-screen"
      icon={SvgExclamationCircle}
      title={t(I18nKey.LAUNCH$ERROR_TITLE)}
      message={
        <span role="alert">
          {t(TEXTS[errorType])}
          {detail && (
            <span className="mt-2 block wrap-anywhere whitespace-pre-wrap">
              <RevealedText>{detail}</RevealedText>
            </span>
          )}
        </span>
      }
    >
      <BrandButton type="button" variant="secondary" onClick={onGoHome}>
        {t(I18nKey.LAUNCH$GO_HOME)}
      </BrandButton>
      {onTryAgain && (
        <BrandButton type="button" variant="primary" onClick={onTryAgain}>
          {t(I18nKey.LAUNCH$TRY_AGAIN)}
        </BrandButton>
      )}
    </MessageScreen>
  );
}
