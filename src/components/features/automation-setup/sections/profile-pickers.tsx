/*
 * Lets the user choose an agent profile or a model profile for the runs, each kept in the form as
 * a string in which "" means no choice. The two are tied: choosing an agent clears the model, and
 * while one is chosen a locked label takes the place of the model picker. The lists come from
 * hooks and may not have arrived yet, so the names fall back step by step to what is known.
 */
import { Lock } from "lucide-react";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { PickerRow } from "#/components/blocks/composer/pickers/picker-menu-parts.tsx";
import { PickerPopover } from "#/components/blocks/composer/pickers/picker-popover.tsx";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { useAgentProfiles } from "#/hooks/agent-profiles/use-agent-profiles.ts";
import { useIsProjectAgentProfile } from "#/hooks/agent-profiles/use-is-project-agent-profile.ts";
import { useLlmProfiles } from "#/hooks/llm-profiles/use-llm-profiles.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useFreeModels } from "#/stores/free-models-store.ts";
import { cn } from "#/utils/cn.ts";
import { formatProfileModelLabel } from "#/utils/profiles/model-id.ts";
import { AgentMark } from "../form/setup-field.tsx";
import type { SetupForm } from "../form/use-setup-form.ts";

/**
 * Both pickers pass this as maxLength, beside a label that holds the full name.
 */
const MAX_LENGTH = 18;

/**
 * An empty or missing text is returned as it is, and React draws nothing for it, so a row without
 * detail gets no empty span.
 */
function RowDetail({ text }: { text: string | null | undefined }) {
  return text && <span className="text-muted truncate text-xs">{text}</span>;
}

function AgentProfilePicker({ form }: { form: SetupForm }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data: list } = useAgentProfiles();
  const activeLlmProfile = useLlmProfiles().data?.active_profile;
  const isOfProject = useIsProjectAgentProfile();
  const chosen = form.values.agentProfileId.trim();
  // Profiles of a project are left out, except the one already chosen, so that a stored choice
  // keeps its row and its name. One without an id is dropped, since the id is what the form
  // stores.
  const profiles = (list?.profiles ?? []).filter(
    (profile) => profile.id && (profile.id === chosen || !isOfProject(profile)),
  );
  const none = t(I18nKey.AUTOMATION_SETUP$AGENT_PROFILE_NONE);
  // An id that the list lacks, which is also the case while the list loads, shows as unavailable
  // with the id in the text, and not as no choice.
  const name = chosen
    ? (profiles.find(({ id }) => id === chosen)?.name ??
      t(I18nKey.AUTOMATIONS$UNAVAILABLE_AGENT_PROFILE, { id: chosen }))
    : none;
  const label = t(I18nKey.CHAT$AGENT_PROFILE_PLACEHOLDER);
  return (
    <PickerPopover text={name} maxLength={MAX_LENGTH} tooltip={label} label={`${label}: ${name}`}>
      {(onClose) => {
        // Choosing "a1" edits the id and empties the model in one step. Choosing "" edits the id
        // alone, as spreading an empty string adds nothing, so the model is left as it was.
        const choose = (agentProfileId: string) => {
          // The agent brings its own model.
          form.edit({ agentProfileId, ...(agentProfileId && { model: "" }) });
          onClose();
        };
        // The detail of a row is a generic text for an ACP agent. For another it is the model
        // profile to which the agent refers, or the active one if it names none.
        return (
          <>
            <PickerRow name={none} isCurrent={!chosen} onSelect={() => choose("")} />
            {profiles.map((profile) => (
              <PickerRow
                key={profile.id}
                name={profile.name}
                isCurrent={profile.id === chosen}
                onSelect={() => choose(profile.id ?? "")}
              >
                <RowDetail
                  text={
                    profile.agent_kind === "acp"
                      ? t(I18nKey.CONVERSATION$ACP_AGENT_GENERIC)
                      : profile.llm_profile_ref || activeLlmProfile
                  }
                />
              </PickerRow>
            ))}
          </>
        );
      }}
    </PickerPopover>
  );
}

