import { lazy, Suspense, useState } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { useCanManageOrgProfiles } from "#/hooks/cloud/use-can-manage-org-profiles.ts";
import { useLlmConfigured } from "#/hooks/llm-profiles/use-llm-configured.ts";
import { useLlmProfiles } from "#/hooks/llm-profiles/use-llm-profiles.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { Typography } from "#/ui/typography.tsx";

// Whoever has a model needs none of it.
const LlmProfileEditor = lazy(async () => {
  const { LlmProfileEditor } = await import("../llm-profiles/llm-profile-editor.tsx");
  return { default: LlmProfileEditor };
});

function useNeedsLlmProfile(): boolean {
  const canManage = useCanManageOrgProfiles();
  const { data: list } = useLlmProfiles();
  const { isConfigured, isLoading } = useLlmConfigured();
  return canManage && list?.profiles.length === 0 && !isLoading && !isConfigured;
}

/** Without a model no agent can work, so a new user finds the fields for it before anything else. */
export function FirstLlmProfile() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const isNeeded = useNeedsLlmProfile();
  const [isOpen, setIsOpen] = useState<boolean>();
  if (isNeeded && isOpen === undefined) setIsOpen(true);
  // The list fills before the editor has done its last steps.
  if (!isNeeded && !isOpen) return null;
  return (
    // Around all of it: a heading without its fields would make the page jump.
    <Suspense>
      <section
        data-testid="first-llm-profile"
        className="border-border bg-base-secondary flex flex-col gap-5 rounded-xl border p-4 sm:p-6"
      >
        <div className="flex flex-col gap-1">
          <Typography.H2>{t(I18nKey.SETTINGS$ADD_LLM_PROFILE)}</Typography.H2>
          <Typography.Paragraph className="text-muted">
            {t(isOpen ? I18nKey.SETTINGS$PROFILE_SAVE_HINT : I18nKey.SETTINGS$AGENT_PROFILE_NO_LLM)}
          </Typography.Paragraph>
        </div>
        {isOpen ? (
          <LlmProfileEditor onSavedProfile={() => {}} onCancel={() => setIsOpen(false)} />
        ) : (
          <BrandButton type="button" variant="primary" onClick={() => setIsOpen(true)}>
            {t(I18nKey.SETTINGS$ADD_LLM_PROFILE)}
          </BrandButton>
        )}
      </section>
    </Suspense>
  );
}
