export type GitlabRelayOptInProps = {
  useRelay: boolean;
  allowPush: boolean;
  invalid: boolean;
  disabled?: boolean;
  onUseChange: (checked: boolean) => void;
  onAllowPushChange: (checked: boolean) => void;
};

export function GitlabRelayOptIn(_props: GitlabRelayOptInProps) {
  return null;
}
