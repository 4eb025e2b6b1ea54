export { default } from "./factory-detail.tsx";
export { loadAutomationPage as clientLoader } from "#/manifests/load-automation-page.ts";
