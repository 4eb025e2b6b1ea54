/*
 * Offers the saved secrets for a conversation and lets the user write a new one for it. The rows
 * join two sources: the secrets that the backend has saved, and the names that the conversation
 * already refers to. Attaching and creating both go through the shared `add`, which turns a
 * request away while another runs and sets the status text. A name that went through is then kept
 * in local state, because the conversation is not asked again here. Whether the list or the form
 * shows is decided by `isFormOpen`, which lives in the shared additions.
 */
import type { SecretSummary } from "@velquin/agent-server-client";
import { type FormEvent, useState } from "react";
import { useTranslation } from "react-i18next";
import { isValidSecretName } from "#/components/blocks/secrets/secret-name.ts";
import { SecretNameInput } from "#/components/blocks/secrets/secret-name-input.tsx";
import { SecretValueInput } from "#/components/blocks/secrets/secret-value-input.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { connect } from "#/api/connect.ts";
import { SecretsService } from "#/api/secrets/secrets-service.ts";
import { useBackendList } from "#/hooks/backends/use-backend-list.ts";
import { SECRETS_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { AttachableList } from "./attachable-list.tsx";
import { FocusedView } from "./focused-view.tsx";
import type { Additions } from "./use-additions.ts";
import { usePresentAdditions } from "./use-present-additions.ts";

/**
 * One array for as long as there is no data, so that the default keeps its identity from render to
 * render.
 */
const NO_SECRETS: SecretSummary[] = [];

/** The settings show none where they can't be read; here the user can try again. */
const useSavedSecrets = () =>
  useBackendList(
    [...SECRETS_QUERY_KEYS.all, "attachable"],
    (environment) => connect(environment, SecretsService).getSecretsOrThrow(),
    { retry: false },
  );

export function SecretsSection({ additions }: { additions: Additions }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { conversationId, service, runtime, isPending, add, isFormOpen, openForm, closeForm } =
    additions;
  const { data: saved = NO_SECRETS, isLoading, isError, refetch } = useSavedSecrets();
  const present = usePresentAdditions(additions, "secrets", () =>
    service.getConversationSecretRefs(conversationId, runtime),
  );
  // Names added since this section was mounted. `present` tells of the time before, so a row added
  // just now would look unattached without them.
  const [addedNames, setAddedNames] = useState<readonly string[]>([]);

  // The set drops duplicates, and before `present` has arrived it holds just the names added here.
  const attached = new Set([...(present?.names ?? []), ...addedNames]);
  const savedNames = new Set(saved.map(({ name }) => name));
  // Attached names that no saved secret has, such as one created for this conversation alone. With
  // A and B saved and B and C attached, this is C, and the list shows A, B and C.
  const others = [...attached].filter((name) => !savedNames.has(name));

  async function attach(names: string[]) {
    const chosen = saved.filter(({ name }) => names.includes(name));
    const isAdded = await add(names.join(", "), () =>
      service.attachSavedSecrets(conversationId, chosen),
    );
    // After a refused or failed request the rows stay as they were.
    if (isAdded) setAddedNames([...addedNames, ...names]);
  }

  // The request carries the value itself, so `showsReason` is off and a failure shows the general
  // text instead of the server's answer.
  async function create(name: string, value: string) {
    const isAdded = await add(
      name,
      () =>
        service.postConversationSecrets(conversationId, {
          secrets: { [name]: { kind: "StaticSecret", value } },
        }),
      { showsReason: false },
    );
    // The form stays mounted after a failure and keeps what was typed, so the user can send it
    // again.
    if (!isAdded) return;
    setAddedNames([...addedNames, name]);
    // Closing leaves the status alone, so the word of success still stands when the list is back.
    // Opening the form is what clears it.
    closeForm();
  }

  // The two views have different keys, so React mounts a new `FocusedView` at the switch instead
  // of reusing the one that is there.
  if (isFormOpen) {
    return (
      <FocusedView key="form">
        <NewSecretForm isPending={isPending} onSubmit={create} onCancel={closeForm} />
      </FocusedView>
    );
  }
  return (
    <FocusedView key="list">
      <AttachableList
        title={t(I18nKey.SETTINGS$NAV_SECRETS)}
        items={[...saved, ...others.map((name) => ({ name, description: undefined }))].map(
          ({ name, description }) => ({
            id: name,
            name,
            description: description ?? undefined,
            isAttached: attached.has(name) || present?.includesAllSavedSecrets === true,
          }),
        )}
        state={isLoading ? "loading" : isError ? "failed" : "ready"}
        onRetry={() => void refetch()}
        emptyText={t(I18nKey.SECRETS$EMPTY)}
        isDisabled={isPending}
        onAdd={attach}
      />
      <BrandButton type="button" variant="secondary" isDisabled={isPending} onClick={openForm}>
        {t(I18nKey.SECRETS$ADD_NEW_SECRET)}
      </BrandButton>
    </FocusedView>
  );
}

function NewSecretForm({
  isPending,
  onSubmit,
  onCancel,
}: {
  isPending: boolean;
  onSubmit: (name: string, value: string) => void;
  onCancel: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [name, setName] = useState("");
  const [value, setValue] = useState("");
  const [isValueShown, setIsValueShown] = useState(false);
  const isNameValid = isValidSecretName(name);

  // Checks again what the button checks, and the value as well. A value of spaces alone is not
  // sent, while one with spaces around it goes out unchanged, since `trim` serves the test and not
  // the result.
  function submit(event: FormEvent) {
    event.preventDefault();
    if (!isPending && isNameValid && value.trim()) onSubmit(name, value);
  }

  // The submit button is disabled during a request and for a typed name that is invalid. It stays
  // enabled while the name is empty, so a blank form does not begin with a dead button; `submit`
  // then decides.
  return (
    <form onSubmit={submit} data-testid="new-secret-form" className="flex flex-col gap-4">
      <SecretNameInput value={name} onChange={setName} />
      <SecretValueInput
        value={value}
        onChange={setValue}
        isShown={isValueShown}
        onShownChange={setIsValueShown}
      />
      <div className="flex flex-wrap justify-end gap-2">
        <BrandButton type="button" variant="secondary" isDisabled={isPending} onClick={onCancel}>
          {t(I18nKey.BUTTON$CANCEL)}
        </BrandButton>
        <BrandButton
          type="submit"
          variant="primary"
          isDisabled={isPending || (name !== "" && !isNameValid)}
        >
          {t(I18nKey.SECRETS$ADD_SECRET)}
        </BrandButton>
      </div>
    </form>
  );
}
