/*
 * Joins the name dialog to the request that creates a factory, whose pending state disables the
 * submit button. Success closes the dialog and opens the new factory's page. Failure shows a toast
 * and leaves the dialog open with its text, so that the user can try again.
 */
import { useTranslation } from "react-i18next";
import { useCreateFactory } from "#/hooks/factories/use-factories.ts";
import { useNavigation } from "#/hooks/page/navigation-context.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { factoryPath } from "#/utils/automations/factory-paths.ts";
import { getApiErrorMessage } from "#/utils/errors/api-error-message.ts";
import { displayErrorToast } from "#/utils/toasts.tsx";
import { FactoryNameModal } from "./factory-name-modal.tsx";

/** Makes a factory and leads to it, unless it has been closed in the meantime. */
export function NewFactoryModal({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { navigate } = useNavigation();
  const { mutate, isPending } = useCreateFactory();
  return (
    <FactoryNameModal
      title={t(I18nKey.FACTORIES$NEW)}
      submitLabel={t(I18nKey.FACTORIES$CREATE)}
      isBusy={isPending}
      onCancel={onClose}
      onSubmit={(name) =>
        mutate(name, {
          // Given to `mutate` and not to the hook, these callbacks are dropped by TanStack Query
          // once the dialog has unmounted. That keeps a closed dialog from navigating.
          onSuccess({ id }) {
            onClose();
            void navigate(factoryPath(id));
          },
          onError: (error) =>
            displayErrorToast(getApiErrorMessage(error, t(I18nKey.FACTORIES$CREATE_ERROR))),
        })
      }
    />
  );
}
