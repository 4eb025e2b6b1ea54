/*
 * Asks a hook for the address of an extension's picture and draws it, with a stock icon while
 * there is no address or the picture fails to load. Both take the same size and classes, so the
 * swap doesn't move the layout.
 */
import type { TavrelExtension } from "@velquin/agent-server-client";
import { PanelsTopLeft } from "lucide-react";
import { useState } from "react";
import { useTavrelExtensionIcon } from "#/hooks/tavrel-extensions/use-tavrel-extension-icon.ts";
import { cn } from "#/utils/cn.ts";

type TavrelExtensionIconProps = {
  extension: Pick<TavrelExtension, "name" | "installed_at" | "manifest">;
  /** Pixels. */
  size: number;
  className?: string;
};

/** The picture that an app brings, or a window in its place. */
export function TavrelExtensionIcon({ extension, size, className }: TavrelExtensionIconProps) {
  const { data: address } = useTavrelExtensionIcon(extension);
  // Holds the address that failed, not a flag: a different address is tried afresh, with no reset.
  const [brokenAddress, setBrokenAddress] = useState<string>();
  const attributes = {
    width: size,
    height: size,
    "aria-hidden": true,
    className: cn("shrink-0 object-contain", className),
  };
  if (!address || address === brokenAddress) {
    return <PanelsTopLeft {...attributes} data-testid="tavrel-extension-default-icon" />;
  }
  return (
    <img
      {...attributes}
      src={address}
      alt=""
      data-testid="tavrel-extension-icon"
      onError={() => setBrokenAddress(address)}
    />
  );
}
