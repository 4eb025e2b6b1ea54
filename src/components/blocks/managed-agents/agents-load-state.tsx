/*
 * Turns the state of the agents query into a message: an alert after a failed read, a loading text
 * while the first one is pending, and otherwise nothing.
 */
import { useTranslation } from "react-i18next";
import { getDravErrorMessage } from "#/api/drav/drav-error-message.ts";
import { ErrorAlert } from "#/components/shared/error-alert.tsx";
import type { useDravAgents } from "#/hooks/drav/use-drav-agents.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

/** Stands above the list, which stays when it can't be read again. */
export function AgentsLoadState({
  agents: { error, isPending },
}: {
  agents: ReturnType<typeof useDravAgents>;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  if (error) {
    // The specific message may be missing; filter then drops it, and the general sentence stands
    // without a line break after it.
    return (
      <ErrorAlert>
        {[t(I18nKey.BACKEND$DIGITALOCEAN_AGENTS_FAILED), getDravErrorMessage(error)]
          .filter(Boolean)
          .join("\n")}
      </ErrorAlert>
    );
  }
  return (
    isPending && (
      <p role="status" className="text-muted text-sm">
        {t(I18nKey.BACKEND$DIGITALOCEAN_AGENTS_LOADING)}
      </p>
    )
  );
}
