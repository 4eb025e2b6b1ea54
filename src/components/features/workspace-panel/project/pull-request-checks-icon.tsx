/*
 * Turns the combined result of a pull request's checks into a small coloured icon with a spoken
 * label.
 */
import type { PullRequestStatus } from "@velquin/agent-server-client";
import { CircleAlert, CircleCheck, CircleDashed } from "lucide-react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

/**
 * Each result except `none` needs an entry here, since the component takes its mark apart without
 * testing that there is one.
 */
const MARKS = {
  success: {
    Icon: CircleCheck,
    label: I18nKey.PROJECTS$CHECKS_PASSING,
    className: "text-status-success",
  },
  failure: {
    Icon: CircleAlert,
    label: I18nKey.PROJECTS$CHECKS_FAILING,
    className: "text-status-error",
  },
  pending: { Icon: CircleDashed, label: I18nKey.PROJECTS$CHECKS_PENDING, className: "text-muted" },
};

export function PullRequestChecksIcon({ checks }: Pick<PullRequestStatus, "checks">) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Without checks there is nothing to tell, and MARKS has no entry for it, so this has to come
  // before the lookup.
  if (checks === "none") return null;
  const { Icon, label, className } = MARKS[checks];
  return (
    <span role="img" aria-label={t(label)} title={t(label)} className={className}>
      <Icon size={14} aria-hidden />
    </span>
  );
}
