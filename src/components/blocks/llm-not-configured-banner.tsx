/*
 * Warns that no LLM is configured, and offers a button to the agents page unless the page is
 * locked to a cloud host.
 */
import { TriangleAlert } from "lucide-react";
import { useTranslation } from "react-i18next";
import { getLockedCloudHost } from "#/api/backend-registry/page-config.ts";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useLlmConfigured } from "#/hooks/llm-profiles/use-llm-configured.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

export function LlmNotConfiguredBanner() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { navigate } = useNavigation();
  const { isConfigured, isLoading } = useLlmConfigured();
  // While the answer is still loading, nothing shows, so a user with a configured model doesn't
  // see the warning flash by.
  if (isLoading || isConfigured) return null;
  // Screen readers announce an alert when it enters the page. With a locked host the message stays
  // and only the button is left out.
  return (
    <div
      role="alert"
      data-testid="llm-not-configured"
      className="bg-warning-soft text-warning-soft-foreground flex flex-col items-start gap-3 rounded-lg px-4 py-3 text-sm sm:flex-row sm:items-center"
    >
      <TriangleAlert aria-hidden size={18} className="shrink-0" />
      <p className="flex-1">{t(I18nKey.HOME$LLM_NOT_CONFIGURED_MESSAGE)}</p>
      {!getLockedCloudHost() && (
        <BrandButton variant="primary" type="button" onClick={() => void navigate("/agents")}>
          {t(I18nKey.HOME$LLM_NOT_CONFIGURED_ACTION)}
        </BrandButton>
      )}
    </div>
  );
}
