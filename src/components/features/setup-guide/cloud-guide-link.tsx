import type { ComponentProps } from "react";
import { getLockedCloudHost } from "#/api/backend-registry/page-config.ts";

/** To a page of the cloud's own web app, which a page that belongs to that cloud gives way to. */
export function CloudGuideLink(attributes: ComponentProps<"a"> & { href: string }) {
  const newTab = { target: "_blank", rel: "noopener noreferrer" };
  return <a {...attributes} {...(getLockedCloudHost() === null && newTab)} />;
}
