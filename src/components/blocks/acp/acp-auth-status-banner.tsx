/*
 * Shows one line with an icon on how an external agent's sign-in stands, or nothing.
 * resolveAcpAuthDisplay reduces the status, the running check and the stored credentials to one
 * key, and that key picks icon, text, test id and classes from a table.
 */
import { Check, KeyRound, LoaderCircle } from "lucide-react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { type AcpAuthStatus, resolveAcpAuthDisplay } from "#/utils/acp/auth-status.ts";
import { cn } from "#/utils/cn.ts";

const BOX = "rounded-lg border px-3 py-2";

/**
 * Needs an entry for each result of resolveAcpAuthDisplay but "none", as the component indexes it
 * without a fallback. The checking state has no box, being only a passing note.
 */
const DISPLAYS = {
  "signed-in": {
    Icon: Check,
    text: I18nKey.ONBOARDING$ACP_AUTH_DETECTED,
    testId: "detected",
    className: cn(BOX, "border-success/40 bg-success-soft text-success-soft-foreground"),
  },
  checking: {
    Icon: LoaderCircle,
    text: I18nKey.ONBOARDING$ACP_AUTH_CHECKING,
    testId: "checking",
    className: "text-muted",
  },
  configured: {
    Icon: KeyRound,
    text: I18nKey.ONBOARDING$ACP_CREDENTIALS_CONFIGURED,
    testId: "configured",
    className: cn(BOX, "border-border bg-surface-raised"),
  },
};

/** Tells whether an external agent needs the credentials that the fields below ask for. */
export function AcpAuthStatusBanner({
  status,
  isChecking,
  providerName,
  credentialsConfigured = false,
  testIdPrefix,
}: {
  status: AcpAuthStatus;
  isChecking: boolean;
  providerName: string;
  credentialsConfigured?: boolean;
  /**
   * Joined with the entry's testId: "x" gives "x-detected" for a sign-in that was found.
   */
  testIdPrefix: string;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const display = resolveAcpAuthDisplay({ status, isChecking, credentialsConfigured });
  // Must come before the lookup, since the table has no "none".
  if (display === "none") return null;
  const { Icon, text, testId, className } = DISPLAYS[display];
  return (
    <p
      data-testid={`${testIdPrefix}-${testId}`}
      className={cn("flex items-start gap-2 text-sm", className)}
    >
      <Icon
        aria-hidden
        className={cn(
          "mt-0.5 size-4 shrink-0",
          display === "checking" && "animate-spin motion-reduce:animate-none",
        )}
      />
      <span className="min-w-0">{t(text, { provider: providerName })}</span>
    </p>
  );
}
