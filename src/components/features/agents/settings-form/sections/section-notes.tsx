/*
 * Small notes shared by the sections of the form: a muted hint, a warning and a load failure with
 * a button to try again.
 */
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

/**
 * The id lets a field point to its hint with aria-describedby.
 */
export function SectionHint({ children, id }: { children: ReactNode; id?: string }) {
  return (
    <p id={id} className="text-muted text-xs">
      {children}
    </p>
  );
}

/** What would keep the agent from starting. */
export function SectionWarning({ children, testId }: { children: ReactNode; testId?: string }) {
  // The alert role makes screen readers announce the text when it appears.
  return (
    <p role="alert" data-testid={testId} className="text-danger text-xs wrap-anywhere">
      {children}
    </p>
  );
}

/**
 * Holds no state: the caller shows it while its data is missing and decides what a retry does.
 */
export function LoadFailure({
  testId,
  message,
  onRetry,
}: {
  testId: string;
  message: string;
  onRetry: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <div role="alert" data-testid={testId} className="flex flex-wrap items-center gap-3 text-sm">
      <span className="text-danger">{message}</span>
      <BrandButton type="button" variant="secondary" onClick={onRetry}>
        {t(I18nKey.SETTINGS$AGENT_PROFILE_TOOLS_RETRY)}
      </BrandButton>
    </div>
  );
}
