/*
 * Draws a pull request as a small link that opens in a new tab. Its status is first reduced to one
 * display state, which then picks the icon, the colours and an optional word, and also the
 * translated label. The visible text is kept to the number and that word, so the full key and the
 * state are told by the tooltip and the accessible name.
 */
import type { PullRequestReference, PullRequestStatus } from "@velquin/agent-server-client";
import {
  CircleDashed,
  CircleX,
  GitMerge,
  GitPullRequest,
  GitPullRequestClosed,
  GitPullRequestDraft,
  type LucideIcon,
} from "lucide-react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import { formatPullRequestKey } from "#/utils/git/format-pull-request-key.ts";
import { pullRequestAddress } from "#/utils/projects/pull-request-address.ts";
import {
  PULL_REQUEST_STATE_LABELS,
  type PullRequestDisplayState,
  pullRequestDisplayState,
} from "#/utils/projects/pull-request-state.ts";

/**
 * Being a Record over the display states, it fails to compile when a state has no entry. Only
 * ready and failing have a word; the others are told apart by icon and style, as checking and
 * draft share the same classes.
 */
const LOOKS: Record<
  PullRequestDisplayState,
  { Icon: LucideIcon; className: string; word?: I18nKey }
> = {
  ready: {
    Icon: GitPullRequest,
    className: "border-transparent bg-primary text-on-accent",
    word: I18nKey.PROJECTS$PR_READY,
  },
  failing: {
    Icon: CircleX,
    className: "border-danger text-danger",
    word: I18nKey.PROJECTS$PR_FAILING,
  },
  checking: { Icon: CircleDashed, className: "border-dashed border-border text-muted" },
  draft: { Icon: GitPullRequestDraft, className: "border-dashed border-border text-muted" },
  unknown: { Icon: GitPullRequest, className: "border-border text-muted" },
  merged: { Icon: GitMerge, className: "border-border text-muted" },
  closed: { Icon: GitPullRequestClosed, className: "border-border text-muted opacity-70" },
};

type PullRequestChipProps = {
  reference: PullRequestReference;
  /** Missing until it is known. */
  status: PullRequestStatus | undefined;
};

/** Leads to a pull request of an agent, and tells whether it waits for the user. */
export function PullRequestChip({ reference, status }: PullRequestChipProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const key = formatPullRequestKey(reference);
  // The status may still be undefined here, yet the result is a key of both tables, so the lookups
  // below need no fallback.
  const state = pullRequestDisplayState(status);
  const stateLabel = t(PULL_REQUEST_STATE_LABELS[state]);
  const { Icon, className, word } = LOOKS[state];
  // The aria-label replaces the visible text for screen readers, so it has to hold the state as
  // well. In the tooltip, a missing title is filtered out, which leaves "state · key" without a
  // trailing separator.
  return (
    <a
      href={pullRequestAddress(reference, status)}
      target="_blank"
      rel="noopener noreferrer"
      aria-label={`${t(I18nKey.PROJECTS$PR_OPEN_ON_GITHUB, { ref: key })}: ${stateLabel}`}
      title={[stateLabel, key, status?.title].filter(Boolean).join(" · ")}
      className={cn(
        "focus-visible:outline-focus inline-flex h-5 items-center gap-1 rounded-full border px-1.5 text-[11px] leading-none tabular-nums hover:underline focus-visible:outline-2 pointer-coarse:h-8",
        className,
      )}
    >
      <Icon className="size-3 shrink-0" aria-hidden />
      <span className={cn(state === "closed" && "line-through")}>#{reference.number}</span>
      {word && <span>{t(word)}</span>}
    </a>
  );
}
