/*
 * Lists the skills that are enabled for the open conversation, in sections by scope. The loaded
 * skills are first filtered by the launched agent profile and then grouped, so the numbers in the
 * headings match the rows below them. A row opens to show the triggers and the content of its
 * skill.
 */
import type { SkillRecord } from "@velquin/agent-server-client";
import { useTranslation } from "react-i18next";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useComposerSkills } from "#/hooks/skills/use-composer-skills.ts";
import { useSkillEnabledPredicate } from "#/hooks/skills/use-skill-enabled-predicate.ts";
import { useToggledKeys } from "#/hooks/page/use-toggled-keys.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { getOwn } from "#/utils/data/get-own.ts";
import {
  groupSkillsByScope,
  SKILL_SCOPES,
  type SkillScope,
} from "#/utils/extensions/skill-scope.ts";
import { DetailsDialog, DetailsLoading, DetailsNote } from "./details-dialog.tsx";
import { DetailsBlock, DetailsChip, DetailsRow, DetailsText } from "./details-row.tsx";

/**
 * Fixed labels, which are not translated. A type that is missing here leaves its row without a
 * badge.
 */
const TYPE_LABELS = {
  knowledge: "Knowledge",
  repo: "Repository",
  agentskills: "AgentSkills",
};

/**
 * `satisfies` makes the type check fail when a scope is added without a title.
 */
const SCOPE_TITLE_KEYS = {
  project: I18nKey.SKILLS_MODAL$SECTION_PROJECT,
  personal: I18nKey.SKILLS_MODAL$SECTION_USER,
  public: I18nKey.SKILLS_MODAL$SECTION_PUBLIC,
} satisfies Record<SkillScope, I18nKey>;

/**
 * Triggers may be missing or empty, and their block is then left out. The content block is always
 * there, with a substitute text where the content is empty.
 */
function SkillDetails({ skill: { triggers, content } }: { skill: SkillRecord }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <>
      {triggers && triggers.length > 0 && (
        <DetailsBlock title={t(I18nKey.COMMON$TRIGGERS)}>
          <div className="flex flex-wrap gap-1.5">
            {triggers.map((trigger) => (
              <DetailsChip key={trigger}>{trigger}</DetailsChip>
            ))}
          </div>
        </DetailsBlock>
      )}
      <DetailsBlock title={t(I18nKey.COMMON$CONTENT)}>
        <DetailsText>{content || t(I18nKey.SKILLS_MODAL$NO_CONTENT)}</DetailsText>
      </DetailsBlock>
    </>
  );
}

/** What the agent of the open conversation can know. */
export function SkillsModal({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data: record } = useConversationRecord();
  // The profile is the one that the conversation was launched with. Until the record has loaded,
  // the id is undefined.
  const isEnabled = useSkillEnabledPredicate(record?.launched_agent_profile?.agent_profile_id);
  const query = useComposerSkills();
  // Filtering comes before grouping: of three project skills with one disabled, the heading counts
  // 2.
  const skills = (query.data ?? []).filter(({ name }) => isEnabled(name));
  const groups = groupSkillsByScope(skills);
  const [expanded, toggle] = useToggledKeys<string>();

  function renderList() {
    if (query.isLoading) return <DetailsLoading />;
    // Also true when skills were loaded but none of them is enabled. The error text is used only
    // when there is nothing to show, so skills from an earlier load stay visible after a failed
    // refresh.
    if (skills.length === 0) {
      return (
        <DetailsNote>
          {t(query.isError ? I18nKey.COMMON$FETCH_ERROR : I18nKey.CONVERSATION$NO_SKILLS)}
        </DetailsNote>
      );
    }
    // `SKILL_SCOPES` sets the order of the sections, and a scope without skills gets no heading.
    return (
      <div className="min-h-0 overflow-y-auto">
        {SKILL_SCOPES.filter((scope) => groups[scope].length > 0).map((scope) => (
          <section key={scope}>
            <h3 className="bg-base-secondary sticky top-0 z-1 flex items-center gap-2 px-2 py-2 text-sm font-medium">
              {t(SCOPE_TITLE_KEYS[scope])}
              <DetailsChip>{groups[scope].length}</DetailsChip>
            </h3>
            <ul>
              {groups[scope].map((skill, index) => (
                <DetailsRow
                  // Two of one name may come from different places.
                  key={`${skill.name} ${index}`}
                  title={skill.name}
                  badge={getOwn(TYPE_LABELS, skill.type)}
                  isExpanded={expanded.has(skill.name)}
                  onToggle={() => toggle(skill.name)}
                >
                  <SkillDetails skill={skill} />
                </DetailsRow>
              ))}
            </ul>
          </section>
        ))}
      </div>
    );
  }
  return (
    <DetailsDialog
      testId="skills-modal"
      title={t(I18nKey.SKILLS_MODAL$TITLE)}
      description={t(I18nKey.SKILLS_MODAL$WARNING)}
      query={query}
      onClose={onClose}
    >
      {renderList()}
    </DetailsDialog>
  );
}
