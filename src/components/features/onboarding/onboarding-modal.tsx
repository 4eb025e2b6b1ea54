/*
 * Runs the onboarding as a row of slides, one for each phase in the current order. That order
 * depends on the active backend: once it is ready, the step for it is left out. The phase is kept
 * by name and the index is derived from it, so slides, progress bar and events agree when the
 * order changes. The steps move through shared callbacks, and the chosen agent is held here
 * because the setup step branches on it. Skipping and completing are tracked first and then close
 * the dialog.
 */
import { useQueryClient } from "@tanstack/react-query";
import {
  type ReactNode,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { useTranslation } from "react-i18next";
import { isNoBackend } from "#/api/backend-registry/backend.ts";
import { isSameCloudHost } from "#/api/backend-registry/cloud-host.ts";
import { getLockedCloudHost } from "#/api/backend-registry/page-config.ts";
import { isSubstituteSettings } from "#/api/settings/settings.ts";
import { ModalBackdrop } from "#/components/shared/modals/modal-backdrop.tsx";
import {
  MODAL_MAX_WIDTH_VIEWPORT,
  modalWidthClassName,
} from "#/components/shared/modals/modal-body.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useBackendsHealth } from "#/hooks/backends/use-backends-health.ts";
import { useSyncFreeModelFlags } from "#/hooks/llm-profiles/use-sync-free-model-flags.ts";
import { useReadSettingsAgain } from "#/hooks/settings/use-read-settings-again.ts";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import { CheckBackendStep } from "./check-backend-step.tsx";
import { ChecklistOption } from "./checklist-option.tsx";
import { ChooseAgentStep } from "./choose-agent-step.tsx";
import { OnboardingProgressBar } from "./onboarding-progress-bar.tsx";
import {
  getInitialPhase,
  movePhase,
  type OnboardingPhase,
  PHASE_ORDER_WITH_BACKEND,
  PHASE_ORDER_WITHOUT_BACKEND,
} from "./onboarding-phases.ts";
import { SayHelloStep } from "./say-hello-step.tsx";
import { SetupAcpSecretsStep } from "./setup-acp-secrets-step.tsx";
import { SetupLlmStep } from "./setup-llm-step.tsx";
import { Slide } from "./slide.tsx";
import { useOnboardingEvents } from "./use-onboarding-events.ts";

/** Whether there is nothing left to do about the connection. */
function useIsBackendReady(): boolean {
  const { backend } = useActiveBackend();
  const isChosen = !isNoBackend(backend);
  // Without a chosen backend the list is empty, so no health is asked for.
  const health = useBackendsHealth(isChosen ? [backend] : [])[backend.id];
  const lockedHost = getLockedCloudHost();
  // On a page that is locked to one cloud, another backend doesn't count as ready, however healthy
  // it is.
  const isAllowed =
    !lockedHost || (backend.kind === "cloud" && isSameCloudHost(backend.host, lockedHost));
  // Health that is not known yet counts as not ready, so the step for the backend is shown until
  // an answer arrives.
  return isChosen && isAllowed && health?.isConnected === true;
}

/** All steps are there from the start, so what they asked while no backend answered has failed. */
function useReadAgainWhenReady(isReady: boolean): void {
  const queryClient = useQueryClient();
  const hasSettings = !isSubstituteSettings(useSettings().data);
  const readSettingsAgain = useReadSettingsAgain();

  // An effect event sees the latest settings without being a dependency. The effect below
  // therefore runs when readiness changes, not whenever the settings do.
  const readAgain = useEffectEvent(() => {
    void queryClient.refetchQueries({
      type: "active",
      // Queries that have succeeded keep their data; the failed ones that are in use are asked
      // again.
      predicate: ({ state }) => state.status === "error",
    });
    if (!hasSettings) void readSettingsAgain();
  });
  useEffect(() => {
    if (isReady) readAgain();
  }, [isReady]);
}

type OnboardingModalProps = {
  /** The onboarding is over, however it ended. */
  onClose: () => void;
  /** Counted from the step for the backend, also while that is left out. */
  initialStep?: number;
  /**
   * Goes to the event hook and into a data attribute of the dialog; the steps are not handed it.
   */
  isPreview?: boolean;
};

/** Leads a new user from a backend over an agent and its model to the first message. */
export function OnboardingModal({
  onClose,
  initialStep = 0,
  isPreview = false,
}: OnboardingModalProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Nothing else of the page may run yet.
  useSyncFreeModelFlags();
  const isBackendReady = useIsBackendReady();
  useReadAgainWhenReady(isBackendReady);
  const order = isBackendReady ? PHASE_ORDER_WITHOUT_BACKEND : PHASE_ORDER_WITH_BACKEND;
  // By name: steps come and go while the dialog is open.
  const [phase, setPhase] = useState(() => getInitialPhase(initialStep));
  // Once the backend is ready, "backend" is no longer in the order. "agent" is part of both
  // orders, so it can always take over.
  const displayedPhase = order.includes(phase) ? phase : "agent";
  // Setting state during rendering makes React render again at once, before the children. The
  // corrected phase is in the order, so the condition is false the next time and this can't loop.
  if (displayedPhase !== phase) setPhase(displayedPhase);
  // The same phase can have two indexes: "agent" is 1 while the backend step is shown and 0
  // without it.
  const currentIndex = order.indexOf(displayedPhase);
  const isHello = displayedPhase === "hello";
  const [agent, setAgent] = useState("velquin");

  const { trackCompleted, trackSkipped } = useOnboardingEvents(
    { step: displayedPhase, stepIndex: currentIndex, totalSteps: order.length, agent },
    { isPreview },
  );
  // The updater starts from the phase at the time it is applied, so two presses before a rendering
  // move two steps. At the ends, movePhase returns the phase unchanged.
  const next = () => setPhase((current) => movePhase(order, current, 1));
  const back = () => setPhase((current) => movePhase(order, current, -1));
  function skip() {
    trackSkipped();
    onClose();
  }
  function complete() {
    trackCompleted();
    onClose();
  }

  const railRef = useRef<HTMLDivElement>(null);
  // The slides share one scroll container, so a step would otherwise open as far down as the last
  // one was scrolled. A layout effect does this before the browser paints.
  useLayoutEffect(() => {
    if (railRef.current) railRef.current.scrollTop = 0;
  }, [displayedPhase]);

  // Functions instead of elements: a step that is not in the order is never created.
  const steps: Record<OnboardingPhase, () => ReactNode> = {
    backend: () => <CheckBackendStep onNext={next} onClose={onClose} />,
    agent: () => (
      <ChooseAgentStep
        selectedAgentId={agent}
        onSelect={setAgent}
        onBack={order.includes("backend") ? back : undefined}
        onNext={next}
      />
    ),
    // The slides of the order are mounted together, so the step for an external agent must be told
    // when it is in view. Going from one external agent to another keeps the same component and
    // changes its providerKey.
    setup: () =>
      agent === "velquin" ? (
        <SetupLlmStep onBack={back} onNext={next} />
      ) : (
        <SetupAcpSecretsStep
          providerKey={agent}
          isActive={displayedPhase === "setup"}
          onBack={back}
          onNext={next}
        />
      ),
    // Closing the last step without a conversation is tracked as a skip; a launch is tracked as
    // completion.
    hello: () => <SayHelloStep onBack={back} onClose={skip} onLaunched={complete} />,
  };

  return (
    <ModalBackdrop aria-label={t(I18nKey.ONBOARDING$TITLE)}>
      <div className="flex flex-col items-center gap-3">
        <section
          data-testid="onboarding-modal"
          data-current-step={currentIndex}
          data-preview={isPreview || undefined}
          className={cn(
            "border-border bg-base-secondary flex flex-col overflow-hidden rounded-xl border",
            "max-h-[min(90dvh,100dvh-5.5rem)]",
            modalWidthClassName("lg"),
            MODAL_MAX_WIDTH_VIEWPORT,
          )}
        >
          <OnboardingProgressBar
            currentIndex={currentIndex}
            totalSteps={order.length}
            className="mx-4 mt-4 mb-3 shrink-0 sm:mx-6 sm:mt-6"
          />
          <div ref={railRef} className="min-h-0 overflow-y-auto">
            {/* Clipped, not hidden: Tab would scroll to a control of the step that still comes in. */}
            <div className="relative overflow-x-clip">
              {order.map((name, index) => (
                <Slide key={name} index={index} currentIndex={currentIndex}>
                  {steps[name]()}
                </Slide>
              ))}
            </div>
          </div>
        </section>
        <div className="flex h-8 items-center">
          {isHello && <ChecklistOption />}
          {!isHello && !(currentIndex === 0 && getLockedCloudHost()) && (
            <button
              type="button"
              data-testid="onboarding-skip"
              onClick={skip}
              className="cursor-pointer px-3 py-1.5 text-sm text-white/80 hover:text-white"
            >
              {t(I18nKey.ONBOARDING$SKIP)}
            </button>
          )}
        </div>
      </div>
    </ModalBackdrop>
  );
}
