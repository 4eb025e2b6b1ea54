/*
 * Turns a run's status into a coloured badge. The status is looked up in one table for its icon
 * and classes, while its words come from getRunStatusLabelKey. Two flags then choose among three
 * shapes: a pill with icon and words, the icon alone with its words in a tooltip, or the icon and
 * its words without a pill.
 */
import { CircleCheck, CircleHelp, CircleX, LoaderCircle, TriangleAlert } from "lucide-react";
import { useTranslation } from "react-i18next";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import type { MenuIcon } from "#/components/shared/menu/menu-item-label.tsx";
import { TruncatedText } from "#/components/shared/truncated-text.tsx";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgClock } from "#/icons/clock.tsx";
import { getRunStatusLabelKey } from "#/utils/automations/run-labels.ts";
import type { RunBadgeStatus } from "#/utils/automations/run-outcome.ts";
import { statusToneBadgeClassName } from "#/utils/classes/status-tone-classes.ts";
import { cn } from "#/utils/cn.ts";

/**
 * The two iconOnly shapes take their colour from text and the default shape takes pill, so a look
 * needs both.
 */
type Look = { icon: MenuIcon; text: string; pill: string };

/**
 * Has no icon and so isn't a whole Look. It is spread into the two muted looks, which differ in
 * their icon alone.
 */
const MUTED = { text: "text-muted", pill: "bg-surface-raised text-muted" };
const SUCCESS: Look = {
  icon: CircleCheck,
  text: "text-status-success",
  pill: statusToneBadgeClassName.success,
};
const DANGER: Look = {
  icon: CircleX,
  text: "text-status-error",
  pill: statusToneBadgeClassName.danger,
};
const WARNING: Look = {
  icon: TriangleAlert,
  text: "text-warning",
  pill: statusToneBadgeClassName.warning,
};
const WAITING: Look = { icon: SvgClock, ...MUTED };

/**
 * The Record type makes the compiler demand an entry for each member of RunBadgeStatus. Keys are
 * case-sensitive, so COMPLETED and success are two statuses that happen to share a look.
 */
const LOOKS: Record<RunBadgeStatus, Look> = {
  COMPLETED: SUCCESS,
  success: SUCCESS,
  FAILED: DANGER,
  failed: DANGER,
  PENDING: WAITING,
  CANCELLED: WAITING,
  SKIPPED: WAITING,
  RUNNING: { icon: LoaderCircle, ...MUTED },
  blocked: WARNING,
  partial_success: WARNING,
  unknown: { ...WARNING, icon: CircleHelp },
};

// A newer backend may have further ones.
const getLook = (status: RunBadgeStatus): Look => LOOKS[status] ?? WAITING;

function RunStatusIcon({ status, compact }: { status: RunBadgeStatus; compact: boolean }) {
  // Renamed with a capital letter, because JSX would take a lower-case tag for an HTML element.
  const { icon: Icon } = getLook(status);
  return (
    <Icon
      aria-hidden
      className={cn(
        "shrink-0",
        compact ? "size-3" : "size-3.5",
        status === "RUNNING" && "animate-spin motion-reduce:animate-none",
      )}
    />
  );
}

type RunStatusBadgeProps = {
  status: RunBadgeStatus;
  iconOnly?: boolean;
  /** Beside the icon alone, in its colour. */
  showLabel?: boolean;
  compact?: boolean;
};

/** How a run ended, or where it is. */
export function RunStatusBadge({
  status,
  iconOnly = false,
  showLabel = false,
  compact = false,
}: RunStatusBadgeProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { text, pill } = getLook(status);
  const label = t(getRunStatusLabelKey(status));
  const icon = <RunStatusIcon status={status} compact={compact} />;
  // Has to come before the plain iconOnly case, which would catch it otherwise. showLabel without
  // iconOnly changes nothing, as the pill has its words anyway.
  if (iconOnly && showLabel) {
    return (
      <span className={cn("inline-flex min-w-0 items-center gap-1.5 text-sm", text)}>
        {icon}
        <TruncatedText>{label}</TruncatedText>
      </span>
    );
  }
  // The icon is aria-hidden, so the span needs the role and the label to tell screen readers the
  // status.
  if (iconOnly) {
    return (
      <StyledTooltip content={label} placement="top">
        <span role="img" aria-label={label} className={cn("inline-flex", text)}>
          {icon}
        </span>
      </StyledTooltip>
    );
  }
  return (
    <span
      className={cn(
        "inline-flex shrink-0 items-center gap-1 rounded-full font-medium whitespace-nowrap",
        compact ? "text-2xs px-1.5 py-px" : "px-2 py-0.5 text-xs",
        pill,
      )}
    >
      {icon}
      {label}
    </span>
  );
}
