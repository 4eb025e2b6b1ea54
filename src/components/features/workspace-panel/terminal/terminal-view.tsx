/*
 * Hosts a terminal in a plain div and keeps it in step with the props. The terminal lives outside
 * React's rendering: one effect opens and closes it, and two more pass it the colour theme and the
 * events through a shared ref. A new label, as after a change of language, closes the terminal and
 * opens another.
 */
import { useEffect, useLayoutEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { useColorTheme } from "#/hooks/page/use-color-theme.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { openTerminal } from "./open-terminal.ts";

/** Commands and what they have printed, as a terminal shows them. */
export function TerminalView({ events }: { events: readonly ConversationEvent[] }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const label = t(I18nKey.COMMON$TERMINAL);
  const colorTheme = useColorTheme();
  const containerRef = useRef<HTMLDivElement>(null);
  const terminalRef = useRef<ReturnType<typeof openTerminal>>(null);

  // A layout effect, because those run before the ordinary effects of the same commit. The two
  // below thus find the new terminal in the ref, not the closed one.
  useLayoutEffect(() => {
    if (!containerRef.current) return;
    const terminal = openTerminal(containerRef.current, label);
    terminalRef.current = terminal;
    return () => terminal.close();
  }, [label]);
  // Also after the terminal has been opened anew.
  useEffect(() => terminalRef.current?.setColorTheme(colorTheme), [label, colorTheme]);
  // With the label among the dependencies, a reopened terminal gets the events again even if they
  // have not changed.
  useEffect(() => terminalRef.current?.showEvents(events), [label, events]);

  return (
    <div className="h-full p-4">
      <div
        ref={containerRef}
        data-testid="terminal"
        className="has-focus-visible:outline-contrast/40 h-full overflow-hidden has-focus-visible:outline-1 has-focus-visible:outline-offset-4 [&_.xterm-viewport]:bg-transparent!"
      />
    </div>
  );
}
