import { NotBuiltYetScreen } from "#/components/shared/not-built-yet-screen.tsx";
import { ExtensionsPage } from "./extensions-page.tsx";

/** Stands where a page of "Customize" will be, beside the ways to those that are there. */
export function ComingSoonPage() {
  return (
    <ExtensionsPage testId="coming-soon-page">
      <div className="flex flex-1 flex-col justify-center">
        <NotBuiltYetScreen />
      </div>
    </ExtensionsPage>
  );
}
