import { useMutation } from "@tanstack/react-query";
import { useTranslation } from "react-i18next";
import { connect } from "#/api/connect.ts";
import { ProjectsService } from "#/api/projects-service.ts";
import { useChatFileUpload } from "./use-chat-file-upload.ts";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { displayRequestErrorToast } from "#/utils/toasts.tsx";

/** Adds a file of the project, given its name, to the message that is being written. */
export function useAttachProjectArtifact(
  projectId: string,
  { onSuccess }: { onSuccess?: () => void } = {},
) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const active = useActiveBackend();
  const { currentPath, getCurrentPath } = useNavigation();
  const { handleUpload } = useChatFileUpload();
  return useMutation({
    async mutationFn(name: string) {
      const blob = await connect(active, ProjectsService).downloadArtifact(projectId, name);
      // The message of the conversation where the user is by now is another one.
      if (getCurrentPath && getCurrentPath() !== currentPath) return;
      // Says itself what can't be attached.
      await handleUpload([new File([blob], name, { type: blob.type })]);
    },
    ...(onSuccess && { onSuccess }),
    onError: (error) => displayRequestErrorToast(error, t(I18nKey.PROJECTS$ATTACH_FAILED)),
    meta: { disableToast: true },
  });
}
