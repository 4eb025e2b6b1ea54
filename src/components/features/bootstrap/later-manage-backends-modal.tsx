import { type ComponentProps, lazy, Suspense } from "react";
import { NavigationContextProvider } from "#/hooks/page/navigation-context-provider.tsx";

const ManageBackendsModal = lazy(async () => {
  const { ManageBackendsModal } =
    await import("#/components/blocks/backends/manage-backends-modal.tsx");
  return { default: ManageBackendsModal };
});

/** Leads to another backend while the page can't show. */
export function LaterManageBackendsModal(props: ComponentProps<typeof ManageBackendsModal>) {
  return (
    <Suspense>
      {/* The page of a conversation is left together with its backend. */}
      <NavigationContextProvider>
        <ManageBackendsModal {...props} />
      </NavigationContextProvider>
    </Suspense>
  );
}
