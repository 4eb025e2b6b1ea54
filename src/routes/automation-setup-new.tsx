export { AutomationSetupPage as default } from "#/components/features/automation-setup/page/automation-setup-page.tsx";
export { loadAutomationPage as clientLoader } from "#/manifests/load-automation-page.ts";
