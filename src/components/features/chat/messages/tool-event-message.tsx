/*
 * Turns one step event into a row of the chat. Title and details come from
 * getEventTitleAndDetails; skill knowledge, where the event carries some, takes the place of those
 * details, and reasoning that isn't blank goes above them. Task tracker observations leave this
 * path early and show their details without a row around them. Skill-ready events are told apart
 * before the other guards are asked.
 */
import type { ActionEvent } from "@velquin/agent-server-client";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgSkills } from "#/icons/skills.tsx";
import {
  isInvokeSkillObservation,
  isObservationEvent,
  isTaskTrackerObservation,
  isUserRejectionEvent,
} from "#/utils/conversations/event-guards.ts";
import {
  getAcpToolCallStatus,
  getObservationResultStatus,
  type ResultStatus,
} from "../steps/event-status.ts";
import { getEventTitleAndDetails, type StepEvent } from "../steps/event-title-and-details.tsx";
import { isMarkdownFileCreation } from "../steps/markdown-file.ts";
import { isSkillReadyEvent, type SkillReadyItem } from "../steps/skill-ready.ts";
import { joinTextParts, readText } from "#/utils/conversations/tool-record.ts";
import { CollapsibleThinking } from "./collapsible-thinking.tsx";
import { EventMessageDetails, GenericEventMessage } from "./generic-event-message.tsx";
import { SkillKnowledgeList } from "./skill-knowledge-list.tsx";
import { StepThinking } from "./step-thinking.tsx";

/**
 * Skill-ready events count as success outright. Of the rest, an observation is judged by its
 * result, and whatever is no observation is read as an ACP tool call.
 */
function getResultStatus(event: StepEvent): ResultStatus | undefined {
  if (isSkillReadyEvent(event)) return "success";
  return isObservationEvent(event)
    ? getObservationResultStatus(event)
    : getAcpToolCallStatus(event);
}

/** The knowledge of skills that the event brought the agent. */
function findSkillKnowledge(
  event: StepEvent,
): { title: I18nKey; items: SkillReadyItem[] } | undefined {
  if (isSkillReadyEvent(event)) {
    const items = event._skillReadyItems;
    // An empty list gives undefined instead of a heading without entries, so the caller falls back
    // to the event's own details.
    return items.length > 0
      ? { title: I18nKey.SKILLS$TRIGGERED_SKILL_KNOWLEDGE, items }
      : undefined;
  }
  if (!isInvokeSkillObservation(event)) return undefined;
  const name = readText(event.observation.skill_name);
  const content = joinTextParts(event.observation.content).trim();
  // Either part is enough: a skill with a name but blank content still gets its entry.
  return name || content
    ? { title: I18nKey.SKILLS$INVOKED_SKILL_KNOWLEDGE, items: [{ name, content }] }
    : undefined;
}

/** A step of the agent. */
export function ToolEventMessage({
  event,
  correspondingAction,
  reasoning = "",
}: {
  event: StepEvent;
  /** The action that the event answers, when it is known. */
  correspondingAction?: ActionEvent;
  /** For steps whose reasoning has no row of its own. */
  reasoning?: string;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { title, details } = getEventTitleAndDetails(event, correspondingAction);
  const isSkillReady = isSkillReadyEvent(event);

  // No GenericEventMessage holds the reasoning here, so it gets a collapsible element of its own,
  // with an expansion id made from the event's id to keep it apart from that of other events.
  if (!isSkillReady && isTaskTrackerObservation(event)) {
    return (
      <>
        <CollapsibleThinking content={reasoning} expansionId={`reasoning-${event.id}`} />
        {details}
      </>
    );
  }

  const knowledge = findSkillKnowledge(event);
  const content = knowledge ? (
    <SkillKnowledgeList title={t(knowledge.title)} items={knowledge.items} />
  ) : (
    details
  );
  // EventMessageDetails wraps the content only when reasoning stands above it; otherwise
  // GenericEventMessage gets the content as it is.
  return (
    <GenericEventMessage
      title={title}
      titleIcon={knowledge && <SvgSkills aria-hidden width={14} height={14} />}
      details={
        reasoning.trim() ? (
          <>
            <StepThinking content={reasoning} />
            <EventMessageDetails details={content} />
          </>
        ) : (
          content
        )
      }
      success={getResultStatus(event)}
      initiallyExpanded={!isSkillReady && isMarkdownFileCreation(event, correspondingAction)}
      titleTrailing={
        !isSkillReady &&
        isUserRejectionEvent(event) && (
          <span className="text-danger">{t(I18nKey.EVENT$REJECTED)}</span>
        )
      }
      timestamp={event.timestamp}
    />
  );
}
