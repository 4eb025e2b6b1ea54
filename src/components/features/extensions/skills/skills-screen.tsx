/*
 * Draws the page where skills are searched, filtered, looked at and switched on or off, with a
 * button that opens a dialog for adding one. The header stands whatever the state of the data,
 * while the part below needs both the skills and the settings before it can show the catalogue.
 * There the switches come from the settings and the filters from a hook tied to the page's
 * address, and one memoised step turns them into the list, the filter groups and the count. Cards
 * and the detail dialog use the same switch functions, so a change made in one shows in the other.
 */
import type { SkillRecord } from "@velquin/agent-server-client";
import { lazy, Suspense, useCallback, useMemo, useState } from "react";
import { useTranslation } from "react-i18next";
import type { Settings } from "#/api/settings/settings.ts";
import { SettingsLoading } from "#/components/blocks/settings-form/settings-loading.tsx";
import { SettingsNotice } from "#/components/blocks/settings-form/settings-notice.tsx";
import { FilteredCatalogue } from "#/components/blocks/skills/filtered-catalogue.tsx";
import { useReadSettingsAgain } from "#/hooks/settings/use-read-settings-again.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { useComposerSkills } from "#/hooks/skills/use-composer-skills.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { Typography } from "#/ui/typography.tsx";
import { extensionModuleEmptyStateClassName } from "#/utils/classes/extension-module-card-classes.ts";
import { cn } from "#/utils/cn.ts";
import { ExtensionsPageHeader } from "../extensions-page-header.tsx";
import { SkillCard } from "./skill-card.tsx";
import {
  applySkillFilters,
  clearSkillFacets,
  countActiveSkillFacets,
  toggleSkillFacet,
} from "./skill-filters.ts";
import { useSkillFilters } from "./use-skill-filters.ts";
import { useSkillSwitches } from "./use-skill-switches.ts";

/**
 * The code is fetched when the dialog is first rendered. React's lazy wants a module with a
 * default export, so the named one is wrapped.
 */
const AddSkillModal = lazy(async () => {
  const { AddSkillModal: Modal } = await import("#/components/blocks/skills/add-skill-modal.tsx");
  return { default: Modal };
});
const SkillDetailModal = lazy(async () => {
  const { SkillDetailModal: Modal } = await import("./skill-detail-modal.tsx");
  return { default: Modal };
});

/** Two of one name may come from different places. */
const getSkillKey = ({ name, source }: SkillRecord) => `${source?.trim() ?? ""}#${name}`;

type SkillCatalogueProps = { skills: readonly SkillRecord[]; settings: Settings };

/**
 * Needs settings that were really read, because the switches start from their list of disabled
 * skills. SkillsContent sees to that before it renders this.
 */
function SkillCatalogue({ skills, settings }: SkillCatalogueProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { isEnabled, setEnabled } = useSkillSwitches(settings);
  const { filters, setQuery, setFacets } = useSkillFilters();
  // Holds the skill's record only. Whether it is enabled is asked anew at each render, so the open
  // dialog follows its own switch.
  const [opened, setOpened] = useState<SkillRecord | null>(null);
  // isEnabled gets a new identity when the list of disabled names changes, which makes it a proper
  // dependency: a switched skill is filtered and counted again at once.
  const { found, groups } = useMemo(
    () => applySkillFilters(skills, isEnabled, filters),
    [skills, isEnabled, filters],
  );
  // Changes along with isEnabled, so the catalogue gets a new function when a switch moves and can
  // redraw its cards. setOpened is a state setter, whose identity React keeps stable, and so isn't
  // listed.
  const renderItem = useCallback(
    (skill: SkillRecord) => (
      <SkillCard
        skill={skill}
        isEnabled={isEnabled(skill.name)}
        onOpen={setOpened}
        onToggle={setEnabled}
      />
    ),
    [isEnabled, setEnabled],
  );
  return (
    <>
      <FilteredCatalogue
        testId="skills"
        search={filters.query}
        onSearchChange={setQuery}
        groups={groups}
        onToggle={(id, value) => setFacets(toggleSkillFacet(filters, id, value))}
        activeFilterCount={countActiveSkillFacets(filters)}
        onClearFilters={() => setFacets(clearSkillFacets(filters))}
        items={found}
        getKey={getSkillKey}
        renderItem={renderItem}
        summary={t(I18nKey.SETTINGS$SKILLS_RESULT_COUNT, { count: found.length })}
        noMatchText={t(I18nKey.SETTINGS$SKILLS_NO_MATCH)}
      />
      {opened && (
        <Suspense>
          <SkillDetailModal
            skill={opened}
            isEnabled={isEnabled(opened.name)}
            onToggle={setEnabled}
            onClose={() => setOpened(null)}
          />
        </Suspense>
      )}
    </>
  );
}

