/*
 * Shows a connection as a single line with a dot, hidden from screen readers, and the connection's
 * label. The dot looks the same for any connection, so it is for the caller to render this only
 * while one is active.
 */
import type { DravConnectionMetadata } from "#/api/drav/drav-records.ts";
import { TruncatedText } from "#/components/shared/truncated-text.tsx";
import { connectionLabel } from "#/utils/drav/session-labels.ts";

/** Who is signed in. */
export function AccountLine({ connection }: { connection: DravConnectionMetadata }) {
  return (
    <p
      data-testid="digitalocean-account"
      className="flex min-h-9 min-w-40 flex-1 items-center gap-2 text-sm"
    >
      <span aria-hidden className="bg-status-success size-2 shrink-0 rounded-full" />
      <TruncatedText>{connectionLabel(connection)}</TruncatedText>
    </p>
  );
}
