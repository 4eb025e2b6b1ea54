import { useMutation } from "@tanstack/react-query";
import { type FocusEvent, type FormEvent, useEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { SecretsService } from "#/api/secrets-service.ts";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import {
  secretRequestQueryKey,
  submitSecretRequest,
} from "#/hooks/client-tools/secret-requests.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { SecretRequest } from "#/stores/pending-secret-request-store.ts";
import { useSecretRequestDraftStore } from "#/stores/secret-request-draft-store.ts";
import { getApiErrorMessage } from "#/utils/errors/api-error-message.ts";

/** By tool call. A card moves within the list as that grows, and takes the focus along. */
const focusedFields = new Map<string, string>();

function useKeptFocus(toolCallId: string) {
  const ref = useRef<HTMLElement>(null);
  useEffect(() => {
    // The user may have gone on to something else.
    if (document.activeElement !== document.body) return;
    const field = ref.current
      ?.querySelector("form")
      ?.elements.namedItem(focusedFields.get(toolCallId) ?? "");
    // Who reads further up stays there.
    if (field instanceof HTMLElement) field.focus({ preventScroll: true });
  }, [toolCallId]);
  return {
    ref,
    onFocus({ target }: FocusEvent<HTMLElement>) {
      const name = target.getAttribute("name");
      if (name) focusedFields.set(toolCallId, name);
    },
    onBlur({ currentTarget, relatedTarget }: FocusEvent<HTMLElement>) {
      // Without a next element the card itself has gone, or the window.
      if (relatedTarget && !currentTarget.contains(relatedTarget)) focusedFields.delete(toolCallId);
    },
  };
}

/** The form in which the user gives a secret to the agent without showing it in the chat. */
export function SecretRequestCard({ request }: { request: SecretRequest }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { toolCallId } = request;
  const draft = useSecretRequestDraftStore(({ drafts }) => drafts[toolCallId]) ?? {
    name: request.name,
    description: "",
    value: "",
    showValue: false,
  };
  const change = (changes: Partial<typeof draft>) =>
    useSecretRequestDraftStore.getState().setDraft(toolCallId, { ...draft, ...changes });

  const save = useMutation({
    mutationKey: secretRequestQueryKey(toolCallId),
    meta: { disableToast: true },
    async mutationFn() {
      const secret = { name: draft.name.trim(), description: draft.description.trim() };
      await SecretsService.createSecret(secret.name, draft.value, secret.description || undefined);
      return secret;
    },
    onSuccess: (secret) => submitSecretRequest(request, secret),
  });
  const submit = (event: FormEvent) => {
    event.preventDefault();
    save.mutate();
  };

  return (
    <section
      {...useKeptFocus(toolCallId)}
      aria-label={t(I18nKey.SECRETS$REQUEST_TITLE)}
      data-testid="secret-request-card"
      className="border-border bg-surface-raised flex flex-col gap-3 rounded-xl border p-4"
    >
      <h3 className="text-sm font-semibold">{t(I18nKey.SECRETS$REQUEST_TITLE)}</h3>
      {request.reason && <p className="text-muted text-sm">{request.reason}</p>}
      <form onSubmit={submit} className="flex flex-col gap-4">
        <SettingsInput
          label={t(I18nKey.SETTINGS$NAME)}
          name="name"
          required
          pattern="[a-zA-Z][a-zA-Z0-9_]{0,63}"
          value={draft.name}
          onChange={(name) => change({ name })}
        />
        <SettingsInput
          label={t(I18nKey.FORM$VALUE)}
          name="value"
          type="password"
          required
          value={draft.value}
          onChange={(value) => change({ value })}
        />
        <SettingsInput
          label={t(I18nKey.FORM$DESCRIPTION)}
          name="description"
          showOptionalTag
          value={draft.description}
          onChange={(description) => change({ description })}
        />
        {save.error && (
          <p role="alert" className="text-danger text-sm">
            {getApiErrorMessage(save.error, t(I18nKey.ERROR$GENERIC))}
          </p>
        )}
        <div className="flex justify-end gap-2">
          <BrandButton
            type="button"
            variant="secondary"
            isDisabled={save.isPending}
            onClick={() => void submitSecretRequest(request, null)}
          >
            {t(I18nKey.BUTTON$CANCEL)}
          </BrandButton>
          <BrandButton type="submit" variant="primary" isDisabled={save.isPending}>
            {t(I18nKey.BUTTON$SAVE)}
          </BrandButton>
        </div>
      </form>
    </section>
  );
}
