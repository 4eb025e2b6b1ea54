/*
 * Lets the user name a project, choose its goal, source conversation, agent profile and folder,
 * and then has it created. The fields' state lives in the dialog, while useSource ties the source
 * to the name and the folder: a picked conversation fills whichever of them is still empty.
 * Submitting hands the trimmed values to useCreateProject, which reports the finished project
 * through onCreated. If a run fails after the project itself exists, the fields lock and the
 * button offers a retry that goes on with the same project.
 */
import type { Project } from "@velquin/agent-server-client";
import { type FormEvent, type ReactNode, useId, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { SettingsDropdownInput } from "#/components/shared/inputs/settings-dropdown-input.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { SettingsDialog } from "#/components/shared/modals/settings-dialog.tsx";
import { useAgentProfiles } from "#/hooks/agent-profiles/use-agent-profiles.ts";
import { useIsProjectAgentProfile } from "#/hooks/agent-profiles/use-is-project-agent-profile.ts";
import { getSourceProjectName } from "#/hooks/projects/get-source-project-name.ts";
import { resolveConversationWorkspaceDir } from "#/hooks/projects/resolve-conversation-workspace-dir.ts";
import { useWorkspaceOptions } from "#/hooks/workspaces/use-workspace-options.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  formControlFieldClassName,
  formControlMultilineFieldClassName,
} from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import {
  MAX_PROJECT_GOAL_LENGTH,
  MAX_PROJECT_NAME_LENGTH,
} from "#/utils/projects/project-limits.ts";
import type { ProjectSourceConversation } from "#/utils/projects/source-conversation.ts";
import { ProjectSourcePicker } from "./project-source-picker.tsx";
import { useCreateProject } from "./use-create-project.ts";

/** Of the choice that leaves the matter to the server. */
const DEFAULT_KEY = "";

function Hint({ children }: { children: ReactNode }) {
  return <p className="text-muted text-xs">{children}</p>;
}

/** The agent profiles that the user can give to the project's conversations. */
function useWorkerChoices() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data } = useAgentProfiles();
  const isReserved = useIsProjectAgentProfile();
  // The id serves as the key of a choice, so a profile without one can't be offered. While the
  // profiles are still loading, the default is the only choice.
  const profiles = (data?.profiles ?? []).filter(
    (profile) => profile.id && profile.agent_kind !== "acp" && !isReserved(profile),
  );
  return [
    { key: DEFAULT_KEY, label: t(I18nKey.PROJECTS$WORKER_PROFILE_DEFAULT) },
    ...profiles.map(({ id, name }) => ({ key: id, label: name })),
  ];
}

/**
 * The folders on offer, with a new workspace first. A folder that came from a source conversation
 * may not be among the known workspaces, so it is added under its own path: with "/a" known and
 * "/b" chosen, the choices are the default, "/a" and "/b". Without that entry the dropdown's
 * selected key would match no item.
 */
function useFolderChoices(chosen: string) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { workspaces } = useWorkspaceOptions();
  const choices = [
    { key: DEFAULT_KEY, label: t(I18nKey.PROJECTS$WORKSPACE_NEW) },
    ...workspaces.map(({ path, name }) => ({ key: path, label: name })),
  ];
  // The default key is always in the list, so an empty choice is never added a second time.
  const isListed = choices.some(({ key }) => key === chosen);
  return isListed ? choices : [...choices, { key: chosen, label: chosen }];
}

/** The conversation from which the project starts also fills what the user has left empty. */
function useSource(fillName: (name: string) => void) {
  const [source, setSource] = useState<ProjectSourceConversation | null>(null);
  const [folder, setFolder] = useState(DEFAULT_KEY);
  // Id of the source chosen last. It is a ref because a lookup that is still running must see the
  // present value after its await, where state would give it the one from its own render.
  const latestId = useRef<string>(undefined);
  // The folder that a source has filled in, kept so that clearing the source can tell it from one
  // that the user picked.
  const filledFolder = useRef<string>(undefined);

  async function changeSource(next: ProjectSourceConversation | null) {
    setSource(next);
    latestId.current = next?.id;
    if (!next) {
      // Takes back only the folder that was filled in: "/a" from the source returns to the
      // default, while "/b" picked by hand stays. The name stays in both cases.
      setFolder((chosen) => (chosen === filledFolder.current ? DEFAULT_KEY : chosen));
      return;
    }
    fillName(getSourceProjectName(next));
    const found = await resolveConversationWorkspaceDir(next);
    // During the lookup the user may have cleared the source or picked another, and then this
    // answer is out of date.
    if (!found || latestId.current !== next.id) return;
    // The updater gets the folder as it is now, not as it was before the await, so one picked
    // during the lookup wins.
    setFolder((chosen) => {
      if (chosen) return chosen;
      filledFolder.current = found;
      return found;
    });
  }
  return { source, changeSource, folder, setFolder };
}

