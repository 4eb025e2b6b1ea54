export { WithAutomations as default } from "#/components/features/automations/with-automations.tsx";
