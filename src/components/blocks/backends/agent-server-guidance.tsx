/*
 * Shows a box of instructions, closed at first, for setting up an agent server before connecting
 * to it. The location picks the title, description and guide from one table, and the body then
 * adds a command for a local server or a section on the connection for a remote one. Its only
 * state is whether the box is open, which the button toggles and CollapsiblePanel follows.
 */
import { ChevronDown, ExternalLink, Info } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { CollapsiblePanel } from "#/components/shared/collapsible-panel.tsx";
import {
  LOCAL_AGENT_SERVER_DOCS_URL,
  REMOTE_AGENT_SERVER_DOCS_URL,
} from "#/constants/product-url.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";

/**
 * Serves as the key into TEXTS as well. A third location would need an entry there and a case of
 * its own in the body, where everything but "local" gets the remote section.
 */
export type AgentServerLocation = "local" | "remote";

/**
 * Shown for the user to run, not run from here. It is no translation key, because it has to be
 * entered exactly as it stands.
 */
const LOCAL_BACKEND_COMMAND = "agent-tavrel --backend-only --port 8001";

/**
 * Holds keys instead of finished words, since t is only at hand while rendering and the words
 * depend on the language.
 */
const TEXTS = {
  local: {
    title: I18nKey.BACKEND$BEFORE_CONNECT_TITLE,
    description: I18nKey.BACKEND$LOCAL_SETUP_DESCRIPTION,
    guide: I18nKey.BACKEND$LOCAL_SETUP_DOCS,
    guideUrl: LOCAL_AGENT_SERVER_DOCS_URL,
  },
  remote: {
    title: I18nKey.BACKEND$REMOTE_SETUP_TITLE,
    description: I18nKey.BACKEND$REMOTE_SETUP_DESCRIPTION,
    guide: I18nKey.BACKEND$REMOTE_SETUP_DOCS,
    guideUrl: REMOTE_AGENT_SERVER_DOCS_URL,
  },
};

/** How to start an agent server that this page can reach. */
export function AgentServerGuidance({ location }: { location: AgentServerLocation }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // A caller that switches the location without also changing the key would carry an open box over
  // to the other text.
  const [isExpanded, setIsExpanded] = useState(false);
  const texts = TEXTS[location];
  // For "local" the ids become "add-backend-local-guidance-toggle" and
  // "add-backend-local-guidance-body". They depend on the location alone, so two boxes for the
  // same one would clash on a page.
  const testIdRoot = `add-backend-${location}`;
  const toggleId = `${testIdRoot}-guidance-toggle`;
  const bodyId = `${testIdRoot}-guidance-body`;
  // Button and panel refer to each other, through aria-controls in one direction and labelledBy in
  // the other, so both ids have to stay in step.
  return (
    <div
      data-testid={`${testIdRoot}-guidance`}
      className="border-border-subtle bg-surface-raised rounded-lg border text-sm"
    >
      <h3>
        <button
          type="button"
          id={toggleId}
          data-testid={toggleId}
          aria-expanded={isExpanded}
          aria-controls={bodyId}
          onClick={() => setIsExpanded(!isExpanded)}
          className="text-contrast flex w-full cursor-pointer items-center gap-2 rounded-lg px-3 py-2 text-start"
        >
          <Info aria-hidden className="size-4 shrink-0" />
          <span className="min-w-0 flex-1 truncate">{t(texts.title)}</span>
          <ChevronDown
            aria-hidden
            className={cn(
              "size-4 shrink-0 transition-transform duration-200 motion-reduce:transition-none",
              isExpanded && "rotate-180",
            )}
          />
        </button>
      </h3>
      <CollapsiblePanel id={bodyId} labelledBy={toggleId} isOpen={isExpanded}>
        <div className="text-muted flex flex-col items-start gap-2 px-3 pt-1 pb-3">
          <p>{t(texts.description)}</p>
          {location === "local" ? (
            <code className="bg-surface text-contrast w-full rounded-md px-2 py-1 font-mono text-xs wrap-anywhere">
              {LOCAL_BACKEND_COMMAND}
            </code>
          ) : (
            <>
              <h4 className="text-contrast">{t(I18nKey.BACKEND$REMOTE_CONNECTION_TITLE)}</h4>
              <p>{t(I18nKey.BACKEND$REMOTE_CONNECTION_DESCRIPTION)}</p>
            </>
          )}
          <a
            data-testid={`${testIdRoot}-docs-link`}
            href={texts.guideUrl}
            target="_blank"
            rel="noopener noreferrer"
            className="text-contrast inline-flex items-center gap-1 underline underline-offset-2"
          >
            {t(texts.guide)}
            <ExternalLink aria-hidden className="size-3.5 shrink-0" />
          </a>
        </div>
      </CollapsiblePanel>
    </div>
  );
}
