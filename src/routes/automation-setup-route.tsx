export { AutomationSetupRoute as default } from "#/components/features/automation-setup/template/automation-setup-route.tsx";
export { loadAutomationSetup as clientLoader } from "#/manifests/load-automation-setup.ts";
