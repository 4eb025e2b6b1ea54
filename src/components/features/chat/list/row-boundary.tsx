import { Component, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { ConversationRow } from "./group-conversation-rows.ts";

function RowFailure() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return <p className="text-muted py-0.5 text-sm">{t(I18nKey.ERROR$GENERIC)}</p>;
}

type Props = { row: ConversationRow; children: ReactNode };
type State = { row: ConversationRow; hasFailed: boolean };

/** An event that can't be drawn, of a newer server perhaps, must not hide the conversation. */
export class RowBoundary extends Component<Props, State> {
  static getDerivedStateFromError = () => ({ hasFailed: true });

  /** What comes later may be whole. */
  static getDerivedStateFromProps = ({ row }: Props, known: State): State | null =>
    row === known.row ? null : { row, hasFailed: false };

  override state: State = { row: this.props.row, hasFailed: false };

  override render() {
    return this.state.hasFailed ? <RowFailure /> : this.props.children;
  }
}
