/*
 * Renders one agent as a section: its name and session count, buttons to start a session or delete
 * the agent, any error, and the session rows. The rows are built by the parent and come in as
 * children, while the group's own numbers decide what is shown around them. Nothing is started or
 * deleted here; the buttons only call back.
 */
import { Plus, Trash2 } from "lucide-react";
import { type ReactNode, useId } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import { TruncatedText } from "#/components/shared/truncated-text.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { agentLabel, SESSION_COUNT_I18N_KEY } from "#/utils/drav/session-labels.ts";
import { IconButton } from "../icon-button.tsx";
import { Spinner } from "../spinner.tsx";
import type { FilteredGroup } from "./filter-agents.ts";

type AgentGroupSectionProps = {
  /**
   * sessions holds what the filter has left, and decides between the rows and the empty text. The
   * count beside the name uses totalSessions, so it can be higher than the number of rows.
   */
  group: FilteredGroup;
  /** A new session of this agent is on its way. */
  isCreating: boolean;
  /** Something is being connected or launched, here or elsewhere in the list. */
  isLaunching: boolean;
  /**
   * Shown between the heading and the rows. An empty string counts as no error.
   */
  error: string | undefined;
  onNewSession: () => void;
  /**
   * Can't be reached while liveSessions is above 0, as the button is then disabled. The parent is
   * the one to ask for confirmation.
   */
  onDeleteAgent: () => void;
  /** A row for each session that the filter has left. */
  children: ReactNode;
};

/** An agent with its sessions. */
export function AgentGroupSection({
  group: { config, sessions, totalSessions, liveSessions },
  isCreating,
  isLaunching,
  error,
  onNewSession,
  onDeleteAgent,
  children,
}: AgentGroupSectionProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Names the section, and describes the "new session" button. That button has the same text in
  // each group, so without the description a screen reader user couldn't tell which agent it
  // belongs to.
  const nameId = useId();
  // Stays the button's label even when deleting is blocked. Only the title changes: with 1 live
  // session it gives the reason, with 0 it repeats this label.
  const deleteLabel = t(I18nKey.DO_AGENTS$DELETE_AGENT);
  // isLaunching disables both buttons in each group, while isCreating only swaps the icon and text
  // of the one whose session is on its way. When no sessions are left, the empty text replaces the
  // list and children aren't rendered.
  return (
    <section
      aria-labelledby={nameId}
      data-testid={`managed-agents-group-${config.id}`}
      className="flex flex-col gap-2"
    >
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
        <div className="flex min-w-32 flex-1 items-baseline gap-2">
          <h3 id={nameId} className="text-contrast flex min-w-0 text-sm font-medium">
            <TruncatedText>{agentLabel(config)}</TruncatedText>
          </h3>
          <span className="text-muted shrink-0 text-xs">
            {t(SESSION_COUNT_I18N_KEY, { count: totalSessions })}
          </span>
        </div>
        <div className="ms-auto flex items-center gap-1">
          <BrandButton
            type="button"
            variant="secondary"
            aria-describedby={nameId}
            isDisabled={isLaunching}
            startContent={isCreating ? <Spinner /> : <Plus aria-hidden className="size-4" />}
            onClick={onNewSession}
          >
            {t(
              isCreating
                ? I18nKey.BACKEND$DIGITALOCEAN_CREATING_SESSION
                : I18nKey.DO_AGENTS$NEW_SESSION,
            )}
          </BrandButton>
          <IconButton
            icon={Trash2}
            label={deleteLabel}
            title={liveSessions > 0 ? t(I18nKey.DO_AGENTS$DELETE_AGENT_BLOCKED) : deleteLabel}
            isDisabled={isLaunching || liveSessions > 0}
            onClick={onDeleteAgent}
          />
        </div>
      </div>
      {error && <ErrorAlert>{error}</ErrorAlert>}
      {sessions.length === 0 ? (
        <p className="text-muted text-sm">{t(I18nKey.DO_AGENTS$NO_SESSIONS)}</p>
      ) : (
        <ul className="flex flex-col gap-1">{children}</ul>
      )}
    </section>
  );
}
