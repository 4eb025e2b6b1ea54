import { Image } from "lucide-react";
import type { MouseEvent } from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { getPictureHost } from "./outside-pictures.ts";

/** Stands in place of a picture from another host, which learns nothing until the user wants to see it. */
export function OutsidePictureButton({
  address,
  label,
  onClick,
}: {
  address: string;
  /** What the picture shows. */
  label?: string;
  onClick: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  function handleClick(event: MouseEvent): void {
    // It may stand in a link.
    event.preventDefault();
    event.stopPropagation();
    onClick();
  }
  return (
    <button
      type="button"
      title={address}
      onClick={handleClick}
      className="border-border bg-surface text-text-secondary hover:text-contrast my-0.5 inline-flex max-w-full items-center gap-1.5 rounded-md border px-2 py-0.5 align-middle text-xs"
    >
      <Image aria-hidden size={14} className="shrink-0" />
      {label && <span className="truncate">{label}</span>}
      <bdi className="truncate font-mono">{getPictureHost(address)}</bdi>
      <span className="underline">{t(I18nKey.COMMON$VIEW)}</span>
    </button>
  );
}
