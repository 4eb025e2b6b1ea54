/*
 * Renders one session as a button that opens it, with its status dot, its name and a short text at
 * the end. Whether it can be opened comes from the session, and whether it is being connected
 * right now comes from the shared launcher; the click is left to the caller.
 */
import { useId } from "react";
import { useTranslation } from "react-i18next";
import type { DravSession } from "#/api/drav/drav-records.ts";
import { isConnectableSession } from "#/api/drav/sessions.ts";
import { TruncatedText } from "#/components/shared/truncated-text.tsx";
import type { DravLauncher } from "#/hooks/drav/use-launch-drav-session.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import { SessionStatusDot } from "../session-status-dot.tsx";
import { Spinner } from "../spinner.tsx";
import { getConnectStage, useSessionMeta } from "../use-session-meta.ts";

type SessionChildRowProps = { session: DravSession; launcher: DravLauncher; onOpen: () => void };

/** A session below its agent. */
export function SessionChildRow({ session, launcher, onOpen }: SessionChildRowProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const metaId = useId();
  // A session that can't be connected stays visible but is dimmed and disabled. A busy launcher
  // disables the button without dimming it.
  const canOpen = isConnectableSession(session);
  // Set only while the launcher is connecting this very session, so that its siblings are disabled
  // meanwhile but show no spinner.
  const stage = getConnectStage(launcher.connecting, session);
  const { name, phase, stageLabel, meta } = useSessionMeta(session, stage);
  // The stage, while there is one, takes the place of the usual details in the same element, so
  // the button's description follows it.
  return (
    <button
      type="button"
      data-testid={`digitalocean-session-${session.session_id}`}
      aria-label={t(I18nKey.DO_AGENTS$OPEN_AGENT, { name })}
      aria-describedby={metaId}
      disabled={launcher.isBusy || !canOpen}
      onClick={onOpen}
      className={cn(
        "enabled:hover:bg-interactive-hover-low flex w-full items-center gap-2.5 rounded-md px-2 py-1.5 text-start text-sm focus-visible:-outline-offset-2 enabled:cursor-pointer disabled:cursor-not-allowed pointer-coarse:min-h-11",
        !canOpen && "opacity-60",
      )}
    >
      <SessionStatusDot phase={phase} />
      <TruncatedText className="min-w-0 flex-1">{name}</TruncatedText>
      <span id={metaId} className="text-muted shrink-0 text-xs">
        {stageLabel ?? meta}
      </span>
      {stage && <Spinner className="text-muted size-3.5" />}
    </button>
  );
}
