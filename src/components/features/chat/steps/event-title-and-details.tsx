/*
 * Chooses for each step of the chat the line that names it and the content shown when it is
 * opened. Both choices run through the same kinds of events: ready skills, actions, observations,
 * rejections and ACP tool calls. An observation or a rejection may come with the action it
 * answers, which supplies what the event itself lacks. Steps of no known kind get a general title
 * and empty details.
 */
import type { ActionEvent } from "@velquin/agent-server-client";
import type { ReactNode } from "react";
import { TAVREL_UI_CLIENT_TOOL_NAME } from "#/constants/tavrel-ui.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import type { UiEvent } from "#/types/conversation-event.ts";
import {
  isACPToolCallEvent,
  isActionEvent,
  isObservationEvent,
  isTaskTrackerObservation,
  isTavrelUIAction,
  isUserRejectionEvent,
} from "#/utils/conversations/event-guards.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { getAcpToolCallDetailsText } from "./acp-details.ts";
import { getActionDetailsText, getObservationDetailsText } from "./event-details.ts";
import { getActionTitle, getObservationTitle, renderTitle } from "./event-title.tsx";
import { isSkillReadyEvent, type SkillReadyEvent } from "./skill-ready.ts";
import { TaskListCard } from "./task-list-card.tsx";
import { readTasks } from "#/utils/conversations/task-list.ts";
import { getAcpTitleDescriptor } from "./title-descriptor.ts";
import { renderToolBody } from "./tool-bodies/render-tool-body.tsx";
import { readText } from "#/utils/conversations/tool-record.ts";

/** What the list shows as a step. */
export type StepEvent = UiEvent | SkillReadyEvent;

/** The line that names a step, never empty. `action` is the one that the event answers, if known. */
export function getEventTitle(event: StepEvent, action?: ActionEvent): ReactNode {
  // `||` rather than `??`, because findTitle gives an empty string for an event it can't name.
  return findTitle(event, action) || renderTitle({ key: I18nKey.EVENT$UNKNOWN_EVENT });
}

/**
 * Skill steps are sorted out first, which leaves a plain UiEvent for the guards after them.
 */
function findTitle(event: StepEvent, action?: ActionEvent): ReactNode {
  if (isSkillReadyEvent(event)) {
    return renderTitle({ key: I18nKey.OBSERVATION_MESSAGE$SKILL_READY });
  }
  if (isActionEvent(event)) return getActionTitle(event);
  if (isObservationEvent(event)) return getObservationTitle(event, action);
  // A rejected call is named like the action that was refused, or by its tool when the action
  // isn't known.
  if (isUserRejectionEvent(event)) return action ? getActionTitle(action) : event.tool_name;
  if (isACPToolCallEvent(event)) return renderTitle(getAcpTitleDescriptor(event));
  // An action that came without the call behind it.
  if (event.source === "agent" && "action" in event && isRecord(event.action)) {
    const { kind } = event.action;
    // The kind "FooAction" becomes "FOO". Without a text as its kind the event falls through to
    // the empty title.
    if (typeof kind === "string") return kind.replace("Action", "").toUpperCase();
  }
  return "";
}

/** What a step shows when it is opened: Markdown, elements, or an empty text. */
function getEventDetails(event: StepEvent, action?: ActionEvent): ReactNode {
  if (isSkillReadyEvent(event)) return event._skillReadyContent;
  // Only a null or undefined body falls back to the text; an empty string from renderToolBody
  // would stand.
  if (isActionEvent(event)) return renderToolBody(event) ?? getActionDetailsText(event);
  if (isObservationEvent(event)) {
    const { observation, tool_name } = event;
    // Returns in either case, so an empty task list shows nothing instead of going on to the
    // general details.
    if (isTaskTrackerObservation(event)) {
      const tasks = readTasks(observation);
      return tasks.length > 0 ? <TaskListCard tasks={tasks} /> : "";
    }
    const isTavrelUI =
      observation.kind === "ClientToolObservation" && tool_name === TAVREL_UI_CLIENT_TOOL_NAME;
    // The command stands in the action, not in the observation. When the action is missing or of
    // another kind, the observation is drawn like any other.
    if (isTavrelUI && action && isTavrelUIAction(action)) {
      const command = readText(action.action.command);
      return `UI command '${command}' dispatched to the Agent Tavrel frontend.`;
    }
    return renderToolBody(event, action) ?? getObservationDetailsText(event);
  }
  if (isUserRejectionEvent(event)) {
    // Goes one level deep at most, since an action is handled by its own branch above. The reason
    // for the rejection is shown only when the action isn't known.
    return action ? getEventDetails(action) : event.rejection_reason;
  }
  return isACPToolCallEvent(event) ? getAcpToolCallDetailsText(event) : "";
}

/**
 * Both parts are made on each call, whether or not the step is open.
 */
export const getEventTitleAndDetails = (event: StepEvent, action?: ActionEvent) => ({
  title: getEventTitle(event, action),
  details: getEventDetails(event, action),
});
