/*
 * Lets the user rename a project, change its goal or delete it. One component shows either the
 * form or the question whether to delete, and keeps the typed text while switching between them.
 * Saving sends only the fields that differ from the project as it was when the modal opened.
 * Saving ends in `onClose`, deleting in `onDeleted`, and a failure of either calls neither on the
 * form's path.
 */
import type { Project, UpdateProjectRequest } from "@velquin/agent-server-client";
import { type FormEvent, useState } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { BaseModalTitle } from "#/components/shared/modals/confirmation-modals/base-modal.tsx";
import { ConfirmationModal } from "#/components/shared/modals/confirmation-modal.tsx";
import { ModalBackdrop } from "#/components/shared/modals/modal-backdrop.tsx";
import { MODAL_MAX_WIDTH_VIEWPORT, ModalBody } from "#/components/shared/modals/modal-body.tsx";
import { useProjectChange } from "#/hooks/projects/use-project-change.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  formControlFieldClassName,
  formControlMultilineFieldClassName,
} from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { dropDirectionMarks } from "#/utils/data/drop-direction-marks.ts";
import {
  MAX_PROJECT_GOAL_LENGTH,
  MAX_PROJECT_NAME_LENGTH,
} from "#/utils/projects/project-limits.ts";

type EditProjectModalProps = {
  project: Project;
  onClose: () => void;
  /** The project is gone. Takes the place of `onClose`. */
  onDeleted: () => void;
  /** Begins with the question whether to delete it, and ends with its answer. */
  confirmingDelete?: boolean;
};

export function EditProjectModal({
  project,
  onClose,
  onDeleted,
  confirmingDelete = false,
}: EditProjectModalProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Another window may change it meanwhile.
  const [opened] = useState(project);
  // Holds the text exactly as typed. Trimming here would swallow the space between two words while
  // the user is still typing; `save` does it instead.
  const [name, setName] = useState(opened.name);
  const [goal, setGoal] = useState(opened.description);
  const [isAskingToDelete, setIsAskingToDelete] = useState(confirmingDelete);
  const failure = I18nKey.PROJECTS$UPDATE_FAILED;
  const update = useProjectChange(
    (service, changes: UpdateProjectRequest) => service.updateProject(project.id, changes),
    { failure },
  );
  // `onDeleted` runs inside the mutation, after the service has answered and before the mutation
  // counts as done. If the deletion fails, the await throws, `onDeleted` is skipped and
  // `leaveQuestion` runs through `onError`.
  const deletion = useProjectChange(
    async (service) => {
      await service.deleteProject(project.id);
      // At once: whoever still shows the project would read it again, and find nothing.
      onDeleted();
    },
    { failure, changesConversations: true },
  );
  // A save and a deletion must not overlap, so either one blocks the buttons for both. Cancel
  // stays available.
  const isBusy = update.isPending || deletion.isPending;
  // A name of three spaces satisfies the field's `required`, but is refused here.
  const canSave = name.trim() !== "" && !isBusy;

  // Answers both a cancelled question and a failed deletion. A modal that began with the question
  // has no form to go back to, so it closes; otherwise the form returns with the text typed
  // before.
  function leaveQuestion() {
    if (confirmingDelete) onClose();
    else setIsAskingToDelete(false);
  }

  function save(event: FormEvent) {
    // Without this the browser would submit the form itself and load a page.
    event.preventDefault();
    if (!canSave) return;
    const changes: UpdateProjectRequest = {};
    // Compared with `opened`, not with the live `project`. Say it opened with goal "x", another
    // window made that "y", and the user only renames: the request carries the name alone. Against
    // the live project the old "x" would look like an edit and be sent as well.
    if (name !== opened.name) changes.name = name.trim();
    // A goal that was cleared differs from the one at opening, so it is sent as empty text and not
    // left out.
    if (goal !== opened.description) changes.description = goal.trim();
    // Closes only on success. After a failure the form stays open with what was typed, ready for
    // another try.
    update.mutate(changes, { onSuccess: onClose });
  }

  // Has to come after all the hooks above, since React needs the same hooks in each render,
  // whichever view is shown.
  if (isAskingToDelete) {
    // The question names the live `project`, so a rename made elsewhere shows here, while an
    // unsaved name from the form does not.
    return (
      <ConfirmationModal
        text={t(I18nKey.PROJECTS$DELETE_CONFIRM, { name: dropDirectionMarks(project.name) })}
        confirmText={t(I18nKey.BUTTON$DELETE)}
        isDestructive
        isConfirming={deletion.isPending}
        onConfirm={() => deletion.mutate(undefined, { onError: leaveQuestion })}
        onCancel={leaveQuestion}
      />
    );
  }
  const title = t(I18nKey.PROJECTS$EDIT);
  return (
    <ModalBackdrop aria-label={title} onClose={onClose}>
      <ModalBody
        testID="edit-project-modal"
        width="md"
        className={cn(MODAL_MAX_WIDTH_VIEWPORT, "items-stretch")}
      >
        <BaseModalTitle title={title} />
        <form onSubmit={save} className="flex flex-col gap-5">
          <label className="flex flex-col gap-2.5 text-sm">
            {t(I18nKey.PROJECTS$NAME)}
            <input
              data-testid="project-name-input"
              required
              dir="auto"
              maxLength={MAX_PROJECT_NAME_LENGTH}
              value={name}
              onChange={({ target }) => setName(target.value)}
              className={formControlFieldClassName}
            />
          </label>
          <label className="flex flex-col gap-2.5 text-sm">
            {t(I18nKey.PROJECTS$GOAL)}
            <textarea
              data-testid="project-goal-input"
              rows={5}
              dir="auto"
              maxLength={MAX_PROJECT_GOAL_LENGTH}
              placeholder={t(I18nKey.PROJECTS$GOAL_PLACEHOLDER)}
              value={goal}
              onChange={({ target }) => setGoal(target.value)}
              className={cn(formControlMultilineFieldClassName, "max-h-[40dvh] resize-y")}
            />
          </label>
          <div className="flex flex-wrap items-center justify-end gap-2">
            <BrandButton
              testId="delete-project-button"
              type="button"
              variant="ghost-danger"
              isDisabled={isBusy}
              onClick={() => setIsAskingToDelete(true)}
              className="me-auto"
            >
              {t(I18nKey.PROJECTS$DELETE)}
            </BrandButton>
            <BrandButton type="button" variant="secondary" onClick={onClose}>
              {t(I18nKey.BUTTON$CANCEL)}
            </BrandButton>
            <BrandButton
              testId="save-project-button"
              type="submit"
              variant="primary"
              isDisabled={!canSave}
              aria-busy={update.isPending}
              startContent={update.isPending && <LoadingSpinner size="small" />}
            >
              {t(I18nKey.BUTTON$SAVE)}
            </BrandButton>
          </div>
        </form>
      </ModalBody>
    </ModalBackdrop>
  );
}
