/*
 * Saves a workspace file through the browser, from its loaded text or, where it has a static
 * address, from a new request. A failure at either step shows a translated toast.
 */
import { useMutation } from "@tanstack/react-query";
import { useTranslation } from "react-i18next";
import type { WorkspaceFileContent } from "#/api/workspace-files/workspace-file-content.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { downloadBlob } from "#/utils/browser/download-blob.ts";
import { displayErrorToast } from "#/utils/toasts.tsx";

async function readBlob({ path, text, mimeType, staticUrl }: WorkspaceFileContent): Promise<Blob> {
  if (!staticUrl) return new Blob([text ?? ""], { type: `${mimeType};charset=utf-8` });
  // Bypasses the browser's cache, which might still hold the file from before an edit.
  const response = await fetch(staticUrl, { credentials: "include", cache: "no-store" });
  if (!response.ok) throw new Error(`Failed to download ${path}: ${response.status}`);
  return response.blob();
}

export function useDownloadWorkspaceFile() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return useMutation({
    // Saves "src/app.ts" as "app.ts"; a path ending in a slash gives no last part, so the whole
    // path is used.
    mutationFn: async (content: WorkspaceFileContent) =>
      downloadBlob(await readBlob(content), content.path.split("/").at(-1) || content.path),
    onError: () => displayErrorToast(t(I18nKey.FILES$DOWNLOAD_ERROR)),
    meta: { disableToast: true },
  });
}
