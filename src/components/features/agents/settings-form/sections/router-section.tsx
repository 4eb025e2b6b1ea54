/*
 * Lets the user pick, create and delete model routers for an agent, and warns when the chosen one
 * is not in the fetched list. The choice itself belongs to the parent: selecting and creating both
 * report through onChange, and null means no router. The list of routers is mounted at the first
 * opening and then kept.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { MetaProfilesSection } from "#/components/blocks/model-routers/meta-profiles-section.tsx";
import { useMetaProfiles } from "#/hooks/llm-profiles/use-meta-profiles.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { FIRST_ROUTER } from "#/utils/profiles/meta-profile-config.ts";
import { AgentSettingsSection } from "../agent-settings-section.tsx";
import { SectionHint, SectionWarning } from "./section-notes.tsx";

export function RouterSection({
  router,
  loadedRouter,
  onChange,
  onEditingChange,
}: {
  router: string | null;
  /**
   * What the profile came with, as opposed to the current choice. The first router is therefore
   * still shown after the user has picked another one.
   */
  loadedRouter: string | null;
  onChange: (router: string | null) => void;
  onEditingChange: (isEditing: boolean) => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data: list } = useMetaProfiles();
  /** Stays true, so that closing the section loses nothing that was typed in it. */
  const [wasOpened, setWasOpened] = useState(false);
  // An undefined list, as while it loads, counts as unknown and gives no warning. FIRST_ROUTER is
  // exempt, so it is not reported even when the list has no entry by that name.
  const isMissing =
    router !== null &&
    router !== FIRST_ROUTER &&
    list !== undefined &&
    !list.meta_profiles.some(({ name }) => name === router);
  return (
    <AgentSettingsSection
      testId="agent-router-section"
      title={t(I18nKey.SETTINGS$NAV_META_LLM)}
      onToggle={(isOpen) => setWasOpened((was) => was || isOpen)}
    >
      {isMissing && (
        <SectionWarning testId="agent-router-dangling">
          {t(I18nKey.SETTINGS$AGENT_PROFILE_ROUTER_DANGLING, { name: router })}
        </SectionWarning>
      )}
      <SectionHint>{t(I18nKey.SETTINGS$AGENT_PROFILE_ROUTER_HINT)}</SectionHint>
      {wasOpened && (
        <MetaProfilesSection
          embedded
          selectedRouter={router}
          showFirstRouter={loadedRouter === FIRST_ROUTER}
          missingRouter={isMissing ? router : null}
          onSelected={onChange}
          onCreated={onChange}
          onDeleted={(name) => {
            // Deleting the chosen router clears the choice, which would otherwise name one that is
            // gone. Deleting another leaves it alone.
            if (name === router) onChange(null);
          }}
          onEditingChange={onEditingChange}
        />
      )}
    </AgentSettingsSection>
  );
}
