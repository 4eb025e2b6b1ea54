/*
 * Shows the missing integrations it is given, each with its name and message, above a single link
 * to the /agents page. It keeps no state and filters nothing, so the caller decides what counts as
 * missing.
 */
import { useTranslation } from "react-i18next";
import { Link } from "react-router";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { MissingIntegration } from "./use-setup-prerequisites.ts";

/** The integrations that the user should connect first, and where he can. */
export function SetupPrerequisitesList({
  integrations,
}: {
  /**
   * An empty array still gives an empty list and the link, so leaving the whole block out is up to
   * the caller.
   */
  integrations: readonly MissingIntegration[];
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <>
      <ul className="flex flex-col gap-4">
        {integrations.map(({ id, name, message }) => (
          <li key={id} className="flex flex-col gap-1">
            <bdi className="font-medium">{name}</bdi>
            <bdi className="text-muted">{message}</bdi>
          </li>
        ))}
      </ul>
      <Link to="/agents" className="self-start underline underline-offset-2">
        {t(I18nKey.SETUP$MANAGE_INTEGRATIONS)}
      </Link>
    </>
  );
}
