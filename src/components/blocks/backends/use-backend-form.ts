import { type FormEvent, useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import {
  type BackendFormPayload,
  type ConnectionTestResult,
  testBackendConnection,
} from "#/api/backend-health/test-backend-connection.ts";
import type { BackendKind } from "#/api/backend-registry/backend.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { inferKindFromHost, isValidHostUrl, normalizeHost } from "#/utils/backends/backend-host.ts";
import { getUserFacingConnectionErrorMessage } from "#/utils/errors/user-facing-error.ts";

type BackendFormOptions = {
  /** What the fields hold at first. */
  initialBackend?: Partial<BackendFormPayload>;
  requireApiKey?: boolean;
  /** For a form that is about one kind of backend only. */
  fixedKind?: BackendKind;
  /** Gets what was tested, and only while the user still wants it. */
  onSuccess: (backend: BackendFormPayload, result: ConnectionTestResult) => void;
  /** Takes the place of the test and of `onSuccess`. The signal tells that the user has withdrawn. */
  onSubmitOverride?: (backend: BackendFormPayload, signal: AbortSignal) => Promise<void>;
};

/** The fields of a backend, and its test before anybody stores it. */
export function useBackendForm({
  initialBackend = {},
  requireApiKey = false,
  fixedKind,
  onSuccess,
  onSubmitOverride,
}: BackendFormOptions) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [name, setName] = useState(initialBackend.name ?? "");
  const [host, setHost] = useState(initialBackend.host ?? "");
  const [typedApiKey, setTypedApiKey] = useState<string | null>(null);
  const [chosenKind, setChosenKind] = useState<BackendKind | null>(null);
  const [connectionError, setConnectionError] = useState<string | null>(null);

  /** Dropped when the user changes something or leaves, and then its result counts no more. */
  const [attempt, setAttempt] = useState<AbortController | null>(null);
  useEffect(() => () => attempt?.abort(), [attempt]);

  const edit =
    <Value>(setValue: (value: Value) => void) =>
    (value: Value) => {
      setAttempt(null);
      setConnectionError(null);
      setValue(value);
    };

  // A key that the user did not type here belongs to the host that it came with, and to no other.
  const isInitialHost = normalizeHost(host) === normalizeHost(initialBackend.host ?? "");
  const apiKey = typedApiKey ?? (isInitialHost ? (initialBackend.apiKey ?? "") : "");
  const initialKind = isInitialHost ? initialBackend.kind : undefined;
  const kind = fixedKind ?? chosenKind ?? initialKind ?? inferKindFromHost(host);
  const isKeyNeeded = requireApiKey || kind !== "local";
  const canSubmit =
    name.trim() !== "" && isValidHostUrl(host) && (!isKeyNeeded || apiKey.trim() !== "");

  function describeFailure(error: unknown, testedHost: string): string {
    const title = t(I18nKey.BACKEND$CONNECTION_TEST_FAILED, { host: testedHost });
    return [title, getUserFacingConnectionErrorMessage(error)].filter(Boolean).join("\n");
  }

  async function handleSubmit(event: FormEvent) {
    event.preventDefault();
    if (!canSubmit || attempt) return;
    const backend = {
      name: name.trim(),
      host: normalizeHost(host),
      apiKey: apiKey.trim(),
      kind,
    };
    const current = new AbortController();
    const { signal } = current;
    setAttempt(current);
    setConnectionError(null);
    try {
      if (onSubmitOverride) await onSubmitOverride(backend, signal);
      else {
        const result = await testBackendConnection(backend);
        if (!signal.aborted) onSuccess(backend, result);
      }
    } catch (error) {
      if (!signal.aborted) setConnectionError(describeFailure(error, backend.host));
    }
    setAttempt((latest) => (latest === current ? null : latest));
  }

  return {
    name,
    setName: edit(setName),
    host,
    setHost: edit(setHost),
    apiKey,
    setApiKey: edit<string>(setTypedApiKey),
    kind,
    setKind: edit<BackendKind>(setChosenKind),
    connectionError,
    isSubmitting: attempt !== null,
    canSubmit,
    handleSubmit,
    /** Drops the test that runs. */
    withdraw: () => setAttempt(null),
  };
}
