/*
 * Holds the fields for a new webhook and what came of its registration. The caller gets a request
 * from buildRequest, sends it itself and hands the answer to note. After that, buildRequest
 * returns null for the same source until a field changes.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { CustomWebhook, NewCustomWebhook } from "#/types/automation.ts";
import {
  CUSTOM_WEBHOOK_DEFAULT_EVENT_KEY_EXPR,
  CUSTOM_WEBHOOK_DEFAULT_SIGNATURE_HEADER,
} from "#/utils/automations/custom-webhook-defaults.ts";
import { displaySuccessToast } from "#/utils/toasts.tsx";

/**
 * The start of the form, and also the fallback for an event key expression or signature header
 * that is blank when the request is built.
 */
const EMPTY = {
  isEnabled: false,
  name: "",
  eventKeyExpr: CUSTOM_WEBHOOK_DEFAULT_EVENT_KEY_EXPR,
  signatureHeader: CUSTOM_WEBHOOK_DEFAULT_SIGNATURE_HEADER,
  signatureScheme: "hmac_sha256_hex",
  secret: "",
};

export type CustomWebhookForm = typeof EMPTY;

/** A new source of events that is set up together with the automation. */
export function useCustomWebhook() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [form, setForm] = useState(EMPTY);
  const [registration, setRegistration] = useState<CustomWebhook | null>(null);

  function setField(patch: Partial<CustomWebhookForm>): void {
    setForm((current) => ({ ...current, ...patch }));
    // A registration made with the former values no longer fits the fields, so the next
    // buildRequest has to return a request again.
    setRegistration(null);
  }

  return {
    form,
    setField,
    registration,
    /** Null when there is nothing to register. */
    buildRequest(source: string): NewCustomWebhook | null {
      // The source is compared, too: after a registration for "a", asking for "a" gives null, but
      // asking for "b" gives a new request.
      if (!form.isEnabled || registration?.source === source) return null;
      // A secret of spaces only counts as none, and webhook_secret is then left out of the request
      // altogether.
      const secret = form.secret.trim();
      return {
        name:
          form.name.trim() || t(I18nKey.AUTOMATION_SETUP$CUSTOM_WEBHOOK_DEFAULT_NAME, { source }),
        source,
        event_key_expr: form.eventKeyExpr.trim() || EMPTY.eventKeyExpr,
        signature_header: form.signatureHeader.trim() || EMPTY.signatureHeader,
        signature_scheme: form.signatureScheme,
        ...(secret && { webhook_secret: secret }),
      };
    },
    note(source: string, registered: CustomWebhook | null): void {
      // Null means that the source was registered already.
      if (registered) setRegistration(registered);
      else {
        // The next press needn't ask again.
        setField({ isEnabled: false });
        displaySuccessToast(t(I18nKey.AUTOMATION_SETUP$CUSTOM_WEBHOOK_ALREADY_EXISTS, { source }));
      }
    },
  };
}

export type CustomWebhookState = ReturnType<typeof useCustomWebhook>;
