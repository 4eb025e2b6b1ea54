import { useQuery } from "@tanstack/react-query";
import type { TavrelExtension } from "@velquin/agent-server-client";
import { connect } from "#/api/connect.ts";
import { TavrelExtensionsService } from "#/api/tavrel-extensions/tavrel-extensions-service.ts";
import { getFileMimeType } from "#/api/workspace-files/file-kind.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { TAVREL_EXTENSIONS_QUERY_KEYS } from "#/hooks/query-keys.ts";
import { QUIET_QUERY_OPTIONS } from "#/hooks/quiet-query-options.ts";
import { readFileAsDataUrl } from "#/utils/data/read-file-as-data-url.ts";
import { isLightDrawing } from "#/utils/data/is-light-drawing.ts";

/** Agent servers take no larger ones. */
const MAX_ICON_BYTES = 1_000_000;

/**
 * Holds the picture itself. An address of this page's own would give a drawing's scripts the page,
 * once somebody opens it in a tab.
 */
async function readPicture(picture: Blob): Promise<string | null> {
  if (!picture.type.startsWith("image/svg")) return readFileAsDataUrl(picture);
  const drawing = await picture.text();
  return isLightDrawing(drawing) ? `data:image/svg+xml,${encodeURIComponent(drawing)}` : null;
}

/** The address of the icon that an app brings; nothing for one without. */
export function useTavrelExtensionIcon({
  name,
  installed_at,
  manifest,
}: Pick<TavrelExtension, "name" | "installed_at" | "manifest">) {
  const active = useActiveBackend();
  const { id, connectionRevision = 0 } = active.backend;
  return useQuery({
    ...QUIET_QUERY_OPTIONS,
    // A newer version may have another one.
    queryKey: [
      ...TAVREL_EXTENSIONS_QUERY_KEYS.icon(id, active.orgId, connectionRevision, name),
      installed_at,
    ],
    async queryFn() {
      const bytes = await connect(active, TavrelExtensionsService).fetchIcon(name);
      if (bytes.byteLength > MAX_ICON_BYTES) return null;
      return readPicture(new Blob([bytes], { type: getFileMimeType(manifest.icon ?? "") }));
    },
    enabled: Boolean(manifest.icon) && active.backend.kind === "local",
  });
}
