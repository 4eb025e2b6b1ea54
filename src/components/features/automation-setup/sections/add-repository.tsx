/*
 * Offers two ways to add a repository, both of which end in the same onAdd callback. The upper
 * part lists the user's own repositories per git provider and hands over a URL built from the
 * pick. The lower part takes typed text and hands it over trimmed but otherwise unchecked, so
 * onAdd has to cope with more than URLs. Nothing here remembers what was added; that is left to
 * the caller.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { GitProviderDropdown } from "#/components/blocks/git/git-provider-dropdown.tsx";
import { GitRepoDropdown } from "#/components/blocks/git/git-repo-dropdown.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { useUserProviders } from "#/hooks/settings/use-user-providers.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  buildRepositoryUrl,
  canResolveRepositoryUrl,
} from "#/utils/automations/repository-sources.ts";
import { getGitProviderDisplayName } from "#/utils/git/git-provider.ts";
import type { SetupContext } from "../form/use-setup-context.ts";

/** Chooses among the user's repositories, as far as a run can clone them. */
function OwnRepositories({
  context,
  onAdd,
}: {
  context: SetupContext;
  onAdd: (address: string) => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { providerBases, repositoryProviders } = context;
  const { providers } = useUserProviders();
  const [chosen, setChosen] = useState<string | null>(null);
  // A provider must be both accepted for runs and resolvable to a URL with its base, or its
  // repositories could be picked but not added.
  const usable = providers.filter(
    (provider) =>
      repositoryProviders.includes(provider) &&
      canResolveRepositoryUrl(provider, providerBases[provider]),
  );
  // The user's pick wins as long as it is still usable, then GitHub, then the first in the list.
  // With gitlab and github usable and nothing chosen, this gives github.
  const provider =
    usable.find((own) => own === chosen) ?? usable.find((own) => own === "github") ?? usable[0];

  // Two different reasons lead here: the user has providers but none is usable, in which case the
  // first is named, or he has none at all.
  if (!provider) {
    return (
      <p className="text-muted text-xs">
        {providers[0]
          ? t(I18nKey.AUTOMATION_SETUP$REPOSITORY_PROVIDER_UNSUPPORTED, {
              provider: getGitProviderDisplayName(providers[0]),
            })
          : t(I18nKey.AUTOMATION_SETUP$GITHUB_TOKEN_REQUIRED_TOOLTIP)}
      </p>
    );
  }
  const options = usable.map((own) => ({
    provider: own,
    gitProviderId: null,
    label: getGitProviderDisplayName(own),
  }));
  // The provider dropdown appears only if there is a choice. The repository dropdown is keyed by
  // provider, so a switch mounts a fresh one, and its value stays null because a pick is an action
  // and not a selection.
  return (
    <div className="grid gap-2 @lg:grid-cols-[auto_1fr]">
      {options.length > 1 && (
        <GitProviderDropdown
          options={options}
          value={options.find((option) => option.provider === provider) ?? null}
          onChange={(option) => setChosen(option?.provider ?? null)}
        />
      )}
      <GitRepoDropdown
        key={provider}
        provider={provider}
        value={null}
        onChange={(repository) => {
          const base = providerBases[provider];
          const address = repository && buildRepositoryUrl(provider, repository.full_name, base);
          // A cleared dropdown or a repository without a URL adds nothing.
          if (address) onAdd(address);
        }}
        placeholder={t(I18nKey.COMMON$SEARCH_REPOSITORIES)}
      />
    </div>
  );
}

/** Adds a repository: one of the user's, or any that he can name. */
export function AddRepository({
  context,
  onAdd,
}: {
  context: SetupContext;
  onAdd: (address: string) => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [text, setText] = useState("");

  function addText(): void {
    // Enter gets here even when the button is disabled, so blank text has to be caught again. "
    // octo/app " is added as "octo/app".
    if (text.trim()) onAdd(text.trim());
    setText("");
  }

  return (
    <div className="flex flex-col gap-3">
      <OwnRepositories context={context} onAdd={onAdd} />
      <div className="flex items-end gap-2">
        <SettingsInput
          testId="setup-repository"
          label={t(I18nKey.CONVERSATION$REPOSITORY)}
          placeholder={t(I18nKey.SETUP$REPOSITORY_PLACEHOLDER)}
          value={text}
          onChange={setText}
          onKeyDown={(event) => {
            // Enter that confirms an input method's composition must not add half-written text.
            if (event.key !== "Enter" || event.nativeEvent.isComposing) return;
            // Keeps Enter from submitting a surrounding form.
            event.preventDefault();
            addText();
          }}
        />
        <BrandButton
          type="button"
          variant="secondary"
          isDisabled={text.trim() === ""}
          onClick={addText}
        >
          {t(I18nKey.BUTTON$ADD)}
        </BrandButton>
      </div>
    </div>
  );
}
