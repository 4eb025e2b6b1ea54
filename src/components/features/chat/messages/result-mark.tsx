import { CircleX, TriangleAlert } from "lucide-react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { ResultStatus } from "../steps/event-status.ts";

/** Tells of a step that did not go well, also while its details are folded away. */
export function ResultMark({ status }: { status: ResultStatus | undefined }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  if (status === "timeout") {
    return <TriangleAlert aria-hidden size={14} className="text-warning shrink-0" />;
  }
  if (status !== "error") return null;
  return (
    <CircleX
      role="img"
      aria-label={t(I18nKey.COMMON$ERROR)}
      size={14}
      className="text-danger shrink-0"
    />
  );
}
