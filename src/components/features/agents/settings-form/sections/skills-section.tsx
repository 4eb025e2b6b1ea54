/*
 * Shows the skill catalogue with a switch for each skill, a search field for longer lists and a
 * button that opens a modal for adding one. The state of the switches lives in the SkillChoice
 * passed down from the section through the list to each row, which reads it with isOn and changes
 * it with toggle. Only the search text and whether the modal is open are kept here.
 */
import { lazy, Suspense, useState } from "react";
import { useTranslation } from "react-i18next";
import type { CatalogSkill } from "#/api/skills/skills-service.ts";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { SettingsSwitch } from "#/components/shared/inputs/settings-switch.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { LongList } from "#/components/shared/long-list.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formControlSwitchDescriptionClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { AgentSettingsSection } from "../agent-settings-section.tsx";
import type { SkillChoice } from "../use-skill-choice.ts";
import { LoadFailure, SectionHint } from "./section-notes.tsx";

/**
 * React's lazy expects a default export, while the module exports the modal by name, hence the
 * wrapping. The module is fetched when the modal is first rendered.
 */
const AddSkillModal = lazy(async () => {
  const { AddSkillModal: Modal } = await import("#/components/blocks/skills/add-skill-modal.tsx");
  return { default: Modal };
});

/** Fewer are seen at a glance. */
const MAX_SKILLS_WITHOUT_SEARCH = 10;

/**
 * Ignores case and outer spaces, so " Git " finds a skill named "github". A blank search becomes
 * an empty string, which every name contains, so all skills match. An absent description or
 * trigger list is passed over.
 */
function matches({ name, description, triggers }: CatalogSkill, search: string): boolean {
  const text = search.trim().toLowerCase();
  return [name, description, ...(triggers ?? [])].some((part) =>
    part?.toLowerCase().includes(text),
  );
}

/**
 * Keeps no state of its own, so a row that the long list drops while scrolling loses nothing.
 */
function SkillRow({
  skill: { name, description, origin },
  skills,
  isDisabled,
}: {
  skill: CatalogSkill;
  skills: SkillChoice;
  isDisabled: boolean;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <div role="listitem" className="flex flex-col gap-1 pb-3">
      <SettingsSwitch
        testId={`agent-skill-${name}`}
        isToggled={skills.isOn(name)}
        isDisabled={isDisabled}
        onToggle={(isOn) => skills.toggle(name, isOn)}
      >
        <span className="truncate font-mono" title={name}>
          {name}
        </span>
        <span className="text-muted shrink-0 text-xs">
          {t(
            origin === "public"
              ? I18nKey.SETTINGS$SKILL_ORIGIN_PUBLIC
              : I18nKey.SETTINGS$SKILL_ORIGIN_USER,
          )}
        </span>
      </SettingsSwitch>
      {description && (
        <p className={cn("text-muted line-clamp-2 text-xs", formControlSwitchDescriptionClassName)}>
          <bdi>{description}</bdi>
        </p>
      )}
    </div>
  );
}

/**
 * Names serve as list keys and as the handle for toggling, so they have to be unique within the
 * catalogue.
 */
const getName = ({ name }: CatalogSkill) => name;

function SkillList({
  catalog,
  skills,
  isDisabled,
}: {
  catalog: CatalogSkill[];
  skills: SkillChoice;
  isDisabled: boolean;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [search, setSearch] = useState("");
  // The search narrows what is shown and nothing else: a skill that is filtered out keeps its
  // switch. The search field appears from the eleventh skill on; up to ten, the search stays empty
  // and the whole catalogue is listed.
  const shown = catalog.filter((skill) => matches(skill, search));
  return (
    <>
      {catalog.length > MAX_SKILLS_WITHOUT_SEARCH && (
        <SettingsInput
          testId="agent-skills-search"
          type="search"
          value={search}
          onChange={setSearch}
          ariaLabel={t(I18nKey.SETTINGS$SKILLS_SEARCH_PLACEHOLDER)}
          placeholder={t(I18nKey.SETTINGS$SKILLS_SEARCH_PLACEHOLDER)}
        />
      )}
      {shown.length === 0 && <SectionHint>{t(I18nKey.SETTINGS$SKILLS_NO_MATCH)}</SectionHint>}
      <div role="list" data-testid="agent-skills-list" className="max-h-96 overflow-y-auto">
        <LongList
          items={shown}
          getKey={getName}
          renderItem={(skill) => <SkillRow skill={skill} skills={skills} isDisabled={isDisabled} />}
          estimatedItemHeight={60}
        />
      </div>
    </>
  );
}

/**
 * Shows a failure, a spinner or the list. The hook reports a failure only while there is no
 * catalogue, so a failed refresh leaves the list in place instead of replacing it with the
 * message.
 */
export function SkillsSection({
  isShownFirst,
  skills,
  isDefaultProfile,
  isDisabled,
}: {
  isShownFirst: boolean;
  skills: SkillChoice;
  /**
   * Only picks the hint below the list.
   */
  isDefaultProfile: boolean;
  /**
   * Applies to the switches; searching and the button for adding stay available.
   */
  isDisabled: boolean;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { catalog, hasFailed, retry } = skills;
  // The modal is mounted only while this is true, so it starts afresh at each opening. Until its
  // module has arrived, the Suspense boundary shows nothing in its place.
  const [isAdding, setIsAdding] = useState(false);
  return (
    <AgentSettingsSection
      testId="agent-skills-section"
      title={t(I18nKey.SETTINGS$AGENT_PROFILE_SKILLS)}
      isShownFirst={isShownFirst}
    >
      {hasFailed && (
        <LoadFailure
          testId="agent-skills-failure"
          message={t(I18nKey.SETTINGS$AGENT_PROFILE_SKILLS_LOAD_FAILED)}
          onRetry={retry}
        />
      )}
      {!hasFailed && !catalog && <LoadingSpinner size="small" />}
      {catalog && <SkillList catalog={catalog} skills={skills} isDisabled={isDisabled} />}
      <SectionHint>
        {t(
          isDefaultProfile
            ? I18nKey.SETTINGS$SKILLS_DEFAULT_LIST_NOTICE
            : I18nKey.SETTINGS$AGENT_PROFILE_SKILLS_HINT,
        )}
      </SectionHint>
      <BrandButton
        type="button"
        variant="secondary"
        testId="agent-add-skill"
        aria-haspopup="dialog"
        className="self-start"
        onClick={() => setIsAdding(true)}
      >
        {t(I18nKey.SETTINGS$SKILLS_ADD_MODAL_TITLE)}
      </BrandButton>
      {isAdding && (
        <Suspense>
          <AddSkillModal onClose={() => setIsAdding(false)} />
        </Suspense>
      )}
    </AgentSettingsSection>
  );
}
