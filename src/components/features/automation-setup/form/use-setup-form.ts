import { EMPTY_AUTOMATION_FORM_SESSION } from "#/constants/automation-form.ts";
import { useEffect, useLayoutEffect, useState } from "react";
import {
  applyAutomationFormUpdate,
  type AutomationFormUpdateResult,
  getAutomationFormSession,
  subscribeAutomationFormSession,
} from "#/stores/automation-form-sessions.ts";
import type {
  AutomationFormField,
  AutomationFormFields,
  AutomationFormValues,
} from "#/utils/automation-setup/form-fields.ts";
import { type AutomationFormSession } from "#/utils/automation-setup/form-session.ts";
import { buildSetupFormValues } from "#/utils/automation-setup/form-values.ts";
import { isMotionReduced } from "#/utils/browser/is-motion-reduced.ts";
import { parseServerTimestamp } from "#/utils/data/format-time-delta.ts";

/** In the order of the page, so that the eye can follow. */
const REPLAY_ORDER: readonly AutomationFormField[] = [
  "kind",
  "name",
  "runAsUserId",
  "factoryId",
  "prompt",
  "pluginSource",
  "pluginRef",
  "pluginList",
  "pluginConfig",
  "repository",
  "customCode",
  "entrypoint",
  "setupScriptPath",
  "setupScript",
  "triggerKind",
  "frequency",
  "time",
  "weekday",
  "scheduleDateTime",
  "timezone",
  "customSchedule",
  "eventSource",
  "eventKey",
  "eventFilter",
  "model",
  "agentProfileId",
  "showTimeout",
  "timeoutSeconds",
];

/** Half a word says nothing there. */
const INSTANT_FIELDS: ReadonlySet<AutomationFormField> = new Set([
  "kind",
  "runAsUserId",
  "factoryId",
  "triggerKind",
  "eventKey",
  "frequency",
  "weekday",
  "model",
  "agentProfileId",
  "showTimeout",
  "time",
  "pluginList",
  "pluginConfig",
] as const);

const TICK_MS = 12;
const PAUSE_MS = 160;
/** However long a text is, nobody waits longer for it than about a second. */
const MAX_TICKS = 100;
/** What the agent has written before isn't news. */
const NEWS_MS = 30_000;

export type SetupForm = {
  sessionId: string;
  session: AutomationFormSession;
  /** As the fields show them. */
  values: AutomationFormValues;
  /** As they are, also while the agent's words still run in. */
  written: AutomationFormValues;
  /** Where the agent writes. */
  streamingField: AutomationFormField | null;
  isByAgent: (field: AutomationFormField) => boolean;
  /** Fields that only follow from another one don't count as edited. */
  edit: (patch: AutomationFormFields, derivedFields?: readonly AutomationFormField[]) => void;
};

type View = {
  session: AutomationFormSession;
  /** What still stands in fields that the agent has written, until it is their turn. */
  held: Partial<AutomationFormValues>;
};

const readSession = (id: string): AutomationFormSession =>
  getAutomationFormSession(id) ?? EMPTY_AUTOMATION_FORM_SESSION;

function findAgentNews(
  { fieldMetadata = {} }: AutomationFormSession,
  result: AutomationFormUpdateResult | undefined,
): AutomationFormField[] {
  if (isMotionReduced()) return [];
  return (result?.applied ?? []).filter((field) => {
    const { updatedBy, updatedAt = "" } = fieldMetadata[field] ?? {};
    const age = Date.now() - parseServerTimestamp(updatedAt).getTime();
    return updatedBy === "agent" && age < NEWS_MS && REPLAY_ORDER.includes(field);
  });
}

/** Follows the form. What the agent writes runs in as if it were typed, unless the user goes on himself. */
export function useSetupForm(sessionId: string): SetupForm {
  const [{ session, held }, setView] = useState<View>(() => ({
    session: readSession(sessionId),
    held: {},
  }));

  useLayoutEffect(() => {
    const follow = (next: AutomationFormSession, result?: AutomationFormUpdateResult) =>
      setView((view) => {
        const news = findAgentNews(next, result);
        if (news.length === 0) return { session: next, held: {} };
        const shown = { ...buildSetupFormValues(view.session), ...view.held };
        const added = Object.fromEntries(news.map((field) => [field, shown[field]]));
        return { session: next, held: { ...view.held, ...added } };
      });
    follow(readSession(sessionId));
    return subscribeAutomationFormSession(sessionId, (next, result) => {
      if (next) follow(next, result);
    });
  }, [sessionId]);

  const written = buildSetupFormValues(session);
  const streamingField = REPLAY_ORDER.find((field) => field in held) ?? null;
  const isInstant = streamingField !== null && INSTANT_FIELDS.has(streamingField);
  const text = streamingField && !isInstant ? String(written[streamingField]) : "";

  useEffect(() => {
    if (!streamingField) return;
    const show = (part: string) =>
      setView((view) => ({ ...view, held: { ...view.held, [streamingField]: part } }));
    const step = Math.ceil(text.length / MAX_TICKS);
    let length = 0;
    let pause: ReturnType<typeof setTimeout> | undefined;
    const typing = setInterval(() => {
      length += step;
      if (text) show(text.slice(0, length));
      if (length < text.length) return;
      clearInterval(typing);
      pause = setTimeout(
        () =>
          setView((view) => {
            const { [streamingField]: _shown, ...others } = view.held;
            return { ...view, held: others };
          }),
        PAUSE_MS,
      );
    }, TICK_MS);
    return () => {
      clearInterval(typing);
      clearTimeout(pause);
    };
  }, [streamingField, text]);

  return {
    sessionId,
    session,
    written,
    values: {
      ...written,
      ...held,
      ...(isInstant && { [streamingField]: written[streamingField] }),
    },
    streamingField,
    isByAgent: (field) => session.fieldMetadata?.[field]?.updatedBy === "agent" && !(field in held),
    edit(patch, derivedFields) {
      applyAutomationFormUpdate(sessionId, patch, { source: "user", derivedFields });
    },
  };
}
