import { getProfileInitials } from "./get-profile-initials.ts";

/** Stands in for a picture of the agent. */
export function ProfileInitials({ name }: { name: string }) {
  return (
    <span
      aria-hidden
      className="bg-foreground/15 text-foreground flex size-5 shrink-0 items-center justify-center rounded text-[10px] font-medium"
    >
      {getProfileInitials(name)}
    </span>
  );
}
