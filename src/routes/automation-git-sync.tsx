export { NotBuiltYetScreen as default } from "#/components/shared/not-built-yet-screen.tsx";
export { loadAutomationPage as clientLoader } from "#/manifests/load-automation-page.ts";