export function NewProjectModal({
  onClose,
  onCreated,
}: {
  onClose: () => void;
  /**
   * Called after a run that has succeeded, but not if the dialog was closed meanwhile: React Query
   * drops the callbacks given to mutate once the component is unmounted.
   */
  onCreated: (project: Project) => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const nameRef = useRef<HTMLInputElement>(null);
  const formId = useId();
  const [name, setName] = useState("");
  const [goal, setGoal] = useState("");
  const [workerId, setWorkerId] = useState(DEFAULT_KEY);
  // The updater looks at the field as it is at that moment. A name of nothing but spaces counts as
  // empty and gives way to the title, while "Demo" stays.
  const { source, changeSource, folder, setFolder } = useSource((title) =>
    setName((typed) => (typed.trim() ? typed : title)),
  );
  const workerChoices = useWorkerChoices();
  const folderChoices = useFolderChoices(folder);
  const { create, isPending, isUnfinished } = useCreateProject(onCreated);
  const canCreate = name.trim() !== "" && !isPending;

  function submit(event: FormEvent) {
    // Without this the browser would send the form itself and load the page anew.
    event.preventDefault();
    // The same condition disables the button; here it also stops a submit that comes another way,
    // so a second run can't start while one is pending.
    if (!canCreate) return;
    // An empty folder becomes null, and an empty profile id is left out altogether. With the name
    // " Demo " and nothing else filled in, the plan has the name "Demo", an empty description, and
    // null for both folder and source.
    create({
      name: name.trim(),
      description: goal.trim(),
      folder: folder || null,
      source,
      ...(workerId && { worker_agent_profile_id: workerId }),
    });
  }

  // The submit button stands in the footer, outside the form element, and reaches it through
  // formId. Clicks on the backdrop are ignored, so a stray one doesn't throw away what was typed.
  return (
    <SettingsDialog
      isOpen
      testId="new-project-modal"
      title={t(I18nKey.PROJECTS$NEW)}
      onClose={onClose}
      closeOnBackdropClick={false}
      initialFocusRef={nameRef}
      footer={
        <>
          <BrandButton type="button" variant="secondary" onClick={onClose}>
            {t(I18nKey.BUTTON$CANCEL)}
          </BrandButton>
          <BrandButton
            testId="create-project-button"
            type="submit"
            form={formId}
            variant="primary"
            isDisabled={!canCreate}
            aria-busy={isPending}
            startContent={isPending && <LoadingSpinner size="small" />}
          >
            {t(isUnfinished ? I18nKey.BUTTON$RETRY : I18nKey.PROJECTS$CREATE)}
          </BrandButton>
        </>
      }
    >
      <form id={formId} onSubmit={submit}>
        {/* What is made already can't be chosen anew. */}
        <fieldset disabled={isUnfinished} className="flex min-w-0 flex-col gap-5">
          <label className="flex flex-col gap-2.5 text-sm">
            {t(I18nKey.PROJECTS$NAME)}
            <input
              ref={nameRef}
              data-testid="project-name-input"
              required
              maxLength={MAX_PROJECT_NAME_LENGTH}
              autoComplete="off"
              dir="auto"
              value={name}
              onChange={({ target }) => setName(target.value)}
              className={formControlFieldClassName}
            />
          </label>
          <div className="flex flex-col gap-2.5">
            <span className="text-sm">{t(I18nKey.PROJECTS$SOURCE)}</span>
            <ProjectSourcePicker
              source={source}
              onChange={(next) => void changeSource(next)}
              isDisabled={isPending || isUnfinished}
            />
            <Hint>{t(I18nKey.PROJECTS$SOURCE_HINT)}</Hint>
          </div>
          <label className="flex flex-col gap-2.5 text-sm">
            {t(I18nKey.PROJECTS$GOAL)}
            <textarea
              data-testid="project-goal-input"
              rows={3}
              maxLength={MAX_PROJECT_GOAL_LENGTH}
              placeholder={t(I18nKey.PROJECTS$GOAL_PLACEHOLDER)}
              dir="auto"
              value={goal}
              onChange={({ target }) => setGoal(target.value)}
              className={cn(formControlMultilineFieldClassName, "max-h-[40dvh] resize-y")}
            />
          </label>
          <div className="flex flex-col gap-2.5">
            <SettingsDropdownInput
              testId="project-worker-input"
              label={t(I18nKey.PROJECTS$WORKER_PROFILE)}
              items={workerChoices}
              selectedKey={workerId}
              onSelectionChange={(key) => setWorkerId(key ?? DEFAULT_KEY)}
              isClearable={false}
              isDisabled={isUnfinished}
            />
            <Hint>{t(I18nKey.PROJECTS$WORKER_PROFILE_HINT)}</Hint>
          </div>
          <SettingsDropdownInput
            testId="project-workspace-input"
            label={t(I18nKey.PROJECTS$WORKSPACE)}
            items={folderChoices}
            selectedKey={folder}
            onSelectionChange={(key) => setFolder(key ?? DEFAULT_KEY)}
            isClearable={false}
            isDisabled={isUnfinished}
          />
          <Hint>{t(I18nKey.PROJECTS$COORDINATOR_CREATED_HINT)}</Hint>
        </fieldset>
      </form>
    </SettingsDialog>
  );
}
