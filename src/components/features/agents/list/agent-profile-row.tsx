/*
 * Shows one profile with its name, a detail, its badges and, for those who may manage profiles,
 * the edit button and the menu. The callbacks come from the library by way of the list and take
 * any profile; the row binds them to its own before it passes them to the menu.
 */
import type { AgentProfileSummary } from "@velquin/agent-server-client";
import { Pencil } from "lucide-react";
import { useTranslation } from "react-i18next";
import { useIsProjectAgentProfile } from "#/hooks/agent-profiles/use-is-project-agent-profile.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { isLockedDefaultProfile } from "../is-locked-default-profile.ts";
import { AgentProfileActionsMenu } from "./agent-profile-actions-menu.tsx";

/**
 * What the list passes on to its rows without looking at it.
 */
export type AgentProfileActions = {
  onActivate: (profile: AgentProfileSummary) => void;
  onEdit: (profile: AgentProfileSummary) => void;
  onDuplicate: (profile: AgentProfileSummary) => void;
  onDelete: (profile: AgentProfileSummary) => void;
  /**
   * One flag for the whole list: while any activation runs, no row offers another.
   */
  isActivating: boolean;
};

type AgentProfileRowProps = AgentProfileActions & {
  profile: AgentProfileSummary;
  isActive: boolean;
  /**
   * False hides the edit button and the menu altogether instead of disabling them.
   */
  canManage: boolean;
};

/**
 * Shared by both badges, which add only their colours.
 */
const BADGE_CLASS = "shrink-0 rounded-full border px-2 py-0.5 text-xs";

export function AgentProfileRow({
  profile,
  isActive,
  canManage,
  onActivate,
  onEdit,
  onDuplicate,
  onDelete,
  isActivating,
}: AgentProfileRowProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The hook returns a predicate, which is then asked about this profile.
  const isOfProjects = useIsProjectAgentProfile()(profile);
  const { name, agent_kind, llm_profile_ref } = profile;
  // An ACP agent shows its type, any other the name of its LLM profile. When that is empty, the
  // detail is left out.
  const detail = agent_kind === "acp" ? t(I18nKey.SETTINGS$AGENT_TYPE_ACP) : llm_profile_ref;
  // The delete lock is judged by the selected backend, as no other is passed along. A project's
  // profile gets a reason against activating only while it isn't active, since an active one is
  // disabled anyway.
  return (
    <li
      data-testid={`agent-profile-${name}`}
      className="flex min-h-13 items-center gap-2 px-3 py-2"
    >
      <div className="flex min-w-0 flex-1 flex-col sm:flex-row sm:items-baseline sm:gap-3">
        <span className="text-contrast truncate text-sm" title={name}>
          {name}
        </span>
        {detail && (
          <span className="text-muted truncate text-xs" title={detail}>
            {detail}
          </span>
        )}
      </div>
      {isOfProjects && (
        <span className={cn(BADGE_CLASS, "border-border text-muted")}>
          {t(I18nKey.SETTINGS$AGENT_PROFILE_PROJECTS_BADGE)}
        </span>
      )}
      {isActive && (
        <span className={cn(BADGE_CLASS, "border-contrast/40 text-contrast")}>
          {t(I18nKey.SETTINGS$PROFILE_ACTIVE)}
        </span>
      )}
      {canManage && (
        <>
          <button
            type="button"
            data-testid={`agent-profile-edit-${name}`}
            aria-label={t(I18nKey.MCP$EDIT_SERVER_ARIA, { name })}
            title={t(I18nKey.BUTTON$EDIT)}
            onClick={() => onEdit(profile)}
            className={cn(formControlMutedIconButtonClassName, "size-8 rounded-md")}
          >
            <Pencil className="size-4" aria-hidden />
          </button>
          <AgentProfileActionsMenu
            onDuplicate={() => onDuplicate(profile)}
            onSetActive={() => onActivate(profile)}
            onDelete={() => onDelete(profile)}
            deleteDisabledReason={
              isLockedDefaultProfile(name)
                ? t(I18nKey.SETTINGS$AGENT_PROFILE_DEFAULT_LOCKED)
                : undefined
            }
            setActiveDisabledReason={
              isOfProjects && !isActive
                ? t(I18nKey.SETTINGS$AGENT_PROFILE_PROJECTS_NOT_ACTIVE)
                : undefined
            }
            isActive={isActive}
            isActivating={isActivating}
          />
        </>
      )}
    </li>
  );
}
