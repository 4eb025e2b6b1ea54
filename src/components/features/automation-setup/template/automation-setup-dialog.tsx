/*
 * Leads the user through the setup of an automation in one modal, with a stage each for loading,
 * unsupported, prerequisites, form and review. The flow from useSetupFlow holds the stage and the
 * moves between stages; the body and the footer are chosen from it, and the buttons call back into
 * it. Its errors appear below the body in whichever stage they arise. While a submission runs, the
 * dialog's own ways to close are blocked.
 */
import { useEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import { createLaterComponent } from "#/components/shared/later-component.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { ModalBackdrop } from "#/components/shared/modals/modal-backdrop.tsx";
import { MODAL_MAX_WIDTH_VIEWPORT, ModalBody } from "#/components/shared/modals/modal-body.tsx";
import { ModalCloseButton } from "#/components/shared/modals/modal-close-button.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { SetupManifestEntry } from "#/manifests/setup-manifest.ts";
import { modalTitleClassName } from "#/utils/classes/modal-classes.ts";
import { cn } from "#/utils/cn.ts";
import { SetupPrerequisitesList } from "./setup-prerequisites-list.tsx";
import { SetupReviewList } from "./setup-review-list.tsx";
import { type SetupFlow, useSetupFlow } from "./use-setup-flow.ts";

/** Its dropdowns weigh more than the rest of the dialog. */
const SetupFormFields = createLaterComponent(
  async () => (await import("./setup-form-fields.tsx")).SetupFormFields,
  { isContent: true },
);

/**
 * Form and loading are missing here because the dialog shows the entry's own name in those stages.
 * A new stage needs either a title here or a place in that test.
 */
const TITLE_KEYS = {
  unsupported: I18nKey.SETUP$UNAVAILABLE_TITLE,
  prerequisites: I18nKey.SETUP$PREREQUISITES_TITLE,
  review: I18nKey.SETUP$REVIEW_TITLE,
};

function SetupStageContent({ flow }: { flow: SetupFlow }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { stage, form, blocking, optional } = flow;
  switch (stage) {
    case "loading":
      return <LoadingSpinner size="small" />;
    case "unsupported":
      return (
        <>
          <p>{t(I18nKey.SETUP$UNSUPPORTED_MESSAGE)}</p>
          {form.unmet.length > 0 && <bdi className="text-muted">{form.unmet.join(", ")}</bdi>}
        </>
      );
    // Blocking integrations come first, then the optional ones; only the former hold back the
    // button in the footer.
    case "prerequisites":
      return <SetupPrerequisitesList integrations={[...blocking, ...optional]} />;
    case "form":
      return <SetupFormFields flow={flow} fallback={<LoadingSpinner size="small" />} />;
    case "review":
      return <SetupReviewList form={form} />;
  }
}

function SetupFooter({ flow, onClose }: { flow: SetupFlow; onClose: () => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { stage, form, blocking, isSubmitting } = flow;
  // There is no next step from here, so the usual button gives way to one that closes and, if the
  // flow provides it, one that starts a conversation instead.
  if (stage === "unsupported") {
    return (
      <>
        <BrandButton type="button" variant="secondary" isDisabled={isSubmitting} onClick={onClose}>
          {t(I18nKey.BUTTON$CLOSE)}
        </BrandButton>
        {flow.startConversation && (
          <BrandButton
            type="button"
            variant="primary"
            isDisabled={isSubmitting}
            onClick={flow.startConversation}
          >
            {t(I18nKey.SETUP$FALLBACK_CONVERSATION)}
          </BrandButton>
        )}
      </>
    );
  }
  const isReview = stage === "review";
  // Optional integrations do not count: with two of them open and none blocking, the user can go
  // on.
  const isBlocked = stage === "prerequisites" && blocking.length > 0;
  // The key makes React mount a new button for each stage, so the one that was pressed is gone
  // along with its focus. In a click event detail is the click count: 0 from the keyboard, 1 for a
  // first click, 2 for the second of a double click, so the first two cases go on and the last
  // does not.
  return (
    <>
      {isReview && (
        <BrandButton
          type="button"
          variant="secondary"
          isDisabled={!flow.canGoBack}
          onClick={flow.goBack}
        >
          {t(I18nKey.BUTTON$BACK)}
        </BrandButton>
      )}
      <BrandButton
        // A key that is held down must not go on to the next step.
        key={stage}
        type="button"
        variant="primary"
        isDisabled={stage === "loading" || form.areProfilesLoading || isSubmitting || isBlocked}
        aria-busy={isSubmitting}
        startContent={isSubmitting && <LoadingSpinner size="small" />}
        onClick={({ detail }) => {
          // Nor the second half of a double click.
          if (detail < 2) flow.goOn();
        }}
      >
        {t(isReview ? I18nKey.SETUP$CONFIRM : I18nKey.BUTTON$CONTINUE)}
      </BrandButton>
    </>
  );
}

type AutomationSetupDialogProps = { entry: SetupManifestEntry; onClose: () => void };

/** Makes a ready-made automation the user's own, by a few questions. */
export function AutomationSetupDialog({ entry, onClose }: AutomationSetupDialogProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const flow = useSetupFlow(entry, onClose);
  const { stage, formErrors, isSubmitting, refusals } = flow;
  const contentRef = useRef<HTMLDivElement>(null);
  // What has the keyboard is gone with the step before.
  useEffect(() => {
    // The content has a tabIndex of -1, so code can focus it although the Tab key passes it by.
    // Loading is skipped, and the effect runs again once the next stage is there.
    if (stage !== "loading") contentRef.current?.focus();
  }, [stage]);
  // The first error may stand far above the button.
  useEffect(() => {
    // Zero means that nothing has been refused yet. The effect depends on this number and not on
    // the errors, so a further refusal scrolls again even if its messages are the same, provided
    // that the number changes.
    if (refusals === 0) return;
    // Takes the first alert in document order within the content, so an error at a field comes
    // before the general ones below. If there is none, nothing moves.
    contentRef.current?.querySelector("[role=alert]")?.scrollIntoView({ block: "center" });
  }, [refusals]);

  // The backdrop, the footer and the corner button all close through this guard. The flow was
  // given onClose itself, so its own call is not held back by a submission.
  const close = () => {
    if (!isSubmitting) onClose();
  };
  return (
    <ModalBackdrop aria-label={entry.name} onClose={close}>
      <ModalBody
        testID="setup-dialog"
        width="md"
        className={cn(MODAL_MAX_WIDTH_VIEWPORT, "relative max-h-[85dvh] items-stretch gap-0 p-0")}
      >
        <h2 className={cn(modalTitleClassName, "p-6 pe-12 pb-4")}>
          <bdi>{stage === "form" || stage === "loading" ? entry.name : t(TITLE_KEYS[stage])}</bdi>
        </h2>
        <div
          ref={contentRef}
          tabIndex={-1}
          className="custom-scrollbar flex min-h-0 flex-col gap-5 overflow-y-auto px-6 pb-2 text-sm outline-none"
        >
          <SetupStageContent flow={flow} />
          {formErrors.map((error) => (
            <ErrorAlert key={error}>{error}</ErrorAlert>
          ))}
        </div>
        <div className="flex flex-wrap justify-end gap-2 p-6 pt-4">
          <SetupFooter flow={flow} onClose={close} />
        </div>
        {/* After the fields: the keyboard begins there. */}
        <ModalCloseButton onClose={close} disabled={isSubmitting} />
      </ModalBody>
    </ModalBackdrop>
  );
}