/** The agent's own, in place of the choice. */
function LockedLlmProfile({ agentProfileId }: { agentProfileId: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data: agents } = useAgentProfiles();
  const { data: llms } = useLlmProfiles();
  const agent = agents?.profiles.find(({ id }) => id === agentProfileId);
  // Follows the same order as the rows of the agent picker, with a general text as the last
  // resort. Until the agents have loaded, agent is undefined and the name is that of the active
  // profile or this last text.
  const name =
    agent?.agent_kind === "acp"
      ? t(I18nKey.CONVERSATION$ACP_AGENT_GENERIC)
      : agent?.llm_profile_ref || llms?.active_profile || t(I18nKey.COMMON$ACTIVE_PROFILE);
  // The id stands in for the name as long as the agent is not found in the list.
  const reason = t(I18nKey.AUTOMATION_SETUP$LLM_PROFILE_SET_BY_AGENT, {
    name: agent?.name ?? agentProfileId,
  });
  // The button is marked with aria-disabled and not with disabled, so it can still take the
  // keyboard focus, and its label tells the reason along with the name.
  return (
    <StyledTooltip content={reason} placement="top">
      <button
        type="button"
        aria-label={`${name}. ${reason}`}
        aria-disabled
        className="border-border text-muted flex h-7 max-w-48 cursor-default items-center gap-1.5 rounded-full border border-dashed px-2 text-xs"
      >
        <span className="truncate">{name}</span>
        <Lock className="size-3 shrink-0" aria-hidden />
      </button>
    </StyledTooltip>
  );
}

function LlmProfilePicker({ form }: { form: SetupForm }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data: list } = useLlmProfiles();
  const freeModels = useFreeModels();
  // Profiles are matched by name here, unlike agents, so the form's model value holds the name of
  // a profile and not the model id inside it.
  const chosen = form.values.model.trim();
  const profiles = list?.profiles ?? [];
  // A chosen name is shown even if the list does not hold it; then no row is marked as current.
  const name = chosen || list?.active_profile || t(I18nKey.AUTOMATION_SETUP$MODEL_PLACEHOLDER);
  const label = t(I18nKey.LLM$MODEL);
  return (
    <PickerPopover
      text={name}
      maxLength={MAX_LENGTH}
      tooltip={label}
      label={`${label}: ${name}`}
      isBusy={profiles.length === 0}
    >
      {(onClose) => {
        // The first row stores "" and not the name of the profile that is active now, so the form
        // records no fixed choice.
        const choose = (model: string) => {
          form.edit({ model });
          onClose();
        };
        return (
          <>
            <PickerRow
              name={t(I18nKey.COMMON$ACTIVE_PROFILE)}
              isCurrent={!chosen}
              onSelect={() => choose("")}
            />
            {profiles.map((profile) => (
              <PickerRow
                key={profile.name}
                name={profile.name}
                isCurrent={profile.name === chosen}
                onSelect={() => choose(profile.name)}
              >
                <RowDetail text={formatProfileModelLabel(profile.model, freeModels)} />
              </PickerRow>
            ))}
          </>
        );
      }}
    </PickerPopover>
  );
}

/** The buttons tell their names to screen readers themselves. */
const PickerPlace = ({ label, children }: { label: string | false; children: ReactNode }) => (
  <div className="flex flex-col">
    {label && (
      <span aria-hidden className="text-muted px-2 text-xs">
        {label}
      </span>
    )}
    <div className="flex items-center">{children}</div>
  </div>
);

/** What each run works with: an agent, or a model for the usual one. */
export function ProfilePickers({
  form,
  offersAgentProfiles,
  isLabelled,
}: {
  form: SetupForm;
  offersAgentProfiles: boolean;
  /** Below a prompt they explain themselves. */
  isLabelled: boolean;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // If agents are not offered, an agent id that the form still holds is passed over. The model
  // picker then stays open to the user, where the id would else put the locked label in its place.
  const agentProfileId = offersAgentProfiles ? form.values.agentProfileId.trim() : "";
  return (
    <div className={cn("flex flex-wrap items-center", isLabelled ? "gap-x-6 gap-y-2" : "gap-1")}>
      {offersAgentProfiles && (
        <PickerPlace label={isLabelled && t(I18nKey.CHAT$AGENT_PROFILE_PLACEHOLDER)}>
          <AgentProfilePicker form={form} />
          <AgentMark form={form} field="agentProfileId" />
        </PickerPlace>
      )}
      <PickerPlace label={isLabelled && t(I18nKey.AUTOMATIONS$DETAIL$MODEL)}>
        {agentProfileId ? (
          <LockedLlmProfile agentProfileId={agentProfileId} />
        ) : (
          <LlmProfilePicker form={form} />
        )}
        <AgentMark form={form} field="model" />
      </PickerPlace>
    </div>
  );
}
