import type { ActionEvent } from "@velquin/agent-server-client";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { isObservationEvent, isUserRejectionEvent } from "#/utils/event-guards.ts";
import {
  getAcpToolCallStatus,
  getObservationResultStatus,
} from "#/components/features/chat/steps/event-status.ts";
import {
  getEventTitleAndDetails,
  type StepEvent,
} from "#/components/features/chat/steps/event-title-and-details.tsx";
import { isMarkdownFileCreation } from "#/components/features/chat/steps/markdown-file.ts";
import { isSkillReadyEvent } from "#/components/features/chat/steps/skill-ready.ts";
import { GenericEventMessage } from "./generic-event-message.tsx";

export function ToolEventMessage({
  event,
  correspondingAction,
}: {
  event: StepEvent;
  correspondingAction?: ActionEvent;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { title, details } = getEventTitleAndDetails(event, correspondingAction);
  if (isSkillReadyEvent(event)) {
    return <GenericEventMessage title={title} details={details} timestamp={event.timestamp} />;
  }
  if (isObservationEvent(event) && event.observation.kind === "TaskTrackerObservation") {
    return details;
  }
  return (
    <GenericEventMessage
      title={title}
      details={details}
      success={
        isObservationEvent(event) ? getObservationResultStatus(event) : getAcpToolCallStatus(event)
      }
      initiallyExpanded={isMarkdownFileCreation(event, correspondingAction)}
      titleTrailing={
        isUserRejectionEvent(event) && (
          <span className="text-danger">{t(I18nKey.EVENT$REJECTED)}</span>
        )
      }
      timestamp={event.timestamp}
    />
  );
}