/**
 * The order of the checks matters: failures come before the placeholder, because a failed read
 * leaves data missing too and would otherwise look like endless loading.
 */
function SkillsContent() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const skills = useComposerSkills();
  const { data: settings } = useSettings();
  const readAgain = useReadSettingsAgain();
  // A failed refetch with older skills at hand doesn't count, and those stay on the page.
  if (skills.isError && !skills.data) {
    return (
      <SettingsNotice
        testId="skills-failure"
        text={t(I18nKey.COMMON$FETCH_ERROR)}
        onRetry={skills.refetch}
      />
    );
  }
  // Defaults stand in here for settings that couldn't be read. A switch saves the whole list of
  // disabled skills, so one press based on the defaults would overwrite the list that the user
  // really has.
  if (settings?.is_substitute === "defaults") {
    return (
      <SettingsNotice
        testId="skills-settings-failure"
        text={settings.substitute_reason || t(I18nKey.SETTINGS$FETCH_ERROR)}
        onRetry={readAgain}
      />
    );
  }
  if (!skills.data || !settings) {
    return (
      <SettingsLoading
        placeholder={[1, 2, 3].map((block) => (
          <div
            key={block}
            className="bg-base-secondary h-28 animate-pulse rounded-xl motion-reduce:animate-none"
          />
        ))}
        onRetry={() => Promise.all([readAgain(), skills.refetch()])}
      />
    );
  }
  // Only for a cloud without skills. A search without a match is told by the catalogue, which
  // keeps its filters in view.
  if (skills.data.length === 0) {
    return (
      <p
        data-testid="skills-empty"
        className={cn(extensionModuleEmptyStateClassName, "text-muted text-sm")}
      >
        {t(I18nKey.SETTINGS$SKILLS_NO_SKILLS)}
      </p>
    );
  }
  return <SkillCatalogue skills={skills.data} settings={settings} />;
}

/** The skills of a cloud that doesn't keep them with its agents. */
export function SkillsScreen() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The dialog is mounted only while this is true, so each opening starts with fresh state.
  const [isAdding, setIsAdding] = useState(false);
  return (
    <>
      <ExtensionsPageHeader
        title={I18nKey.SETTINGS$SKILLS_TITLE}
        addButton={{
          testId: "skills-add-skill-button",
          text: I18nKey.SETTINGS$SKILLS_ADD_BUTTON,
          onClick: () => setIsAdding(true),
        }}
      >
        <Typography.Paragraph testId="skills-settings-description" className="text-muted">
          {t(I18nKey.SETTINGS$SKILLS_PAGE_DESCRIPTION)}
        </Typography.Paragraph>
        <Typography.Paragraph testId="skills-new-conversation-notice" className="text-muted">
          {t(I18nKey.SETTINGS$SKILLS_NEW_CONVERSATION_NOTICE)}
        </Typography.Paragraph>
      </ExtensionsPageHeader>
      <SkillsContent />
      {isAdding && (
        <Suspense>
          <AddSkillModal onClose={() => setIsAdding(false)} />
        </Suspense>
      )}
    </>
  );
}
