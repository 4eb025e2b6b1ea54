/*
 * Tells the user where the sign-in is stored, or warns that it won't survive a restart. The
 * warning is decided first, since it matters even when the place of storage is unknown.
 */
import { useTranslation } from "react-i18next";
import type { DravAuthState } from "#/api/drav/drav-records.ts";
import { TruncatedText } from "#/components/shared/truncated-text.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";

type SignInStorageNoteProps = { authState?: DravAuthState | null; className?: string };

function isLostAtRestart({ storage, isPersistent, active }: DravAuthState): boolean {
  // A missing isSaved isn't taken as unsaved; only an explicit false overrules what the storage
  // says.
  if (active?.isSaved === false) return true;
  // isPersistent counts only when there are no storage details. With storage of kind "memory" the
  // sign-in is lost even if isPersistent is true.
  return storage ? storage.kind === "memory" : !isPersistent;
}

/** Where the sign-in is kept, in one line. */
export function SignInStorageNote({ authState, className }: SignInStorageNoteProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  if (!authState) return null;
  if (isLostAtRestart(authState)) {
    return (
      <p className={cn("text-feedback-warning text-xs", className)}>
        {t(I18nKey.DO_AGENTS$NOT_SAVED)}
      </p>
    );
  }
  // The sign-in is kept, but with no details there is no place to name.
  if (!authState.storage) return null;
  // Any kind other than "encrypted-file" gets the keychain text; "memory" has already been dealt
  // with above.
  const { kind, label: store, host } = authState.storage;
  return (
    <TruncatedText className={cn("text-muted block text-xs", className)}>
      {kind === "encrypted-file"
        ? t(I18nKey.DO_AGENTS$SAVED_ENCRYPTED, { host })
        : t(I18nKey.DO_AGENTS$SAVED_IN_KEYCHAIN, { store, host })}
    </TruncatedText>
  );
}
