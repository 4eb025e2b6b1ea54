/*
 * Builds the frame that the dialogs about a conversation share: a title, an optional description,
 * an optional refresh button and the caller's content. The query is used for the refresh button
 * alone. Whether to show a spinner, a note or the real content is up to the caller, who passes it
 * as children.
 */
import { RefreshCw } from "lucide-react";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import {
  BaseModalDescription,
  BaseModalTitle,
} from "#/components/shared/modals/confirmation-modals/base-modal.tsx";
import { ModalBackdrop } from "#/components/shared/modals/modal-backdrop.tsx";
import { MODAL_MAX_WIDTH_VIEWPORT, ModalBody } from "#/components/shared/modals/modal-body.tsx";
import { ModalCloseButton } from "#/components/shared/modals/modal-close-button.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";

/**
 * Names just what the refresh button needs, so query results fit whatever data they hold.
 */
type Query = { isLoading: boolean; isFetching: boolean; refetch: () => unknown };

/**
 * The button is disabled during any fetch, but the icon turns only when data is being fetched
 * anew. On the first load `isFetching` and `isLoading` are both true, and the icon stands still.
 */
function RefreshButton({ query }: { query: Query }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const label = t(I18nKey.BUTTON$REFRESH);
  return (
    <StyledTooltip content={label} placement="bottom">
      <button
        type="button"
        aria-label={label}
        disabled={query.isFetching}
        onClick={() => void query.refetch()}
        className={cn(formControlMutedIconButtonClassName, "-mt-4 size-8 shrink-0 rounded-md")}
      >
        <RefreshCw
          aria-hidden
          className={cn(
            "size-4",
            query.isFetching && !query.isLoading && "animate-spin motion-reduce:animate-none",
          )}
        />
      </button>
    </StyledTooltip>
  );
}

type DetailsDialogProps = {
  testId: string;
  title: string;
  description?: string;
  /** Where the content comes from a server, which can be asked again. */
  query?: Query;
  onClose: () => void;
  children: ReactNode;
};

/** Shows what a conversation carries. Its content scrolls below the title. */
export function DetailsDialog({
  testId,
  title,
  description,
  query,
  onClose,
  children,
}: DetailsDialogProps) {
  // The body is at most 80dvh high. Callers give their content `min-h-0` and an overflow of its
  // own, so that it shrinks and scrolls while the title row stays in place.
  return (
    <ModalBackdrop aria-label={title} onClose={onClose}>
      <ModalBody
        testID={testId}
        width="lg"
        className={cn(MODAL_MAX_WIDTH_VIEWPORT, "max-h-[80dvh] items-stretch gap-4")}
      >
        <div className="flex items-start gap-2 pe-6">
          <div className="flex min-w-0 flex-1 flex-col gap-2">
            <BaseModalTitle title={title} />
            {description && <BaseModalDescription description={description} />}
          </div>
          {query && <RefreshButton query={query} />}
        </div>
        {children}
        {/* After the content: the keyboard begins there. */}
        <ModalCloseButton onClose={onClose} />
      </ModalBody>
    </ModalBackdrop>
  );
}

/**
 * Stands where the content would be when there is nothing to list or it could not be loaded.
 */
export function DetailsNote({ children }: { children: ReactNode }) {
  return <p className="text-muted py-8 text-center text-sm">{children}</p>;
}

export function DetailsLoading() {
  return (
    <div className="flex justify-center py-8">
      <LoadingSpinner size="large" />
    </div>
  );
}
