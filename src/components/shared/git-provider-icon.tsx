/*
 * Turns a provider string into a small logo that takes its styling from the caller, or into
 * nothing when the string is missing or unknown.
 */
import SiBitbucket from "@icons-pack/react-simple-icons/icons/SiBitbucket";
import SiGithub from "@icons-pack/react-simple-icons/icons/SiGithub";
import SiGitlab from "@icons-pack/react-simple-icons/icons/SiGitlab";
import { AzureDevOpsLogo } from "#/icons/azure-devops-logo.tsx";
import { cn } from "#/utils/cn.ts";

/**
 * In pixels. The Azure logo gets its size from classes instead: 3.5 steps of 4 pixels are 14 too,
 * at default sizes.
 */
const SIZE = 14;

/** The mark of a git host; nothing for a host without one. */
export function GitProviderIcon({
  gitProvider,
  className,
}: {
  gitProvider?: string | null;
  className?: string;
}) {
  switch (gitProvider) {
    case "github":
      return <SiGithub size={SIZE} className={className} aria-hidden />;
    case "gitlab":
      return <SiGitlab size={SIZE} className={className} aria-hidden />;
    case "bitbucket":
    case "bitbucket_data_center":
      return <SiBitbucket size={SIZE} className={className} aria-hidden />;
    case "azure_devops":
      return <AzureDevOpsLogo className={cn(className, "h-3.5 w-3.5")} />;
    default:
      return null;
  }
}
