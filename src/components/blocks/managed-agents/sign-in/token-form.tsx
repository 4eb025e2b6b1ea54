/*
 * Takes an access token from the user and hands it to the parent to be saved. The token lives in
 * this component's state until then, and is gone when the form unmounts. Saving is held back while
 * the field is blank, a save is running, or a sign-in at the provider's page stands in the way.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { HelpLink } from "#/components/shared/help-link.tsx";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

const TOKENS_PAGE = "https://cloud.digitalocean.com/account/api/tokens";

type TokenFormProps = {
  /**
   * Also the form's test id. The parent's toggle refers to it through aria-controls, so both must
   * use the same value.
   */
  id: string;
  /** There is no other way to sign in. */
  isMainWay: boolean;
  /**
   * Disables only the button, which also gets a spinner; the field can still be edited.
   */
  isSaving: boolean;
  /** A sign-in at the provider's page is about to begin, or runs in another window. */
  isBlocked: boolean;
  onSave: (token: string) => void;
};

export function TokenForm({ id, isMainWay, isSaving, isBlocked, onSave }: TokenFormProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [token, setToken] = useState("");
  // The trim is only a check for a blank field. onSave gets the token as it was typed, with any
  // spaces around it.
  const canSave = token.trim() !== "" && !isSaving && !isBlocked;
  return (
    <form
      id={id}
      data-testid={id}
      className="flex w-full flex-col gap-3"
      onSubmit={(event) => {
        event.preventDefault();
        // Repeats the button's condition, so that the handler doesn't depend on the button being
        // disabled.
        if (canSave) onSave(token);
      }}
    >
      <SettingsInput
        testId="digitalocean-token"
        name="digitalocean-token"
        type="password"
        autoComplete="off"
        label={t(I18nKey.BACKEND$DIGITALOCEAN_TOKEN_LABEL)}
        value={token}
        onChange={setToken}
      />
      <HelpLink
        className="text-muted"
        text={t(I18nKey.BACKEND$DIGITALOCEAN_TOKEN_HINT)}
        linkText={t(I18nKey.DO_AGENTS$CREATE_TOKEN)}
        href={TOKENS_PAGE}
      />
      <BrandButton
        testId="digitalocean-token-submit"
        type="submit"
        variant={isMainWay ? "primary" : "secondary"}
        className="w-full"
        isDisabled={!canSave}
        startContent={isSaving && <LoadingSpinner size="small" />}
      >
        {t(I18nKey.BACKEND$DIGITALOCEAN_TOKEN_SUBMIT)}
      </BrandButton>
    </form>
  );
}
