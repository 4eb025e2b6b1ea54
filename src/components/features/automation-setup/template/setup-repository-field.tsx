import { useState } from "react";
import { GitRepoDropdown } from "#/components/blocks/git/git-repo-dropdown.tsx";
import type { GitRepository } from "#/types/git-repository.ts";

type SetupRepositoryFieldProps = {
  provider: string;
  /** An address; empty for none. */
  value: string;
  getAddress: (name: string) => string;
  placeholder?: string | undefined;
  onChange: (address: string) => void;
};

/** Chooses one of the user's repositories. */
export function SetupRepositoryField({
  provider,
  value,
  getAddress,
  placeholder,
  onChange,
}: SetupRepositoryFieldProps) {
  const [picked, setPicked] = useState<GitRepository | null>(null);
  // What was picked before a reload is only known by its address.
  const known = { id: value, full_name: value, git_provider: provider };
  const isPicked = picked && getAddress(picked.full_name) === value;
  return (
    <GitRepoDropdown
      provider={provider}
      value={isPicked ? picked : value ? known : null}
      onChange={(repository) => {
        setPicked(repository);
        onChange(repository ? getAddress(repository.full_name) : "");
      }}
      {...(placeholder && { placeholder })}
    />
  );
}
