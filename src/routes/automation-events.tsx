export { NotBuiltYetScreen as default } from "#/components/shared/not-built-yet-screen.tsx";
export { loadAutomationEventsPage as clientLoader } from "#/manifests/load-automation-page.ts";
