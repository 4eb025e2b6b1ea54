import { type FocusEvent, useLayoutEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { SecretForm } from "#/components/blocks/secrets/secret-form.tsx";
import {
  secretRequestQueryKey,
  submitSecretRequest,
} from "#/hooks/client-tools/secret-requests.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { SecretRequest } from "#/stores/pending-secret-request-store.ts";
import { useSecretRequestDraftStore } from "#/stores/secret-request-draft-store.ts";

/** By tool call. A card moves within the list as that grows, and takes the focus along. */
const focusedFields = new Map<string, string>();

function useKeptFocus(toolCallId: string) {
  const ref = useRef<HTMLElement>(null);
  // Before the focus passes on to what stands beside the card.
  useLayoutEffect(() => {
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
  const { drafts, setDraft } = useSecretRequestDraftStore.getState();
  return (
    <section
      {...useKeptFocus(toolCallId)}
      aria-label={t(I18nKey.SECRETS$REQUEST_TITLE)}
      data-testid="secret-request-card"
      className="border-border bg-surface-raised flex flex-col gap-3 rounded-xl border p-4"
    >
      <h2 className="text-sm font-semibold">{t(I18nKey.SECRETS$REQUEST_TITLE)}</h2>
      {request.reason && <p className="text-muted text-sm">{request.reason}</p>}
      <SecretForm
        mode="add"
        selectedSecret={null}
        defaultName={request.name}
        allowReplaceDefaultName
        keepOpenOnError
        initialDraft={drafts[toolCallId]}
        onDraftChange={(draft) => setDraft(toolCallId, draft)}
        mutationKey={secretRequestQueryKey(toolCallId)}
        onSaved={(secret) => void submitSecretRequest(request, secret)}
        // Also called after a save, when the request has been answered.
        onCancel={() => void submitSecretRequest(request, null)}
      />
    </section>
  );
}
